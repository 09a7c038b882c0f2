using Engine.Entities;

namespace Framework.World;

/// <summary>Gives a kind of entity a component that needs a target.</summary>
public abstract class TargetComponentWrapper<T> : SettingsComponentWrapper<T> where T : unmanaged, IEntityComponent
{
    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<EntityTarget>();
        base.BuildArchetypes(types);
    }
}

/// <summary>Makes a shot fly after its target.</summary>
public class TargetTraceWrapper : TargetComponentWrapper<TargetTrace>
{
    public TargetTraceOptions Options = TargetTraceOptions.LeadTrace | TargetTraceOptions.Lost2History;

    /// <summary>The point of the target that the shot flies to.</summary>
    public ActorStaticDummyType Dummy = ActorStaticDummyType.Chest;

    /// <summary>The distance from which on the target is lost.</summary>
    public float MaxRange = 100;

    protected override TargetTrace Create(CombatTick tick) => new() { MaxSq = MaxRange * MaxRange, Options = Options, Dummy = Dummy };
}

/// <summary>Makes a shot hit when it is near its target.</summary>
public class TargetTriggerWrapper : TargetComponentWrapper<TargetTrigger>
{
    public TargetTriggerOptions Options = TargetTriggerOptions.DisposeWhileNoTarget;

    /// <summary>
    /// The range on the ground. Homing shots slow down within 1 unit of their target, so with a smaller range they may never reach a fast
    /// one.
    /// </summary>
    public float Range = 1;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<CollisionEvent>();
    }

    protected override TargetTrigger Create(CombatTick tick) => new() { Options = Options, RangeSq = Range * Range };
}

/// <summary>Turns a weapon towards its target.</summary>
public class TargetAimingWrapper : TargetComponentWrapper<TargetAiming>
{
    public TargetAimingOptions Options = TargetAimingOptions.LeadTrace;

    /// <summary>The speed of the shot that is aimed, or its flight time.</summary>
    public float LeadSpeed = 10;

    protected override TargetAiming Create(CombatTick tick) => new() { LeadValue = LeadSpeed, Options = Options };
}
