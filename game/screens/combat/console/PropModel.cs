using Engine.Objects;
using Framework.Assets;

namespace Game.Screens;

/// <summary>The model of the card in one slot. A model that arrives after another one was requested is never shown.</summary>
internal sealed class PropModel
{
    private ResAsync<AppearanceAsset>? _request;

    /// <summary>The model; null until it is loaded.</summary>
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
        var request = _request;
        var old = Object;
        _request = null;
        Object = null;
        Lifetime.DestroyNow(old);
        if (request != null)
            ResManager.Instance.StopAsync(request);
    }
}
