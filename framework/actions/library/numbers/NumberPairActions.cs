/*
 * Writes the larger or the smaller of two numbers, for floats and integers, with one shared
 * action. NumberChoiceAction reads both values and leaves the decision to its type parameter
 * TChoice, and NumberChoiceWrapper holds the settings. A further choice needs a small struct with
 * Choose and a wrapper class that names it.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Chooses one of two numbers.</summary>
public interface INumberChoice<T>
{
    /// <summary>
    /// Static, so that the action calls it on the type itself and needs no field or instance for
    /// the choice.
    /// </summary>
    static abstract T Choose(T a, T b);
}

/// <summary>Writes one of two numbers, such as the larger one.</summary>
public struct NumberChoiceAction<TChoice, T> : INativeAction where TChoice : unmanaged, INumberChoice<T> where T : unmanaged
{
    public Variable<T> A;
    public Variable<T> B;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, TChoice.Choose(call.Get(A), call.Get(B)));
        return NativeActionNodeReturn.Succeed;
    }
}

public abstract partial class NumberChoiceWrapper<TChoice, T> : NativeInstantWrapper<NumberChoiceAction<TChoice, T>>
    where TChoice : unmanaged, INumberChoice<T> where T : unmanaged
{
    public VariableInfo<T> A = default(T);
    public VariableInfo<T> B = default(T);
    public BlackboardIndex<T> Write;
}

/// <summary>
/// This is the choice alone. The action that runs is NumberChoiceAction with this type as TChoice.
/// </summary>
public struct MaxFloatAction : INumberChoice<float>
{
    public static float Choose(float a, float b) => Mathematics.Max(a, b);
}

public class MaxFloatActionWrapper : NumberChoiceWrapper<MaxFloatAction, float>;

public struct MinFloatAction : INumberChoice<float>
{
    public static float Choose(float a, float b) => Mathematics.Min(a, b);
}

public class MinFloatActionWrapper : NumberChoiceWrapper<MinFloatAction, float>;

public struct MaxIntAction : INumberChoice<int>
{
    public static int Choose(int a, int b) => Math.Max(a, b);
}

public class MaxIntActionWrapper : NumberChoiceWrapper<MaxIntAction, int>;

public struct MinIntAction : INumberChoice<int>
{
    public static int Choose(int a, int b) => Math.Min(a, b);
}

public class MinIntActionWrapper : NumberChoiceWrapper<MinIntAction, int>;
