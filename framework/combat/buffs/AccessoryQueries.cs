using Engine.Entities;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

public enum JobInvokeType { Attach, Detach, Reset }

/// <summary>
/// A job for accessories that are spawned, reset or disposed. It must run on one worker, because it changes their parents.
/// </summary>
internal interface IAccessoryJob : IBatchJob
{
    JobInvokeType Invoke { get; set; }
}

/// <summary>The queries for accessories with a certain component, by the events of their lives.</summary>
internal struct AccessoryQueries(in SystemState state, ComponentType type)
{
    public readonly EntityQuery Creating = state.Begin().Spawning().All(type).Finish(state);
    public readonly EntityQuery Active = state.Begin().Active().All(type).Finish(state);
    private readonly EntityQuery _destroying = state.Begin().Disposing().All(type).Finish(state);
    private readonly EntityQuery _resets = state.Begin().Active().All<EntityReseting>().Finish(state);

    public readonly void Dispatch<T>(ref SystemState state, T job) where T : struct, IAccessoryJob
    {
        Dispatch(ref state, job, JobInvokeType.Attach, Creating);
        // Accessories are also reset together with their parents.
        if (!_resets.IsEmpty)
            Dispatch(ref state, job, JobInvokeType.Reset, Active);
        Dispatch(ref state, job, JobInvokeType.Detach, _destroying);
    }

    private static void Dispatch<T>(ref SystemState state, T job, JobInvokeType invoke, EntityQuery query) where T : struct, IAccessoryJob
    {
        if (query.IsEmpty)
            return;
        job.Invoke = invoke;
        state.Dispatch(job, query, parallel: false);
    }
}

/// <summary>Finds the parents of accessories.</summary>
internal unsafe struct AccessoryParents(in SystemState state)
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<EntityReseting> _resets = state.GetComponentHandle<EntityReseting>(isReadOnly: true);

    public JobInvokeType Invoke;

    /// <summary>Finds an accessory and its parent. False if there is nothing to do.</summary>
    public readonly bool TryFind(ChunkView batch, int row, out EntityNode* accessory, out EntityNode* parent)
    {
        accessory = _world->Nodes[batch.Get(default(EntityHandle))[row]];
        parent = null;
        if (accessory->Parent.IsNull)
            return false;
        if (!_world->Nodes.TryGet(accessory->Parent, out parent, EntityRequireLevel.NotNull))
        {
            Log.Error($"{accessory->Parent} doesn't match Node {accessory->Entity}");
            return false;
        }
        return Invoke != JobInvokeType.Reset || batch.Has(_resets) || HasNewNumbers(parent);
    }

    public static void Report(EntityNode* accessory, EntityNode* parent, Exception exception) =>
        Log.Error($"The accessory {accessory->Id} does nothing to {parent->Id}. {exception}");

    /// <summary>Whether the parent's numbers were just reloaded from the tables, which removes what accessories had added.</summary>
    private readonly bool HasNewNumbers(EntityNode* parent)
    {
        if (_world->Accessor.Get<EntityReseting>(parent, safety: true) == null)
            return false;
        var origin = _world->Accessor.GetOrigin(parent, safety: true);
        return origin != null && origin->Dynamic;
    }
}
