using Framework.World;

namespace Framework.Actions;

/// <summary>Changes the level of an entity and writes the new one.</summary>
public struct SetEntityLevelAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Level;
    public Variable<int> Plus;
    public Variable<int> Max;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        ref var level = ref call.GetComponent<EntityLevel>(Entity);
        var from = call.Get(Level);
        level = new(Math.Min((from < 0 ? level.Value : from) + call.Get(Plus), call.Get(Max)));
        call.Set(Write, level.Value);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSetEntityLevelAction : NativeInstantWrapper<SetEntityLevelAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>The level to start from; below 0 it is the current one.</summary>
    public VariableInfo<int> Level = -1;
    public VariableInfo<int> Plus = 1;
    public VariableInfo<int> Max = 100;
    public BlackboardIndexInt Write;
}
