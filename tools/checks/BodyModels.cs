using Engine.Objects;
using Framework.Presentation;

namespace Tools;

/// <summary>Bodies are shown by models. An effect or a picture, whose names are often alike, wouldn't do.</summary>
public sealed class BodyModels : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content) =>
        from source in content.Assets
        from one in source.Records
        let name = one.Record is BodyAppearanceWrapper look ? one.Place[nameof(look.Asset)] : null
        where name != null && content.Find(name.Text)?.Fits(typeof(GameObject)) == false
        select name.Error(content.Miss(name.Text, typeof(GameObject))).Message;
}
