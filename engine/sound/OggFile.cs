using System.Buffers.Binary;

namespace Engine.Sound;

/// <summary>A recording of an Ogg file. Count is that of the samples of each channel.</summary>
internal readonly record struct OggRecording(ArraySegment<byte> File, int Rate, int Channels, int Count);

/// <summary>
/// Parts an Ogg file into the recordings that stand in it one after the other. Where anything is missing the file is refused: the decoder
/// would search for it for ever, or take half a recording for a whole one.
/// </summary>
internal static class OggFile
{
    private const int FlagsAt = 5;
    private const int CountAt = 6;
    private const int NumberAt = 18;
    private const int ChecksumAt = 22;
    private const int HeaderLength = 27;
    private const int IsFirst = 2;
    private const int IsLast = 4;

    /// <summary>Where the first packet of a recording says how many channels it has, and how many samples a second.</summary>
    private const int ChannelsAt = 11, RateAt = 12;

    private static readonly uint[] Checksums = [.. Enumerable.Range(0, 256).Select(MakeChecksum)];

    public static List<OggRecording> Split(byte[] file)
    {
        var recordings = new List<OggRecording>();
        var start = 0;
        var number = 0;
        for (var at = 0; at < file.Length;)
        {
            var page = TakePage(file.AsSpan(at));
            var begins = at == start;
            if (page.IsEmpty || (page[FlagsAt] & IsFirst) != 0 != begins || !begins && ReadNumber(page) != number + 1)
                throw new InvalidDataException($"the sound is damaged or breaks off at byte {at} of {file.Length}");
            number = ReadNumber(page);
            at += page.Length;
            if ((page[FlagsAt] & IsLast) == 0)
                continue;
            recordings.Add(Describe(new(file, start, at - start), BinaryPrimitives.ReadInt64LittleEndian(page[CountAt..])));
            start = at;
        }
        return start == file.Length ? recordings : throw new InvalidDataException("the end of the sound is missing");
    }

    private static OggRecording Describe(ArraySegment<byte> file, long count)
    {
        ReadOnlySpan<byte> first = file.AsSpan(HeaderLength + file[HeaderLength - 1]);
        if (!first.StartsWith("\u0001vorbis"u8) || first.Length < RateAt + sizeof(int))
            throw new InvalidDataException("the sound isn't Vorbis");
        var rate = BinaryPrimitives.ReadInt32LittleEndian(first[RateAt..]);
        return rate > 0 && count is >= 0 and <= int.MaxValue / 4
            ? new(file, rate, first[ChannelsAt], (int)count)
            : throw new InvalidDataException($"the sound has {count} samples, {rate} a second");
    }

    private static int ReadNumber(ReadOnlySpan<byte> page) => BinaryPrimitives.ReadInt32LittleEndian(page[NumberAt..]);

    /// <summary>The page at the beginning of these bytes; nothing where it isn't whole.</summary>
    private static ReadOnlySpan<byte> TakePage(ReadOnlySpan<byte> file)
    {
        if (file.Length < HeaderLength || !file.StartsWith("OggS"u8) || file.Length < HeaderLength + file[HeaderLength - 1])
            return [];
        var length = HeaderLength + file[HeaderLength - 1];
        foreach (var part in file[HeaderLength..length])
            length += part;
        if (file.Length < length)
            return [];
        var page = file[..length];
        // The sum was made while its own place was empty.
        var sum = AddUp(AddUp(AddUp(0, page[..ChecksumAt]), [0, 0, 0, 0]), page[(ChecksumAt + sizeof(uint))..]);
        return sum == BinaryPrimitives.ReadUInt32LittleEndian(page[ChecksumAt..]) ? page : [];
    }

    private static uint AddUp(uint sum, ReadOnlySpan<byte> bytes)
    {
        foreach (var one in bytes)
            sum = sum << 8 ^ Checksums[sum >> 24 ^ one];
        return sum;
    }

    private static uint MakeChecksum(int one)
    {
        const uint polynomial = 0x04C11DB7;
        var sum = (uint)one << 24;
        for (var bit = 0; bit < 8; bit++)
            sum = sum << 1 ^ (sum >> 31) * polynomial;
        return sum;
    }
}
