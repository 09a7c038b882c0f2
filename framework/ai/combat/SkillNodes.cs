using Engine.Content;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>
/// Writes the next skill that a unit should launch: the one with the highest priority that is ready and passes a filter.
/// </summary>
public unsafe struct SelectAvailableSkillAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityFilterCombination Filter;
    public BlackboardIndexEntity Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var master = call.GetEntity(Entity);
        var highest = int.MinValue;
        var best = default(EntityAbbr);
        foreach (EntityNode* skill in master->Children)
        {
            var launcher = call.Accessor.GetLauncher(skill, safety: true);
            if (launcher == null || !launcher->Active || launcher->Priority <= highest || !Filter.Pass(master, skill))
                continue;
            highest = launcher->Priority;
            best = skill;
        }
        if (best.IsNull)
            return NativeActionNodeReturn.Failed;
        call.Set(Write, best);
        return NativeActionNodeReturn.Succeed;
    }
}

public class SelectAvailableSkillNode : NativeBehaviorNode<SelectAvailableSkillAction>, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;

    /// <summary>The filter for skills. Without it all pass.</summary>
    public EntityFilterCombinationAssetReference? Filter;
    public BlackboardIndexEntity Write;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    protected override void InitializeNativeData(ref SelectAvailableSkillAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Filter = EntityFilterCombinationAssetHelper.Get(Filter), Write = Write };
}

/// <summary>
/// Makes a unit launch a skill on its own, after it has approached its target and aimed. Repeated calls don't restart the launch, unless
/// the skill or the target has changed.
/// </summary>
public unsafe struct AiLaunchInputAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<EntitySelector> Skill;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        EntityAbbr skill = call.GetEntity(Skill);
        var target = call.Accessor.GetTarget(entity)->Value;
        var launch = call.Accessor.Get<AiLaunchComponent>(entity);
        if (launch->Status == AiLaunchStatus.None || launch->Intent != skill || launch->Target != target)
            launch->Dispatch(skill);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class AiLaunchInputNode : NativeBehaviorNode<AiLaunchInputAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector? Skill;
}

/// <summary>Interrupts a unit's solo skill, and the one that it is about to launch, unless their priority is too high.</summary>
public unsafe struct InterruptSkillAction : INativeAction
{
    public Variable<EntitySelector> Entity;

    /// <summary>The priority from which on skills are not interrupted.</summary>
    public int Priority;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var solo = call.Accessor.GetSolo(entity);
        if (solo->Priority >= Priority)
            return NativeActionNodeReturn.Failed;
        call.Accessor.Get<AiLaunchComponent>(entity)->Clear();
        solo->Clear();
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class InterruptSkillNode : NativeBehaviorNode<InterruptSkillAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public int Priority = 100;
}
