/*
 * Registers a hit in two places: the hit itself goes into the buffer of the current tick, and its
 * index into the attacker's list. HitJob later walks that list, applies the attacker's modifiers
 * and hands the index to the target. No resource changes here. The wrapper checks the authored
 * resource and copies the settings.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>Lets one entity hit another. The damage system applies the hit in the same tick.</summary>
public unsafe struct HitAction : INativeAction
{
    public Variable<EntitySelector> Hit;
    public Variable<EntitySelector> To;
    public Variable<float> Value;
    public Variable<HitStatus> Status;
    public HitOptions Options;
    public HitClassify Classify;
    public HitFunctionType Function;
    public EntityResourceType Resource;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var from = call.GetEntity(Hit);
        // A missing attacker is treated as an error, while a missing target merely makes the
        // action fail.
        if (from == null)
            throw new Exception("Hit from is null");
        var to = call.GetEntity(To);
        if (to == null)
            return NativeActionNodeReturn.Failed;
        // This throws if an entity can't take part in hits, before anybody else is affected.
        var made = call.Context->Accessor.GetHit(from);
        call.Context->Accessor.GetHurt(to);

        // HitPlus and HitTimes are left out because HitJob sets them before it applies modifiers.
        var hit = new Hit
        {
            Frame = call.Time.Frame,
            From = from,
            To = to,
            Result = new(Classify, Options, Function, Resource, call.Get(Status), call.Get(Value)),
        };
        // The damage system logs that the buffer is full.
        if (!call.Context->HitWriter.TryAdd(hit, out var index))
            return NativeActionNodeReturn.Failed;
        // HitJob finds hits only through this list. The index is added after TryAdd has succeeded,
        // so that it refers to a stored hit.
        made->Write.Add(index);
        return NativeActionNodeReturn.Succeed;
    }
}

public class HitActionWrapper : NativeInstantWrapper<HitAction>
{
    public VariableEntitySelector Hit = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector To = VariableEntitySelector.ConstantMySelf;
    /// <summary>
    /// These defaults are constants. To deal the damage of a formula, Value and Status must refer
    /// to the blackboard slots that it writes.
    /// </summary>
    public VariableInfo<float> Value = 0;
    public VariableInfo<HitStatus> Status = HitStatus.Nothing;
    public HitClassify Classify = HitClassify.Physics;
    public HitFunctionType Function = HitFunctionType.MinusResources;
    public EntityResourceType Resource = EntityResourceType.Hp;
    public HitOptions Options;

    /// <summary>
    /// Copies the settings by hand, so a field added to both types needs a line here as well.
    /// </summary>
    protected override void SetNativeData(ref HitAction data, in NativeActionCreateEssential essential)
    {
        // Rejects a bad resource at creation, before a hit could carry it. MAX_NONE itself is out
        // of range.
        if (Resource is < 0 or >= EntityResourceType.MAX_NONE)
            throw new ArgumentException($"{Resource} can't be hit.");
        data.Hit = Hit;
        data.To = To;
        data.Value = Value;
        data.Status = Status;
        data.Classify = Classify;
        data.Function = Function;
        data.Resource = Resource;
        data.Options = Options;
    }
}
