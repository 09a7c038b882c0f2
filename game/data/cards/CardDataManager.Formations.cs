using Framework.Services;
using Framework.Ui;

namespace Game.Data;

/// <summary>A bond between cards, for lists on screens.</summary>
public class FettersInfo
{
    /// <summary>Whether each card of the bond is present.</summary>
    public Dictionary<int, bool> AciveMap = [];

    public FettersEntityGen Info = null!;
    public bool IsActive;
}

/// <summary>An entry in the list of selected cards.</summary>
public class SelectListItem
{
    public PlayerCardInfo? info;

    /// <summary>The screen that shows the list.</summary>
    public AbstractUiBusiness? View;

    /// <summary>Whether the player is changing the formation.</summary>
    public bool isChangeTeam;
}

// This part manages formations, and the bonds between their cards.
public partial class CardDataManager
{
    private const string CurrentFormation = "DefaultFormationId";

    private List<List<int>> _formations = [];

    /// <summary>The index of the formation that is used in fights.</summary>
    public int DefaultFormationId
    {
        get => CheckIndex(PlayerDataManger.Instance.GetInt(CurrentFormation));
        set => PlayerDataManger.Instance.SetInt(CurrentFormation, CheckIndex(value));
    }

    /// <summary>Whether the formation is full, or contains all cards that the player has.</summary>
    public bool IsCurrentFormationListFull => Current.Count >= MAXSELECTED || Current.Count == GetHaveCardCount();

    private List<int> Current => _formations[DefaultFormationId];

    /// <summary>Loads the formations. Cards that no longer exist would keep their places from others, and are left out.</summary>
    public void FormationInitData()
    {
        _formations = PlayerCardData.GetFormationList(DefaultList);
        _formations.ForEach(formation => formation.RemoveAll(card => this[card] == null));
    }

    public bool CheckCardIsInFormation(int cardId) => Current.Contains(cardId);

    public List<int> GetSelectedFormationIds() => [.. Current];

    public List<int> GetFormationIds(int index) => [.. _formations[index]];

    public List<PlayerCardInfo> GetSelectedFormation() => [.. Current.Select(GetCardInfo).OfType<PlayerCardInfo>()];

    /// <summary>The formation as a list for screens, filled up with empty entries.</summary>
    public List<SelectListItem?> GetSelectedFormation(bool isChangeTeam, AbstractUiBusiness? view, out int count, out float average)
    {
        var cards = GetSelectedFormation();
        count = cards.Count;
        average = count == 0 ? 0 : (float)cards.Sum(card => card.CardBaseInfo.Cost) / count;
        var items = cards.ConvertAll<SelectListItem?>(card => new() { info = card, View = view, isChangeTeam = isChangeTeam });
        while (items.Count < MAXSELECTED)
            items.Add(null);
        return items;
    }

    public float GetSelectedFormationAverageCost() =>
        Current.Count == 0 ? 0 : (float)GetSelectedFormation().Sum(card => card.CardBaseInfo.Cost) / Current.Count;

    /// <summary>The ids of the props that represent the formation's cards in the player's hand.</summary>
    public List<int> GetSelectFormationPropIds() => GetSelectedFormation().ConvertAll(card => card.CardBaseInfo.PropID);

    public bool AddToFormation(int cardId)
    {
        if (IsCurrentFormationListFull || Current.Contains(cardId))
            return false;
        Current.Add(cardId);
        PlayerCardData.SetFormationList(_formations);
        return true;
    }

    public bool RemoveFromFormation(int cardId)
    {
        if (!Current.Remove(cardId))
            return false;
        PlayerCardData.SetFormationList(_formations);
        return true;
    }

    /// <summary>Replaces a card by another one, or appends the new one if there is room.</summary>
    public bool SwapFormationListData(int sourceKey, int targetKey)
    {
        var target = Current.IndexOf(targetKey);
        if (Current.Contains(sourceKey) || target < 0)
            return false;
        if (IsCurrentFormationListFull)
            Current[target] = sourceKey;
        else
            Current.Add(sourceKey);
        PlayerCardData.SetFormationList(_formations);
        return true;
    }

    /// <summary>The bonds of a card, as if all their cards were present. Null if it has none.</summary>
    public List<FettersInfo>? GetCardFettersInfos(int cardId)
    {
        var bonds = GetBonds(cardId);
        return bonds.Count == 0 ? null : bonds.ConvertAll(bond => new FettersInfo
        {
            Info = bond,
            IsActive = true,
            AciveMap = bond.ActiveListIds.Distinct().ToDictionary(member => member, _ => true),
        });
    }

    /// <summary>Fills the list with the bonds of the formation, the active ones first.</summary>
    public void GetCurrentListFettersInfos(List<FettersInfo>? result)
    {
        if (result == null)
            return;
        FillBonds(result, Current, onlyActive: false);
        result.Sort(FettersInfoSort);
    }

    /// <summary>Fills the list with the active bonds of the formation. Each shows which of the given cards are members.</summary>
    public void GetListFettersInfos(List<int> ids, List<FettersInfo>? result)
    {
        if (result != null)
            FillBonds(result, ids, onlyActive: true);
    }

    /// <summary>Whether all members are present. The map gets the result for each one.</summary>
    public bool CheckFettersActive(List<int> targets, List<int> members, Dictionary<int, bool>? map)
    {
        var isActive = true;
        foreach (var member in members)
        {
            var isThere = targets.Contains(member);
            isActive &= isThere;
            map?.TryAdd(member, isThere);
        }
        return isActive;
    }

    /// <summary>Whether the card and all members are present. The map gets the result for each one.</summary>
    public bool CheckCombatFettersActive(List<int> targets, int cardId, List<int> members, Dictionary<int, bool>? map) =>
        CheckFettersActive(targets, [.. members, cardId], map);

    public int FettersInfoSort(FettersInfo x, FettersInfo y) => y.IsActive.CompareTo(x.IsActive);

    private static int CheckIndex(int index) => index is >= 0 and < PlayerCardData.FormationCount ? index : 0;

    private List<FettersEntityGen> GetBonds(int cardId) =>
        [.. (_cards.GetData(cardId)?.GetFetters() ?? []).Select(_bonds.GetData).OfType<FettersEntityGen>()];

    /// <summary>
    /// Fills the list with the bonds of the formation's cards. For each card, it stops at the first bond that the list already contains.
    /// </summary>
    private void FillBonds(List<FettersInfo> result, List<int> present, bool onlyActive)
    {
        result.Clear();
        foreach (var card in Current)
        {
            foreach (var bond in GetBonds(card).TakeWhile(bond => !result.Exists(known => known.Info == bond)))
            {
                if (onlyActive && !CheckFettersActive(Current, bond.ActiveListIds, null))
                    continue;
                var info = new FettersInfo { Info = bond };
                info.IsActive = CheckFettersActive(present, bond.ActiveListIds, info.AciveMap);
                result.Add(info);
            }
        }
    }
}
