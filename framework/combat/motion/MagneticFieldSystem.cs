using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>Lets a kind of entity attract or repel the movers around it.</summary>
public class MagneticFieldWrapper : SettingsComponentWrapper<MagneticField>
{
    /// <summary>The movers that are affected, as seen from the entity's camp.</summary>
    public EntityClassifyFilterList Filters = [];

    public TimeVibrate TimeVibrate = new() { Type = VibrateType.Constant };

    /// <summary>The strength at the lowest and at the highest point of the pulse. A negative strength attracts.</summary>
    public float2 Acceleration = new(10, 10);

    /// <summary>The inner and the outer radius of the affected ring.</summary>
    public float2 Range = new(1, 10);

    /// <summary>The change of the strength with each unit of distance.</summary>
    public float Attenuation;

    /// <summary>The seconds from the entity's birth until the field acts.</summary>
    public float Delay;

    protected override MagneticField Create(CombatTick tick) => new()
    {
        Filter = ClassifyHelper.GetClassifyFilter(Filters),
        TimeVibrate = TimeVibrate,
        RangeSq = Range * Range,
        Acceleration = Acceleration,
        Attenuation = Attenuation,
        Delay = tick.Convert2Frame(Delay),
    };
}

public class MagneticFieldSystemWrapper : UnmanagedCombatSystemWrapper<MagneticFieldSystem>
{
    /// <summary>The most fields that can act at once.</summary>
    public int Capacity = 64;

    /// <summary>The gravity for movers that receive it, in units per second squared.</summary>
    public float3 Gravity = new(0, -9.8f, 0);

    protected override void UpdateData(ref MagneticFieldSystem system)
    {
        system.Initialize(Capacity);
        system.Gravity = Gravity;
    }
}

/// <summary>Applies magnetic fields and gravity to movers.</summary>
public unsafe struct MagneticFieldSystem : IUnmanagedSystem
{
    public float3 Gravity;
    private UnmanagedBuffer<MagneticFieldWrapper> _active;
    private EntityQuery _fields;
    private EntityQuery _movers;
    private MagneticPrepareJob _prepare;
    private MagneticJob _push;

    public void Initialize(int capacity) => _active = new(capacity, AllocatorKind.Persistent);

    public void OnCreate(ref SystemState state)
    {
        _fields = state.Begin().Active().All<MagneticField, EntityClassify, Translation>().Finish(state);
        _movers = state.Begin().Active().All<EntityClassify, Acceleration, Movement>().All<Translation>().Finish(state);
        _prepare = new(state);
        _push = new(state);
    }

    public void OnUpdate(ref SystemState state)
    {
        _active.Clear();
        // The fields are collected by one worker: in another order their sum could differ in the last bit.
        state.Dispatch(_prepare with { Active = _active }, _fields, parallel: false);
        state.Dispatch(_push with { Active = _active, Gravity = Gravity }, _movers);
    }

    public void OnDestroy(ref SystemState state) => _active.Dispose();

    /// <summary>A field that acts in this tick.</summary>
    public struct MagneticFieldWrapper
    {
        /// <summary>The movers that are affected, in absolute camps.</summary>
        public EntityClassifyFilter Filter;

        /// <summary>The strength in this tick. A negative one attracts.</summary>
        public float Acceleration;
        public float Attenuation;
        public float3 Center;
        public float2 RangeSq;
    }

    /// <summary>Collects the fields that act in this tick.</summary>
    public struct MagneticPrepareJob(in SystemState state) : IBatchJob
    {
        private const float SmallestPulse = 0.01f;

        public UnmanagedBuffer<MagneticFieldWrapper> Active;
        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly ComponentHandle<MagneticField> _fields = state.GetComponentHandle<MagneticField>(isReadOnly: true);
        private readonly ComponentHandle<EntityClassify> _classifies = state.GetComponentHandle<EntityClassify>(isReadOnly: true);
        private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>(isReadOnly: true);
        private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);

        public readonly void Execute(ChunkView batch, int index)
        {
            var fields = batch.Get(_fields);
            var classifies = batch.Get(_classifies);
            var lived = batch.Get(_lived);
            var translations = batch.Get(_translations);
            for (var i = 0; i < fields.Length; i++)
            {
                ref var field = ref fields[i];
                var frames = _world->Time.Frame - lived[i].Birth - field.Delay;
                if (frames < 1)
                    continue;
                var pulse = field.TimeVibrate.Evaluate(_world->Tick.Delta * frames);
                var strength = field.Acceleration.X + pulse * (field.Acceleration.Y - field.Acceleration.X);
                // A pulse without a period can give NaN.
                if (CombatUtility.IsZero(pulse, SmallestPulse) || !float.IsFinite(strength))
                    continue;
                Active.Add(new MagneticFieldWrapper
                {
                    Filter = field.Filter.Abs(classifies[i].Camp),
                    Acceleration = strength,
                    Attenuation = field.Attenuation,
                    Center = translations[i].Value,
                    RangeSq = field.RangeSq,
                });
            }
        }
    }

    /// <summary>Adds up the forces on each mover.</summary>
    public struct MagneticJob(in SystemState state) : IBatchJob
    {
        private const float SmallestGravity = 0.01f;
        private const float SmallestAttenuation = 0.001f;

        /// <summary>The smallest distance that is used. A mover that is nearer counts as being straight ahead of the field.</summary>
        private const float SmallestDistance = 0.05f;

        public UnmanagedBuffer<MagneticFieldWrapper> Active;
        public float3 Gravity;
        private readonly ComponentHandle<EntityClassify> _classifies = state.GetComponentHandle<EntityClassify>(isReadOnly: true);
        private readonly ComponentHandle<Movement> _movements = state.GetComponentHandle<Movement>(isReadOnly: true);
        private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
        private readonly ComponentHandle<Acceleration> _accelerations = state.GetComponentHandle<Acceleration>();

        public readonly void Execute(ChunkView batch, int index)
        {
            if (Active.Count == 0 && CombatUtility.IsZero(Gravity, SmallestGravity))
                return;
            var classifies = batch.Get(_classifies);
            var movements = batch.Get(_movements);
            var translations = batch.Get(_translations);
            var accelerations = batch.Get(_accelerations);
            for (var i = 0; i < accelerations.Length; i++)
            {
                foreach (ref var field in Active.AsArray())
                {
                    if (field.Filter.Have(classifies[i]))
                        accelerations[i].Value += Push(field, translations[i].Value - field.Center);
                }
                if (movements[i].HasOptions(MovementOptions.ReceiveGravity))
                    accelerations[i].Value += Gravity;
            }
        }

        private static float3 Push(in MagneticFieldWrapper field, float3 offset)
        {
            var distanceSq = Mathematics.Dot(offset, offset);
            if (!(distanceSq > field.RangeSq.X && distanceSq < field.RangeSq.Y))
                return default;
            var distance = SmallestDistance;
            var away = new float3(0, 0, 1);
            if (distanceSq > SmallestDistance * SmallestDistance)
            {
                distance = MathF.Sqrt(distanceSq);
                away = offset / distance;
            }
            var factor = CombatUtility.IsZero(field.Attenuation, SmallestAttenuation) ? 1 : 1 + field.Attenuation * distance;
            return away * factor * field.Acceleration;
        }
    }
}
