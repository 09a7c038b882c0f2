using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Assets;
using Framework.World;

namespace Framework.Actions;

/// <summary>An authored address of a value.</summary>
public interface IBlackboardAddress
{
    /// <summary>The reason why the address is invalid, or null. Invalid addresses are refused when content is packed.</summary>
    string? FindProblem();
}

/// <summary>An authored parameter: a constant, or the address at which the value is found when the action runs.</summary>
[Authored]
public abstract class VariableAccessor : IBlackboardAddress
{
    public RoutineScope Scope;
    public int Index;

    /// <summary>The number of slots that the value takes.</summary>
    public virtual int Dimension => GetVariableDimension(Type);

    protected abstract VariableValueType Type { get; }

    public virtual string? FindProblem() => Scope switch
    {
        >= RoutineScope.MasterOriginNumber => $"Get Blackboard from {Scope} ERROR",
        _ when Scope.IsNumber() && Type is not (VariableValueType.Int or VariableValueType.Float) =>
            $"can't read {Type} from entity number",
        _ => Scope.FindProblem(Index, Dimension),
    };

    public static VariableValueType GetVariableType(Type type) => type switch
    {
        _ when type == typeof(int) || type.IsEnum && type != typeof(SpawnEntityCamp) => VariableValueType.Int,
        _ when type == typeof(int2) => VariableValueType.Int2,
        _ when type == typeof(int3) => VariableValueType.Int3,
        _ when type == typeof(int4) => VariableValueType.Int4,
        _ when type == typeof(float) => VariableValueType.Float,
        _ when type == typeof(float2) => VariableValueType.Float2,
        _ when type == typeof(float3) => VariableValueType.Float3,
        _ when type == typeof(float4) || type == typeof(Quaternion) => VariableValueType.Float4,
        _ when type == typeof(EntityAbbr) || type == typeof(EntitySerialized) => VariableValueType.EntitySerialized,
        _ when type == typeof(Entity) => VariableValueType.Entity,
        _ when type == typeof(HitResult) => VariableValueType.HitResult,
        _ when type == typeof(VersionedIndex) => VariableValueType.VersionedIndex,
        _ when type == typeof(TiledRect) => VariableValueType.TiledRect,
        _ when type == typeof(SpawnEntityCamp) => VariableValueType.EntityCamp,
        _ when type.IsPointer => VariableValueType.Pointer,
        _ => throw new NotSupportedException($"{type} is not supported"),
    };

    public static int GetVariableDimension(Type type) => GetVariableDimension(GetVariableType(type));

    public static int GetVariableDimension(VariableValueType type) => type switch
    {
        >= VariableValueType.Int and <= VariableValueType.EntityCamp => 1,
        >= VariableValueType.Int2 and <= VariableValueType.Pointer => 2,
        VariableValueType.Int3 or VariableValueType.Float3 => 3,
        >= VariableValueType.Int4 and <= VariableValueType.TiledRect => 4,
        _ => throw new NotSupportedException($"{type} is not supported"),
    };

    protected BlackboardAccessor Address => new(Scope, Index, Dimension, Type);
}

/// <summary>A parameter with a plain value. Content may contain the value alone: <c>"Speed": 5</c>.</summary>
public class VariableInfo<T> : VariableAccessor where T : unmanaged
{
    private static readonly VariableValueType TypeOfValue = GetVariableType(typeof(T));

    public T Value;

    protected override VariableValueType Type => TypeOfValue;

    /// <summary>The constant 0.</summary>
    public static VariableInfo<T> None => new();

    public static VariableInfo<T> Constant(T value) => new() { Value = value };

    public static VariableInfo<T> Blackboard(int index, RoutineScope scope) => new() { Scope = scope, Index = index };

    public static implicit operator VariableInfo<T>(T value) => Constant(value);

    public static implicit operator Variable<T>(VariableInfo<T> info) => new(info.Address, info.Value);
}

/// <summary>A parameter that refers to an entity. Content may contain a constant alone: <c>"Entity": "Master"</c>.</summary>
public class VariableEntitySelector : VariableAccessor
{
    public TrackTargetType Value;
    public EntityRelation Relation;

    protected override VariableValueType Type => VariableValueType.EntitySerialized;

    /// <summary>The entity that the track runs on.</summary>
    public static VariableEntitySelector ConstantMySelf => TrackTargetType.My;

    public static VariableEntitySelector ConstantMaster => TrackTargetType.Master;

    public static VariableEntitySelector Constant(TrackTargetType target, EntityRelation relation) =>
        new() { Value = target, Relation = relation };

    public static VariableEntitySelector Blackboard(RoutineScope scope, int index) => new() { Scope = scope, Index = index };

    public static implicit operator VariableEntitySelector(TrackTargetType target) => Constant(target, EntityRelation.Self);

    /// <summary>Converts the parameter. A missing one refers to no entity.</summary>
    public static implicit operator Variable<EntitySelector>(VariableEntitySelector? selector) =>
        selector == null ? default : new(selector.Address, new(selector.Value, selector.Relation));
}

/// <summary>A parameter that refers to a kind of entity by its asset.</summary>
[Authored]
public class VariableEntityReference : IBlackboardAddress
{
    public EntityDataAssetReference? Asset;
    public RoutineScope Scope;
    public int Index;

    public string? FindProblem() => new VariableInfo<int> { Scope = Scope, Index = Index }.FindProblem();

    public static implicit operator VariableEntityReference(EntityDataAssetReference asset) => new() { Asset = asset };

    /// <summary>Converts the parameter to the id of the kind; 0 for none.</summary>
    public static implicit operator Variable<int>(VariableEntityReference info) => new(
        new(info.Scope, info.Index, 1, VariableValueType.Int),
        info.Scope == RoutineScope.None ? info.Asset.GetAssetIdentity() : info.Index);
}

/// <summary>
/// A number in a formula: a fighter's number, multiplied by a factor, plus a constant. Content may contain a constant alone.
/// </summary>
public class VariableFormulaNumberAccessor : VariableAccessor
{
    public FormulaNumberSourceType Source = FormulaNumberSourceType.ConstantZero;
    public EntityNumberTypes Number;
    public float Times = 1;
    public float Plus;

    protected override VariableValueType Type => VariableValueType.Float;

    public static implicit operator VariableFormulaNumberAccessor(float value) => new() { Plus = value };

    public static implicit operator Variable<FormulaNumberAccessor>(VariableFormulaNumberAccessor info) => new(
        info.Address, new() { Source = info.Source, Number = info.Number, Times = info.Times, Plus = info.Plus });
}

public abstract class VariableInfoObject : VariableAccessor
{
    public override int Dimension => 1;

    protected override VariableValueType Type => VariableValueType.Pointer;
}

/// <summary>A parameter of actions that run on the main thread.</summary>
public class VariableInfoObject<T> : VariableInfoObject where T : class
{
    public T? Value;
}
