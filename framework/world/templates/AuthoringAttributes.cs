using Framework.Base;

namespace Framework.World;

/// <summary>Groups of wrappers that exclude each other.</summary>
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

/// <summary>Describes a component wrapper to authoring tools.</summary>
public class EntityComponentAttribute(string groupName, string showDisplayName, string description)
    : ClassDescriptionAttribute(groupName, showDisplayName, description)
{
    public EntityComponentMutual Mutual { get; set; }

    /// <summary>The wrappers that this one needs to have any effect.</summary>
    public Type[] Dependencies { get; set; } = [];

    public bool HasMutual(EntityComponentMutual mutual) => (Mutual & mutual) != 0;
}

/// <summary>Marks an integer field that holds a type of agent.</summary>
[AttributeUsage(AttributeTargets.Field)]
public class AgentTypeAttribute : Attribute;

/// <summary>Hides a class from authoring tools.</summary>
[AttributeUsage(AttributeTargets.Class)]
public class IgnoreClassToSelectorAttribute : Attribute;
