using Engine.Objects;

namespace Engine.Sound;

/// <summary>The player's ears. Of several, the one that was enabled last listens.</summary>
public sealed class AudioListener : Behaviour
{
    private static readonly List<AudioListener> Enabling = [];

    internal static AudioListener? Current => Enabling.Count > 0 ? Enabling[^1] : null;

    protected override void OnEnabled() => Enabling.Add(this);

    protected override void OnDisabled() => Enabling.Remove(this);
}
