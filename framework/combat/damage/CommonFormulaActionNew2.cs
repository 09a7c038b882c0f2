/*
 * Calculates damage from numbers that are each read as value * factor + constant, without fetching
 * an attacker or a defender itself. Execute reads them into a FormulaNumbers, whose Judge is
 * shared with CommonFormulaActionNew, so a change there affects both actions. The wrapper supplies
 * the authored settings.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>Calculates the damage of an attack as <see cref="CommonFormulaAction"/> does, with numbers from any address.</summary>
public struct CommonFormulaActionNew2 : INativeAction
{
    public FormulaOption Options;
    public FormulaNumberReader Attack;
    public FormulaNumberReader Defence;
    public FormulaNumberReader HitRate;
    public FormulaNumberReader DodgeRate;
    public FormulaNumberReader CriticalRate;
    public FormulaNumberReader AntiCriticalRate;
    public FormulaNumberReader CriticalDamage;
    public FormulaNumberReader AntiCriticalDamage;
    public Variable<float> Min;
    public Variable<float> Max;
    public BlackboardAccessor WriteValue;
    public BlackboardAccessor WriteStatus;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Judge divides the attack by 1 + 0.01 * defence if the defence is above 0: an attack of
        // 300 against a defence of 50 gives 300 / 1.5 = 200 before a critical factor and the
        // limits.
        var numbers = new FormulaNumbers
        {
            Attack = Attack.Read(call),
            Defence = Defence.Read(call),
            HitRate = HitRate.Read(call),
            DodgeRate = DodgeRate.Read(call),
            CriticalRate = CriticalRate.Read(call),
            AntiCriticalRate = AntiCriticalRate.Read(call),
            CriticalDamage = CriticalDamage.Read(call),
            AntiCriticalDamage = AntiCriticalDamage.Read(call),
            Min = call.Get(Min),
            Max = call.Get(Max),
        };
        var value = numbers.Judge(Options, call.GetRandom(), out var status);
        // A miss is written too, as 0 with the status Missed, and the action still succeeds. What
        // follows has to look at the status.
        return CommonFormulaAction.Write(call, WriteValue, WriteStatus, value, status);
    }
}

public partial class CommonFormulaActionNew2Wrapper : NativeInstantWrapper<CommonFormulaActionNew2>
{
    public FormulaOption Options;
    /// <summary>
    /// A reader left at its default yields 1 * 1 + 0 = 1, not 0. With Avoidable set and both rates
    /// untouched, the chance to hit is therefore 1 / (1 + 1), or 50 percent.
    /// </summary>
    public FormulaNumberReaderData Attack = new();
    public FormulaNumberReaderData Defence = new();
    public FormulaNumberReaderData HitRate = new();
    public FormulaNumberReaderData DodgeRate = new();
    public FormulaNumberReaderData CriticalRate = new();
    public FormulaNumberReaderData AntiCriticalRate = new();
    public FormulaNumberReaderData CriticalDamage = new();
    public FormulaNumberReaderData AntiCriticalDamage = new();
    public VariableInfo<float> Min = 1;
    public VariableInfo<float> Max = 9999999;
    public BlackboardIndexFloat WriteValue = new(RoutineScope.Track, 0);
    public BlackboardIndexInt WriteStatus = new(RoutineScope.Track, 1);
}
