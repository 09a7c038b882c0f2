using Engine.Content;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>Shows another model in place of a body's own, and in its colours. Materials are still changed, but unseen.</summary>
public class RpReplaceModel : RpAbstractAction, IAssetCollector
{
    public AppearanceAssetReference Asset = new();

    public override RpType Type => RpType.ReplaceModel;
    public override RpOverlapType Overlap => RpOverlapType.ToTop;

    public void CollectAssets(List<AssetReference> assets) => assets.Add(Asset);

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpReplaceModel data) : RpAbstractActionRuntime<RpReplaceModel>(data)
    {
        protected override bool Enter(IRpContext context) => context.Body.Appearance?.Replace(data.Asset) ?? false;

        protected override void Leave(IRpContext context) => context.Body.Appearance!.Restore();
    }
}
