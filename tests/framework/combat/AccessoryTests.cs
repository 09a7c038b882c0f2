/*
 * Tests what buffs and other accessories do to the entity they hang on: its numbers, its hit and
 * hurt modifiers and its statuses, while they last, once they are gone and after a save is
 * restored. xUnit makes a new instance for each test, so the constructor sets up a stage with one
 * bearer and Dispose takes it down. A test registers a kind, brings it with Spawn and reads the
 * bearer through Numbers or its buffers. Spawn, End and SaveAndLoad each run a tick. SaveAndLoad
 * also replaces _stage and _bearer, so entity handles taken before it must not be used afterwards.
 */
using Engine.Entities;
using Engine.Jobs;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;
using static Framework.World.EntityNumberTypes;

namespace Framework.Tests.Combat;

/// <summary>Buffs and other accessories that come to one fighter, change it, and go again.</summary>
public sealed unsafe class AccessoryTests : IDisposable
{
    private const int Bearer = 1;
    /// <summary>
    /// Tests with several kinds count up from here, as far as Buff + 6, and the random test
    /// subtracts Buff from an id to get an index. Bearer has to stay outside that range.
    /// </summary>
    private const int Buff = 10;

    /// <summary>
    /// 200.1, 3.3 and 1.7 have no exact float form, so a gain that is added and taken away
    /// carelessly leaves a rounding error, which the exact comparisons below would show.
    /// </summary>
    private static readonly EntityNumberElements Base = new() { MAX_HP = 200.1f, Attack = 100, Speed = 3.3f, Armor = 1.7f };

    private readonly EntityKinds _kinds = new();
    private WorldStage _stage;
    private Entity _bearer;

    /// <summary>
    /// Spawn needs both the stage and the registered kind, so it comes last. It also ticks, so the
    /// bearer is in the world before a test begins.
    /// </summary>
    public AccessoryTests()
    {
        _stage = NewStage();
        AddKind(Bearer, EntityExclusion.Independent, new ActorEntityWrapper(),
            new CombatRoleNumberWrapper { data = Base, ReadExcel = false });
        _bearer = Spawn(Bearer);
    }

    /// <summary>
    /// Looks the bearer up anew at each use, so it stays right after SaveAndLoad has exchanged the
    /// stage and the bearer.
    /// </summary>
    private EntityNumberElements Numbers => _stage.Get<EntityNumber>(_bearer).Value;

    /// <summary>
    /// The stage with its entities goes before the kinds they were made from. The serializer
    /// manager is static and would outlive this test if it weren't disposed of here.
    /// </summary>
    public void Dispose()
    {
        _stage.Dispose();
        _kinds.Dispose();
        SharedComponentSerializerManager.Dispose();
    }

    /// <summary>
    /// Attack is 120 now and 100 originally. Plus gives 120 + 10 = 130, TimesOrigin adds half of
    /// the original, 120 + 50 = 170, and TimesCurrent adds half of what is there, 120 + 60 = 180.
    /// </summary>
    [Theory]
    [InlineData(NumberGainType.Plus, 10, 130)]
    [InlineData(NumberGainType.TimesOrigin, 1.5f, 170)]
    [InlineData(NumberGainType.TimesCurrent, 1.5f, 180)]
    public void A_buff_raises_a_number_as_long_as_it_is_there(NumberGainType type, float value, float raised)
    {
        AddKind(Buff, EntityExclusion.Independent, Gain(Attack, value, type));
        // Sets the current Attack apart from the original 100. With both equal, TimesOrigin and
        // TimesCurrent would come out the same.
        _stage.Set(_bearer, new EntityNumber(Numbers with { Attack = 120 }));
        var buff = Spawn(Buff, _bearer);
        Assert.Equal(raised, Numbers.Attack);
        End(buff);
        Assert.Equal(120, Numbers.Attack);
    }

