using Engine.Content;
using Engine.Objects;

namespace Tools;

/// <summary>
/// A model has all parts that its clips move. Of those that they take over from other files, which many models share, some may be missing,
/// but not in every model.
/// </summary>
public sealed class ClipParts : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var partsByFile = new Dictionary<AssetSource, HashSet<string>>();
        foreach (var model in content.Assets.Where(source => source.Kind.Extension == ".model"))
        {
            if (Read(model)["clips"] is not { } name || content.Find(name.Text) is not { } file)
                continue;
            var places = new List<Transform>();
            ((GameObject)model.Asset!).GetComponentsInChildren(places, includeInactive: true);
            var parts = places.Select(place => place.Name).Append("").ToHashSet();
            if (FindMoved(file).FirstOrDefault(part => !parts.Contains(part.Name)) is { } lost)
                yield return name.Error($"the model has no part {lost.Name}, which its clips move").Message;
            else
                Add(file, parts);
        }
        foreach (var (file, parts) in partsByFile)
        {
            foreach (var lost in FindMoved(file).Where(part => !parts.Contains(part.Name)))
                yield return lost.Error("no model has a part of this name").Message;
        }

        void Add(AssetSource file, HashSet<string> parts)
        {
            if (!partsByFile.TryAdd(file, [.. parts]))
                partsByFile[file].UnionWith(parts);
            foreach (var like in Read(file)["like"]?.Items ?? [])
                Add(content.Find(like.Text)!, parts);
        }
    }

    private static IEnumerable<AuthoredValue> FindMoved(AssetSource file) =>
        (Read(file)["clips"]?.Items ?? []).SelectMany(clip => clip["parts"]?.Items ?? []);

    private static AuthoredValue Read(AssetSource source) => AuthoredValue.Parse(source.Bytes, source.File);
}
