using System.Runtime.CompilerServices;
using Engine.Content;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>
/// Requests a new entity, which exists from the next tick on. Nothing is spawned if its parent, group or target is being disposed.
/// </summary>
public unsafe struct SpawnEntityAction : INativeAction
{
    public Variable<int> Entity;
    public Variable<int> Count;
    public Variable<EntitySelector> Parent;
    public Variable<EntitySelector> Group;
    public Variable<EntitySelector> Target;
    public Variable<SpawnEntityCamp> Camp;
    public BlackboardAccessor Write;

    /// <summary>The number of post-processors, whose records follow this one.</summary>
    public int Postprocess;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var kind = call.Get(Entity);
        if (kind == 0 || call.Get(Count) <= 0 || !TryGet(call, Parent, out var parent) || !TryGet(call, Group, out var group)
            || !TryGet(call, Target, out var target))
            return NativeActionNodeReturn.Succeed;
        var camp = call.Context->GetVariable(call.Track, Camp, parent, group, target);
        var spawner = call.Context->Spawner;
        var instance = spawner.TaskIdentityGetter.Get();
        using var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Temporary, spawner.Serializer);
        writer.Spawn(kind, instance, parent, group, new EntityClassify(camp), target);
        _Process(call, call.Action->Body<SpawnEntityAction>() + 1, Postprocess, writer);
        spawner.AddSnap(writer.Snap, EntitySnapType.Create);
        call.Set(Write, new EntitySerialized(instance));
        return NativeActionNodeReturn.Succeed;
    }

    private static void _Process(in NativeActionCall call, void* first, int count, EntitySnapWriter writer)
    {
        for (var record = (SpawnEntityPostprocessRecord*)first; count > 0; count--)
            record = record->Run(call, writer);
    }

    private static bool TryGet(in NativeActionCall call, in Variable<EntitySelector> selector, out EntityNode* entity)
    {
        entity = call.GetEntity(selector);
        return entity == null || !entity->NeedDispose;
    }
}

public unsafe class SkillSpawnEntityAction : NativeInstantWrapper<SpawnEntityAction>, IAssetCollector
{
    public VariableEntityReference Entity = new();

    /// <summary>Whether to spawn an entity: 0 spawns none, any other number one.</summary>
    public VariableInfo<int> Count = 1;
    public VariableEntitySelector? Parent;
    public VariableEntitySelector? Group;
    public VariableEntitySelector? Target;
    public VariableInfo<SpawnEntityCamp> Camp = SpawnEntityCamp.Parent;

    /// <summary>The place to which the new entity is written for later actions.</summary>
    public BlackboardIndexEntityAbbr Write;

    /// <summary>Changes to the new entity, such as its position.</summary>
    public SpawnEntityPostprocessList Postprocess = [];

    public override int NativeCount => NativeAction.Need(_bytes, NativeAction.SIZE);

    private int _bytes => sizeof(SpawnEntityAction) + Postprocess.Sum(one => one.Bytes);

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Entity.Asset]);

    protected override void SetNativeData(ref SpawnEntityAction data, in NativeActionCreateEssential essential)
    {
        CheckCamp();
        data = new()
        {
            Entity = Entity,
            Count = Count,
            Parent = Parent,
            Group = Group,
            Target = Target,
            Camp = Camp,
            Write = Write,
            Postprocess = Postprocess.Count,
        };
        var record = (byte*)Unsafe.AsPointer(ref data) + sizeof(SpawnEntityAction);
        foreach (var one in Postprocess)
            record += one.Create(record);
    }

    private void CheckCamp()
    {
        var model = Camp.Value switch
        {
            SpawnEntityCamp.Parent or SpawnEntityCamp.ParentInverse => Parent,
            SpawnEntityCamp.Group or SpawnEntityCamp.GroupInverse => Group,
            SpawnEntityCamp.Target or SpawnEntityCamp.TargetInverse => Target,
            _ => VariableEntitySelector.ConstantMySelf,
        };
        if (Camp.Scope == RoutineScope.None && model is null or { Scope: RoutineScope.None, Value: TrackTargetType.None })
            throw new ArgumentException($"The new entity is to have the camp of its {Camp.Value}, but there is none.");
    }
}