    /// <summary>
    /// A life of 1 second is 30 ticks. When the second buff comes, the first has 27 left: two from
    /// Tick(2) and one from the second Spawn are gone. Independent keeps both, ResetTime sets 27
    /// back to 30, AdditionTime makes it 27 + 30 = 57, Replace leaves only the new one with 30, and
    /// Exclude leaves only the old one with 27.
    /// </summary>
    [Theory]
    [InlineData(EntityExclusion.Independent, 120, 27, 30)]
    [InlineData(EntityExclusion.ResetTime, 110, 30)]
    [InlineData(EntityExclusion.AdditionTime, 110, 57)]
    [InlineData(EntityExclusion.Replace, 110, 30)]
    [InlineData(EntityExclusion.Exclude, 110, 27)]
    public void Two_buffs_of_one_kind_get_along_as_authored(EntityExclusion exclusion, float attack, params int[] timers)
    {
        AddKind(Buff, exclusion, Gain(Attack, 10));
        // Registered directly, because AddKind always sets LifeTime to -1 and this test needs a
        // timer that runs.
        _kinds.Add(Buff + 1, new EntityStaticWrapper { Exclusion = exclusion, LifeTime = 1 }, Gain(Attack, 10));
        Spawn(Buff + 1, _bearer);
        _stage.Tick(2);
        Spawn(Buff + 1, _bearer);
        // A buff that has to go may still hang on the bearer, marked for disposal, so those are
        // left out before the timers are compared.
        var living = Children().Where(child => !_stage.Node(child)->NeedDispose).ToArray();
        Assert.Equal(timers, living.Select(child => _stage.Get<EntityLived>(child).Timer).Order());
        // One more tick lets a buff that was marked for disposal give back its gain before Attack
        // is read.
        _stage.Tick();
        Assert.Equal(attack, Numbers.Attack);
        // 60 ticks outlast the longest timer, 57, so no gain may be left.
        _stage.Tick(60);
        Assert.Equal(100, Numbers.Attack);
    }

    [Fact]
    public void An_accessory_changes_hits_protects_and_puts_on_statuses()
    {
        // Remain is left unset here. The hit modifier on the bearer is expected to have
        // int.MaxValue instead, while the hurt modifier below keeps its authored 3.
        var fire = new AccessoryHitModifer { Type = HitModiferType.Times, Value = 2, ApplyMask = HitClassifyFilter.Fire };
        AddKind(Buff, EntityExclusion.Independent, Attach(
            new AccessoryHitModiferAttachmentWrapper { data = fire },
            new AccessoryHurtModiferAttachmentWrapper { data = new() { Type = HurtModiferType.Absorb, Value = 30, Remain = 3 } },
            new AccessoryStatusAttachmentWrapper { data = new() { Type = ActorStatusType.Angry, Layer = 2 } }));
        var (first, second) = (Spawn(Buff, _bearer), Spawn(Buff, _bearer));

        var attachments = _stage.Entities.GetBuffer<AccessoryAttachment>(second).AsSpan().ToArray();
        // Each attachment needs an Instance of its own.
        Assert.Equal(3, attachments.DistinctBy(attachment => attachment.Instance).Count());
        // Both buffs gave the same three things. After the first ends, exactly one of each must
        // remain, and it must also come through the save, which is why Assert.Single is used
        // below.
        End(first);
        SaveAndLoad();
        var hit = Assert.Single(_stage.Entities.GetBuffer<HitModifer>(_bearer).AsSpan().ToArray());
        Assert.Equal(HitModiferType.Times, hit.Type);
        Assert.Equal(2, hit.Value);
        Assert.Equal(HitClassifyFilter.Fire, hit.ApplyMask);
        Assert.Equal(int.MaxValue, hit.Remain);
        var hurt = Assert.Single(_stage.Entities.GetBuffer<HurtModifer>(_bearer).AsSpan().ToArray());
        Assert.Equal(HurtModiferType.Absorb, hurt.Type);
        Assert.Equal(30, hurt.Value);
        Assert.Equal(3, hurt.Remain);
        Assert.True(_stage.Get<ActorStatusComponent>(_bearer).HasStatus(ActorStatusType.Angry));

        // The handle in second belongs to the world before the save, so the remaining buff is
        // fetched again from the bearer's children.
        End(Children()[0]);
        Assert.Equal(0, _stage.Entities.GetBuffer<HitModifer>(_bearer).Length + _stage.Entities.GetBuffer<HurtModifer>(_bearer).Length);
        Assert.Equal(0u, _stage.Get<ActorStatusComponent>(_bearer).GetMask());
    }

