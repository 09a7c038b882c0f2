/*
 * Searches the hits that HitJob recorded for an attacker and writes the value of the first
 * damaging one on the given target to the blackboard.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>Reads the damage that one entity has done to another in the last frame. Fails if there was none.</summary>
public unsafe struct GetDamageAction : INativeAction
{
    public Variable<EntitySelector> From;
    public Variable<EntitySelector> To;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // HitJob refills this list each time it runs and leaves out hits with the option
        // NoHitEvent, so those are not found here.
        var made = call.Accessor.GetHit(call.GetEntity(From))->History;
        var to = call.GetEntity(To);
        for (var i = 0; i < made.Count; i++)
        {
            // The list holds indices, which are valid only in the buffer of the tick they were
            // made in.
            var hit = call.Context->HitHistory[made[i]];
            if (hit->To != to || !HitClassifyHelper.IsClassify(hit->Result.Classify, HitClassifyFilter.Damages))
                continue;
            // The search ends at the first match instead of adding up: hits of 30 and 50 give 30.
            // Without a match, Write keeps its former content.
            call.Set(Write, hit->Result.Value);
            return NativeActionNodeReturn.Succeed;
        }
        return NativeActionNodeReturn.Failed;
    }
}

public partial class SkillGetDamageAction : NativeInstantWrapper<GetDamageAction>
{
    public VariableEntitySelector From = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector To = VariableEntitySelector.ConstantMySelf;
    public BlackboardIndexFloat Write;
}
