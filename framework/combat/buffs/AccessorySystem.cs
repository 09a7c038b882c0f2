using Engine.Entities;
using Framework.World;

namespace Framework.Combat;

public class AccessorySystemWrapper : UnmanagedCombatSystemWrapper<AccessorySystem>;

/// <summary>
/// Applies the effects of accessories to their parents, from the tick in which they are spawned or restored until they are disposed.
/// </summary>
public struct AccessorySystem : IUnmanagedSystem
{
    private AccessoryQueries _queries;
    private AccessoryJob _job;
    private bool _hadNewcomers;

    public void OnCreate(ref SystemState state)
    {
        _queries = new(state, ComponentType.ReadOnly<AccessoryAttachment>());
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state)
    {
        // An accessory that was spawned together with its parent may have to wait for the parent's body.
        if (_hadNewcomers)
            state.Dispatch(_job with { IsSecondTry = true }, _queries.Active, parallel: false);
        _hadNewcomers = !_queries.Creating.IsEmpty;
        _queries.Dispatch(ref state, _job);
    }
}

/// <summary>Attaches, resets and detaches the accessories of a chunk.</summary>
public unsafe struct AccessoryJob(in SystemState state) : IAccessoryJob
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly BufferHandle<AccessoryAttachment> _attachments = state.GetBufferHandle<AccessoryAttachment>();
    private AccessoryParents _parents = new(state);

    /// <summary>Whether the job only attaches what couldn't be attached before.</summary>
    public bool IsSecondTry;

    public JobInvokeType Invoke { readonly get => _parents.Invoke; set => _parents.Invoke = value; }

    public readonly void Execute(ChunkView batch, int index)
    {
        var attachments = batch.Get(_attachments);
        for (var i = 0; i < batch.Count; i++)
        {
            if (!_parents.TryFind(batch, i, out var accessory, out var parent))
                continue;
            foreach (ref var attachment in attachments[i].AsSpan())
            {
                try { Apply(ref attachment, accessory, parent); }
                catch (Exception exception) { AccessoryParents.Report(accessory, parent, exception); }
            }
        }
    }

    private readonly void Apply(ref AccessoryAttachment attachment, EntityNode* accessory, EntityNode* parent)
    {
        fixed (AccessoryAttachment* address = &attachment)
        {
            switch (Invoke)
            {
                case JobInvokeType.Attach when !IsSecondTry || attachment.Instance == 0:
                    // A restored attachment keeps its number, to which the changes on its parent refer.
                    if (attachment.Instance == 0)
                        attachment.Instance = _world->Spawner.TaskIdentityGetter.Get();
                    else
                        _world->Spawner.TaskIdentityGetter.Pass(attachment.Instance);
                    attachment.OnAttach(address, accessory, parent, &_world->Accessor);
                    break;
                case JobInvokeType.Detach:
                    attachment.OnDetach(address, accessory, parent, &_world->Accessor);
                    break;
                case JobInvokeType.Reset when attachment.OnReset != null:
                    attachment.OnReset(address, accessory, parent, &_world->Accessor);
                    break;
            }
        }
    }
}