    /// <summary>
    /// The amounts come from the accessory's own numbers: Armor gains 5 + 10 x 2 = 25 from its
    /// Attack of 10, and the shield is worth 5 + 70 = 75 from its MAX_HP of 70, Times being left
    /// unset.
    /// </summary>
    [Fact]
    public void Whoever_spawns_an_accessory_decides_how_strong_it_is()
    {
        AddKind(Buff, EntityExclusion.Independent, new EntityNumberWrapper(), Attach(
            new AccessoryNumberAttachmentWrapper { data = new() { Property = Armor, Value = 5 }, Number = Attack, Times = 2 },
            new AccessoryHurtModiferAttachmentWrapper { data = new() { Type = HurtModiferType.Absorb, Value = 5 }, Number = MAX_HP }));
        var request = _stage.World.EntitySystem.Spawner.Spawn(Buff, _bearer);
        // The numbers have to be written before Finish closes the request. This is also why the
        // test doesn't use the Spawn helper, which finishes at once.
        request.Writer.Write(new EntityNumber(new() { Attack = 10, MAX_HP = 70 }));
        request.Finish();
        _stage.Tick();
        Assert.Equal(Base.Armor + 25, Numbers.Armor);
        Assert.Equal(75, Assert.Single(_stage.Entities.GetBuffer<HurtModifer>(_bearer).AsSpan().ToArray()).Value);
    }

    /// <summary>
    /// None takes the fixed Value, 5. MasterProperty reads variable 0 of the buff's own sheet, 3,
    /// and TrackProperty property 0 of the bearer's blackboard, 8. Index 2 is Attack: MasterNumber
    /// finds none on a buff without numbers and gives 0, TrackNumber reads the bearer's current
    /// 120, and TrackOriginNumber its original 100.
    /// </summary>
    [Theory]
    [InlineData(RoutineScope.None, 0, 5)]
    [InlineData(RoutineScope.MasterProperty, 0, 3)]
    [InlineData(RoutineScope.TrackProperty, 0, 8)]
    [InlineData(RoutineScope.MasterNumber, 2, 0)]
    [InlineData(RoutineScope.TrackNumber, 2, 120)]
    [InlineData(RoutineScope.TrackOriginNumber, 2, 100)]
    public void A_modifer_takes_its_amount_from_itself_or_its_parent(RoutineScope scope, int index, float amount)
    {
        var sheet = new VariableSheet { Variables = { new VariableDefinitionFloat { Value = 3 } } };
        AddKind(Buff, EntityExclusion.Independent, new EntityVariableWrapper { Sheet = sheet }, Modifer(Attack, new()
        {
            Scope = scope,
            Index = index,
            Value = 5,
        }));
        var blackboard = new EntityBlackboard();
        blackboard.SetProperty(0, 8f);
        _stage.Set(_bearer, blackboard);
        _stage.Set(_bearer, new EntityNumber(Numbers with { Attack = 120 }));

        var buff = Spawn(Buff, _bearer);
        Assert.Equal(120 + amount, Numbers.Attack);
        // With TrackNumber the buff raises the very number it reads, 120 to 240. Taking away what
        // was added gets back to 120, while reading the amount again would not.
        End(buff);
        Assert.Equal(120, Numbers.Attack);
    }

    /// <summary>
    /// The kind with RoutineScope.Routine can't get its amount and must only leave an error, while
    /// the kind next to it still adds its 4.
    /// </summary>
    [Fact]
    public void An_accessory_that_can_not_work_harms_no_other()
    {
        AddKind(Buff, EntityExclusion.Independent, Modifer(Attack, new() { Scope = RoutineScope.Routine }));
        AddKind(Buff + 1, EntityExclusion.Independent, Modifer(Attack, 4));
        // Finished without a tick between them, so that both arrive in the same tick, the broken
        // one first. The Spawn that follows runs that tick and adds one without any parent, which
        // must not change the bearer either.
        foreach (var kind in new[] { Buff, Buff + 1 })
            _stage.World.EntitySystem.Spawner.Spawn(kind, _bearer).Finish();
        Spawn(Buff + 1);
        Assert.Contains("Routine", _stage.ReadError());
        Assert.Equal(104, Numbers.Attack);
    }

