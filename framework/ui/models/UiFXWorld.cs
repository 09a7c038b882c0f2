using Engine.Objects;
using Framework.Base;

namespace Framework.Ui;

public class UiFXWorldWrapper : ConfigurableComponentWrapper<UiFXWorld>;

/// <summary>
/// Holds the models and effects that the screens below its node show. Those that nobody shows are kept for the next one who does, and go
/// with this world or when memory is freed.
/// </summary>
public class UiFXWorld : ConfigurableNode
{
    /// <summary>The height at which no scene sees what is drawn into textures.</summary>
    private const float Height = -3000;

    private const float PixelsPerUnit = 50;
    private const uint FirstSize = 32, LargestSize = 4096;

    private readonly ReusePool<UiFX, string, object?> _proxy = new(Singleton<UiFXFactory>.Instance);

    /// <summary>Holds the models that nobody shows.</summary>
    private GameObject _fxRecyle = null!;

    private UiFXSheet _fxSheet = null!;

    public GameObject FXRoot { get; private set; } = null!;

    /// <summary>Holds the models that are drawn between the canvases. It lies in the plane of these.</summary>
    public GameObject FXDirect { get; private set; } = null!;

    /// <summary>Shows a model. It hangs under the given mount, or else where the world finds a place for its type.</summary>
    public UiFX Play(string asset, UiFXType type, Transform? mount = null)
    {
        var effect = _proxy.Get(asset, null)!;
        effect.Type = type;
        effect.SetMount(mount);
        AddComponent(effect);
        return effect;
    }

    /// <summary>Takes an effect back, unless that has happened already.</summary>
    public void Stop(UiFX effect)
    {
        if (effect.Context != this)
            return;
        RemoveComponent(effect);
        effect.SetMount(_fxRecyle.Transform);
        // One that couldn't be loaded is to be tried again.
        if (LoadableHelper.IsLoaded(effect) && effect.Appearance == null)
            Singleton<UiFXFactory>.Instance.Destroy(effect);
        else
            _proxy.Recycle(effect);
    }

    /// <summary>Finds a place for an effect that has none.</summary>
    public void AddMapObject(UiFX effect)
    {
        if (effect.Mount != null && effect.Mount != _fxRecyle.Transform)
            return;
        if (!_fxSheet.Suitable(effect))
        {
            effect.SetMount(FXDirect.Transform);
            return;
        }
        UiFXSheet.PlayResult result;
        while ((result = _fxSheet.PlayEffect(effect)) == UiFXSheet.PlayResult.OffCapacity && _fxSheet.PixelWidth < LargestSize)
            _fxSheet.ResetSize(_fxSheet.PixelWidth * 2, _fxSheet.PixelHeight * 2);
        if (result != UiFXSheet.PlayResult.Success)
            effect.SetMount(_fxRecyle.Transform);
    }

    public void RemoveMapObject(UiFX effect)
    {
        if (!_fxSheet.RemoveFx(effect))
            effect.SetMount(_fxRecyle.Transform);
    }

    /// <summary>The part of the sheet that shows an effect. It holds until the sheet grows.</summary>
    public UiFXSprite? GetSprite(UiFX effect) => _fxSheet.GetSprite(effect);

    public override void OnStart()
    {
        _fxSheet.SetEnable();
        base.OnStart();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        _fxSheet.SetDisable();
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        ReleaseRegestry.Instance.Register(_proxy);
        FXRoot = new GameObject("FXRoot");
        Lifetime.KeepAcrossScenes(FXRoot);
        FXRoot.Transform.Position = new(0, Height, 0);
        FXDirect = new GameObject("UI", FXRoot);
        if (UiRoot.Instance is { } root)
        {
            FXDirect.Transform.Position = root.RootMount.Transform.Position;
            root.UiCamera.Light = ModelCamera.Light;
        }
        _fxRecyle = new GameObject("Recycle", FXRoot);
        _fxRecyle.Transform.LocalPosition = new(0, 10, 0);
        _fxRecyle.SetActive(false);
        _fxSheet = UiFXSheet.Create(PixelsPerUnit, FirstSize, FirstSize, FXRoot.Transform, _fxRecyle.Transform);
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        _fxSheet.Destroy();
        Instantiation.Delete(_proxy);
        Lifetime.Destroy(FXRoot);
    }
}

/// <summary>Makes the effects of one appearance, and frees what they have loaded.</summary>
public class UiFXFactory : IReuseFactory<UiFX, string, object?>
{
    public UiFX Create(string key, object? parameter) => new(key);

    public string IdentifyKey(UiFX role) => role.Asset;

    public void Destroy(UiFX role)
    {
        role.loader.SkipUnload();
        if (!role.loader.IsLeaving)
            LoadableHelper.UnloadAsync(role);
    }
}
