/*
 * Translates cards and formations to and from entries in PlayerDataManger. A card is one text such
 * as "True-5", each of its skills a number under its own key, and each formation a text such as
 * "l-3-7". Reading checks the texts and falls back to defaults, so callers get usable data even
 * from a damaged entry.
 */
using Framework.Base;
using Framework.Services;

namespace Game.Data;

/// <summary>Saves and loads cards and formations. Damaged entries count as missing.</summary>
public static class PlayerCardData
{
    public const int FormationCount = 3;

    private static PlayerDataManger Store => PlayerDataManger.Instance;

    public static void SetCardData(PlayerCardInfo card)
    {
        Store.SetString(CardKey(card.Key), $"{card.PlayerData.HaveCard}-{card.PlayerData.CardLevel}");
        foreach (var (skill, level) in card.PlayerData.SkillLevel)
            Store.SetInt(SkillKey(card.Key, skill), level);
    }

    public static MainPlayerCardData GetCardData(CardBaseInfoEntityGen row, List<int> skills)
    {
        // A card without an entry gets its default in the saved format, and so takes the same path
        // as a saved one.
        var text = Store.GetString(CardKey(row.Id), $"{row.DefaultUnlock}-1");
        if (text.Split('-') is not [var have, var level] || !bool.TryParse(have, out var haveCard)
            || !Cells.TryRead(level, out int cardLevel) || cardLevel < 1)
        {
            Log.Error("The saved card {0} is damaged: {1}", row.Id, text);
            // Without the entry, the next load takes the default and doesn't log the error again.
            Store.DeleteKey(CardKey(row.Id));
            haveCard = row.DefaultUnlock;
            cardLevel = 1;
        }
        var card = new MainPlayerCardData { HaveCard = haveCard, CardLevel = cardLevel };
        // Each skill of the card gets a level of at least 1, so callers can index SkillLevel by
        // these skills.
        foreach (var skill in skills)
            card.SkillLevel[skill] = Math.Max(Store.GetInt(SkillKey(row.Id, skill), 1), 1);
        return card;
    }

    public static List<List<int>> GetFormationList(List<int>? defaultList)
    {
        var formations = new List<List<int>>();
        for (var i = 0; i < FormationCount; i++)
        {
            var text = Store.GetString(FormationKey(i), defaultList == null ? "" : Write(defaultList));
            // Copies the default list, so that changing one formation can't change another.
            formations.Add(Read(text) ?? [.. defaultList ?? []]);
        }
        return formations;
    }

    public static void SetFormationList(List<List<int>> formations)
    {
        // Needs at least FormationCount lists; further ones aren't saved.
        for (var i = 0; i < FormationCount; i++)
            Store.SetString(FormationKey(i), Write(formations[i]));
    }

    private static string CardKey(int card) => $"key{card}";

    private static string SkillKey(int card, int skill) => $"key{card}skill{skill}";

    private static string FormationKey(int index) => $"formationList{index}";

    /// <summary>
    /// The leading "l" keeps the text of an empty formation from being empty.
    /// </summary>
    private static string Write(List<int> cards) => "l" + string.Concat(cards.Select(card => $"-{card}"));

    /// <summary>Reads a formation; null if the text is damaged.</summary>
    private static List<int>? Read(string text)
    {
        var cards = new List<int>();
        // Skips what precedes the first dash: "l-3-7" gives 3 and 7, while "l" and an empty text
        // give an empty formation.
        foreach (var part in text.Split('-').AsSpan(1))
        {
            // One unreadable or repeated card rejects the whole formation.
            if (!Cells.TryRead(part, out int card) || cards.Contains(card))
            {
                Log.Error("A saved formation is damaged: {0}", text);
                return null;
            }
            cards.Add(card);
        }
        return cards;
    }
}