    /// <summary>A save may hold anything. Behind the last number lies what belongs to others.</summary>
    [Theory]
    [InlineData(-1)]
    [InlineData(13)]
    [InlineData(15)]
    public void A_number_that_accessories_can_not_change_is_refused(int number)
    {
        // A second entity of the same kind, to show that a refused number doesn't spill into
        // somebody else's values.
        var neighbour = Spawn(Bearer);
        AddKind(Buff, EntityExclusion.Independent, Modifer((EntityNumberTypes)number, 4));
        AddKind(Buff + 1, EntityExclusion.Independent, Gain(MAX_HP, 1));
        Spawn(Buff, _bearer);
        Assert.Contains("Accessories can't change this number", _stage.ReadError());
        // Good buffs come after the refused one, on both entities. Exactly + 1 on each shows that
        // the 4 went nowhere into MAX_HP and that accessories still work after the error.
        Spawn(Buff + 1, _bearer);
        Spawn(Buff + 1, neighbour);
        Assert.Equal(Base.MAX_HP + 1, Numbers.MAX_HP);
        Assert.Equal(Base.MAX_HP + 1, _stage.Get<EntityNumber>(neighbour).Value.MAX_HP);
    }

    [Fact]
    public void A_reset_adds_a_gain_again_and_a_parent_with_new_numbers_keeps_its_buffs()
    {
        AddKind(Buff, EntityExclusion.Independent, Gain(Attack, 10), Modifer(Attack, 5));
        var buff = Spawn(Buff, _bearer);
        // The buff has given 10 + 5, so Attack is 115. Its reset gives both again without taking
        // the first away: 115 + 15 = 130.
        _stage.Node(buff)->SetReset();
        _stage.Tick();
        Assert.Equal(130, Numbers.Attack);

        // The bearer gets its numbers as if they came from the tables.
        _stage.Set(_bearer, new EntityNumberOrigin(Base, true));
        _stage.World.FindComponent<OriginalNumberManager>(bParent: false)!.UpdateNumber(Bearer, 0, Base);
        // Resetting the bearer starts again from the 100 in the table and counts the buff once:
        // 100 + 15 = 115. The end of the buff then has to take away 15 and not 30.
        _stage.Node(_bearer)->SetReset();
        _stage.Tick();
        Assert.Equal(115, Numbers.Attack);
        End(buff);
        Assert.Equal(100, Numbers.Attack);
    }

    /// <summary>
    /// With 0 hit points the fighter must come back with 0, neither healed nor filled up by the
    /// restore.
    /// </summary>
    [Theory]
    [InlineData(7)]
    [InlineData(0)]
    public void A_restored_fighter_is_as_strong_and_as_wounded_as_before(int hitPoints)
    {
        AddKind(Buff, EntityExclusion.Independent, Gain(Attack, 10));
        AddKind(Buff + 1, EntityExclusion.Independent, Gain(Attack, 1.5f, NumberGainType.TimesCurrent));
        var first = Spawn(Buff, _bearer);
        // Order matters here. The first buff makes 110, and this one adds half of that, 55, for
        // 165. The next takes 165 for Defence when it comes. When the first ends, Attack falls to
        // 155, but 55 and 165 stay as they were, and a restore must not reckon them again from the
        // new Attack.
        Spawn(Buff + 1, _bearer);
        AddKind(Buff + 2, EntityExclusion.Independent, Modifer(Defence, new() { Scope = RoutineScope.TrackNumber, Index = (int)Attack }));
        Spawn(Buff + 2, _bearer);
        End(first);
        _stage.Set(_bearer, new EntityResources { Hp = hitPoints });
        SaveAndLoad();
        Assert.Equal(155, Numbers.Attack);
        Assert.Equal(165, Numbers.Defence);
        Assert.Equal(hitPoints, _stage.Get<EntityResources>(_bearer).Hp);
    }

