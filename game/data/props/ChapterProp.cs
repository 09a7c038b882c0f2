/*
 * Turns the weight cells of a chapter's rows into dictionaries, and draws a prop or a quality from
 * them at random. Each public query finds the chapter's rows and parses their cells anew, so no
 * weights are kept between calls. The draws then pass their candidates to one helper, which
 * returns an id or -1. Whatever needs a prop's quality looks it up in the props table, so OnStart
 * must have run first.
 */
using System.Globalization;

namespace Game.Data;

/// <summary>Draws props from those of a chapter.</summary>
public partial class ChapterPropDBModelGen
{
    private const int AnyType = -1, Nothing = -1;

    private PropsDBModelGen m_PropsDBModelGen = null!;

    public override void OnStart()
    {
        base.OnStart();
        m_PropsDBModelGen = Context.Require<PropsDBModelGen>();
    }

    /// <summary>The weights of a chapter's props with a certain quality; -1 for all.</summary>
    public Dictionary<int, int> GetPropWeight(int chapterId, int type)
    {
        // Only the chapter's first row counts for props, whereas qualities are read from all its
        // rows. Without a row the result is empty.
        var weights = Find(chapterId).FirstOrDefault() is { } row ? ReadWeights(row, row.PropWeight, nameof(row.PropWeight)) : [];
        return weights.Where(prop => type == AnyType || QualityOf(prop.Key) == type).ToDictionary();
    }

    /// <summary>The weights of the qualities in a chapter.</summary>
    public Dictionary<int, int> GetTypeWeight(int chapterId)
    {
        var weights = new Dictionary<int, int>();
        foreach (var row in Find(chapterId))
        {
            // Add throws if a quality occurs twice, even in different rows of the chapter.
            foreach (var (quality, weight) in ReadWeights(row, row.QualityWeight, nameof(row.QualityWeight)))
                weights.Add(quality, weight);
        }
        return weights;
    }

    public List<int> GetProps(int chapterId, int type) => [.. GetPropWeight(chapterId, type).Keys];

    /// <summary>Draws a quality. The excluded props have no influence.</summary>
    public int RandomType(int chapterId, List<int>? excluded)
    {
        foreach (var row in Find(chapterId))
        {
            // Each row is drawn from separately, in table order, and the first result ends the
            // search.
            if (Draw(ReadWeights(row, row.QualityWeight, nameof(row.QualityWeight))) is not Nothing and var quality)
                return quality;
        }
        return Nothing;
    }

    /// <summary>Draws a prop with a certain quality; -1 for all.</summary>
    public int RandomProp(int chapterId, int type, List<int>? excluded) =>
        Draw(GetPropWeight(chapterId, type).Where(prop => excluded?.Contains(prop.Key) != true));

    /// <summary>Draws a prop by the product of its own weight and that of its quality.</summary>
    public int RandomProp(int chapterId, List<int>? excluded)
    {
        var qualities = GetTypeWeight(chapterId);
        // A prop of weight 20 whose quality weighs 3 enters with 60. The quality is looked up
        // before the exclusion, so even an excluded prop throws if its quality has no weight in
        // the chapter.
        return Draw(
            from prop in GetPropWeight(chapterId, AnyType)
            let quality = qualities[QualityOf(prop.Key)]
            where excluded?.Contains(prop.Key) != true
            select KeyValuePair.Create(prop.Key, prop.Value * quality));
    }

    private static int Draw(IEnumerable<KeyValuePair<int, int>> weights)
    {
        // The list fixes the order, so that the drawn place leads back to its key.
        var all = weights.ToList();
        return WeightedItems.DrawPlace(all.ConvertAll(one => one.Value)) is >= 0 and var place ? all[place].Key : Nothing;
    }

    /// <summary>
    /// "7-20|8-5" gives 7 the weight 20 and 8 the weight 5. An empty cell still yields one entry
    /// without a weight, and so throws.
    /// </summary>
    private static Dictionary<int, int> ReadWeights(ChapterPropEntityGen row, string cell, string column)
    {
        var weights = new Dictionary<int, int>();
        foreach (var entry in cell.Split('|'))
        {
            var parts = entry.Split('-');
            if (parts.Length < 2)
                throw new FormatException($"数据配置错误：excel:ChapterProp,Id:{row.Id},数据类型：{column}");
            weights.Add(int.Parse(parts[0], CultureInfo.InvariantCulture), int.Parse(parts[1], CultureInfo.InvariantCulture));
        }
        return weights;
    }

    private IEnumerable<ChapterPropEntityGen> Find(int chapterId) => Values.Where(row => row.ChapterId == chapterId);

    private int QualityOf(int prop) =>
        m_PropsDBModelGen.GetData(prop)?.Quality ?? throw new KeyNotFoundException($"There is no prop {prop}.");
}
