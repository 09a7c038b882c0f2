using Engine.Content;

namespace Tools;

/// <summary>Follows the names by which records ask for other assets.</summary>
internal sealed class Reach(ContentFolder content)
{
    private readonly Dictionary<AssetSource, List<AssetSource>> _named = [];

    /// <summary>The given assets, those that they name, those that these name, and so on.</summary>
    public HashSet<AssetSource> From(IEnumerable<AssetSource> first)
    {
        var reached = new HashSet<AssetSource>(first);
        var open = new Stack<AssetSource>(reached);
        while (open.TryPop(out var source))
        {
            if (!_named.TryGetValue(source, out var named))
                _named.Add(source, named = Read(source));
            foreach (var next in named.Where(reached.Add))
                open.Push(next);
        }
        return reached;
    }

    /// <summary>The assets that are named somewhere in this value.</summary>
    public List<AssetSource> Named(AuthoredValue value)
    {
        var found = new List<AssetSource>();
        Look(value);
        return found;

        void Look(AuthoredValue part)
        {
            if (part.Kind == AuthoredKind.Text && content.Find(part.Text) is { } named)
                found.Add(named);
            part.Items.ForEach(Look);
        }
    }

    private List<AssetSource> Read(AssetSource source) =>
        source is { Kind: RecordKind, Asset: not null } ? Named(AuthoredValue.Parse(source.Packed!, source.File)) : [];
}
