using System.Diagnostics.CodeAnalysis;
using Engine.Canvas;
using Engine.Drawing;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;

namespace Orvek.Canvas;

/// <summary>Shows pictures by their addresses. At most one is held, and at most one on its way.</summary>
public class UiImage : UiProperty, IUiImage
{
    private string _Asset = "";
    private Sprite? _sprite;
    private ResAsync<Sprite>? _async;

    /// <summary>The loader of the shown picture. A pooled screen may find another one at its next opening.</summary>
    private ResourcesCenter? _ResMgr;

    private bool _isNew;

    public virtual string Asset
    {
        get => _Asset;
        set
        {
            value ??= "";
            // Items set their pictures again with every refresh.
            if (value == _Asset && !_isNew && _ResMgr != null && _ResMgr == FindCenter())
                return;
            _Asset = value;
            _isNew = true;
            Apply();
        }
    }

    public virtual float4 Color
    {
        get => Ground?.Colour ?? throw new Exception("错误的类型");
        set
        {
            if (Ground is { } ground)
                ground.Colour = value;
        }
    }

    public virtual float FillAmount
    {
        set
        {
            if (Control is Image image)
                image.FillAmount = value;
        }
    }

    public virtual bool IsSetNativeSize { get; set; }

    protected override object? data => _sprite;

    /// <summary>The graphic that takes the colour: the control itself, or the ground of a button.</summary>
    private Graphic? Ground => Control as Graphic ?? (Control as Button)?.TargetGraphic;

    /// <summary>The graphic that shows the picture: the control itself, or the icon of a button.</summary>
    private Graphic? Face => (Control as Button)?.Glyph ?? Ground;

    public virtual void SetNativeSize() => (Face as Image)?.SetNativeSize();

    protected override bool Support([NotNullWhen(true)] UiBehaviour? control) =>
        control is Image or Button { TargetGraphic: Image } or Button { Glyph: not null };

    protected override void OnDestroy() => LetGo();

    protected override void Execute(UiBehaviour? control)
    {
        // Showing or hiding the element leaves its picture alone.
        if (!_isNew || Owner?.Context is not { runner.Started: true } node)
            return;
        _isNew = false;
        var center = FindCenter();
        if (center == null)
        {
            Log.Error("ResManger is Null in UiImage Property Sprite={0} Asset={1} context={2}", _sprite, _Asset, node);
            return;
        }
        LetGo();
        _ResMgr = center;
        if (_Asset.Length == 0)
            Show(null);
        else if (center.TakeLoaded<Sprite>(_Asset) is { } loaded)
            Take(loaded);
        else
        {
            // Until the first picture is there, a white area would flash up.
            if (Face is Image { Sprite: null } blank)
                blank.Enabled = false;
            Request(center);
        }
    }

    private ResourcesCenter? FindCenter() => Owner?.Context?.FindComponent<ResourcesCenter>(true);

    private void Request(ResourcesCenter center)
    {
        var request = _async = center.GetResAsync<Sprite>(_Asset);
        request.On(_ =>
        {
            if (_async != request)
                return;
            _async = null;
            if (request.Exception is { } problem and not AsyncCanelException)
                Log.Error("{0} has no picture to show: {1}", Key, problem.Message);
            Take(request.GetResult());
        });
    }

    private void Take(Sprite? sprite)
    {
        _sprite = sprite;
        if (Element?.Setter is IUiElementSetter setter)
            setter.Setdata(Control, sprite, Element.Parameter);
        else
            Show(sprite);
    }

    private void LetGo()
    {
        var (request, sprite) = (_async, _sprite);
        _async = null;
        _sprite = null;
        if (request != null)
            _ResMgr!.StopAsync(request);
        _ResMgr?.RecycleRes(sprite);
    }

    private void Show(Sprite? sprite)
    {
        if (Face is not Image image)
            return;
        if (Control is Button { Glyph: not null } button)
            button.Icon = sprite;
        image.Sprite = sprite;
        image.Enabled = sprite != null;
        if (IsSetNativeSize)
            image.SetNativeSize();
    }
}
