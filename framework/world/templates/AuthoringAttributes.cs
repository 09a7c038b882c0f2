using Framework.Base;

namespace Framework.World;

/// <summary>Wrappers that share one of these exclude each other.</summary>
[Flags]
public enum EntityComponentMutual
{
    Identity = 1,
    Movement = 2,
    Skill = 4,
    Appearance = 8,
    Presentation = 16,
    PhysicBody = 32,
    PhysicTrigger = 64,
}

/// <summary>How authoring tools offer a component wrapper.</summary>
public class EntityComponentAttribute(string groupName, string showDisplayName, string description)
    : ClassDescriptionAttribute(groupName, showDisplayName, description)
{
    public EntityComponentMutual Mutual { get; set; }

    /// <summary>The wrappers without which it does nothing.</summary>
    public Type[] Dependencies { get; set; } = [];

    public bool HasMutual(EntityComponentMutual mutual) => (Mutual & mutual) != 0;
}

/// <summary>A whole number that is a type of agent.</summary>
[AttributeUsage(AttributeTargets.Field)]
public class AgentTypeAttribute : Attribute;

/// <summary>A class that authoring tools don't offer.</summary>
[AttributeUsage(AttributeTargets.Class)]
public class IgnoreClassToSelectorAttribute : Attribute;
