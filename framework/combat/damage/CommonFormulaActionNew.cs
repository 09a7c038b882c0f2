/*
 * Turns configurable numbers into a damage value and a hit status, and leaves both on the
 * blackboard for a later action such as HitAction. Execute resolves each number through Read,
 * collects them in a FormulaNumbers and lets its Judge decide on miss, critical hit and limits.
 * The wrapper below holds the authored settings and their defaults.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// Calculates the damage of an attack as <see cref="CommonFormulaAction"/> does, with numbers from either side, constants or a blackboard.
/// </summary>
public struct CommonFormulaActionNew : INativeAction
{
    public Variable<EntitySelector> Attacker;
    public Variable<EntitySelector> Defender;
    public FormulaOption Options;
    public Variable<FormulaNumberAccessor> Attack;
    public Variable<FormulaNumberAccessor> Defence;
    /// <summary>
    /// Judge caps this at 1 and weighs it against DodgeRate: 1 against 0.25 gives 1 / 1.25, a
    /// chance of 80 percent to hit.
    /// </summary>
    public Variable<FormulaNumberAccessor> HitRate;
    public Variable<FormulaNumberAccessor> DodgeRate;
    /// <summary>
    /// In percent, as is AntiCriticalRate, which is subtracted from it: 30 against 10 leaves 20
    /// percent.
    /// </summary>
    public Variable<FormulaNumberAccessor> CriticalRate;
    public Variable<FormulaNumberAccessor> AntiCriticalRate;
    /// <summary>
    /// Only the difference to AntiCriticalDamage counts. Equal values double the damage, and a lead
    /// of 50 gives the factor 2 + 0.15 + 0.02 * 20 = 2.55.
    /// </summary>
    public Variable<FormulaNumberAccessor> CriticalDamage;
    public Variable<FormulaNumberAccessor> AntiCriticalDamage;
    /// <summary>
    /// Applied after Max, so Min wins if the two cross. A miss gives 0 regardless of it.
    /// </summary>
    public Variable<float> Min;
    public Variable<float> Max;
    public BlackboardAccessor WriteValue;
    public BlackboardAccessor WriteStatus;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var attacker = call.GetComponent<EntityNumber>(Attacker).Value;
        var defender = call.GetComponent<EntityNumber>(Defender).Value;
        // Each number is read before the judgement, even those of a part that Options switches
        // off.
        var numbers = new FormulaNumbers
        {
            Attack = Read(call, Attack, attacker, defender),
            Defence = Read(call, Defence, attacker, defender),
            HitRate = Read(call, HitRate, attacker, defender),
            DodgeRate = Read(call, DodgeRate, attacker, defender),
            CriticalRate = Read(call, CriticalRate, attacker, defender),
            AntiCriticalRate = Read(call, AntiCriticalRate, attacker, defender),
            CriticalDamage = Read(call, CriticalDamage, attacker, defender),
            AntiCriticalDamage = Read(call, AntiCriticalDamage, attacker, defender),
            Min = call.Get(Min),
            Max = call.Get(Max),
        };
        var value = numbers.Judge(Options, call.GetRandom(), out var status);
        return CommonFormulaAction.Write(call, WriteValue, WriteStatus, value, status);
    }

    /// <summary>
    /// Resolves one number from the blackboard, a side's numbers or a constant, then scales and
    /// shifts it.
    /// </summary>
    private static float Read(in NativeActionCall call, in Variable<FormulaNumberAccessor> number, in EntityNumberElements attacker,
        in EntityNumberElements defender)
    {
        var found = !number.IsConstant ? call.Get(new Variable<float>(number.Accessor, 0)) : number.Value.Source switch
        {
            FormulaNumberSourceType.Attacker => attacker[number.Value.Number],
            FormulaNumberSourceType.Defender => defender[number.Value.Number],
            FormulaNumberSourceType.ConstantOne => 1,
            _ => 0,
        };
        // With ConstantOne this yields Times + Plus, and with a source not listed above Plus
        // alone.
        return found * number.Value.Times + number.Value.Plus;
    }
}

public partial class CommonFormulaActionNewWrapper : NativeInstantWrapper<CommonFormulaActionNew>
{
    public VariableEntitySelector Attacker = VariableEntitySelector.ConstantMaster;
    public VariableEntitySelector Defender = VariableEntitySelector.ConstantMySelf;
    public FormulaOption Options;
    public VariableFormulaNumberAccessor Attack = 0;
    public VariableFormulaNumberAccessor Defence = 0;
    public VariableFormulaNumberAccessor HitRate = 0;
    public VariableFormulaNumberAccessor DodgeRate = 0;
    public VariableFormulaNumberAccessor CriticalRate = 0;
    public VariableFormulaNumberAccessor AntiCriticalRate = 0;
    public VariableFormulaNumberAccessor CriticalDamage = 0;
    public VariableFormulaNumberAccessor AntiCriticalDamage = 0;
    public VariableInfo<float> Min = 1;
    public VariableInfo<float> Max = 9999999;
    /// <summary>
    /// HitAction has to read the same two slots to use the results. Another formula that writes to
    /// them replaces these.
    /// </summary>
    public BlackboardIndexFloat WriteValue = new(RoutineScope.Track, 0);
    public BlackboardIndexInt WriteStatus = new(RoutineScope.Track, 1);
}