    /// <summary>What the buffs should add is reckoned here from the bearer's own numbers.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 0)]
    [InlineData(3, 2)]
    public void After_any_coming_and_going_a_fighter_has_the_numbers_of_the_buffs_that_it_has(int seed, int workers)
    {
        // Adds the bearer's original MAX_HP to it, so the table below can give Base.MAX_HP as the
        // amount however many other buffs there are.
        var ownLife = new AccessoryAmount { Index = (int)MAX_HP, Scope = RoutineScope.TrackOriginNumber };
        (EntityExclusion Exclusion, EntityNumberTypes Number, float Amount, IComponentWrapper Wrapper)[] buffs =
        [
            (EntityExclusion.Independent, Attack, 0.1f, Gain(Attack, 0.1f)),
            (EntityExclusion.Independent, Attack, -33.3f, Modifer(Attack, -33.3f)),
            (EntityExclusion.Replace, Speed, Base.Speed * 1.3f - Base.Speed, Gain(Speed, 1.3f, NumberGainType.TimesOrigin)),
            (EntityExclusion.ResetTime, Speed, Base.Speed * 0.7f - Base.Speed, Gain(Speed, 0.7f, NumberGainType.TimesOrigin)),
            (EntityExclusion.AdditionTime, MAX_HP, 70.7f, Gain(MAX_HP, 70.7f)),
            (EntityExclusion.Exclude, MAX_HP, Base.MAX_HP, Modifer(MAX_HP, ownLife)),
            (EntityExclusion.Independent, Armor, float.NaN, Gain(Armor, 1.1f, NumberGainType.TimesCurrent)),
        ];
        // A fixed seed makes the same choices in each run, so a failure can be played again.
        var random = new Random(seed);
        JobSystem.WorkerCount = workers;
        for (var i = 0; i < buffs.Length; i++)
        {
            // Lives go from 0.1 to 0.7 seconds, about 3 to 21 ticks, so the kinds end at different
            // times.
            var life = new EntityStaticWrapper { Exclusion = buffs[i].Exclusion, LifeTime = 0.1f + i * 0.1f };
            if (buffs[i].Wrapper is AccessoryAttachmentWrapper attachments)
                attachments.data.Add(new AccessoryStatusAttachmentWrapper());
            _kinds.Add(Buff + i, life, buffs[i].Wrapper);
        }
        for (var tick = 0; tick < 3000; tick++)
        {
            // Now and then there is a pause, in which all of them end.
            for (var count = tick % 200 < 170 ? random.Next(4) : 0; count > 0; count--)
                _stage.World.EntitySystem.Spawner.Spawn(Buff + random.Next(buffs.Length), _bearer).Finish();
            if (Children() is { Count: > 0 } children && random.Next(3) == 0)
                _stage.Node(children[random.Next(children.Count)])->SetDispose();
            // SaveAndLoad ticks once itself, so the world moves on by one tick either way before
            // it is compared.
            if (random.Next(100) == 0)
                SaveAndLoad();
            else
                _stage.Tick();
            Compare(tick);
        }

        void Compare(int tick)
        {
            // Turns each child with a life into its index in buffs. The kinds' ids are Buff +
            // index.
            var living = Children().Where(_stage.Entities.Has<EntityLived>).Select(child => _stage.Node(child)->Id - Buff).ToArray();
            foreach (var number in new[] { Attack, Speed, MAX_HP, Armor })
            {
                // Summed as double and rounded to float only once, at the comparison. The world
                // has to match this exactly, so errors may not pile up over the 3000 ticks.
                // Without buffs the sum is 0 and the number must be the one from Base, Armor too.
                var sum = living.Where(kind => buffs[kind].Number == number).Sum(kind => (double)buffs[kind].Amount);
                if (!double.IsNaN(sum))
                {
                    Assert.Equal(tick, tick);
                    Assert.Equal(number, number);
                    Assert.Equal((float)(Base[number] + sum), Numbers[number]);
                }
            }
            var statuses = new ActorStatusComponent();
            statuses.Add(ActorStatusType.CannotMove, living.Count(kind => buffs[kind].Wrapper is AccessoryAttachmentWrapper));
            Assert.Equal(statuses, _stage.Get<ActorStatusComponent>(_bearer));
        }
    }

