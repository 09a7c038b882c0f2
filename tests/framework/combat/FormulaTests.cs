/*
 * Checks damage formulas by their results, by name from a table and by single draws of chance. An
 * attacker and a defender get fixed numbers, a formula is called on a routine between them, and it
 * leaves its damage at index 0 and its hit status at index 1 of the track's blackboard. The misses
 * and criticals are also tested directly, with the state of the random generator set by hand, so
 * that the limits are exact. Only the critical hits of the formula by parts are counted over many
 * tries.
 */
using Engine.Maths;
using Framework.Actions;
using Framework.Combat;
using Framework.Tests.Actions;
using Framework.World;
using static Framework.World.EntityNumberTypes;

namespace Framework.Tests.Combat;

public unsafe class FormulaTests
{
    private const FormulaOption All = FormulaOption.Avoidable | FormulaOption.Critical;

    /// <summary>The attacker has 100 attack, 50 armour and 1 speed; the defender 100 defence, 10 armour and no speed.</summary>
    private static readonly Dictionary<string, (INativeActionWrapper Formula, string Expected)> Cases = new()
    {
        ["defence"] = (Common(), "50"),
        ["a part of the defence"] = (Common(formula => (formula.IgnoreDefence, formula.IgnoreDefenceRate) = (10, 0.5f)), "71.429"),
        ["negative defence"] = (Common(formula => formula.IgnoreDefence = 120), "100"),
        ["no attack"] = (Common(formula => formula.TimesAttack = 0), "1"),
        ["more attack"] = (Common(formula => (formula.PlusAttack, formula.TimesAttack) = (20, 2)), "110"),
        ["critical"] = (Common(formula => formula.PlusCriticalRate = 150), "117.5 Critical"),
        ["missed"] = (Common(formula => (formula.HitRateKey, formula.DodgeRateKey) = (Regeneration, Armor)), "0 Missed"),

        ["from both sides"] = (new CommonFormulaActionNewWrapper
        {
            Defender = TrackTargetType.Launcher,
            Attack = new() { Source = FormulaNumberSourceType.Attacker, Number = Attack, Times = 2, Plus = 20 },
            Defence = new() { Source = FormulaNumberSourceType.Defender, Number = Defence },
        }, "110"),
        ["from a blackboard"] = (new CommonFormulaActionNewWrapper
        {
            Defender = TrackTargetType.Launcher,
            Attack = new() { Scope = RoutineScope.MasterNumber, Index = (int)Armor, Times = 2, Plus = 1 },
        }, "101"),
        ["at least"] = (new CommonFormulaActionNewWrapper { Defender = TrackTargetType.Launcher, Attack = 5, Min = 8 }, "8"),

        ["missed by one who never hits"] = (new CommonFormulaActionNewWrapper
        {
            Defender = TrackTargetType.Launcher,
            Options = FormulaOption.Avoidable,
            Attack = 100,
            DodgeRate = 0.1f,
        }, "0 Missed"),
        ["never critical"] = (new CommonFormulaActionNewWrapper
        {
            Defender = TrackTargetType.Launcher,
            Options = FormulaOption.Critical,
            Attack = 100,
            CriticalRate = 101,
            AntiCriticalRate = 101,
        }, "100"),

        ["from anywhere"] = (new CommonFormulaActionNew2Wrapper
        {
            Options = All,
            Attack = new() { Number = VariableInfo<float>.Blackboard((int)Attack, RoutineScope.MasterNumber), Times = 3, Plus = 20 },
            Defence = 60,
            DodgeRate = 0,
            CriticalRate = 101,
            CriticalDamage = 10,
            AntiCriticalDamage = 40,
            Max = 369,
        }, "369 Critical"),
        ["less by anti-critical damage"] = (new CommonFormulaActionNew2Wrapper
        {
            Options = FormulaOption.Critical,
            Attack = 100,
            Defence = 0,
            CriticalRate = 101,
            CriticalDamage = 10,
            AntiCriticalDamage = 40,
        }, "185 Critical"),

        ["missed from anywhere"] = (new CommonFormulaActionNew2Wrapper
        {
            Options = FormulaOption.Avoidable,
            Attack = 100,
            HitRate = 0,
            DodgeRate = 0.1f,
        }, "0 Missed"),
        ["never critical from anywhere"] = (new CommonFormulaActionNew2Wrapper
        {
            Options = FormulaOption.Critical,
            Attack = 100,
            Defence = 0,
            CriticalRate = 101,
            AntiCriticalRate = 101,
        }, "100"),

        ["by parts"] = (new FormulaV3ActionWrapper
        {
            Attack = 100,
            AntiCriticalRate = 1,
            EnhanceDamage = 0.2f,
            WeakenDamage = 0.1f,
        }, "110"),
        ["critical by parts"] = (new FormulaV3ActionWrapper
        {
            Attack = 100,
            CriticalRate = 1,
            CriticalDamage = 0.5f,
            AntiCriticalDamage = 0.25f,
        }, "225 Critical"),
        ["never less by being critical"] = (new FormulaV3ActionWrapper
        {
            Attack = 100,
            CriticalRate = 1,
            AntiCriticalDamage = 5,
        }, "100 Critical"),
    };

