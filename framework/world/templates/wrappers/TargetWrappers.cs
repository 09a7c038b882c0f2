using Engine.Entities;

namespace Framework.World;

/// <summary>A component that needs a target.</summary>
public abstract class TargetComponentWrapper<T> : SettingsComponentWrapper<T> where T : unmanaged, IEntityComponent
{
    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<EntityTarget>();
        base.BuildArchetypes(types);
    }
}

/// <summary>Lets a shot fly after its target.</summary>
public class TargetTraceWrapper : TargetComponentWrapper<TargetTrace>
{
    public TargetTraceOptions Options = TargetTraceOptions.LeadTrace | TargetTraceOptions.Lost2History;

    /// <summary>The point of the target that it flies to.</summary>
    public ActorStaticDummyType Dummy = ActorStaticDummyType.Chest;

    /// <summary>Farther away the target is lost.</summary>
    public float MaxRange = 100;

    protected override TargetTrace Create(CombatTick tick) => new() { MaxSq = MaxRange * MaxRange, Options = Options, Dummy = Dummy };
}

/// <summary>Lets a shot hit when its target is near.</summary>
public class TargetTriggerWrapper : TargetComponentWrapper<TargetTrigger>
{
    public TargetTriggerOptions Options = TargetTriggerOptions.DisposeWhileNoTarget;

    /// <summary>On the ground. Homing shots slow down within 1 of their aim: with less they may never reach a fast target.</summary>
    public float Range = 1;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<CollisionEvent>();
    }

    protected override TargetTrigger Create(CombatTick tick) => new() { Options = Options, RangeSq = Range * Range };
}

/// <summary>Turns a weapon to its target.</summary>
public class TargetAimingWrapper : TargetComponentWrapper<TargetAiming>
{
    public TargetAimingOptions Options = TargetAimingOptions.LeadTrace;

    /// <summary>The speed of the shot that it aims for, or the time it takes.</summary>
    public float LeadSpeed = 10;

    protected override TargetAiming Create(CombatTick tick) => new() { LeadValue = LeadSpeed, Options = Options };
}
