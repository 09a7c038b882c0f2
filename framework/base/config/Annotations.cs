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

/// <summary>Chooses the types that authoring tools offer for the elements of a list.</summary>
public interface IPolySerializedFilter;

public enum TypeMatchType
{
    AnyInherited,
    Equal,
}

public class PolyTypesFilter : IPolySerializedFilter
{
    public TypeMatchType Match { get; set; } = TypeMatchType.AnyInherited;
    public Type[] Types { get; set; } = [];
}

/// <summary>A list whose elements are of many types: its label, and which types there are to choose from.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public class PolySerializedAttribute : Attribute
{
    public PolySerializedAttribute(string name, params Type[] types)
    {
        Name = name;
        if (types.Length > 0)
            Filter = new PolyTypesFilter { Types = types };
    }

    public PolySerializedAttribute(Type filterType, string name)
    {
        Name = name;
        Filter = Activator.CreateInstance(filterType) as IPolySerializedFilter;
    }

    public string Name { get; }
    public IPolySerializedFilter? Filter { get; }
}

/// <summary>A single object of one of these types.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public class PolySerializedObjectAttribute(string name, params Type[] types) : Attribute
{
    public string Name { get; } = name;
    public Type[] Types { get; } = types;
}

/// <summary>A list that is edited row by row, each under its own name.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public class SerializedListEditorAttribute(string name, Type type) : Attribute
{
    public string Name { get; } = name;
    public Type Type { get; } = type;
    public string ListPath { get; } = "_list";
    public string ItemName { get; } = "Name";
}

/// <summary>An asset that lives inside the one that refers to it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public class NestedAssetAttribute(Type type) : Attribute
{
    public Type Type { get; } = type;
}

/// <summary>Which actions a place takes.</summary>
public abstract class ActionTypeRequest : Attribute;

public class ActionTypeRequestByInheritAttribute(params Type[] types) : ActionTypeRequest
{
    public readonly List<Type> _types = [.. types];
}