    /// <summary>
    /// A life of 0.1 seconds is 3 ticks. Pauses from 0 to 7 put the second buff before, at and
    /// after the end of the first. In each case one gain must count, 110, neither none nor two.
    /// </summary>
    [Theory]
    [InlineData(EntityExclusion.ResetTime)]
    [InlineData(EntityExclusion.AdditionTime)]
    public void A_buff_is_renewed_in_whichever_tick_it_comes_again(EntityExclusion exclusion)
    {
        _kinds.Add(Buff, new EntityStaticWrapper { Exclusion = exclusion, LifeTime = 0.1f }, Gain(Attack, 10));
        for (var pause = 0; pause < 8; pause++)
        {
            Spawn(Buff, _bearer);
            _stage.Tick(pause);
            Spawn(Buff, _bearer);
            _stage.Tick();
            Assert.Equal(pause, pause);
            Assert.Equal(110, Numbers.Attack);
            // Even two lives added together are only 6 ticks, so after 20 the next pause starts
            // without a buff.
            _stage.Tick(20);
            Assert.Equal(pause, pause);
            Assert.Equal(100, Numbers.Attack);
        }
    }

    [Fact]
    public void A_restored_shield_is_as_worn_as_it_was()
    {
        AddKind(Buff, EntityExclusion.Independent, Attach(new AccessoryHurtModiferAttachmentWrapper
        {
            data = new() { Type = HurtModiferType.Absorb, Value = 30, Remain = 3 },
        }));
        Spawn(Buff, _bearer);
        Spawn(Buff, _bearer);
        // One is used up, the other half.
        var shields = _stage.Entities.GetBuffer<HurtModifer>(_bearer);
        // Writes into the bearer's own buffer, as if hits had worn the shields, so the snapshot
        // takes up the worn state.
        shields[0].Value = 12;
        shields.RemoveAt(1);

        SaveAndLoad();
        // Two buffs are restored but only one shield: the restore must neither fill up 12 to 30
        // nor bring back the shield that was used up.
        Assert.Equal(12, Assert.Single(Shields()).Value);
        Spawn(Buff, _bearer);
        Assert.Equal([12, 30], Shields().Select(shield => shield.Value));
        // Children returns a list of its own, so ending buffs inside the loop doesn't disturb it.
        // One of the three no longer has a shield to take away.
        foreach (var buff in Children())
            End(buff);
        Assert.Empty(Shields());

        HurtModifer[] Shields() => _stage.Entities.GetBuffer<HurtModifer>(_bearer).AsSpan().ToArray();
    }

    [Fact]
    public void A_new_accessory_that_goes_takes_nothing_with_it_that_a_restored_one_gave()
    {
        AddKind(Buff, EntityExclusion.Independent, Attach([.. new[] { 10, 20 }.Select(value =>
            new AccessoryHurtModiferAttachmentWrapper { data = new() { Type = HurtModiferType.Absorb, Value = value } })]));
        Spawn(Buff, _bearer);
        SaveAndLoad();
        // The new buff brings another 10 and 20 beside the restored pair. Its end must take away
        // just one pair, so 10 and 20 remain once each.
        End(Spawn(Buff, _bearer));
        Assert.Equal([10, 20], _stage.Entities.GetBuffer<HurtModifer>(_bearer).AsSpan().ToArray().Select(shield => shield.Value).Order());
    }

    [Fact]
    public void Buffs_that_come_and_go_leave_no_garbage()
    {
        _kinds.Add(Buff, new EntityStaticWrapper { LifeTime = 0.1f }, Modifer(Attack, 1), Attach(
            new AccessoryNumberAttachmentWrapper(), new AccessoryStatusAttachmentWrapper(), new AccessoryHitModiferAttachmentWrapper()));
        // Runs in first, so that what grows only in the beginning is already there. A life of 3
        // ticks means that buffs both come and end in each later round.
        for (var i = 0; i < 60; i++)
            Play();
        Assert.Equal(0, Play());

        long Play()
        {
            _stage.World.EntitySystem.Spawner.Spawn(Buff, _bearer).Finish();
            _stage.Wind(1.0 / 30);
            // Only World.Update is measured. The spawn request and the winding of the clock happen
            // before it and don't count.
            return Garbage.Of(_stage.World.Update);
        }
    }

