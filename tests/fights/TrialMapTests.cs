/*
 * Tries out maps and asset lists that are put together by hand and attached to the nodes of a
 * running fight. The fight's frames drive what is attached, so each test adds its component first,
 * then lets frames pass and looks at the result. One reference to the Lancer's data serves all
 * tests.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.Assets;
using Framework.Map;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Tests;

/// <summary>Maps and lists on which developers try things out.</summary>
public sealed unsafe class TrialMapTests
{
    private const int Lancer = 2011;
    private static readonly EntityDataAssetReference lancer = new("3e0e461a7c4342db96ab12923c3071c4");

    [Fact]
    public void A_hero_who_is_tried_out_uses_the_best_skill_that_is_ready()
    {
        using var fight = new Fight("1-1");
        var level = (MapNode)fight.World.Context!;
        // Takes over the level's components and adds the hero to be tried, so the map differs from
        // a playable one by this entry and its runtime type.
        var bench = new MapNodeInfo
        {
            components = [.. level.Info.components, new HeroTestConfigWrapper { BuildAssetReferences = [lancer] }],
        };
        var map = new MapNode(0, bench, CombatRuntimeType.RoleTest);
        level.Context!.AddComponent(map);
        var world = map.GetComponent<CombatWorld>()!;
        // The new world starts from the snapshot that the level's own manager holds.
        world.Restore(level.FindComponent<SnapshotManager>(true)!.Peek());

        Assert.Null(world.GetEcsSystem<CombatMapMainSystem>());
        var units = world.EntityManager.GetQuery(new QueryDescription().NotDisposing().All<AiLaunchComponent>());
        var skill = default(EntityAbbr);
        // Ends at the first frame in which the hero intends a skill, and gives up after 600.
        for (var frames = 0; skill.IsNull && frames < 600; frames++)
        {
            fight.Wait(1);
            // Persistent memory isn't collected, hence the Dispose at the end of every pass.
            var heroes = units.ToArray(AllocatorKind.Persistent);
            for (var i = 0; i < heroes.Count; i++)
            {
                if (world.EntityManager.Get<EntityId>(heroes.Get(i)).Value == Lancer)
                    skill = world.EntityManager.Get<AiLaunchComponent>(heroes.Get(i)).Intent;
            }
            heroes.Dispose();
        }
        // The intent names the skill's node, whose parent is the hero. Checking his Id shows that
        // the skill is really his.
        var chosen = world.Values->Nodes[skill];
        var hero = world.Values->Nodes[chosen->Parent];
        Assert.Equal(Lancer, hero->Id);
        var priority = world.Values->Accessor.GetLauncher(chosen)->Priority;
        foreach (EntityNode* other in hero->Children)
        {
            // Children without a launcher give null and are passed over. The others are compared
            // whether they are ready or not.
            var launcher = world.Values->Accessor.GetLauncher(other, safety: true);
            Assert.True(launcher == null || launcher->Priority <= priority);
        }
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Heroes_and_buildings_are_described_and_stay_loaded_as_long_as_their_node_needs_them()
    {
        using var fight = new Fight("1-1");
        var node = fight.World.Context!.Context!;
        // The same hero is listed twice, yet one description is expected below.
        var heroes = (HeroAssetsManager)new HeroAssetsManagerWrapper { HeroAssets = [lancer, lancer] }.Create();
        var buildings = (BuildAssetsManager)new BuildAssetsManagerWrapper { BuildAssets = [lancer] }.Create();
        var card = node.FindComponent<CardDataManager>(true)!.GetCardInfo(Lancer)!;
        node.AddComponent(heroes);
        node.AddComponent(buildings);
        Fight.WaitFor("the descriptions", () => heroes.HeroInfos.Count > 0 && buildings.BuildingInfos.Count > 0);
        var hero = Assert.Single(heroes.HeroInfos).Value;
        Assert.Equal(Lancer, hero.Key);
        Assert.Equal(card.CardBaseInfo.Name, hero.Name);
        Assert.Equal([Lancer], buildings.BuildingInfos.Keys);

        // Both managers refer to the same asset, so both must go before it can be unloaded. The
        // frame after that gives the release time to happen.
        node.RemoveComponent(heroes);
        node.RemoveComponent(buildings);
        fight.Wait(1);
        Assert.Null(ResManager.Instance.TakeLoaded<EntityDataAsset>(lancer.AssetGuid()));
    }

    [Fact]
    public void Sections_name_their_heroes_whom_the_application_loads_once()
    {
        using var fight = new Fight("1-1");
        // The hero stands in both sections and once more among the drops of the second, so three
        // mentions must end in one entry of HeroInfos.
        var sections = new ChapterInfoMangerWrapper
        {
            ChapterSectionDbso = new()
            {
                ChapterSections =
                [
                    new() { Id = 1, Name = "first", HeroAssets = [lancer], MapAsset = new() },
                    new() { Id = 2, Name = "second", HeroAssets = [lancer], DefaultDropAssets = [lancer] },
                ],
            },
        }.Create();
        fight.World.Context!.Context!.AddComponent(sections);
        var manager = (ChapterInfoManger)sections;
        // Loading takes several frames, and the lists are read after it.
        fight.Wait(60);
        var hero = Assert.Single(manager.HeroInfos.Values);
        Assert.Equal(Lancer, hero.Key);
        // The lists are found by the section's Id, not by its position.
        Assert.Equal([hero.Key], manager.ChapterSectionHeroInfos[1]);
        Assert.Equal([hero.Key], manager.ChapterSectionHeroInfos[2]);
        Assert.Equal([hero.Key], manager.ChapterSectionDefaultDropInfos[2]);
        Assert.Equal("second", manager.GetChapterSection(2)?.Name);
        Assert.Null(manager.GetChapterSection(3));
    }
}
