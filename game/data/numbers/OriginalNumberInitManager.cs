using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Map;
using Framework.World;

namespace Game.Data;

public class OriginalNumberInitManagerWrapper : ConfigurableComponentWrapper<OriginalNumberInitManager>;

/// <summary>Sets the numbers of a fight: those of the monsters from the tables, and those of the cards at the player's levels.</summary>
public class OriginalNumberInitManager : ConfigurableComponent<OriginalNumberInitManagerWrapper>
{
    /// <summary>What a ruin becomes that is repaired in a fight.</summary>
    public const int OldTurret = 2021;

    /// <summary>The tower whose numbers it has.</summary>
    private const int BoltTower = 2001;

    private CardDataManager _cards = null!;

    public override void OnStart()
    {
        base.OnStart();
        _cards = Context.Require<CardDataManager>();
        SetOriginNumber();
    }

    public void SetOriginNumber()
    {
        var numbers = Context.Require<OriginalNumberManager>();
        var rows = Context.Require<MonsterNumberDBModelGen>();
        if (Context.Require<LevelDataManger>().CurrentLevel is not { } level)
            return;
        foreach (var id in level.GetMonsterNumberIndexList())
            numbers.UpdateNumber(UnitNumberIds.UnitOf(id), 0, level.GetChapterMonsterNumber(rows.GetData(id)));
        // Some towers stand on the map from the start, even if they aren't in the formation.
        var standing = Context.FindComponent<MapStaticEntities>(true)?.Find("standing")?.Entities ?? [];
        foreach (var card in standing.Select(entity => _cards.GetCardInfo(entity.Kind.GetAssetIdentity())).OfType<PlayerCardInfo>()
            .Concat(_cards.GetSelectedFormation()).Distinct())
            SetRoleNumberById(card.Key);
        // It is as good as the first card that the player has brought.
        var cardLevel = _cards.GetSelectedFormation().FirstOrDefault()?.PlayerData.CardLevel ?? 1;
        if (Context.Require<CardNumberDBModelGen>().GetData(UnitNumberIds.At(BoltTower, cardLevel)) is { } turret)
            SetRoleNumber(numbers, OldTurret, turret);
    }

    /// <summary>Sets the numbers of a card, of its additional units, and of the entities that its skills create.</summary>
    public void SetRoleNumberById(int cardId)
    {
        var numbers = Context.Require<OriginalNumberManager>();
        SetRoleNumber(numbers, cardId, Existing(_cards.GetCardNumber(cardId, out var childrens)));
        foreach (var child in childrens ?? [])
            SetRoleNumber(numbers, UnitNumberIds.UnitOf(Existing(child).Id), child!);
        foreach (var (entity, skill) in _cards.GetSkillNumbersToList(cardId))
        {
            var value = default(EntityNumberElements);
            for (var i = 0; i < (int)EntityNumberTypes.MAX_NONE; i++)
                value[i] = skill[i];
            numbers.UpdateNumber(entity, 0, value);
        }

        CardNumberEntityGen Existing(CardNumberEntityGen? row) =>
            row ?? throw new InvalidOperationException(
                $"CardNumber has no row for the level of the card {cardId}, or of one of its units.");
    }

    /// <summary>Sets the numbers of a card for each number of stars.</summary>
    public static void SetRoleNumber(OriginalNumberManager numbers, int id, CardNumberEntityGen row)
    {
        var value = row.SharedNumbers;
        numbers.UpdateNumber(id, 0, value with { MAX_HP = row.MAX_HP_1, MAX_MP = row.MAX_MP_1, Attack = row.Attack_1 });
        numbers.UpdateNumber(id, 1, value with { MAX_HP = row.MAX_HP_2, MAX_MP = row.MAX_MP_2, Attack = row.Attack_2 });
        numbers.UpdateNumber(id, 2, value with { MAX_HP = row.MAX_HP_3, MAX_MP = row.MAX_MP_3, Attack = row.Attack_3 });
    }
}
