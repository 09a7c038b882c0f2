using Engine.Drawing;
using Framework.Base;

namespace Framework.Assets;

public class GlobalPrecacheWrapper : ConfigurableComponentWrapper<GlobalPrecacheMgr>;

/// <summary>Lets the graphics driver finish the game's programs while the player looks at the title, and not in the first fight.</summary>
public class GlobalPrecacheMgr : ConfigurableComponent<GlobalPrecacheWrapper>, IInitializable, IDestroyable
{
    /// <summary>The address of the collection that the packer writes.</summary>
    public const string ADDRESSPATH = "Assets/GameResources/ShaderVar/GameShaderVariants.shadervariants";

    private ShaderVariantCollection? asset;
    private ResAsync<ShaderVariantCollection>? asyReqOperation;

    public virtual void Initialize() => LoadAsset();

    public virtual void Destroy() => RecycleAsset();

    public void LoadAsset()
    {
        asyReqOperation = ResManager.Instance.GetResAsync<ShaderVariantCollection>(ADDRESSPATH);
        asyReqOperation.Then(request =>
        {
            asset = request.GetResult();
            asyReqOperation = null;
            asset?.WarmUp();
            Log.Info("<-- Shder Warm Up");
        });
    }

    public void RecycleAsset()
    {
        // A cancelled request completes at once, without a collection.
        asyReqOperation?.CancelAsync();
        asyReqOperation = null;
        ResManager.Instance.RecycleRes(asset);
        asset = null;
    }
}
