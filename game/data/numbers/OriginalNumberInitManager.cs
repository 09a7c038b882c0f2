using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Game.Data;

public class OriginalNumberInitManagerWrapper : ConfigurableComponentWrapper<OriginalNumberInitManager>;

/// <summary>Gives a fight the numbers that the tables have for its monsters and the cards.</summary>
public class OriginalNumberInitManager : ConfigurableComponent<OriginalNumberInitManagerWrapper>
{
    public override void OnStart()
    {
        base.OnStart();
        SetOriginNumber();
    }

    public void SetOriginNumber()
    {
        var numbers = Context.FindComponent<OriginalNumberManager>(true)!;
        var rows = Context.FindComponent<MonsterNumberDBModelGen>(true)!;
        var levels = Context.FindComponent<LevelDataManger>(true)!;
        if (levels.GetChapterSectionLevelConfigInfo(levels.NowChapterLevelID) is not { } level)
            return;
        foreach (var id in level.GetMonsterNumberIndexList())
            numbers.UpdateNumber(id / 1000, 0, level.GetChapterMonsterNumber(rows.GetData(id)));
        // Nobody keeps the player's cards yet: all are as they come.
        var cards = Context.FindComponent<CardNumberDBModelGen>(true)!;
        foreach (var card in Context.FindComponent<CardBaseInfoDBModelGen>(true)!.Values)
            SetRoleNumber(numbers, card.Id, cards.GetData(card.Id * 1000 + 1)!);
    }

    /// <summary>Stores the numbers of a card for each of its stars.</summary>
    public static void SetRoleNumber(OriginalNumberManager numbers, int id, CardNumberEntityGen row)
    {
        var value = new EntityNumberElements
        {
            Defence = row.Defence,
            Regeneration = row.Regeneration,
            Range = row.Range,
            AttackTime = row.AttackTime,
            AttackType = row.AttackType,
            Attackmode = row.Attackmode,
            Armor = row.Armor,
            SpellResistance = row.SpellResistance,
            Speed = row.Speed,
            RebornTime = row.RebornTime,
        };
        numbers.UpdateNumber(id, 0, value with { MAX_HP = row.MAX_HP_1, MAX_MP = row.MAX_MP_1, Attack = row.Attack_1 });
        numbers.UpdateNumber(id, 1, value with { MAX_HP = row.MAX_HP_2, MAX_MP = row.MAX_MP_2, Attack = row.Attack_2 });
        numbers.UpdateNumber(id, 2, value with { MAX_HP = row.MAX_HP_3, MAX_MP = row.MAX_MP_3, Attack = row.Attack_3 });
    }
}
