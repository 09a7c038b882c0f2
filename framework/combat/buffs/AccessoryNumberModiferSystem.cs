/*
 * Adds an accessory's authored amounts to its parent's numbers and takes them away when the
 * accessory is disposed. The wrapper turns its list into a buffer on the entity template, and the
 * system dispatches one job over the entities that carry this buffer, for spawned, reset and
 * disposed accessories in turn. The job finds the parent through AccessoryParents, resolves each
 * amount and adds it as a gain. AppliedValue in the buffer remembers the amount between these
 * runs.
 */
using Engine.Content;
using Engine.Entities;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// Lists what an accessory adds to the numbers of its parent. The amounts are constants, or are read from either entity when the accessory
/// is spawned.
/// </summary>
public class AccessoryNumberModiferWrapper : ComponentWrapper
{
    public Modifer[] Modifers = [];

    public override void BuildArchetypes(List<ComponentType> types)
    {
        // Uses the same condition as BuildTemplate, so the archetype has the buffer exactly when
        // the template fills it.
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
        /// <summary>The parent's number that is changed.</summary>
        public EntityNumberTypes Property;

        public AccessoryAmount Data = 0;

        /// <summary>
        /// AppliedValue stays 0 here, which makes the first attach read the amount.
        /// </summary>
        public static implicit operator AccessoryNumberModifer(Modifer modifer) =>
            new() { Property = modifer.Property, Data = modifer.Data };
    }
}

/// <summary>
/// The amount that is added to a number. Its address can only refer to the accessory as the master, and to its parent as the track.
/// </summary>
public class AccessoryAmount : VariableInfo<float>
{
    public static implicit operator AccessoryAmount(float value) => new() { Value = value };

    /// <summary>
    /// Accepts just the scopes that GetVariable can resolve. Keep the two lists equal, or data that
    /// passes this check throws when the accessory is spawned.
    /// </summary>
    public override string? FindProblem() => Scope switch
    {
        RoutineScope.None or RoutineScope.MasterProperty or RoutineScope.TrackProperty or RoutineScope.MasterNumber
            or RoutineScope.TrackNumber or RoutineScope.MasterOriginNumber or RoutineScope.TrackOriginNumber =>
            Scope.FindProblem(Index, Dimension),
        _ => $"an accessory has no {Scope}",
    };
}

[RunsBehind(typeof(AccessorySystemWrapper))]
public class AccessoryNumberModiferSystemWrapper : UnmanagedCombatSystemWrapper<AccessoryNumberModiferSystem>;

/// <summary>Changes the numbers of the parents when accessories are spawned, reset or disposed.</summary>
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

    /// <summary>
    /// Stored in _parents, so that TryFind and Apply go by the same event. Dispatch sets it before
    /// it hands the job over.
    /// </summary>
    public JobInvokeType Invoke { readonly get => _parents.Invoke; set => _parents.Invoke = value; }

    public readonly void Execute(ChunkView batch, int index)
    {
        var modifers = batch.Get(_modifers);
        for (var i = 0; i < batch.Count; i++)
        {
            if (!_parents.TryFind(batch, i, out var accessory, out var parent))
                continue;
            // An exception ends the work on this accessory, including the rest of its modifers,
            // and the loop goes on with the next one.
            try
            {
                foreach (ref var modifer in modifers[i].AsSpan())
                    Apply(ref modifer, accessory, parent);
            }
            catch (Exception exception) { AccessoryParents.Report(accessory, parent, exception); }
        }
    }

    /// <summary>
    /// Detaching subtracts the stored amount instead of reading it again. If 12 was read from the
    /// parent at the attach, 12 is taken away later, even if the source then stands at 20. A reset
    /// reads anew and adds the whole amount without subtracting the old one, which suits a parent
    /// whose reloaded numbers have lost their gains. On attaching, 0 counts as not yet read.
    /// </summary>
    private readonly void Apply(ref AccessoryNumberModifer modifer, EntityNode* accessory, EntityNode* parent)
    {
        if (Invoke == JobInvokeType.Detach)
        {
            _world->Accessor.AddGain(parent, modifer.Property, -modifer.AppliedValue);
            return;
        }
        // A restored accessory adds the same amount as before.
        if (Invoke == JobInvokeType.Reset || modifer.AppliedValue == 0)
            modifer.AppliedValue = GetVariable(modifer.Data, accessory, parent);
        _world->Accessor.AddGain(parent, modifer.Property, modifer.AppliedValue);
    }

    /// <summary>
    /// Master scopes read from the accessory and track scopes from its parent, with the accessor's
    /// index as the slot; without a scope the constant counts. Other scopes throw, which Execute
    /// catches and reports.
    /// </summary>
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

    // If an entity lacks the component, the value is 0.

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
