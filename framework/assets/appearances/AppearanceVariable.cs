/*
 * Lets a model change its look without another template: a variant is data with a key, and a
 * variable is a component in the model that takes variants of one type with its own key. Support
 * has to be asked before Apply, which casts the variant and passes it on to OnApply. Materials and
 * texts change at once. A picture has to be loaded first, so its variable keeps the request, and
 * later the picture, until it gives them back.
 */
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>What a variable of a model is to show.</summary>
[Authored]
public interface IAppearanceVariant
{
    /// <summary>The key of the variables that take it.</summary>
    string Key { get; }
}

public class AppearanceVariants : PolySerializedList<IAppearanceVariant>;

/// <summary>A place in a model that can look otherwise each time it is shown.</summary>
public abstract class AppearanceVariable : Behaviour
{
    public string m_Key = "";

    public abstract bool Support(IAppearanceVariant? variant);

    /// <summary>Applies a variant that this variable supports.</summary>
    public abstract void Apply(IAppearanceVariant variant);
}

public abstract class AppearanceVariable<TVariant> : AppearanceVariable where TVariant : class, IAppearanceVariant
{
    /// <summary>
    /// The type has to be the very same, so a class derived from TVariant is refused. Null has no
    /// type and is refused before its key is read.
    /// </summary>
    public override bool Support(IAppearanceVariant? variant) => variant?.GetType() == typeof(TVariant) && variant.Key == m_Key;

    public override void Apply(IAppearanceVariant variant) => OnApply((TVariant)variant);

    protected abstract void OnApply(TVariant variant);
}

public class MeshVariant : IAppearanceVariant
{
    public string m_Key = "";
    public MeshPropertySetters Setters = [];

    public string Key => m_Key;
}

/// <summary>A skin whose materials change.</summary>
public class MeshVariable : AppearanceVariable<MeshVariant>
{
    public SkinnedMeshRenderer? Renderer;

    protected override void OnApply(MeshVariant variant)
    {
        if (Lifetime.IsMissing(Renderer) || variant.Key != m_Key)
            return;
        foreach (var material in Renderer.Materials)
        {
            foreach (var setter in variant.Setters)
                setter.SetMaterial(material);
        }
    }
}

public class TextVariant : IAppearanceVariant
{
    public string m_Key = "";
    public string m_Value = "";

    public string Key => m_Key;
}

/// <summary>A text on a model.</summary>
public class TextVariable : AppearanceVariable<TextVariant>
{
    public TextMesh? Text;

    protected override void OnApply(TextVariant variant)
    {
        if (!Lifetime.IsMissing(Text) && variant.Key == m_Key)
            Text.Text = variant.m_Value;
    }
}

public class TextureVariant : IAppearanceVariant, IAssetCollector
{
    public string m_Key = "";
    public AssetReference<Texture2D> m_Value = new();

    public string Key => m_Key;

    public void CollectAssets(List<AssetReference> assets)
    {
        // A reference whose key is no string of at least four characters is left out.
        if (!AssetReferenceUtility.IsNull(m_Value))
            assets.Add(m_Value);
    }
}

/// <summary>A renderer whose picture changes.</summary>
public class TextureVariable : AppearanceVariable<TextureVariant>
{
    public MeshRenderer? Renderer;

    /// <summary>
    /// At most one of the two fields is set: the request while it loads, the picture once it has
    /// come.
    /// </summary>
    [NonSerialized]
    private Texture2D? _texture;
    [NonSerialized]
    private ResAsync<Texture2D>? _loading;

    /// <summary>Releases the old picture and loads the new one.</summary>
    protected override void OnApply(TextureVariant variant)
    {
        if (Lifetime.IsMissing(Renderer))
            return;
        GiveBack();
        // The field is set before the callback is added, so that Show recognises the request even
        // if it has completed already.
        var request = _loading = ResManager.Instance.GetResAsync(variant.m_Value);
        request.On(_ => Show(request));
    }

    private void Show(ResAsync<Texture2D> request)
    {
        // It may have been given up for another.
        if (request != _loading)
            return;
        _loading = null;
        // This is null where loading brought no texture, and the first material then loses its
        // picture.
        _texture = request.GetResult();
        if (!Lifetime.IsMissing(Renderer) && Renderer.Materials is [var material, ..])
            material.MainTexture = _texture;
    }

    protected override void OnDestroyed() => GiveBack();

    private void GiveBack()
    {
        // The fields are emptied first because cancelling completes the request and so leads to
        // Show, which then no longer finds it in _loading and does nothing.
        var (loading, texture) = (_loading, _texture);
        _loading = null;
        _texture = null;
        // StopAsync logs null as an error, while RecycleRes ignores it.
        if (loading != null)
            ResManager.Instance.StopAsync(loading);
        ResManager.Instance.RecycleRes(texture);
    }
}
