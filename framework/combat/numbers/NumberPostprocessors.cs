/*
 * Supplies the EntityNumber component of an entity that is being spawned, by writing it to the
 * entity's snapshot. One postprocessor takes it from an entity that already exists, and the other
 * builds it from sixteen values that are evaluated during the call. The Action classes hold the
 * authored settings for them.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>Gives a new entity the current numbers of another one.</summary>
public unsafe struct EntityNumberPostprocessor : ISpawnEntityPostprocess
{
    public Variable<EntitySelector> Entity;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer)
    {
        var entity = call.GetEntity(Entity);
        // The entity is dereferenced below, even for the second error message, so a missing one
        // has to end the call here.
        if (entity == null)
            throw new NullReferenceException("Nobody is named whose numbers a new entity could have.");
        var numbers = call.Context->Accessor.GetNumber(entity, safety: true);
        // An entity can exist without numbers. The message says that the entity with this ID lacks
        // the number component.
        if (numbers == null)
            throw new InvalidOperationException($"ID:{entity->Id}的实体缺少数值组件");
        // This is only reached if both checks pass, so a failed call writes nothing.
        writer.Write(*numbers);
    }
}

public partial class EntityNumberPostprocessorAction : SpawnEntityPostprocessWrapper<EntityNumberPostprocessor>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
}

/// <summary>Sets the numbers of a new entity one by one.</summary>
public struct EntityNumberSpecificPostprocessor : ISpawnEntityPostprocess
{
    /// <summary>
    /// The digits in a name are the index that Execute writes to, so Value3 ends up at [3]. A
    /// further number would need a field here, an entry in Execute and a field in the Action class.
    /// </summary>
    public Variable<float> Value0;
    public Variable<float> Value1;
    public Variable<float> Value2;
    public Variable<float> Value3;
    public Variable<float> Value4;
    public Variable<float> Value5;
    public Variable<float> Value6;
    public Variable<float> Value7;
    public Variable<float> Value8;
    public Variable<float> Value9;
    public Variable<float> Value10;
    public Variable<float> Value11;
    public Variable<float> Value12;
    public Variable<float> Value13;
    public Variable<float> Value14;
    public Variable<float> Value15;

    /// <summary>
    /// This writes a complete EntityNumber, so a value that was left at 0 is written as 0 and not
    /// skipped.
    /// </summary>
    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) => writer.Write(new EntityNumber(new()
    {
        [0] = call.Get(Value0),
        [1] = call.Get(Value1),
        [2] = call.Get(Value2),
        [3] = call.Get(Value3),
        [4] = call.Get(Value4),
        [5] = call.Get(Value5),
        [6] = call.Get(Value6),
        [7] = call.Get(Value7),
        [8] = call.Get(Value8),
        [9] = call.Get(Value9),
        [10] = call.Get(Value10),
        [11] = call.Get(Value11),
        [12] = call.Get(Value12),
        [13] = call.Get(Value13),
        [14] = call.Get(Value14),
        [15] = call.Get(Value15),
    }));
}

/// <summary>Sets the numbers of a new entity, in the order of <see cref="EntityNumberTypes"/>.</summary>
public partial class EntityNumberSpecificPostprocessorAction : SpawnEntityPostprocessWrapper<EntityNumberSpecificPostprocessor>
{
    /// <summary>
    /// A default of 0 can matter elsewhere: if the number that VelocitySystem uses as its speed key
    /// stays 0, a mover with a dynamic speed gets a MaxSpeed of 0 and stands still.
    /// </summary>
    public VariableInfo<float> Value0 = 0;
    public VariableInfo<float> Value1 = 0;
    public VariableInfo<float> Value2 = 0;
    public VariableInfo<float> Value3 = 0;
    public VariableInfo<float> Value4 = 0;
    public VariableInfo<float> Value5 = 0;
    public VariableInfo<float> Value6 = 0;
    public VariableInfo<float> Value7 = 0;
    public VariableInfo<float> Value8 = 0;
    public VariableInfo<float> Value9 = 0;
    public VariableInfo<float> Value10 = 0;
    public VariableInfo<float> Value11 = 0;
    public VariableInfo<float> Value12 = 0;
    public VariableInfo<float> Value13 = 0;
    public VariableInfo<float> Value14 = 0;
    public VariableInfo<float> Value15 = 0;
}
