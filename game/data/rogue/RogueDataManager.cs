using Framework.Base;
using Framework.World;

namespace Game.Data;

public class RogueDataManagerWrapper : ConfigurableComponentWrapper<RogueDataManager>;

/// <summary>
/// Manages the current run through the breach: what is carried over to the next level, and the buffs of each card. Screens change the
/// fields and save them.
/// </summary>
public class RogueDataManager() : SavedDataManager<RogueInfo, RogueDataManager>(LocalSaveName), IDestroyable
{
    public const string LocalSaveName = "L_RogueDataInfos";

    /// <summary>The number of buffs from which the player chooses after a victory.</summary>
    public const int Offers = 3;

    private CardBaseInfoDBModelGen _cards = null!;

    /// <summary>Whether the next level is the first one of a run.</summary>
    public bool IsFirst = true;

    /// <summary>Whether energy is added automatically, the amount, and the interval in seconds.</summary>
    public bool ResourceAutoAdd;
    public int ResourceAutoAddNum = 1;
    public int ResourceAutoAddTimer = 3;

    /// <summary>Whether energy is carried over.</summary>
    public bool ResourceSaveToNext;

    /// <summary>The energy at the end of the last won level, whether or not it is carried over.</summary>
    public int CurResource;

    /// <summary>The energy at the start of a run, if energy is carried over.</summary>
    public int InitResourceNum = 4;

    /// <summary>Whether units are carried over.</summary>
    public bool SaveData;

    /// <summary>Whether the bastion's damage is carried over.</summary>
    public bool SaveBaseHp;

    /// <summary>The bastion's health at the end of the last won level; 0 before the first one.</summary>
    public int BaseHp;
    public int BaseHpMax;
    public int BaseAttack;

    /// <summary>Whether a buff applies to all cards of the formation instead of one.</summary>
    public bool GroupShareAward;

    /// <summary>The units of the last won level that come along, if units are carried over.</summary>
    public Snapshot SaveSnapshot;

    /// <summary>How often the cards of these units count as played.</summary>
    public Dictionary<int, int> PropCountDic = [];
    public List<int> BaseTowerBuffs = [];
    public List<int> ResourceBuffs = [];

    /// <summary>The buffs that lie on the table since the last victory, until the player has chosen one.</summary>
    public List<int> OfferedBuffs = [];

    public override void OnStart()
    {
        base.OnStart();
        _cards = Context.Require<CardBaseInfoDBModelGen>();
        GetInfo();
    }

    public void Destroy() => SetSnapshot(default);

    /// <summary>Loads everything anew. Damaged values keep their defaults.</summary>
    public void GetInfo()
    {
        Clear(false);
        SetSnapshot(default);
        ReadOrSaveAll(new(isSaving: false));
        // One that no longer exists can't be chosen, and the choice has no other way out.
        if (OfferedBuffs.Exists(buff => Buffs.GetData(buff) == null))
            OfferBuffs();
        foreach (var row in _cards.Values)
        {
            if (Load(row.Id) is { } card)
                Update(card, true);
        }
    }

    public override void SaveToLocal()
    {
        ReadOrSaveAll(new(isSaving: true));
        base.SaveToLocal();
    }

    /// <summary>The record of a card, which is created if necessary. Null if there is no such card.</summary>
    public RogueInfo? GetOrCreateRogueInfo(int cardId)
    {
        if (this[cardId] is { } known)
            return known;
        if (_cards.GetData(cardId) == null)
            return null;
        var card = new RogueInfo { Key = cardId };
        Update(card, true);
        return card;
    }

    /// <summary>The energy with which the player begins a level.</summary>
    public int GetStartResource(ChapterSectionLevelEntityGen level) =>
        !ResourceSaveToNext ? level.InitResource : IsFirst ? InitResourceNum : CurResource;

    /// <summary>
    /// Records a victory at once with all that it means for the run, so that it can go on from here whatever happens. The last one wins the
    /// run, and the next run begins with a whole bastion.
    /// </summary>
    public void PassLevel(bool isLast)
    {
        IsFirst = isLast;
        GetAll().ForEach(card => card.SaveAddedBuff());
        OfferBuffs();
        SaveToLocal();
    }

