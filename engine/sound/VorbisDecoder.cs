using NVorbis;

namespace Engine.Sound;

/// <summary>
/// Decodes a recording of an Ogg file to samples of 16 bits, channel beside channel. It only goes forward: the library's own way to another
/// place misses it or throws.
/// </summary>
internal sealed class VorbisDecoder(ArraySegment<byte> file)
{
    private readonly VorbisReader _reader = new(new MemoryStream(file.Array!, file.Offset, file.Count));
    private readonly float[] _part = new float[4096];

    public void Skip(int count)
    {
        while (count > 0)
            count -= Next(count).Length;
    }

    public void Read(Span<short> samples)
    {
        while (samples.Length > 0)
        {
            var part = Next(samples.Length);
            for (var i = 0; i < part.Length; i++)
                samples[i] = (short)Math.Clamp(part[i] * short.MaxValue, short.MinValue, short.MaxValue);
            samples = samples[part.Length..];
        }
    }

    private ReadOnlySpan<float> Next(int most)
    {
        var count = _reader.ReadSamples(_part, 0, Math.Min(_part.Length, most));
        return count > 0
            ? _part.AsSpan(0, count)
            : throw new EndOfStreamException($"A sound of {_reader.TotalTime} breaks off after {_reader.TimePosition}.");
    }
}
