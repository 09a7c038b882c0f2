/*
 * Stores an authored constant on the blackboard through one generic action and wrapper, which
 * small classes close for int, float and the float vectors.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Writes a constant to a blackboard.</summary>
public struct SetBlackboardAction<T> : INativeAction where T : unmanaged
{
    public BlackboardAccessor Index;
    public T Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Index, Value);
        return NativeActionNodeReturn.Succeed;
    }
}

public abstract partial class SetBlackboardWrapper<T> : NativeInstantWrapper<SetBlackboardAction<T>> where T : unmanaged
{
    /// <summary>
    /// Typed by T like Value, so an index for another type doesn't compile; the accessor in the
    /// action has no such type parameter.
    /// </summary>
    public BlackboardIndex<T> Index;
    public T Value;
}

/// <summary>
/// The generic base is abstract, so a further value type needs a class like this one.
/// </summary>
public class SkillSetBlackboardAction : SetBlackboardWrapper<int>;

public class SkillSetBlackboardFloatAction : SetBlackboardWrapper<float>;

public class SkillSetBlackboardFloat2Action : SetBlackboardWrapper<float2>;

public class SkillSetBlackboardFloat3Action : SetBlackboardWrapper<float3>;

public class SkillSetBlackboardFloat4Action : SetBlackboardWrapper<float4>;
