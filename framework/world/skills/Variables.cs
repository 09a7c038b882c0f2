namespace Framework.World;

/// <summary>The place where an action finds a value.</summary>
public enum RoutineScope
{
    /// <summary>The value is a constant.</summary>
    None,
    Track,
    Routine,
    RoutineInput,
    World,
    LauncherProperty,
    MasterProperty,
    TrackProperty,
    MasterNumber,
    LauncherNumber,
    TrackNumber,
    MasterOriginNumber,
    LauncherOriginNumber,
    TrackOriginNumber,
}

public static class RoutineScopeHelper
{
    public static bool IsBlackboard(this RoutineScope scope) => scope is >= RoutineScope.Track and <= RoutineScope.TrackProperty;

    /// <summary>Why no value with this many slots can begin at the index, or null.</summary>
    public static string? FindProblem(this RoutineScope scope, int index, int dimension)
    {
        var places = scope.IsNumber() ? (int)EntityNumberTypes.MAX_NONE : NativeBlackboard.Capacity;
        return scope == RoutineScope.None || index >= 0 && index + dimension <= places
            ? null
            : $"{scope} has the places 0 to {places - 1}, but this value takes {dimension} from {index} on";
    }

    public static bool IsNumber(this RoutineScope scope) => scope is >= RoutineScope.MasterNumber and <= RoutineScope.TrackOriginNumber;
}

public enum VariableValueType
{
    Int,
    Float,
    EntitySerialized,
    VersionedIndex,
    EntityCamp,
    Int2,
    Float2,
    Entity,
    HitResult,
    Pointer,
    Int3,
    Float3,
    Int4,
    Float4,
    TiledRect,
}

/// <summary>The address of a value, in four bytes. It may lie unaligned in an action's data.</summary>
public readonly struct BlackboardAccessor(RoutineScope scope, int index, int dimension, VariableValueType valueType)
{
    private readonly byte _scope = (byte)scope;
    private readonly byte _index = (byte)index;
    private readonly byte _dimension = (byte)dimension;
    private readonly byte _eleType = (byte)valueType;

    public RoutineScope Scope => (RoutineScope)_scope;
    public int Index => _index;

    /// <summary>The number of slots that the value takes, for information only.</summary>
    public int Dimension => _dimension;

    public VariableValueType ValueType => (VariableValueType)_eleType;

    /// <summary>The address this many slots further on.</summary>
    public static BlackboardAccessor operator +(BlackboardAccessor accessor, int offset) =>
        new(accessor.Scope, accessor._index + offset, accessor._dimension, accessor.ValueType);

    public override string ToString() => $"[{Scope}:{Index}]";
}

/// <summary>
/// A parameter of an action: a constant, or the address at which the value is found when the action runs. Plain values are converted to
/// constants. It takes four bytes more than the value, and may be unaligned.
/// </summary>
public struct Variable<T>(BlackboardAccessor accessor, T data) where T : unmanaged
{
    private readonly BlackboardAccessor _accessor = accessor;

    /// <summary>The constant, which is ignored if there is an address.</summary>
    public T Value = data;

    public readonly BlackboardAccessor Accessor => _accessor;

    public readonly bool IsConstant => _accessor.Scope == RoutineScope.None;

    public static implicit operator Variable<T>(T value) => new(default, value);

    public override readonly string ToString() =>
        IsConstant ? $"{typeof(T).Name} {Value}" : $"{typeof(T).Name} {_accessor.Scope} {_accessor.Index}";
}
