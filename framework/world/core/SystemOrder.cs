using System.Reflection;

namespace Framework.World;

/// <summary>Names the wrappers behind which this one belongs in a world's list. The packer refuses worlds with another order.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RunsBehindAttribute(params Type[] wrappers) : Attribute
{
    public Type[] Wrappers => wrappers;
}

/// <summary>
/// Names the wrappers before which this one belongs in a world's list. Without names these are all but those behind which it belongs.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class RunsBeforeAttribute(params Type[] wrappers) : Attribute
{
    public Type[] Wrappers => wrappers;
}

public static class SystemOrder
{
    /// <summary>Whether a wrapper belongs behind another one, whichever of the two says so.</summary>
    public static bool IsBehind(Type wrapper, Type other) =>
        FindEarlier(wrapper).Contains(other)
        || other.GetCustomAttribute<RunsBeforeAttribute>()?.Wrappers is { } later
        && (later.Contains(wrapper) || later.Length == 0 && !FindEarlier(other).Contains(wrapper));

    private static Type[] FindEarlier(Type wrapper) => wrapper.GetCustomAttribute<RunsBehindAttribute>()?.Wrappers ?? [];
}
