using Engine.Content;
using Framework.World;

namespace Framework.Actions;

/// <summary>An authored parameter: a constant, or the place where the value is found when the action runs.</summary>
[Authored]
public abstract class VariableAccessor
{
    public RoutineScope Scope;
    public int Index;

    /// <summary>Places of four bytes that the value takes.</summary>
    public abstract int Dimension { get; }
}

public abstract class VariableInfoObject : VariableAccessor
{
    public override int Dimension => 1;
}

/// <summary>A parameter of the actions that run on the main thread.</summary>
public class VariableInfoObject<T> : VariableInfoObject where T : class
{
    public T? Value;
}
