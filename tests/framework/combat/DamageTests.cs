/*
 * Tests how a hit turns into lost or gained resources, fury, statuses, hostility and death. Each
 * test works on a Duel with an attacker and a defender: Strike puts hits in, Settle reckons them
 * and returns the ones that were seen, and the test then reads the components of both. Modifiers,
 * statuses and resources must be set before Settle. The table in Cases holds the sums for single
 * hits as text, and the other tests cover what needs several hits or ticks, such as limits,
 * histories and parallel work.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Memory;
using Framework.Actions;
using Framework.Combat;
using Framework.World;
using Tests.Shared;
using static Framework.Tests.Combat.Duel;

namespace Framework.Tests.Combat;

public sealed unsafe class DamageTests : IDisposable
{
    /// <summary>
    /// Marks a case without a status. The test adds a status only where a case names another value.
    /// </summary>
    private const ActorStatusType NoStatus = ActorStatusType.MAX_NONE;

    /// <summary>What is left of the hit, then what the defender has, what came of it, and the shields that are left.</summary>
    private static readonly Dictionary<string, Case> Cases = new()
    {
        ["modifiers of the attacker"] = new(Hit(50), "110: 0, fury 110, Killed")
        {
            Makes = [Makes(HitModiferType.Plus, 10), Makes(HitModiferType.Times, 2)],
        },
        ["modifiers of the defender"] = new(Hit(50), "20: 80, fury 20")
        {
            Takes = [Takes(HurtModiferType.Plus, -5), Takes(HurtModiferType.Times, 0.5f)],
        },
        ["modifiers of both"] = new(Hit(10), "34: 66, fury 34")
        {
            Makes = [Makes(HitModiferType.Plus, 1), Makes(HitModiferType.Times, 3)],
            Takes = [Takes(HurtModiferType.Plus, 3), Takes(HurtModiferType.Times, 1)],
        },
        ["a shield that breaks"] = new(Hit(50), "20: 80, fury 20") { Takes = [Takes(HurtModiferType.Absorb, 30)] },
        ["a shield that holds"] = new(Hit(20), "0: 100, fury 10, 10 x 4") { Takes = [Takes(HurtModiferType.Absorb, 30)] },
        ["the newest shield first"] = new(Hit(25), "0: 100, fury 10, 15 x 4")
        {
            Takes = [Takes(HurtModiferType.Absorb, 30), Takes(HurtModiferType.Absorb, 10)],
        },
        ["a shield after other protections"] = new(Hit(50), "0: 100, fury 10, 5 x 4")
        {
            Takes = [Takes(HurtModiferType.Absorb, 30), Takes(HurtModiferType.Times, 0.5f)],
        },
        ["a shield against something else"] = new(Hit(50, HitClassify.Poisoning), "50: 50, fury 50, 30 x 5")
        {
            Takes = [Takes(HurtModiferType.Absorb, 30)],
        },
        ["a miss"] = new(With(Hit(50), status: HitStatus.Missed), "50: 100, fury 0, Missed, 30 x 5")
        {
            // The miss still reports its 50, but the shield keeps both its value and its 5 uses.
            Takes = [Takes(HurtModiferType.Absorb, 30)],
        },
        ["a critical blow"] = new(With(Hit(60), status: HitStatus.Critical), "60: 40, fury 60, Critical"),
        ["the last point"] = new(Hit(99.9f), "99.9: 1, fury 99"),
        ["more than there is"] = new(Hit(800), "800: 0, fury 500, Killed"),
        ["endless damage"] = new(Hit(float.PositiveInfinity), "Infinity: 0, fury 500, Killed"),
        ["no number"] = new(Hit(float.NaN), "NaN: 100, fury 500"),
        ["a scratch"] = new(Hit(5), "5: 95, fury 10"),
        ["less than nothing"] = new(Hit(-20), "-20: 120, fury 10"),
        ["who has nothing left"] = new(Hit(10), "10: 0, fury 10") { Has = 0 },
        ["who can't die"] = new(Hit(500), "500: 1, fury 500") { Status = ActorStatusType.ImmuneDeath },
        ["who can't be hurt"] = new(Hit(50), "50: 100, fury 50, Immune") { Status = ActorStatusType.ImmuneDamage },
        ["healing who can't be hurt"] = new(Regain(50, 0), "50: 150, fury 50, Immune") { Status = ActorStatusType.ImmuneDamage },
        ["healing up to the most"] = new(Regain(50, 0), "50: 1000, fury 50") { Has = 990 },
        ["mana up to the most"] = new(Regain(70, EntityResourceType.Mp), "70: 50, fury 70"),
        ["energy up to the most"] = new(Regain(70, EntityResourceType.Energy), "70: 100, fury 70") { Has = 60 },
        ["fury up to the most"] = new(
            With(Regain(70, EntityResourceType.Fury), HitOptions.NoHurtFury, resource: EntityResourceType.Fury), "70: 1000, fury 1000")
        {
            // 960 + 70 stops at 1000. NoHurtFury keeps out the fury for being hit, so the change
            // comes from the hit's own 70 alone.
            Has = 960,
        },
        ["coins up to the most"] = new(Regain(2e9f, EntityResourceType.Coin), "2E+09: 1000000, fury 500") { Has = 999_999 },
        ["mana that isn't there"] = new(With(Hit(30, HitClassify.ConsumeMp), resource: EntityResourceType.Mp), "30: 0, fury 30")
        {
            // 20 - 30 stops at 0, while the fury still counts the full 30.
            Has = 20,
        },
        ["without fury"] = new(With(Hit(50), HitOptions.NoHurtFury), "50: 50, fury 0"),
        ["an unknown hit"] = new(Hit(50, HitClassify.Unknown), "50: 100, fury 0"),
    };

    private readonly Duel _duel = new();

    /// <summary>
    /// Passes only the names to the theory, since Case is private. Each name becomes a test of its
    /// own.
    /// </summary>
    public static TheoryData<string> Names => [.. Cases.Keys];

    public void Dispose() => _duel.Dispose();

    /// <summary>
    /// Most of the numbers follow from a few rules. Times at the end of a list counts before Plus:
    /// 50 x 2 + 10 = 110. The attacker's modifiers come before the defender's: 10 x 3 + 1 = 31,
    /// then 31 x 1 + 3 = 34. The defender's fury is the damage without its fraction, held between
    /// 10 and 500, so 5 gives 10, 99.9 gives 99 and 800 gives 500.
    /// </summary>
    [Theory]
    [MemberData(nameof(Names))]
    public void A_hurt_comes_out_to_the_last_number(string name)
    {
        var (hit, expected) = Cases[name];
        // The initializers run in order, so for a hit on Hp the value of Has replaces the 100. For
        // a hit on mana the defender has 100 Hp and Has mana.
        var resources = new EntityResources { Hp = 100, [hit.Resource] = Cases[name].Has };
        _duel.World.Set(_duel.Defender, resources);
        var statuses = new ActorStatusComponent();
        if (Cases[name].Status != NoStatus)
            statuses.Add(Cases[name].Status, 1);
        _duel.World.Set(_duel.Defender, statuses);
        // The order in the case is the order in the buffer, and it matters: the last one added is
        // the newest. A hit of 25 on shields of 30 and 10 uses up the 10 first and leaves 30 - 15
        // = 15.
        foreach (var modifer in Cases[name].Makes)
            _duel.World.Entities.GetBuffer<HitModifer>(_duel.Attacker).Add(modifer);
        foreach (var modifer in Cases[name].Takes)
            _duel.World.Entities.GetBuffer<HurtModifer>(_duel.Defender).Add(modifer);

        _duel.Strike(hit);
        var result = Assert.Single(_duel.Settle()).Result;

        // Read again, because the variable still holds what was set before the blow.
        resources = _duel.World.Get<EntityResources>(_duel.Defender);
        // Invariant, so that 99.9 is written with a point whatever the culture of the machine.
        var text = FormattableString.Invariant($"{result.Value}: {resources[hit.Resource]}, fury {resources.Fury}");
        if (result.Status != 0)
            text += $", {result.Status}";
        foreach (var shield in _duel.World.Entities.GetBuffer<HurtModifer>(_duel.Defender).AsSpan())
        {
            // Shields only, so other modifiers in a case don't show up in its text. A broken
            // shield is no longer in the buffer and adds nothing.
            if (shield.Type == HurtModiferType.Absorb)
                text += $", {shield.Value} x {shield.Remain}";
        }
        Assert.Equal(expected, text);
    }

    [Fact]
    public void What_changes_hits_is_used_up()
    {
        var all = HitClassifyFilter.Damages;
        // The last argument is the number of uses. The first two hits meet both modifiers, 10 + 10
        // - 5 = 15, the third only the defender's, 10 - 5 = 5, and the fourth none, 10.
        _duel.World.Entities.GetBuffer<HitModifer>(_duel.Attacker).Add(new(1, 0, HitModiferType.Plus, all, 10, 2));
        _duel.World.Entities.GetBuffer<HurtModifer>(_duel.Defender).Add(new(1, 0, HurtModiferType.Plus, all, -5, 3));
        var hits = new List<float>();
        for (var i = 0; i < 4; i++)
        {
            _duel.Strike(Hit(10));
            hits.Add(Assert.Single(_duel.Settle()).Result.Value);
        }
        Assert.Equal([15, 15, 5, 10], hits);
    }

    [Fact]
    public void A_blow_makes_both_fight_for_a_while_and_is_told_to_both()
    {
        // The histories hold the positions of the strikes within the tick. NoHitEvent keeps strike
        // 1 from the attacker's, and NoHurtEvent keeps strike 2 from the defender's. The attacker
        // gets 100 fury each for strikes 0 and 2, although 2 is a miss, and none for 1 because of
        // NoHitFury.
        _duel.Strike(Hit(1));
        _duel.Strike(With(Hit(1), HitOptions.NoHitEvent | HitOptions.NoHitFury));
        _duel.Strike(With(Hit(1), HitOptions.NoHurtEvent, HitStatus.Missed));
        _duel.Settle();
        Assert.Equal("0 2", Indices(_duel.World.Get<ActorHit>(_duel.Attacker).History));
        Assert.Equal("0 1", Indices(_duel.World.Get<ActorHurt>(_duel.Defender).History));
        Assert.Equal(200, _duel.World.Get<EntityResources>(_duel.Attacker).Fury);

        // The attacker has one less: it hasn't been hit itself.
        Assert.Equal((2, 3), Fighting());
        // Healing is no blow, so it doesn't renew the fight and both counts go down.
        _duel.Strike(Regain(1, EntityResourceType.Hp));
        _duel.Settle();
        Assert.Equal((0, 2), Fighting());
        // A tick without strikes must empty the histories, or old hits would be told again.
        _duel.Settle();
        Assert.Equal("", Indices(_duel.World.Get<ActorHit>(_duel.Attacker).History));
        Assert.Equal("", Indices(_duel.World.Get<ActorHurt>(_duel.Defender).History));
        _duel.Settle();
        _duel.Settle();
        Assert.Equal((0, 0), Fighting());

        (int, int) Fighting() => (Count(_duel.Attacker), Count(_duel.Defender));

        // Counts the layers of Fighting by taking them off one at a time. This works on a copy, so
        // the entity keeps its layers and can be counted again later.
        int Count(Entity entity)
        {
            var statuses = _duel.World.Get<ActorStatusComponent>(entity);
            var count = 0;
            for (; statuses.HasStatus(ActorStatusType.Fighting); count++)
                statuses.ForceSubtract(ActorStatusType.Fighting, 1);
            return count;
        }
    }

    [Fact]
    public void Nobody_has_more_fury_than_there_is()
    {
        // Both start close enough to 1000 that the fury of a single hit would pass it: the
        // attacker would get 100 on top of 950, the defender 10 on top of 995.
        _duel.World.Set(_duel.Attacker, new EntityResources { Hp = 100, Fury = 950 });
        _duel.World.Set(_duel.Defender, new EntityResources { Hp = 100, Fury = 995 });
        _duel.Strike(Hit(10));
        _duel.Settle();
        Assert.Equal(1000, Fury(_duel.Attacker));
        Assert.Equal(1000, Fury(_duel.Defender));

        int Fury(Entity entity) => _duel.World.Get<EntityResources>(entity).Fury;
    }

    [Fact]
    public void Who_is_hurt_remembers_by_whom()
    {
        _duel.Strike(Hit(20));
        _duel.Strike(Hit(30.7f, HitClassify.Fire));
        // This strike and the next leave no record: one has NoHostility, the other is consumption
        // and not damage.
        _duel.Strike(With(Hit(5), HitOptions.NoHostility));
        _duel.Strike(Hit(5, HitClassify.ConsumeHp));
        // From and to are the same here, and the expected record shows it to be the defender, who
        // remembers itself with 7.
        _duel.Strike(new() { Hit = TrackTargetType.Launcher, To = TrackTargetType.Launcher, Value = 7 });
        _duel.Settle();
        // Ticks pass before the last strike, so its record must be added to the old one: 20 + 30 +
        // 1 = 51 from 3 hits, without the fraction of 30.7.
        _duel.Settle();
        _duel.Strike(Hit(1));
        _duel.Settle();

        Assert.Equal([new(_duel.Attacker, 51, 3), new(_duel.Defender, 7, 1)],
            _duel.World.Entities.GetBuffer<HostilityRecord>(_duel.Defender).AsSpan().ToArray());
    }

    [Fact]
    public void Without_hit_points_one_dies_unless_one_has_just_come()
    {
        _duel.Strike(Hit(100));
        _duel.Settle();
        // Dying shows in EntityLived, whose timer is set to 0.
        Assert.Equal(0, _duel.World.Get<EntityLived>(_duel.Defender).Timer);

        // The defender is born, and then dies and comes back to life.
        var lived = new EntityLived();
        lived.Born(0, 1);
        foreach (var state in new[] { EntityLiveState.Born, EntityLiveState.Resurgence })
        {
            // Moves the local state on until it is reached. The second round goes on from Born,
            // through death, to Resurgence, for which resuscitable must be true.
            foreach (var _ in Waiting.Until(state.ToString(), () => lived.State == state))
                lived.UpdateState(resuscitable: true, new(50, 0, 0));
            _duel.World.Set(_duel.Defender, lived);
            _duel.World.Set(_duel.Defender, new EntityResources());
            _duel.Settle();
            // In these two states a fighter with 0 Hp gets 1 instead of dying, and its life state
            // must stay untouched.
            Assert.Equal(1, _duel.World.Get<EntityResources>(_duel.Defender).Hp);
            Assert.Equal(lived, _duel.World.Get<EntityLived>(_duel.Defender));
        }
    }

    /// <summary>
    /// Thirteen hits of one attacker count in a tick: 100 - 13 = 87. Strike still accepts the
    /// fourteenth and Settle still returns it, so neither tells the caller that it had no effect.
    /// </summary>
    [Fact]
    public void The_fourteenth_hit_of_one_attacker_is_seen_but_does_nothing()
    {
        for (var i = 0; i < 14; i++)
            Assert.Equal(NativeActionNodeReturn.Succeed, _duel.Strike(Hit(1)));
        Assert.Equal(14, _duel.Settle().Length);
        Assert.Equal(87, _duel.World.Get<EntityResources>(_duel.Defender).Hp);
    }

    [Fact]
    public void More_hits_than_fit_are_refused_and_harm_nobody()
    {
        for (var tick = 0; tick < 3; tick++)
        {
            // ToArray runs all 260 strikes at once. Without it they would be put off until the
            // results are read.
            var results = Enumerable.Range(0, 260).Select(_ => _duel.Strike(Hit(1))).ToArray();
            // IndexOf finds the first refusal: strikes 0 to 255 fit and number 256 is the first
            // that doesn't.
            Assert.Equal(256, Array.IndexOf(results, NativeActionNodeReturn.Failed));
            Assert.Equal(256, _duel.Settle().Length);
        }
        Assert.StartsWith("A tick has 256 hits.", _duel.World.ReadError());
        // The limit of 13 for one attacker holds here as well, so each of the three ticks takes 13
        // and not 256. The single strike below shows that a full tick doesn't spoil the next one.
        Assert.Equal(100 - 3 * 13, _duel.World.Get<EntityResources>(_duel.Defender).Hp);
        _duel.Strike(Hit(1));
        _duel.Settle();
        Assert.Equal(100 - 3 * 13 - 1, _duel.World.Get<EntityResources>(_duel.Defender).Hp);
    }

    [Fact]
    public void Who_can_not_be_hurt_is_refused_as_a_target()
    {
        // Three ways to be refused: a target without ActorHurt throws and names the component, a
        // missing target only returns Failed, and a missing source throws. None of them may leave
        // a hit behind, as the empty Settle shows.
        _duel.World.Entities.Remove<ActorHurt>(_duel.Defender);
        Assert.Contains("ActorHurt", Assert.Throws<InvalidOperationException>(() => _duel.Strike(Hit(1))).Message);
        Assert.Equal(NativeActionNodeReturn.Failed, _duel.Strike(new() { To = TrackTargetType.None }));
        Assert.Equal("Hit from is null", Assert.Throws<Exception>(() => _duel.Strike(new() { Hit = TrackTargetType.None })).Message);
        Assert.Empty(_duel.Settle());
    }

    /// <summary>
    /// While the defender has EntitySpawning, the hit of 50 does nothing. It must not be made up
    /// for once the component is gone, so only the 3 counts: 97 and not 47.
    /// </summary>
    [Fact]
    public void A_hit_on_somebody_who_is_just_coming_is_not_taken_for_another_one_later()
    {
        _duel.World.Set(_duel.Defender, new EntitySpawning(-1, -1));
        _duel.Strike(Hit(50));
        _duel.Settle();
        _duel.World.Entities.Remove<EntitySpawning>(_duel.Defender);
        _duel.Strike(Hit(3));
        _duel.Settle();
        Assert.Equal(97, _duel.World.Get<EntityResources>(_duel.Defender).Hp);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(3)]
    public void Everybody_may_hit_everybody_at_once(int workers)
    {
        const int Count = 100;
        // 37 and 100 have no common factor, so i * 37 % 100 reaches each fighter once in every 100
        // steps. Over 200 steps each one strikes twice and is struck twice, which stays below the
        // 256 hits of a tick.
        var fighters = Enumerable.Range(0, Count).Select(_ => _duel.World.Create()).ToArray();
        Array.ForEach(fighters, _duel.Equip);
        JobSystem.WorkerCount = workers;
        _duel.World.Refresh();
        var values = _duel.World.World.Values;
        for (var i = 0; i < 2 * Count; i++)
        {
            var from = _duel.World.Node(fighters[i % Count]);
            var to = _duel.World.Node(fighters[i * 37 % Count]);
            // The damage is the number of the target divided by 3, rounded down. Fighter 50 takes
            // 16 twice and keeps 68, and fighter 99 takes 33 twice and keeps 34, so nobody dies
            // and a hit on the wrong fighter changes the result.
            var blow = new HitResult(HitClassify.Magic, 0, HitFunctionType.MinusResources,
                EntityResourceType.Hp, 0, i % Count * 37 % Count / 3);
            // Written straight into the list of the coming frame, which Settle then reckons. The
            // attacker keeps only the index into that list.
            var index = values->Hits.GetHits(values->Time.Frame + 1).Add(new Hit { From = from, To = to, Result = blow });
            values->Accessor.GetHit(from)->Write.Add(index);
        }
        _duel.Settle();
        for (var i = 0; i < Count; i++)
            Assert.Equal(100 - 2 * (i / 3), _duel.World.Get<EntityResources>(fighters[i]).Hp);
    }

    [Fact]
    public void Settling_hits_leaves_no_garbage()
    {
        // Runs in first, so that only a steady tick is measured. 13 strikes are as many as count
        // for one attacker, and striking is done before the measured Update.
        for (var i = 0; i < 20; i++)
            Play();
        Assert.Equal(0, Play());

        long Play()
        {
            for (var i = 0; i < 13; i++)
                _duel.Strike(Hit(0.5f));
            _duel.World.Wind(1.0 / 30);
            return Garbage.Of(_duel.World.World.Update);
        }
    }

    private static string Indices(SafetyIndices indices) =>
        string.Join(" ", Enumerable.Range(0, indices.Count).Select(i => indices[i]));

    /// <summary>
    /// Works on physical hits only, which is why the poisoning in Cases passes the shield, and has
    /// 5 uses, so a shield that was hit once and holds shows x 4.
    /// </summary>
    private static HitModifer Makes(HitModiferType type, float value) => new(1, 0, type, HitClassifyFilter.Physics, value, 5);

    private static HurtModifer Takes(HurtModiferType type, float value) => new(1, 0, type, HitClassifyFilter.Physics, value, 5);

    /// <summary>
    /// Sets all three fields, also those that aren't given, which go back to 0. A hit that already
    /// has a resource must name it again here, as the fury case does.
    /// </summary>
    private static HitActionWrapper With(
        HitActionWrapper hit, HitOptions options = 0, HitStatus status = 0, EntityResourceType resource = 0)
    {
        hit.Options = options;
        hit.Status = status;
        hit.Resource = resource;
        return hit;
    }

    private sealed record Case(HitActionWrapper Hit, string Expected)
    {
        public HitModifer[] Makes { get; init; } = [];
        public HurtModifer[] Takes { get; init; } = [];
        public ActorStatusType Status { get; init; } = NoStatus;

        /// <summary>How much the defender has of what the hit takes or gives.</summary>
        public int Has { get; init; } = 100;
    }
}