    /// <summary>
    /// Tests are given only the names, which are readable in a test list; the formula itself is
    /// looked up in the table when the test runs.
    /// </summary>
    public static TheoryData<string> Names => [.. Cases.Keys];

    [Theory]
    [MemberData(nameof(Names))]
    public void An_attack_does_what_its_formula_says(string name)
    {
        using var stage = new RoutineStage();
        stage.World.Set(stage.Master, new EntityNumber(new() { Attack = 100, Armor = 50, Speed = 1 }));
        // The defender gets neither speed nor regeneration. With the usual keys it therefore
        // cannot dodge, and no critical rate is left on either side, so the plain cases do not
        // depend on chance.
        stage.World.Set(stage.Launcher, new EntityNumber(new() { Defence = 100, Armor = 10 }));
        // The routine gives the formula a track to write to, and it has to be launched before the
        // call.
        var routine = stage.Launch(RoutineStage.Track(new ReturnActionWrapper()));

        Assert.Equal(NativeActionNodeReturn.Succeed, stage.Call(Cases[name].Formula, routine));

        ref var blackboard = ref stage.GetTrack(routine, 0)->Blackboard;
        var status = blackboard.Get<HitStatus>(1);
        var value = FormattableString.Invariant($"{blackboard.Get<float>(0):0.###}");
        // A status of zero is left out, so an ordinary hit reads as its number alone.
        Assert.Equal(Cases[name].Expected, status == 0 ? value : $"{value} {status}");
    }

    [Theory]
    [InlineData(0.5f, 0.5f, 0x7FFFFFFF, false)]
    [InlineData(0.5f, 0.5f, 0x80000000, true)]
    [InlineData(3, 1, 0x7FFFFFFF, false)]
    [InlineData(3, 1, 0x80000000, true)]
    [InlineData(1, 0, uint.MaxValue, false)]
    [InlineData(0, 0.1f, 0, true)]
    [InlineData(0, 0, uint.MaxValue, false)]
    public void An_attack_misses_by_chance(float hitRate, float dodgeRate, uint drawn, bool isMissed)
    {
        // Setting the state fixes the draw. With 0.5 against 0.5, and also with 3 against 1, the
        // lower half of the range hits: 0x7FFFFFFF is the last draw that does and 0x80000000 the
        // first that misses. Without a dodge rate even the highest draw hits, also at a hit rate
        // of 0.
        var random = new XorShift { State = drawn };
        Assert.Equal(isMissed, CommonFormulaAction.DogeJudge(hitRate, dodgeRate, ref random));
    }

    [Theory]
    [InlineData(30, 10, 0x33333333, 2.35f)]
    [InlineData(30, 10, 0x33400000, 1)]
    [InlineData(10, 10, 0, 1)]
    public void An_attack_is_critical_by_chance(float rate, float antiRate, uint drawn, float times)
    {
        var random = new XorShift { State = drawn };
        // The rates are percents, and 30 - 10 leaves a chance of 20. 0x33333333 is just below a
        // fifth of the range and is critical; 0x33400000, at about 0.2002, is not. With equal
        // rates even a draw of 0 does nothing.
        Assert.Equal(times, CommonFormulaAction.CriticalJudge(rate, antiRate, 50, 10, ref random, out var status));
        Assert.Equal(times > 1, status == HitStatus.Critical);
    }

    [Fact]
    public void An_attack_by_parts_is_critical_by_chance()
    {
        using var stage = new RoutineStage();
        var routine = stage.Launch(RoutineStage.Track(new ReturnActionWrapper()));
        var formula = new FormulaV3ActionWrapper { Attack = 100, CriticalRate = 0.25f };
        var critical = 0;
        for (var i = 0; i < 400; i++)
        {
            stage.RunOnly(1);
            stage.Call(formula, routine);
            // A plain hit does exactly 100 here and a critical one more, so the damage alone tells
            // them apart.
            critical += stage.GetTrack(routine, 0)->Blackboard.Get<float>(0) > 100 ? 1 : 0;
        }
        // A quarter of 400 tries is 100. The standard deviation is about 8.7, so a margin of 40 is
        // more than four times that and should rarely fail by chance.
        Assert.InRange(critical, 60, 140);
    }

    /// <summary>
    /// Builds the formula most cases start from and lets a case change a part of it. Each call
    /// makes a new one, so a change does not reach other cases. Defence names who is hit, while
    /// DefenceKey names the number that protects it.
    /// </summary>
    private static CommonFormulaActionWrapper Common(Action<CommonFormulaActionWrapper>? change = null)
    {
        var formula = new CommonFormulaActionWrapper
        {
            Defence = TrackTargetType.Launcher,
            Options = All,
            AttackKey = Attack,
            DefenceKey = Defence,
            HitRateKey = Speed,
            DodgeRateKey = Speed,
            CriticalRateKey = Regeneration,
            AntiCriticalRateKey = Regeneration,
            CriticalDamageKey = Armor,
            AntiCriticalDamageKey = Armor,
        };
        change?.Invoke(formula);
        return formula;
    }
}
