/*
 * Turns an authored scope and index into a BlackboardAccessor, with the value type and dimension
 * derived from T. FindProblem checks the same address and returns a message, or null if it finds
 * nothing wrong. The enumeration variant delegates both tasks to the plain one.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>An authored address of a value of type T. Without a scope nothing is written.</summary>
public struct BlackboardIndex<T>(RoutineScope scope, int index) : IBlackboardAddress where T : unmanaged
{
    /// <summary>
    /// A static field of a generic struct exists once per T, so the type is looked up once and not
    /// at each conversion.
    /// </summary>
    private static readonly VariableValueType Type = VariableAccessor.GetVariableType(typeof(T));

    public RoutineScope Scope = scope;
    public int Index = index;

    public static implicit operator BlackboardAccessor(BlackboardIndex<T> address) =>
        new(address.Scope, address.Index, VariableAccessor.GetVariableDimension(Type), Type);

    /// <summary>
    /// Numbers, World and RoutineInput are refused as targets before the index is looked at. For
    /// other scopes the check includes the dimension, as a value may need more than one place.
    /// </summary>
    public readonly string? FindProblem() =>
        Scope.IsNumber() || Scope is RoutineScope.World or RoutineScope.RoutineInput
            ? $"write to {Scope} isn't allowed"
            : Scope.FindProblem(Index, VariableAccessor.GetVariableDimension(Type));
}

/// <summary>An authored address of a value of an enumeration.</summary>
public struct BlackboardIndexEnum<T>(RoutineScope scope, int index) : IBlackboardAddress where T : unmanaged, Enum
{
    public RoutineScope Scope = scope;
    public int Index = index;

    public static implicit operator BlackboardAccessor(BlackboardIndexEnum<T> address) => address.Plain;

    public readonly string? FindProblem() => Plain.FindProblem();

    private readonly BlackboardIndex<T> Plain => new(Scope, Index);
}
