using Engine.Entities;
using Framework.World;

namespace Framework.Combat;

/// <summary>Gives a kind of entity numbers that are authored by name.</summary>
public class EntityNumberWrapper : NumbersWrapper
{
    public EntityNumberElements data;

    protected override EntityNumberElements Numbers => data;
}

/// <summary>Makes a kind of entity a fighter, which can hit and be hurt, and which starts with full health.</summary>
public class CombatRoleNumberWrapper : EntityNumberWrapper
{
    public CombatRoleNumberWrapper() => ReadExcel = true;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<EntityResources>();
        types.Attach<ActorHit>();
        types.Attach<ActorHurt>();
        types.Attach<HitModifer>();
        types.Attach<HurtModifer>();
        types.Attach<HostilityRecord>();
        types.Attach<Hostility>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        base.BuildTemplate(build);
        build.AddComponent(new EntityResources { Hp = -1 });
    }
}
