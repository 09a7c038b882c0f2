/*
 * Each task reads the current Value of its operands, does one calculation or comparison, and
 * finishes within that update. The generic bases hold the operands and the calculation, and their
 * concrete classes only pair a shared variable type with its vector type. Vector tasks put their
 * result into Write and succeed, whereas comparisons write nothing and answer through their
 * status, which lets them serve as conditions. They all run through OnNodeUpdate, so the tree's
 * context variables must be set even where the call itself is not used.
 */
using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

// Tasks with which trees on the main thread calculate with their variables. The actions with the same names use blackboards instead.

/// <inheritdoc cref="VectorCalculateAction{T}"/>
public abstract class VectorCalculateTask<TShared, T> : MonoBehaviorNode where TShared : SharedVariable<T>, new() where T : unmanaged
{
    /// <summary>
    /// An operand that content leaves out stays a variable of this task alone, holding the zero
    /// vector.
    /// </summary>
    public TShared A = new();
    public VectorCalculationType CalculateType;
    public TShared B = new();

    /// <summary>Whether the result is normalised.</summary>
    public bool Normalize;
    /// <summary>
    /// Must refer to a variable of the tree if other tasks are to see the result; otherwise it
    /// lands in a variable that only this task holds.
    /// </summary>
    public TShared Write = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        // Both operands are read before the result is stored, so Write may be the same variable as
        // A or B, for example to add a step to a running total on each update.
        Write.Value = VectorCalculateAction<T>.Calculate(A.Value, CalculateType, B.Value, Normalize);
        return TaskReturn.Success;
    }
}

public class Vector2CalculateMonoNode : VectorCalculateTask<SharedVector2, float2>;

public class Vector3CalculateMonoNode : VectorCalculateTask<SharedVector3, float3>;

public class Vector4CalculateMonoNode : VectorCalculateTask<SharedVector4, float4>;

/// <inheritdoc cref="VectorDistanceAction{T}"/>
public abstract class VectorDistanceTask<TShared, T> : MonoBehaviorNode where TShared : SharedVariable<T>, new() where T : unmanaged
{
    public VectorLengthMode Mode;
    public TShared A = new();
    public TShared B = new();
    public SharedFloat Write = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        // The difference runs from A to B: A = (1, 2) and B = (4, 6) give (3, 4), which Measure
        // reduces to one number according to Mode.
        Write.Value = VectorDistanceAction<T>.Measure(WideVector.Of(B.Value) - WideVector.Of(A.Value), Mode);
        return TaskReturn.Success;
    }
}

public class Vector2DistanceMonoNode : VectorDistanceTask<SharedVector2, float2>;

public class Vector3DistanceMonoNode : VectorDistanceTask<SharedVector3, float3>;

public class Vector4DistanceMonoNode : VectorDistanceTask<SharedVector4, float4>;

/// <inheritdoc cref="VectorDotAction{T}"/>
public abstract class VectorDotTask<TShared, T> : MonoBehaviorNode where TShared : SharedVariable<T>, new() where T : unmanaged
{
    public TShared A = new();
    public TShared B = new();
    public SharedFloat Write = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        // The operands are not normalised first, so the result grows with their lengths: (1, 2)
        // and (3, 4) give 3 + 8 = 11. For the cosine of the angle, both must already have length
        // 1.
        Write.Value = WideVector.Dot(WideVector.Of(A.Value), WideVector.Of(B.Value));
        return TaskReturn.Success;
    }
}

public class Vector2DotMonoNode : VectorDotTask<SharedVector2, float2>;

public class Vector3DotMonoNode : VectorDotTask<SharedVector3, float3>;

public class Vector4DotMonoNode : VectorDotTask<SharedVector4, float4>;

/// <inheritdoc cref="VectorLengthAction{T}"/>
public abstract class VectorLengthTask<TShared, T> : MonoBehaviorNode where TShared : SharedVariable<T>, new() where T : unmanaged
{
    public VectorLengthMode Mode;
    public TShared A = new();
    public SharedFloat Write = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        // Shares Measure with the distance tasks, so a length equals the distance from the zero
        // vector to A under the same Mode.
        Write.Value = VectorDistanceAction<T>.Measure(WideVector.Of(A.Value), Mode);
        return TaskReturn.Success;
    }
}

public class Vector2LengthMonoNode : VectorLengthTask<SharedVector2, float2>;

public class Vector3LengthMonoNode : VectorLengthTask<SharedVector3, float3>;

public class Vector4LengthMonoNode : VectorLengthTask<SharedVector4, float4>;

/// <inheritdoc cref="VectorNormalizeAction{T}"/>
public abstract class VectorNormalizeTask<TShared, T> : MonoBehaviorNode where TShared : SharedVariable<T>, new() where T : unmanaged
{
    public TShared Vector = new();
    /// <summary>
    /// Passed to Normalise along with the vector; it is the zero vector unless content sets it.
    /// </summary>
    public TShared SafeValue = new();
    public TShared Write = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        Write.Value = VectorNormalizeAction<T>.Normalise(Vector.Value, SafeValue.Value);
        return TaskReturn.Success;
    }
}

public class Vector2NormalizeMonoNode : VectorNormalizeTask<SharedVector2, float2>;

public class Vector3NormalizeMonoNode : VectorNormalizeTask<SharedVector3, float3>;

public class Vector4NormalizeMonoNode : VectorNormalizeTask<SharedVector4, float4>;

/// <summary>
/// A stands to the left of the operator and B to the right, so swapping them changes the outcome of
/// ordered comparisons. With nothing set, it compares 0 with 0 for equality and succeeds.
/// </summary>
public class IntegerCompareMonoNode : MonoBehaviorNode
{
    public SharedInt A = new();
    public NumberCompareType Compare = NumberCompareType.Equal;
    public SharedInt B = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        NumberHelper.Compare(A.Value, Compare, B.Value) ? TaskReturn.Success : TaskReturn.Failure;
}

public class FloatCompareMonoNode : MonoBehaviorNode
{
    public SharedFloat A = new();
    public NumberCompareType Compare = NumberCompareType.Equal;
    public SharedFloat B = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        NumberHelper.Compare(A.Value, Compare, B.Value) ? TaskReturn.Success : TaskReturn.Failure;
}

/// <summary>Compares a fighter's resource with a part of one of its numbers, such as half of its maximal health.</summary>
public class ActorResourcesNumberComparerMonoNode : WorldTask
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityResourceType ResourceType;
    public NumberCompareType Compare = NumberCompareType.Equal;
    public EntityNumberTypes NumberType;
    /// <summary>
    /// Starts at 1 because a new SharedFloat holds 0, which as a factor would cancel the number;
    /// 0.5 stands for half of it.
    /// </summary>
    public SharedFloat Times = new() { Value = 1 };
    public SharedFloat Plus = new();

    /// <summary>
    /// Times and Plus are read anew at each update, so changes made by earlier tasks count. The
    /// action's own result becomes the task's, but WorldTask already returns Failure before this
    /// point if there is no world, so a Failure does not prove that a comparison took place.
    /// </summary>
    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) => call.Run(new ActorResourcesNumberComparerAction
    {
        Entity = Entity,
        ResourceType = ResourceType,
        Compare = Compare,
        NumberType = NumberType,
        Times = Times.Value,
        Plus = Plus.Value,
    });
}
