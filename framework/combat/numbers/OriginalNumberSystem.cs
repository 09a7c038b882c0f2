/*
 * Copies the numbers of the tables into entities in two passes per update: one over spawning
 * entities, which also clears gains and fills unset resources, and one over active entities that
 * are being reset. OnCreate finds the OriginalNumberManager once and builds a single InitializeJob
 * around its map and buffer, so the manager's Initialize must have run by then. OnUpdate
 * dispatches that job for each query that isn't empty, and only RestoreResources differs between
 * the two.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// The job replaces the whole current value, so if it ran after the accessories it would wipe out
/// what they added.
/// </summary>
[RunsBefore(typeof(AccessorySystemWrapper), typeof(AccessoryNumberModiferSystemWrapper))]
public class OriginalNumberSystemWrapper : UnmanagedCombatSystemWrapper<OriginalNumberSystem>;

/// <summary>
/// Gives new and reset entities their numbers from the tables, to which accessories add, and full health to new ones.
/// </summary>
public struct OriginalNumberSystem : IUnmanagedSystem
{
    private EntityQuery _query;
    private EntityQuery _resetQuery;
    private InitializeJob _initialize;

    public void OnCreate(ref SystemState state)
    {
        // Only the origin and the current numbers are required. Levels, gains and resources are
        // optional, which is why the job checks their spans for being empty.
        _query = state.Begin().Spawning().All<EntityNumberOrigin, EntityNumber>().Finish(state);
        _resetQuery = state.Begin().Active().All<EntityNumberOrigin, EntityNumber, EntityReseting>().Finish(state);
        var world = state.EntityManager.GetManaged<WorldNodeContext>(state.GetSingletonEntity<CombatTime>());
        _initialize = new(state, world!.Value.FindComponent<OriginalNumberManager>(bParent: true));
    }

    public void OnUpdate(ref SystemState state)
    {
        if (!_query.IsEmpty)
            state.Dispatch(_initialize with { RestoreResources = true }, _query);
        if (!_resetQuery.IsEmpty)
            state.Dispatch(_initialize, _resetQuery);
    }

    public struct InitializeJob(in SystemState state, OriginalNumberManager? manager) : IBatchJob
    {
        private readonly ParallelHashMap<long, int> _dic = manager?.Dic ?? default;
        private readonly UnmanagedBuffer<OriginalNumberItem> _numbers = manager?.Numbers ?? default;
        private readonly ComponentHandle<EntityId> _ids = state.GetComponentHandle<EntityId>(isReadOnly: true);
        private readonly ComponentHandle<EntityLevel> _levels = state.GetComponentHandle<EntityLevel>(isReadOnly: true);
        private readonly ComponentHandle<EntityNumberOrigin> _origins = state.GetComponentHandle<EntityNumberOrigin>();
        private readonly ComponentHandle<EntityNumber> _current = state.GetComponentHandle<EntityNumber>();
        private readonly ComponentHandle<EntityNumberGains> _gains = state.GetComponentHandle<EntityNumberGains>();
        private readonly ComponentHandle<EntityResources> _resources = state.GetComponentHandle<EntityResources>();

        /// <summary>Whether the entities are new or restored, and not reset.</summary>
        public bool RestoreResources;

        public readonly void Execute(ChunkView batch, int index)
        {
            var ids = batch.Get(_ids);
            var levels = batch.Get(_levels);
            var origins = batch.Get(_origins);
            var current = batch.Get(_current);
            var gains = batch.Get(_gains);
            var resources = batch.Get(_resources);
            for (var i = 0; i < ids.Length; i++)
            {
                // The accessories of a restored fighter will add their amounts again.
                if (RestoreResources && !gains.IsEmpty)
                    gains[i].Clear(ref current[i]);
                if (origins[i].Dynamic)
                {
                    // With 100 levels per kind, id 12 at level 3 gives 1203, and without a level
                    // component 1200. Keys stay distinct only for levels from 0 to 99.
                    var key = OriginalNumberManager.GetKey(ids[i].Value, levels.IsEmpty ? 0 : levels[i].Value);
                    // If the key is missing, the entity keeps its numbers, and a new one still
                    // gets its resources from them.
                    if (_dic.TryGetValue(key, out var found))
                    {
                        // Starts from the origin and not from the current value, which may contain
                        // gains. The result becomes the new origin, from which a later reset
                        // starts.
                        current[i].Value = _Apply(origins[i].Value, _numbers.Get(found).Value);
                        origins[i].Value = current[i].Value;
                        // The replaced value holds no gains any more, so their record must be
                        // emptied with it.
                        if (!gains.IsEmpty)
                            gains[i] = default;
                    }
                    else
                        Log.Error($"can't find number by key = {key}");
                }
                // Must come after the lookup, since the maximums are read from the final current
                // value.
                if (RestoreResources && !resources.IsEmpty)
                    Fill(ref resources[i], current[i].Value);
            }
        }

        /// <summary>
        /// Works on a copy of the numbers. With an authored MAX_HP of 100, a stored NaN leaves 100,
        /// while a stored 250 or 0 replaces it.
        /// </summary>
        private static EntityNumberElements _Apply(EntityNumberElements numbers, in EntityNumberElements stored)
        {
            for (var type = EntityNumberTypes.MAX_HP; type < EntityNumberTypes.MAX_NONE; type++)
            {
                if (!float.IsNaN(stored[type]))
                    numbers[type] = stored[type];
            }
            return numbers;
        }

        /// <summary>
        /// Negative means unset: Hp of -1 with a MAX_HP of 120.7 becomes 120, as the cast cuts the
        /// fraction, while 0 or 50 stays.
        /// </summary>
        private static void Fill(ref EntityResources resources, in EntityNumberElements numbers)
        {
            if (resources.Hp < 0)
                resources.Hp = (int)numbers.MAX_HP;
            if (resources.Mp < 0)
                resources.Mp = (int)numbers.MAX_MP;
        }
    }
}
