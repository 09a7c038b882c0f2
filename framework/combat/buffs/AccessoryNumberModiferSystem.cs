using Engine.Content;
using Engine.Entities;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>What an accessory adds to the numbers of its parent: constants, or what it finds on either of them when it comes.</summary>
public class AccessoryNumberModiferWrapper : ComponentWrapper
{
    public Modifer[] Modifers = [];

    public override void BuildArchetypes(List<ComponentType> types)
    {
        if (Modifers.Length > 0)
            types.Attach<AccessoryNumberModifer>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        if (Modifers.Length > 0)
            build.AddBuffer(Array.ConvertAll(Modifers, modifer => (AccessoryNumberModifer)modifer));
    }

    [Authored]
    public class Modifer
    {
        /// <summary>Which number of the parent grows.</summary>
        public EntityNumberTypes Property;

        public AccessoryAmount Data = 0;

        public static implicit operator AccessoryNumberModifer(Modifer modifer) =>
            new() { Property = modifer.Property, Data = modifer.Data };
    }
}

/// <summary>By how much a number grows. Here the master is the accessory, and the track its parent: there are no others.</summary>
public class AccessoryAmount : VariableInfo<float>
{
    public static implicit operator AccessoryAmount(float value) => new() { Value = value };

    public override string? FindProblem() => Scope switch
    {
        RoutineScope.None or RoutineScope.MasterProperty or RoutineScope.TrackProperty or RoutineScope.MasterNumber
            or RoutineScope.TrackNumber or RoutineScope.MasterOriginNumber or RoutineScope.TrackOriginNumber =>
            Scope.FindProblem(Index, Dimension),
        _ => $"an accessory has no {Scope}",
    };
}

public class AccessoryNumberModiferSystemWrapper : UnmanagedCombatSystemWrapper<AccessoryNumberModiferSystem>;

/// <summary>Adds those numbers when accessories come or are reset, and takes the last ones away when they go.</summary>
public struct AccessoryNumberModiferSystem : IUnmanagedSystem
{
    private AccessoryQueries _queries;
    private AccessoryNumberModiferJob _job;

    public void OnCreate(ref SystemState state)
    {
        _queries = new(state, ComponentType.ReadOnly<AccessoryNumberModifer>());
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => _queries.Dispatch(ref state, _job);
}

public unsafe struct AccessoryNumberModiferJob(in SystemState state) : IAccessoryJob
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly BufferHandle<AccessoryNumberModifer> _modifers = state.GetBufferHandle<AccessoryNumberModifer>();
    private AccessoryParents _parents = new(state);

    public JobInvokeType Invoke { readonly get => _parents.Invoke; set => _parents.Invoke = value; }

    public readonly void Execute(ChunkView batch, int index)
    {
        var modifers = batch.Get(_modifers);
        for (var i = 0; i < batch.Count; i++)
        {
            if (!_parents.TryFind(batch, i, out var accessory, out var parent))
                continue;
            try
            {
                foreach (ref var modifer in modifers[i].AsSpan())
                    Apply(ref modifer, accessory, parent);
            }
            catch (Exception exception) { AccessoryParents.Report(accessory, parent, exception); }
        }
    }

    private readonly void Apply(ref AccessoryNumberModifer modifer, EntityNode* accessory, EntityNode* parent)
    {
        if (Invoke == JobInvokeType.Detach)
        {
            _world->Accessor.AddGain(parent, modifer.Property, -modifer.AppliedValue);
            return;
        }
        // A restored one adds what it did before.
        if (Invoke == JobInvokeType.Reset || modifer.AppliedValue == 0)
            modifer.AppliedValue = GetVariable(modifer.Data, accessory, parent);
        _world->Accessor.AddGain(parent, modifer.Property, modifer.AppliedValue);
    }

    private readonly float GetVariable(in Variable<float> data, EntityNode* accessory, EntityNode* parent)
    {
        var slot = data.Accessor.Index;
        return data.Accessor.Scope switch
        {
            RoutineScope.None => data.Value,
            RoutineScope.MasterProperty => GetProperty(accessory, slot),
            RoutineScope.TrackProperty => GetProperty(parent, slot),
            RoutineScope.MasterNumber => GetNumber(accessory, slot),
            RoutineScope.TrackNumber => GetNumber(parent, slot),
            RoutineScope.MasterOriginNumber => GetOrigin(accessory, slot),
            RoutineScope.TrackOriginNumber => GetOrigin(parent, slot),
            _ => throw new NotSupportedException(data.Accessor.Scope.ToString()),
        };
    }

    // What an entity doesn't have counts as 0.

    private readonly float GetProperty(EntityNode* entity, int slot)
    {
        var blackboard = _world->Accessor.GetBlackboard(entity, safety: true);
        return blackboard == null ? 0 : blackboard->GetProperty<float>(slot);
    }

    private readonly float GetNumber(EntityNode* entity, int slot)
    {
        var numbers = _world->Accessor.GetNumber(entity, safety: true);
        return numbers == null ? 0 : numbers->Value[slot];
    }

    private readonly float GetOrigin(EntityNode* entity, int slot)
    {
        var numbers = _world->Accessor.GetOrigin(entity, safety: true);
        return numbers == null ? 0 : numbers->Value[slot];
    }
}
