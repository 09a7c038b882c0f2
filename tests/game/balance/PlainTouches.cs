using Engine.Entities;
using Engine.Memory;
using Framework.World;
using Game.Modes;

namespace Game.Tests;

/// <summary>What a player touches in a fight beside his cards.</summary>
public sealed unsafe class PlainTouches(CombatMapMainSystem level)
{
    /// <summary>How far the bastion's light reaches, and more or less a hero's great skill.</summary>
    private const float Light = 12, Great = 5;

    /// <summary>How many enemies are worth the light, and a great skill, to a thoughtful player.</summary>
    private const int Crowd = 4, Group = 2;

    private const int PriceOfRuin = 3, MostRuins = 8;

    private readonly EntityQuery _units =
        level.World.EntityManager.GetQuery(new QueryDescription().All<EntityResources, Translation, EntityClassify>());

    /// <summary>
    /// Spends the bastion's light on whoever is near. A thoughtful player waits for a crowd as long as he has cards, calls for the great
    /// skills of his heroes, and repairs ruins at once: nothing else gives a tower with three stars for so little.
    /// </summary>
    /// <returns>Whether that has cost energy, which the next card must not take first.</returns>
    public bool Touch(bool isThoughtful)
    {
        var foes = new List<float3>();
        var heroes = new List<Entity>();
        var units = _units.ToArray(AllocatorKind.Temporary);
        for (var i = 0; i < units.Count; i++)
        {
            var unit = units.Get(i);
            var kind = level.World.EntityManager.Get<EntityClassify>(unit);
            if (kind.Camp == EntityCamp.CampB && CommonFilterUtil.MonsterFilter.Have(kind))
                foes.Add(PlaceOf(unit));
            else if (CommonFilterUtil.HeroFilter.Have(kind))
                heroes.Add(unit);
        }
        units.Dispose();
        if (level.IsBastionStanding && CountFoes(level.Bastion, Light) >= (isThoughtful && level.Hand is { IsUsedUp: false } ? Crowd : 1))
            level.StartInteractSkill(level.Bastion);
        if (!isThoughtful)
            return false;
        foreach (var hero in heroes.Where(hero => CountFoes(hero, Great) >= Group))
            level.StartInteractSkill(hero);
        return level.Hand is { Energy: >= PriceOfRuin } && Repair();

        int CountFoes(Entity unit, float reach) => foes.Count(foe => float3.Distance(foe, PlaceOf(unit)) < reach);
    }

    private float3 PlaceOf(Entity unit) => level.World.EntityManager.Get<Translation>(unit).Value;

    private bool Repair()
    {
        var ruins = new UnmanagedBuffer<Entity>(MostRuins, AllocatorKind.Temporary);
        level.GetBrokenBuildEntity(ruins);
        var isRuin = ruins.Count > 0;
        if (isRuin)
        {
            var ruin = *ruins[0];
            var skill = level.Nodes[EntityNode.GetFirstFilterChild(level.Nodes[ruin], CommonFilterUtil.SkillInteractFilter)]->Entity;
            var input = level.World.EntityManager.Get<LauncherInput>(skill);
            input.Launch(ruin, level.World.Time.Frame + 2, default(float4), []);
            level.World.EntityManager.Set(skill, input);
        }
        ruins.Dispose();
        return isRuin;
    }
}
