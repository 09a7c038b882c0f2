using Engine.Content;
using Engine.Maths;

namespace Tools;

/// <summary>
/// A level as it is authored, in a file that ends with .level. Places are tiles of its place, counted from the left and from the viewer.
/// </summary>
[Authored]
public sealed class LevelFile
{
    /// <summary>The id of its map, which the table of levels names.</summary>
    public int Map;

    /// <summary>The address of the place that the player sees.</summary>
    public string Place = "";

    /// <summary>The middle tile of the bastion.</summary>
    public int2 Bastion;

    /// <summary>Turrets that can be repaired.</summary>
    public int2[] Ruins = [];

    /// <summary>The gates from which enemies come.</summary>
    public LevelGate[] Gates = [];
}

[Authored]
public sealed class LevelGate
{
    /// <summary>The way from the gate to the bastion, from bend to bend.</summary>
    public int2[] Way = [];

    public LevelWave[] Waves = [];
}

/// <summary>Enemies that come one after the other. Times are in seconds.</summary>
[Authored]
public sealed class LevelWave
{
    /// <summary>The time of its first enemy, from the beginning of the fight.</summary>
    public float At;

    /// <summary>The address of the enemies' kind.</summary>
    public string Monster = "";

    public int Count;

    /// <summary>The time from one enemy to the next.</summary>
    public float Every;

    /// <summary>Whether the enemies fly straight to the bastion.</summary>
    public bool Flies;
}
