using Engine.Entities;
using Framework.World;

namespace Framework.Combat;

/// <summary>Numbers that are authored by their names.</summary>
public class EntityNumberWrapper : NumbersWrapper
{
    public EntityNumberElements data;

    protected override EntityNumberElements Numbers => data;
}

/// <summary>Makes a kind one that fights: it can hit and be hurt, and begins with all its hit points.</summary>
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