    /// <summary>Puts other buffs on the table.</summary>
    public void OfferBuffs()
    {
        var buffs = Buffs.Values.Where(buff => buff.SkillType == 1).Select(buff => buff.Id).ToList();
        CollectionHelper.Shuffle(buffs);
        OfferedBuffs = buffs.GetRange(0, Math.Min(Offers, buffs.Count));
    }

    /// <summary>Gives one of the offered buffs to some cards, and clears the table. False if it doesn't lie there any more.</summary>
    public bool Choose(int buff, IEnumerable<RogueInfo> cards)
    {
        if (!OfferedBuffs.Contains(buff))
            return false;
        OfferedBuffs = [];
        foreach (var card in cards)
        {
            card.NewBuffs.Add(buff);
            Update(card, true);
        }
        SaveToLocal();
        return true;
    }

    /// <summary>What the buffs of a card are, first those that it has had for longer. Unknown ones are left out.</summary>
    public List<BuffSkillInfoEntityGen> GetBuffs(RogueInfo card) =>
        [.. card.Buffs.Concat(card.NewBuffs).Select(Buffs.GetData).OfType<BuffSkillInfoEntityGen>()];

    /// <summary>Whether a buff would change anything for a card with all that it has already.</summary>
    public bool IsOfUse(BuffSkillInfoEntityGen buff, PlayerCardInfo card) =>
        !(buff.IsOnce && this[card.Key] is { } bearer && GetBuffs(bearer).Contains(buff))
        && Context.Require<CardDataManager>().GetCardNumber(card.Key, card.PlayerData.CardLevel) is { } numbers && buff.Helps(numbers);

    /// <summary>The names of the buffs of a card, equal ones together: "磨刃×2 火种". Empty without any.</summary>
    public string NameBuffs(int cardId) =>
        this[cardId] is { } card ? string.Join(' ', CountedBuff.Count(GetBuffs(card)).Select(buff => buff.Name)) : "";

    /// <summary>Replaces the saved world, and disposes the old one.</summary>
    public void SetSnapshot(Snapshot snapshot)
    {
        if (!SaveSnapshot.IsNull)
            SaveSnapshot.Dispose();
        SaveSnapshot = snapshot;
    }

    /// <summary>Whether the last run was won, and no other has begun since.</summary>
    public bool IsWon => IsFirst && Context.Require<LevelDataManger>().SelectRogueLevels().TrueForAll(level => level.IsPass);

    private BuffSkillInfoDBModelGen Buffs => Context.Require<BuffSkillInfoDBModelGen>();

    /// <summary>Reads or saves all that a run consists of, beside the records of its cards.</summary>
    private void ReadOrSaveAll(RunValues values)
    {
        values.ReadOrSave(ref IsFirst);
        values.ReadOrSave(ref ResourceAutoAdd);
        values.ReadOrSave(ref ResourceAutoAddNum);
        values.ReadOrSave(ref ResourceAutoAddTimer);
        values.ReadOrSave(ref ResourceSaveToNext);
        values.ReadOrSave(ref CurResource);
        values.ReadOrSave(ref InitResourceNum);
        values.ReadOrSave(ref SaveData);
        values.ReadOrSave(ref SaveBaseHp);
        values.ReadOrSave(ref BaseHp);
        values.ReadOrSave(ref BaseHpMax);
        values.ReadOrSave(ref BaseAttack);
        values.ReadOrSave(ref GroupShareAward);
        values.ReadOrSave(ref BaseTowerBuffs);
        values.ReadOrSave(ref ResourceBuffs);
        values.ReadOrSave(ref OfferedBuffs);
        values.ReadOrSave(ref SaveSnapshot);
        values.ReadOrSave(ref PropCountDic);
    }
}

/// <summary>A buff that a card may have several times.</summary>
public sealed record CountedBuff(BuffSkillInfoEntityGen Buff, int Number)
{
    /// <summary>The buff's name, with its number if there is more than one.</summary>
    public string Name => Number > 1 ? $"{Buff.Name}×{Number}" : Buff.Name;

    /// <summary>Puts equal buffs together, in the order in which they came first.</summary>
    public static List<CountedBuff> Count(List<BuffSkillInfoEntityGen> buffs) =>
        [.. buffs.GroupBy(buff => buff.Id).Select(equal => new CountedBuff(equal.First(), equal.Count()))];
}
