namespace Engine.Entities;

public enum ComponentAccess { ReadWrite, ReadOnly, Excluded }

/// <summary>A component type and what a query or an archetype wants of it. Two with different access differ.</summary>
public readonly record struct ComponentType(int TypeIndex, ComponentAccess Access)
{
    public static ComponentType ReadWrite<T>() => new(ComponentRegistry.IndexOf<T>(), ComponentAccess.ReadWrite);

    public static ComponentType ReadOnly<T>() => new(ComponentRegistry.IndexOf<T>(), ComponentAccess.ReadOnly);

    public static ComponentType Excluded<T>() => new(ComponentRegistry.IndexOf<T>(), ComponentAccess.Excluded);

    public override string ToString() => ComponentRegistry.TypeOf(TypeIndex).Name;
}
