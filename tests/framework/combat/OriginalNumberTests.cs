/*
 * Follows fighters through spawning, reset and death in a world with just the template, spawn,
 * number and damage systems. Each test first registers the knight's kind, then spawns through a
 * request that takes one tick, and reads the components of the result. Numbers come from the kind
 * and, if it says ReadExcel, from the table that the tests fill by kind and level. The stage, the
 * kinds and the number manager are shared by the helpers.
 */
using Engine.Entities;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Combat;

/// <summary>Fighters as their kinds make them, from their first moment to their last.</summary>
public sealed unsafe class OriginalNumberTests : IDisposable
{
    private const int Knight = 5;

    private readonly EntityKinds _kinds = new();
    private readonly WorldStage _stage;
    private readonly OriginalNumberManager _numbers;

    public OriginalNumberTests()
    {
        var group = new CombatSimulationGroupWrapper
        {
            systems =
            {
                new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper(),
                new OriginalNumberSystemWrapper(), new DamageSystemWrapper(),
            },
        };
        var manager = new OriginalNumberManagerWrapper { Capacity = 2 };
        _stage = new(CombatRuntimeType.Normal, new() { Name = "Stage", groups = { group }, components = { manager } });
        _numbers = _stage.World.FindComponent<OriginalNumberManager>(bParent: false)!;
    }

    /// <summary>
    /// The reverse of the order of creation: the field initializer makes the kinds before the
    /// constructor makes the stage that spawns from them.
    /// </summary>
    public void Dispose()
    {
        _stage.Dispose();
        _kinds.Dispose();
    }

    [Fact]
    public void A_fighter_has_the_numbers_of_its_level_and_all_its_hit_points()
    {
        AddKnight(new() { ReadExcel = true, data = new() { MAX_HP = 500, Attack = 40, _13 = 7 } });
        var numbers = new EntityNumberElements { MAX_HP = 1, Attack = 1 };
        // The same kind and level are written twice, and the later entry must win: MAX_HP ends at
        // 800.9, not 1.
        _numbers.UpdateNumber(Knight, 3, numbers);
        // NaN leaves the kind's own value in force, so Attack stays 40, while Armor 9 comes from
        // the table.
        numbers = new() { MAX_HP = 800.9f, Attack = float.NaN, Armor = 9 };
        _numbers.UpdateNumber(Knight, 3, numbers);

        var knight = Spawn(3);
        var current = _stage.Get<EntityNumber>(knight).Value;
        Assert.Equal(800.9f, current.MAX_HP);
        Assert.Equal(40, current.Attack);
        Assert.Equal(9, current.Armor);
        Assert.Equal(7, current._13);
        Assert.Equal(current, _stage.Get<EntityNumberOrigin>(knight).Value);
        // Hit points are whole, and the fraction is cut off, not rounded: 800.9 gives 800.
        Assert.Equal(800, _stage.Get<EntityResources>(knight).Hp);

        // A reset brings back the numbers of the level but doesn't heal: Attack 99 is undone, Hp
        // 300 stays.
        _stage.Set(knight, new EntityNumber(new() { Attack = 99 }));
        _stage.Set(knight, new EntityResources { Hp = 300 });
        _stage.Node(knight)->SetReset();
        _stage.Tick(2);
        Assert.Equal(current, _stage.Get<EntityNumber>(knight).Value);
        Assert.Equal(300, _stage.Get<EntityResources>(knight).Hp);
    }

    [Fact]
    public void A_fighter_without_numbers_in_the_tables_keeps_those_of_its_kind()
    {
        AddKnight(new() { ReadExcel = true, data = new() { MAX_HP = 500 } });
        // Level 4 of kind 5 has no entry, which is reported under key 504, and MAX_HP 500 of the
        // kind is used.
        Assert.Equal(500, _stage.Get<EntityResources>(Spawn(4)).Hp);
        Assert.Equal("can't find number by key = 504", _stage.ReadError());
    }

    [Fact]
    public void A_fighter_dies_of_a_blow_and_is_gone()
    {
        AddKnight(new() { ReadExcel = false, data = new() { MAX_HP = 30 } });
        // Each Spawn ticks once, so the striker is a tick older than the victim.
        var (striker, victim) = (Spawn(1), Spawn(1));
        _stage.Tick();
        var blow = new HitResult(HitClassify.Physics, 0, HitFunctionType.MinusResources, EntityResourceType.Hp, 0, 30);
        // The hit goes into the list of the coming frame, because the tick raises the frame
        // number. After it the same list is found under the current frame.
        var index = _stage.World.Values->Hits.GetHits(_stage.World.Time.Frame + 1)
            .Add(new Hit { From = _stage.Node(striker), To = _stage.Node(victim), Result = blow });
        _stage.World.EntitySystem.Accessor.GetHit(_stage.Node(striker))->Write.Add(index);

        _stage.Tick();
        // Death takes several ticks: the hit is marked as killing in the first, the event and the
        // Dead status are seen after the second, and the entity is gone three ticks later.
        Assert.True(_stage.World.Values->Hits.GetHits(_stage.World.Time.Frame)[0]->Result.HasStatus(HitStatus.Killed));
        _stage.Tick();
        Assert.Equal(victim, _stage.World.EntitySystem.Events[SystemEventType.EntityDie].Get(0).Entity);
        Assert.True(_stage.Get<ActorStatusComponent>(victim).HasStatus(ActorStatusType.Dead));
        _stage.Tick(3);
        Assert.False(_stage.Entities.Exists(victim));
        Assert.True(_stage.Entities.Exists(striker));
    }

    private void AddKnight(CombatRoleNumberWrapper numbers) => _kinds.Add(Knight,
        new EntityStaticWrapper { Options = EntityOptions.Resetable | EntityOptions.RaiseDeathSystemEvent },
        new ActorEntityWrapper(), numbers);

    /// <summary>
    /// The level must be written before Finish, and the entity can be looked up by its instance id
    /// only after the tick has made it.
    /// </summary>
    private Entity Spawn(int level)
    {
        var request = _stage.World.EntitySystem.Spawner.Spawn(Knight);
        request.Writer.Write(new EntityLevel(level));
        request.Finish();
        _stage.Tick();
        return _stage.World.Values->Nodes.IdEntities[request.InstanceId];
    }
}
