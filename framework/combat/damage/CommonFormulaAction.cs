using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// Calculates the damage of an attack from the numbers of both sides, and whether it misses or is critical. A hit reads the written
/// results.
/// </summary>
public struct CommonFormulaAction : INativeAction
{
    public Variable<EntitySelector> Attack;
    public Variable<EntitySelector> Defence;
    public FormulaOption Options;
    public EntityNumberTypes AttackKey;
    public EntityNumberTypes CriticalRateKey;
    public EntityNumberTypes DefenceKey;
    public EntityNumberTypes HitRateKey;
    public EntityNumberTypes DodgeRateKey;
    public EntityNumberTypes AntiCriticalRateKey;
    public EntityNumberTypes CriticalDamageKey;
    public EntityNumberTypes AntiCriticalDamageKey;
    public float PlusAttack;
    public float TimesAttack;
    public float PlusCriticalRate;
    public float TimesCriticalRate;
    public float IgnoreDefence;
    public float IgnoreDefenceRate;
    public float PlusFinal;
    public BlackboardAccessor WriteValue;
    public BlackboardAccessor WriteStatus;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var attacker = call.GetComponent<EntityNumber>(Attack).Value;
        var defender = call.GetComponent<EntityNumber>(Defence).Value;
        var random = call.GetRandom();
        if ((Options & FormulaOption.Avoidable) != 0 && DogeJudge(attacker[HitRateKey], defender[DodgeRateKey], ref random))
            return Write(call, WriteValue, WriteStatus, 0, HitStatus.Missed);

        var times = 1f;
        var status = HitStatus.Nothing;
        if ((Options & FormulaOption.Critical) != 0)
        {
            times = CriticalJudge(PlusCriticalRate + TimesCriticalRate * attacker[CriticalRateKey], defender[AntiCriticalRateKey],
                attacker[CriticalDamageKey], defender[AntiCriticalDamageKey], ref random, out status);
        }
        var attack = PlusAttack + TimesAttack * attacker[AttackKey];
        var defence = (1 - IgnoreDefenceRate) * defender[DefenceKey] - IgnoreDefence;
        return Write(call, WriteValue, WriteStatus, Mathematics.Max(times * attack / GetDivisor(defence), 1), status);
    }

    /// <summary>Decides at random whether the attack misses.</summary>
    public static bool DogeJudge(float hitRate, float dodgeRate, ref XorShift random)
    {
        var rate = Mathematics.Min(hitRate, 1);
        var chance = rate / (dodgeRate + rate) * 100;
        return chance <= 0 || chance <= random.Next(100u);
    }

    /// <summary>The factor for the attack, which is 1 unless the hit is critical. Rates and damages are in percent.</summary>
    public static float CriticalJudge(
        float rate, float antiRate, float damage, float antiDamage, ref XorShift random, out HitStatus status)
    {
        status = HitStatus.Nothing;
        rate -= antiRate;
        if (rate <= 0 || rate < random.NextFloat() * 100)
            return 1;
        status = HitStatus.Critical;
        var more = damage - antiDamage;
        var size = MathF.Abs(more);
        var bonus = size < 30 ? 0.005f * size : 0.15f + 0.02f * (size - 30);
        return 2 + MathF.CopySign(bonus, more);
    }

    /// <summary>The divisor for the attack that results from a defence.</summary>
    internal static float GetDivisor(float defence) => defence > 0 ? 1 + 0.01f * defence : 1;

    /// <summary>Writes the results of a formula.</summary>
    internal static NativeActionNodeReturn Write(
        in NativeActionCall call, BlackboardAccessor writeValue, BlackboardAccessor writeStatus, float value, HitStatus status)
    {
        call.Set(writeValue, value);
        call.Set(writeStatus, (int)status);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class CommonFormulaActionWrapper : NativeInstantWrapper<CommonFormulaAction>
{
    public VariableEntitySelector Attack = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector Defence = VariableEntitySelector.ConstantMySelf;
    public FormulaOption Options;

    // These keys select the numbers of the attacker and the defender.
    public EntityNumberTypes AttackKey;
    public EntityNumberTypes CriticalRateKey;
    public EntityNumberTypes DefenceKey;
    public EntityNumberTypes HitRateKey;
    public EntityNumberTypes DodgeRateKey;
    public EntityNumberTypes AntiCriticalRateKey;
    public EntityNumberTypes CriticalDamageKey;
    public EntityNumberTypes AntiCriticalDamageKey;

    public float PlusAttack;
    public float TimesAttack = 1;
    public float PlusCriticalRate;
    public float TimesCriticalRate = 1;

    /// <summary>The amount of defence that is ignored, after the rate below was applied.</summary>
    public float IgnoreDefence;

    /// <summary>The part of the defence that is ignored, from 0 to 1.</summary>
    public float IgnoreDefenceRate;

    /// <summary>Not used yet.</summary>
    public float PlusFinal;

    public BlackboardIndexFloat WriteValue = new(RoutineScope.Track, 0);
    public BlackboardIndexInt WriteStatus = new(RoutineScope.Track, 1);
}
