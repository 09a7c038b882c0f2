/*
 * Calculates damage from an attack, a critical factor and a bonus or malus, then limits it and
 * writes it with its status to the blackboard. Unlike the formulas built on FormulaNumbers, it has
 * its own critical judgement, with fractions instead of percentages. The status it writes is
 * either Nothing or Critical.
 */
using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>Calculates the damage of an attack that never misses, without a defence. All rates are from 0 to 1.</summary>
public struct FormulaV3Action : INativeAction
{
    public FormulaNumberReader Attack;
    public FormulaNumberReader CriticalRate;
    public FormulaNumberReader AntiCriticalRate;
    public FormulaNumberReader CriticalDamage;
    public FormulaNumberReader AntiCriticalDamage;
    public FormulaNumberReader EnhanceDamage;
    public FormulaNumberReader WeakenDamage;
    public Variable<float> Min;
    public Variable<float> Max;
    public BlackboardAccessor WriteValue;
    public BlackboardAccessor WriteStatus;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The anti rate is subtracted before the draw: 0.5 against 0.2 leaves 0.3.
        var times = _CriticalJudge(CriticalRate.Read(call) - AntiCriticalRate.Read(call), CriticalDamage.Read(call),
            AntiCriticalDamage.Read(call), call.GetRandom(), out var status);
        // Enhancing and weakening add up before they scale the attack: 0.3 and 0.1 give 1.2, so an
        // attack of 100 with the critical factor 2.3 deals 276.
        var value = (EnhanceDamage.Read(call) + 1 - WeakenDamage.Read(call)) * (Attack.Read(call) * times);
        // Min is applied last. It also catches a negative value, which results when weakening
        // exceeds enhancing by more than 1.
        value = Mathematics.Max(Mathematics.Min(value, call.Get(Max)), call.Get(Min));
        return CommonFormulaAction.Write(call, WriteValue, WriteStatus, value, status);
    }

    private static float _CriticalJudge(float rate, float damage, float antiDamage, XorShift random, out HitStatus status)
    {
        status = HitStatus.Nothing;
        // A negative rate can't be critical, as no draw is below 0.
        if (random.NextFloat() > rate)
            return 1;
        status = HitStatus.Critical;
        // Critical damage of 0.5 against 0.2 gives 2.3. The lower limit of 1 keeps a high anti
        // damage from making a critical hit weaker than a normal one.
        return Mathematics.Max(damage + 2 - antiDamage, 1);
    }
}

public partial class FormulaV3ActionWrapper : NativeInstantWrapper<FormulaV3Action>
{
    /// <summary>
    /// A plain 0 becomes the reader's Number, so untouched settings count as 0 here, whereas a new
    /// FormulaNumberReaderData would count as 1.
    /// </summary>
    public FormulaNumberReaderData Attack = 0;
    public FormulaNumberReaderData CriticalRate = 0;
    public FormulaNumberReaderData AntiCriticalRate = 0;
    public FormulaNumberReaderData CriticalDamage = 0;
    public FormulaNumberReaderData AntiCriticalDamage = 0;
    public FormulaNumberReaderData EnhanceDamage = 0;
    public FormulaNumberReaderData WeakenDamage = 0;
    public VariableInfo<float> Min = 1;
    public VariableInfo<float> Max = 9999999;
    public BlackboardIndexFloat WriteValue = new(RoutineScope.Track, 0);
    public BlackboardIndexInt WriteStatus = new(RoutineScope.Track, 1);
}
