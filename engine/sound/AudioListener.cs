using Engine.Objects;

namespace Engine.Sound;

/// <summary>The player's ears. Of several, the one that was enabled last listens.</summary>
public sealed class AudioListener : Behaviour
{
    private static readonly List<AudioListener> Listening = [];

    internal static AudioListener? Current => Listening.Count > 0 ? Listening[^1] : null;

    protected override void OnEnabled() => Listening.Add(this);

    protected override void OnDisabled() => Listening.Remove(this);
}
