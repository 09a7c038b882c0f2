using Engine.Content;
using Engine.Objects;

namespace Engine.Sound;

/// <summary>
/// Sound files. Several recordings of one sound are one Ogg file, simply written one behind the other:
/// <c>cat coins-1.ogg coins-2.ogg > coins.ogg</c>.
/// </summary>
internal sealed class SoundKind(string extension) : AssetKind
{
    public override string Extension { get; } = extension;
    public override Type AssetType => typeof(AudioClip);
    public override bool CanShare => true;

    public override byte[] Pack(byte[] source, string file, IAssetResolver assets)
    {
        foreach (var recording in (Recording[])Prepare(source, file))
            recording.Check();
        return source;
    }

    public override object Prepare(byte[] packed, string file)
    {
        try { return Recording.Read(packed); }
        catch (Exception exception) when (exception is InvalidDataException or ArgumentException or OverflowException)
        {
            throw new ContentException($"{file}: {exception.Message}", exception);
        }
    }

    public override EngineObject Create(object prepared, IAssetResolver assets) => new AudioClip((Recording[])prepared);
}
