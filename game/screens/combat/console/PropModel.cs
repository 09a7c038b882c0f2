using Engine.Objects;
using Framework.Assets;

namespace Game.Screens;

/// <summary>The model of the card in one slot. One that comes after another was wanted is never seen.</summary>
internal sealed class PropModel
{
    private ResAsync<AppearanceAsset>? _request;

    /// <summary>Null until it has come.</summary>
    public GameObject? Object { get; private set; }

    public void Load(AppearanceAssetReference? asset, Action<AppearanceAsset> onLoaded)
    {
        Clear();
        if (asset.IsNull())
            return;
        var request = _request = ResManager.Instance.GetResAsync<AppearanceAsset>(asset);
        request.On(_ =>
        {
            if (request != _request || request.GetResult() is not { } original)
                return;
            var copy = original.Clone();
            Object = copy.GameObject;
            onLoaded(copy);
        });
    }

    public void Clear()
    {
        var (request, old) = (_request, Object);
        (_request, Object) = (null, null);
        Lifetime.DestroyNow(old);
        if (request != null)
            ResManager.Instance.StopAsync(request);
    }
}
