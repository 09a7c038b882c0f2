using Engine.Content;
using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>The random parts of a formula.</summary>
[Flags]
public enum FormulaOption { Avoidable = 1, Critical = 2 }

/// <summary>A number in a formula: a value, multiplied by a factor, plus a constant.</summary>
public struct FormulaNumberReader
{
    public Variable<float> Number;
    public Variable<float> Times;
    public Variable<float> Plus;

    public readonly float Read(in NativeActionCall call) => call.Get(Number) * call.Get(Times) + call.Get(Plus);
}

/// <summary>The authored form of a <see cref="FormulaNumberReader"/>. Content may contain a constant alone.</summary>
[Authored]
public class FormulaNumberReaderData
{
    public VariableInfo<float> Number = 1;
    public VariableInfo<float> Times = 1;
    public VariableInfo<float> Plus = 0;

    public static implicit operator FormulaNumberReaderData(float value) => new() { Number = value };

    public static implicit operator FormulaNumberReader(FormulaNumberReaderData data) =>
        new() { Number = data.Number, Times = data.Times, Plus = data.Plus };
}

/// <summary>The values with which a formula calculates.</summary>
internal struct FormulaNumbers
{
    public float Attack;
    public float Defence;
    public float HitRate;
    public float DodgeRate;
    public float CriticalRate;
    public float AntiCriticalRate;
    public float CriticalDamage;
    public float AntiCriticalDamage;
    public float Min;
    public float Max;

    /// <summary>Calculates the damage, and whether the attack misses or is critical.</summary>
    public readonly float Judge(FormulaOption options, XorShift random, out HitStatus status)
    {
        status = HitStatus.Missed;
        if ((options & FormulaOption.Avoidable) != 0 && CommonFormulaAction.DogeJudge(HitRate, DodgeRate, ref random))
            return 0;
        status = HitStatus.Nothing;
        var times = (options & FormulaOption.Critical) == 0 ? 1 : CommonFormulaAction.CriticalJudge(
            CriticalRate, AntiCriticalRate, CriticalDamage, AntiCriticalDamage, ref random, out status);
        return Mathematics.Max(Mathematics.Min(Attack / CommonFormulaAction.GetDivisor(Defence) * times, Max), Min);
    }
}
