namespace Framework.Base;

/// <summary>How authoring tools offer a class.</summary>
[AttributeUsage(AttributeTargets.Class)]
public class ClassDescriptionAttribute(string groupName, string showDisplayName, string description) : Attribute
{
    public string GroupName { get; } = groupName;
    public string DisplayName { get; } = showDisplayName;
    public string Description { get; } = description;

    public string GetDescription(Type type)
    {
        var description = string.IsNullOrEmpty(Description) ? "" : Description + "\n";
        return $"{GroupName}/{DisplayName}\n{description}Type:{type.Name}";
    }
}

/// <summary>Chooses the types that authoring tools offer for a list.</summary>
public interface IPolySerializedFilter;
