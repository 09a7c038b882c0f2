using Engine.Content;
using Engine.Objects;

namespace Tools;

/// <summary>
/// Clips leave out the parts that a model lacks, since several models share them. One that no model has is a slip of the pen.
/// </summary>
public sealed class ClipParts : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var parts = new HashSet<string>(StringComparer.Ordinal) { "" };
        var files = new List<AssetSource>();
        foreach (var model in content.Assets.Where(source => source.Kind.Extension == ".model" && source.Asset != null))
        {
            var places = new List<Transform>();
            ((GameObject)model.Asset!).GetComponentsInChildren(places, includeInactive: true);
            parts.UnionWith(places.Select(place => place.Name));
            Follow(Read(model)["clips"]);
        }
        return from file in files
               from clip in Read(file)["clips"]?.Items ?? []
               from part in clip["parts"]?.Items ?? []
               where !parts.Contains(part.Name)
               select part.Error("no model has a part of this name").Message;

        void Follow(AuthoredValue? name)
        {
            if (name == null || content.Find(name.Text) is not { } file || files.Contains(file))
                return;
            files.Add(file);
            Read(file)["like"]?.Items.ForEach(Follow);
        }
    }

    private static AuthoredValue Read(AssetSource source) => AuthoredValue.Parse(source.Bytes, source.File);
}
