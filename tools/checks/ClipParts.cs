using Engine.Content;
using Engine.Motion;
using Engine.Objects;
using Framework.Base;

namespace Tools;

/// <summary>
/// A model has all parts that its clips move. Of those that they take over from other files, which many models share, some may be missing,
/// but not in every model. What clips, effects or aims look for by its name is there only once.
/// </summary>
public sealed class ClipParts : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var partsByFile = new Dictionary<AssetSource, HashSet<string>>();
        foreach (var model in content.Assets.Where(source => source.Kind.Extension == ".model"))
        {
            var record = Read(model);
            var clips = content.Find(record["clips"]?.Text ?? "");
            foreach (var twin in record["parts"]!.Items.GroupBy(part => part["name"]!.Text).SelectMany(alike => alike.Skip(1)))
            {
                var shared = twin["name"]!;
                if (IsSought(shared.Text, clips))
                    yield return shared.Error($"{shared.Text} is the name of another part, too, and only one of them is found").Message;
            }
            if (record["clips"] is not { } name || clips == null)
                continue;
            var places = new List<Transform>();
            ((GameObject)model.Asset!).GetComponentsInChildren(places, includeInactive: true);
            var parts = places.Select(place => place.Name).Append("").ToHashSet();
            if (FindMoved(clips).FirstOrDefault(part => !parts.Contains(part.Name)) is { } lost)
                yield return name.Error($"the model has no part {lost.Name}, which its clips move").Message;
            else
                Add(clips, parts);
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

    /// <summary>Whether something looks for a part by its name: a clip of the model, an effect, or whoever aims.</summary>
    private static bool IsSought(string part, AssetSource? clips) =>
        Enum.IsDefined(typeof(DummyId), part) || Dummies.GetAxis(part) != 0
            || ((ClipSet?)clips?.Asset)?.Clips.SelectMany(clip => clip.Tracks).Any(track => track.Part == part) == true;

    private static IEnumerable<AuthoredValue> FindMoved(AssetSource file) =>
        (Read(file)["clips"]?.Items ?? []).SelectMany(clip => clip["parts"]?.Items ?? []);

    private static AuthoredValue Read(AssetSource source) => AuthoredValue.Parse(source.Bytes, source.File);
}
