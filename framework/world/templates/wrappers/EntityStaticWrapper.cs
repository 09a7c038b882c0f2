using Engine.Entities;

namespace Framework.World;

/// <summary>The settings that every kind of entity needs: its classification and its life. Times are in seconds.</summary>
public class EntityStaticWrapper : ComponentWrapper
{
    public EntityOptions Options =
        EntityOptions.ReserveSnapshot | EntityOptions.DisposeChildren | EntityOptions.DisposeMember | EntityOptions.Resetable;

    /// <summary>What happens when a parent would get a second child of this kind.</summary>
    public EntityExclusion Exclusion = EntityExclusion.Independent;

    /// <summary>The number by which tables and code identify the entity.</summary>
    public int TypeId;

    /// <summary>The abilities that the entity has only while it lives.</summary>
    public EntitySwitchableAbility DeadLimitation = EntitySwitchableAbility.PhysicsBody | EntitySwitchableAbility.PhysicsTrigger
        | EntitySwitchableAbility.Behavior | EntitySwitchableAbility.Sensor | EntitySwitchableAbility.Movement;

    public EntityClassifyList Classifies = [new EntityTypeSegment { Value = EntityType.Character }];

    /// <summary>The life time; 0 or less for no limit.</summary>
    public float LifeTime = -1;

    /// <summary>The time from the death to the disposal.</summary>
    public float Delay;

    /// <summary>The time from the death to the resurrection, if there is one.</summary>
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

    /// <summary>The template system writes these values, because only it knows the indexes of the template.</summary>
    public override void BuildTemplate(EntityTemplateBuildEssential build) { }
}
