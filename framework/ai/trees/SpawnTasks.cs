using Engine.Content;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Framework.Ai;

/// <summary>Requests a new entity, which exists from the next tick on.</summary>
public class EntitySpawnNode : WorldTask, IAssetCollector
{
    public EntityDataAssetReference? EntityAsset;

    /// <summary>Whether to spawn an entity: 0 spawns none, any other number one.</summary>
    public SharedInt Count = new() { Value = 1 };
    public VariableEntitySelector? Parent;
    public VariableEntitySelector? Group;
    public VariableEntitySelector? Target;

    /// <summary>The entity whose path the new one follows.</summary>
    public VariableEntitySelector Path = TrackTargetType.None;

    /// <summary>The index of the path; below 0 for any of them.</summary>
    public int PathIndex = -1;
    public VariableInfo<SpawnEntityCamp> Camp = SpawnEntityCamp.Parent;

    /// <summary>The place to which the new entity is written for later tasks.</summary>
    public BlackboardIndexEntityAbbr Write;
    public SharedVector3 Position = new();

    /// <summary>Unused: new entities have the rotation of their kind.</summary>
    public SharedQuaternion Rotation = new();

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [EntityAsset]);

    protected override unsafe TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        if (EntityAsset.IsNull() || Count.Value <= 0)
            return TaskReturn.Success;
        var action = new SkillSpawnEntityAction
        {
            Entity = EntityAsset,
            Parent = Parent,
            Group = Group,
            Target = Target,
            Camp = Camp,
            Write = Write,
            Postprocess = { new EntityPositionPostprocessorAction { Position = Position.Value } },
        };
        if (call.Native.GetEntity(Path) != null)
            action.Postprocess.Add(new EntityVertexPathPostprocessorAction { Value = Path, Index = PathIndex });
        return call.Run(action);
    }
}

/// <summary>Makes an actor launch a skill on its own, after it has approached its target and aimed.</summary>
public class AiLaunchInputMonoNode : WorldTask
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector? Skill;

    protected override unsafe TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        call.Native.Accessor.Get<AiLaunchComponent>(call.Native.GetEntity(Entity), safety: true) == null
            ? TaskReturn.Failure
            : call.Run(new AiLaunchInputAction { Entity = Entity, Skill = Skill });
}

/// <summary>Launches a skill in the world's next tick.</summary>
public abstract unsafe class LaunchTask : WorldTask
{
    /// <summary>The entity that the skill acts for.</summary>
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector Skill = VariableEntitySelector.ConstantMySelf;

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var master = call.Native.GetEntity(Entity);
        var input = call.Native.Accessor.GetInput(call.Native.GetEntity(Skill), safety: true);
        if (input == null)
            return TaskReturn.Failure;
        input->Launch(master, world.Time.Frame + 1, Vector, GetTarget(call.Native));
        return TaskReturn.Success;
    }

    protected virtual float4 Vector => default;

    protected virtual EntityNode* GetTarget(in NativeActionCall call) => null;
}

public class EntityLaunchInputMonoNode : LaunchTask
{
    public SharedVector3 Dir = new();
    public SharedFloat Distance = new();

    protected override float4 Vector => new(Dir.Value, Distance.Value);
}

public class EntityLaunchInputTargetMonoNode : LaunchTask
{
    public VariableEntitySelector Target = VariableEntitySelector.ConstantMySelf;

    protected override unsafe EntityNode* GetTarget(in NativeActionCall call) => call.GetEntity(Target);
}
