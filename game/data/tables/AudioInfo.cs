/*
 * Turns rows of the sound table into the values that the audio manager takes. At its start the
 * table registers itself there, so that sounds can be looked up by event name through
 * GetAudioInfo.
 */
using Framework.Services;

namespace Game.Data;

/// <summary>The sound for an event name.</summary>
public partial class AudioInfoEntityGen
{
    public static implicit operator AudioSetting(AudioInfoEntityGen row) => new()
    {
        Volume = row.Volume,
        Pitch = row.Pitch,
        TwoThree = row.TwoThree,
        Duration = row.Duration,
        DopplerLevel = row.DopplerLevel,
        MinDistance = row.MinDistance,
        MaxDistance = row.MaxDistance,
        ReverbZoneMix = row.ReverbZoneMix,
    };

    public static implicit operator AudioInfo(AudioInfoEntityGen row) => new(row.Asset, row);
}

public partial class AudioInfoDBModelGen : IAudioInfoRegister
{
    public override void OnStart()
    {
        base.OnStart();
        AudioManager.Instance?.SetAudioInfoRegister(this);
    }

    public bool GetAudioInfo(string eventName, out AudioInfo info)
    {
        // Rows are found by the hash of the event name, so the table's keys must come from the
        // same hash.
        var row = GetData(GenDataTableEntityBase.KeyOf(eventName));
        // The conversion would dereference a missing row, so null gives the default here before it
        // runs.
        info = row ?? default(AudioInfo);
        return row != null;
    }
}
