using Engine.Entities;

namespace Framework.World;

/// <summary>What every kind of entity needs: what it is, and how long it lives. Times are in seconds.</summary>
public class EntityStaticWrapper : ComponentWrapper
{
    public EntityOptions Options =
        EntityOptions.ReserveSnapshot | EntityOptions.DisposeChildren | EntityOptions.DisposeMember | EntityOptions.Resetable;

    /// <summary>What happens when a parent that has one is to get another.</summary>
    public EntityExclusion Exclusion = EntityExclusion.Independent;

    /// <summary>The number by which tables and code know what it stands for.</summary>
    public int TypeId;

    /// <summary>What it can't do while it is dead.</summary>
    public EntitySwitchableAbility DeadLimitation = EntitySwitchableAbility.PhysicsBody | EntitySwitchableAbility.PhysicsTrigger
        | EntitySwitchableAbility.Behavior | EntitySwitchableAbility.Sensor | EntitySwitchableAbility.Movement;

    public EntityClassifyList Classifies = [new EntityTypeSegment { Value = EntityType.Character }];

    /// <summary>0 or less without end.</summary>
    public float LifeTime = -1;

    /// <summary>How long it lies dead before it goes.</summary>
    public float Delay;

    /// <summary>How long it lies dead before it comes back to life, if it does.</summary>
    public float Resurgence;

    public EntityTimeData GetTimes(CombatTick tick) =>
        new(tick.Convert2Limit(LifeTime), tick.Convert2Frame(Delay), tick.Convert2Frame(Resurgence));

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<EntityId>();
        types.Attach<EntityInstanceId>();
        types.Attach<EntityTypeId>();
        types.Attach<EntityNodeComponent>();
        types.Attach<EntityParent>();
        types.Attach<EntityGroup>();
        types.Attach<EntityClassify>();
        types.Attach<EntityCount>();
        types.Attach<EntityAbilitySwitch>();
        types.Attach<EntityBlackboard>();
        types.Attach<EntityCustomData>();
        types.Attach<EntityLevel>();
        types.Attach<EntityTimeData>();
        types.Attach<EntitySetting>();
    }

    /// <summary>The template system writes the values: it alone knows the numbers of the template.</summary>
    public override void BuildTemplate(EntityTemplateBuildEssential build) { }
}
