using Engine.Content;
using Engine.Sound;

namespace Framework.Services;

public enum AudioType { BackgroundMusic = 1, MenuEffect = 2, Ambience = 4, FXEffect = 8 }

[Flags]
public enum AudioTypeMask { Nothing = 0, BackgroundMusic = 1, MenuEffect = 2, Ambience = 4, FXEffect = 8, Everything = -1 }

/// <summary>How a sound is played.</summary>
public struct AudioSetting
{
    public float Volume;

    /// <summary>The speed of the sound, and so of its clock.</summary>
    public float Pitch;

    /// <summary>How much the sound comes from its place: 0 for the same everywhere, 1 for all of it.</summary>
    public float TwoThree;

    public bool Loop;

    /// <summary>Seconds; 0 plays the whole clip.</summary>
    public float Duration;

    public float DopplerLevel;
    public float MinDistance;
    public float MaxDistance;
    public float ReverbZoneMix;

    /// <summary>The first setting, louder, faster and so on by as much as the second one says.</summary>
    public static AudioSetting operator *(AudioSetting a, AudioSetting b)
    {
        a.Volume *= b.Volume;
        a.Pitch *= b.Pitch;
        a.DopplerLevel *= b.DopplerLevel;
        a.ReverbZoneMix *= b.ReverbZoneMix;
        return a;
    }
}

/// <summary>Names a sound.</summary>
public class AudioAssetReference(string guid = "") : AssetReference<AudioClip>(guid)
{
    public static implicit operator AudioAssetReference(string guid) => new(guid);
}

/// <summary>A sound with its settings, as steps of a presentation hold it.</summary>
[Authored]
public class AudioInformation
{
    public AudioAssetReference Asset = "";
    public AudioType Type = AudioType.FXEffect;
    public AudioSetting Setting = new()
    {
        Volume = 1,
        Pitch = 1,
        TwoThree = 1,
        DopplerLevel = 1,
        MinDistance = 1,
        MaxDistance = 20,
        ReverbZoneMix = 1,
    };
}

public record struct AudioInfo(AudioAssetReference Asset, AudioSetting Setting);

/// <summary>Knows the sounds of named events.</summary>
public interface IAudioInfoRegister
{
    bool GetAudioInfo(string eventName, out AudioInfo info);
}