    private static AccessoryNumberModiferWrapper Modifer(EntityNumberTypes property, AccessoryAmount data) =>
        new() { Modifers = [new() { Property = property, Data = data }] };

    private static AccessoryAttachmentWrapper Gain(EntityNumberTypes property, float value, NumberGainType type = NumberGainType.Plus) =>
        Attach(new AccessoryNumberAttachmentWrapper { data = new() { Type = type, Property = property, Value = value } });

    /// <summary>
    /// Puts all attachments into one wrapper, so that a kind carries them together on one
    /// accessory.
    /// </summary>
    private static AccessoryAttachmentWrapper Attach(params IAccessoryAttachmentWrapper[] attachments) =>
        new() { data = [.. attachments] };

    /// <summary>
    /// Used for the first world and for the one that a save is restored into, so both have the same
    /// systems and components.
    /// </summary>
    private static WorldStage NewStage()
    {
        var group = new CombatSimulationGroupWrapper
        {
            systems =
            {
                new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper(), new OriginalNumberSystemWrapper(),
                new AccessorySystemWrapper(), new AccessoryNumberModiferSystemWrapper(),
            },
        };
        var numbers = new OriginalNumberManagerWrapper();
        return new(CombatRuntimeType.Normal, new() { Name = "Stage", groups = { group }, components = { numbers } });
    }

    /// <summary>
    /// Copies the children into a list, in the order of the bearer's nodes. It includes those
    /// already marked for disposal but not yet gone.
    /// </summary>
    private List<Entity> Children()
    {
        var children = new List<Entity>();
        foreach (EntityNode* child in _stage.Node(_bearer)->Children)
            children.Add(child->Entity);
        return children;
    }

    /// <summary>
    /// For kinds that a test ends itself: LifeTime is -1. Tests that watch a timer call _kinds.Add
    /// with a life of their own.
    /// </summary>
    private void AddKind(int id, EntityExclusion exclusion, params IComponentWrapper[] wrappers) =>
        _kinds.Add(id, [new EntityStaticWrapper { Exclusion = exclusion, Options = EntityOptions.Resetable, LifeTime = -1 }, .. wrappers]);

    private Entity Spawn(int kind, Entity parent = default)
    {
        var request = _stage.World.EntitySystem.Spawner.Spawn(kind, parent);
        request.Finish();
        _stage.Tick();
        // Looked up only after the tick, by the id of the request. Where no entity with that id
        // exists then, the result is Entity.Null, so callers who use it must expect theirs to have
        // arrived.
        return _stage.World.Values->Nodes.IdEntities.TryGetValue(request.InstanceId, out var entity) ? entity : Entity.Null;
    }

    /// <summary>
    /// SetDispose only marks the node. The tick after it removes the entity and takes back what it
    /// gave.
    /// </summary>
    private void End(Entity entity)
    {
        _stage.Node(entity)->SetDispose();
        _stage.Tick();
    }

    /// <summary>Restores all entities in a new world, with other handles.</summary>
    private void SaveAndLoad()
    {
        // The instance id is what stays the same across a restore, so it is read before the old
        // world goes and used at the end to find the bearer again.
        var bearer = _stage.Get<EntityInstanceId>(_bearer).Value;
        using var saved = SnapshotManager.TakeSnapshot(_stage.World);
        // Read before the old stage goes and set again on the new one, so the restored world runs
        // with the workers the test asked for.
        var workers = JobSystem.WorkerCount;
        _stage.Dispose();

        _stage = NewStage();
        JobSystem.WorkerCount = workers;
        _stage.World.Restore(saved);
        _stage.Tick();
        _bearer = _stage.World.Values->Nodes.IdEntities[bearer];
    }
}
