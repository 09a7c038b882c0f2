/*
 * Keeps a world's switched-on systems as bits of one int. A tag's number is its bit position,
 * which the mask enum mirrors; changing one tag goes through the mask setter.
 */
using Engine.Entities;

namespace Framework.World;

/// <summary>The tags by which systems are switched on and off.</summary>
public enum SystemTag
{
    Default,
    InitializeSystem,
    AiSystem,
    InputSystem,
    SimulateSystem,
    PhysicsSystem,
    OutputSystem,
    PresentSystem,
    SkillInputProcessor,
    SkillPassiveProcessor,
}

[Flags]
public enum SystemTagMask
{
    Default = 1 << SystemTag.Default,
    InitializeSystem = 1 << SystemTag.InitializeSystem,
    AiSystem = 1 << SystemTag.AiSystem,
    InputSystem = 1 << SystemTag.InputSystem,
    SimulateSystem = 1 << SystemTag.SimulateSystem,
    PhysicsSystem = 1 << SystemTag.PhysicsSystem,
    OutputSystem = 1 << SystemTag.OutputSystem,
    PresentSystem = 1 << SystemTag.PresentSystem,
    SkillInputProcessor = 1 << SystemTag.SkillInputProcessor,
    SkillPassiveProcessor = 1 << SystemTag.SkillPassiveProcessor,
}

/// <summary>The systems of a world that are switched on, with a bit for each tag.</summary>
public record struct SystemEnabledComponent(int Value) : IEntityComponent
{
    /// <summary>
    /// Sets all 32 bits, whereas a default component holds 0 and enables nothing.
    /// </summary>
    public const int All = -1;

    /// <summary>
    /// PhysicsSystem is 5, giving 32. Shifts use the count's low five bits, so a tag numbered 32
    /// would share Default's bit.
    /// </summary>
    public static int Tag2Mask(SystemTag tag) => 1 << (int)tag;

    public readonly bool IsEnabled(SystemTag tag) => (Value & Tag2Mask(tag)) != 0;

    public readonly bool IsDisabled(SystemTag tag) => !IsEnabled(tag);

    public void SetSystemEnabled(SystemTag tag, bool enabled) => SetSystemsEnabled((SystemTagMask)Tag2Mask(tag), enabled);

    /// <summary>
    /// Other bits keep their state: disabling PhysicsSystem in All (-1) leaves -33. Only this
    /// instance changes, not copies of it.
    /// </summary>
    public void SetSystemsEnabled(SystemTagMask mask, bool enabled) => Value = enabled ? Value | (int)mask : Value & ~(int)mask;
}
