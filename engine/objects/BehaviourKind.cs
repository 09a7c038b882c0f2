using System.Reflection;

namespace Engine.Objects;

/// <summary>
/// Gives a type of behaviour its place in each moment of the frame: lower orders come first, whenever they were enabled. Without this the
/// order is 0.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class FrameOrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

[Flags]
internal enum Moments
{
    None = 0,
    Created = 1,
    Enabled = 2,
    Started = 4,
    Frame = 8,
    FixedStep = 16,
    LateFrame = 32,
    Disabled = 64,
    Paused = 128,
    Quit = 256,
    ChildrenChanged = 512,
}

/// <summary>The moments that a type of behaviour takes part in, found out once. What it doesn't override costs it nothing.</summary>
internal sealed class BehaviourKind
{
    private static readonly Dictionary<Type, BehaviourKind> Kinds = [];

    private BehaviourKind(Type type)
    {
        Order = type.GetCustomAttribute<FrameOrderAttribute>()?.Order ?? 0;
        foreach (var moment in Enum.GetValues<Moments>())
        {
            var parameters = moment == Moments.Paused ? new[] { typeof(bool) } : [];
            var method = type.GetMethod("On" + moment, BindingFlags.Instance | BindingFlags.NonPublic, parameters);
            if (method != null && method.DeclaringType != typeof(Behaviour))
                Overridden |= moment;
        }
    }

    public Moments Overridden { get; }
    public int Order { get; }

    public static BehaviourKind Of(Type type)
    {
        if (!Kinds.TryGetValue(type, out var kind))
            Kinds.Add(type, kind = new(type));
        return kind;
    }
}
