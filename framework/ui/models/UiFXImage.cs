using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Ui;

/// <summary>
/// Shows a model in the picture around it. A camera of its own draws it, far from all scenes. The model turns as this element does, and
/// faces the viewer while it isn't turned.
/// </summary>
public class UiFXImage : UiRunnableComponent
{
    private const float FieldOfView = 15;

    /// <summary>Degrees by which the camera looks down.</summary>
    private const float Pitch = 17;

    /// <summary>How far the camera stands from the point that it looks at, and how high that is. So 6 units fill the picture.</summary>
    private const float Distance = 23, Middle = 2.3f;

    // No other camera sees these places, and none of the models another's shadow.
    private const float Depth = -3000, Apart = 100;
    private const int Places = 32;

    private const int Samples = 4;

    private static readonly Quaternion Facing = Mathematics.FromEuler(new(0, 180, 0));

    private static int _lastPlace;

    private ResourcesCenter? _center;
    private ResAsync<AppearanceAsset>? _request;
    private AppearanceAsset? _model;
    private GameObject? _stage;

    /// <summary>Holds the model, whose clips move its own root.</summary>
    private Transform? _mount;

    private Camera? _camera;
    private TextureImage? _picture;
    private float _scale = 1;

    /// <summary>Called with each model that has come.</summary>
    public Action<AppearanceAsset>? OnFXLoadComplete { get; set; }

    /// <summary>Shows the model with this GUID in place of the last one; none if it is empty.</summary>
    public void Play(string asset)
    {
        Stop();
        if (asset.Length == 0)
            return;
        _center = Context?.FindComponent<ResourcesCenter>(true)
            ?? throw new InvalidOperationException($"{GameObject} finds no models: it belongs to no screen.");
        var request = _request = _center.GetResAsync<AppearanceAsset>(asset);
        request.On(_ =>
        {
            if (request != _request)
                return;
            if (request.GetResult() is { } original)
                Show(original.Clone());
            else
                Log.Error("{0} has no model to show: {1}", GameObject.Name, request.Exception?.Message ?? asset);
        });
    }

    public void Stop()
    {
        var (request, model, stage, camera) = (_request, _model, _stage, _camera);
        (_request, _model, _stage, _camera, _mount) = (null, null, null, null, null);
        if (_picture != null)
            _picture.Texture = null;
        if (camera?.Target is { } target)
        {
            camera.Target = null;
            RenderTexture.ReturnTemporary(target);
        }
        Lifetime.DestroyNow(model?.GameObject);
        Lifetime.DestroyNow(stage);
        if (request != null)
            _center!.StopAsync(request);
    }

    public void SetScaleRate(float scale)
    {
        _scale = scale;
        Follow();
    }

    public override void OnEnd() => Stop();

    protected override void OnLateFrame()
    {
        if (_camera == null)
            return;
        Follow();
        FitTarget(_camera);
    }

    private void Show(AppearanceAsset model)
    {
        _model = model;
        _stage = new GameObject("Model of a screen");
        Lifetime.KeepAcrossScenes(_stage);
        _stage.Transform.Position = new(_lastPlace++ % Places * Apart, Depth, 0);
        _mount = new GameObject("Mount", _stage).Transform;
        model.Transform.SetParent(_mount, keepWorldPlace: false);
        _camera = new GameObject("Camera", _stage).AddComponent<Camera>();
        (_camera.FieldOfView, _camera.NearPlane, _camera.FarPlane) = (FieldOfView, 1, Apart / 2);
        _camera.Transform.LocalRotation = Mathematics.FromEuler(new(Pitch, 0, 0));
        _camera.Transform.LocalPosition = new float3(0, Middle, 0) - _camera.Transform.Forward * Distance;
        _camera.Enabled = false;
        _camera.GameObject.AddComponent<ModelCamera>();
        Follow();
        FitTarget(_camera);
        OnFXLoadComplete?.Invoke(model);
    }

    private void Follow()
    {
        if (_mount == null)
            return;
        _mount.LocalRotation = Mathematics.Multiply(Transform.Rotation, Facing);
        _mount.LocalScale = new(_scale);
    }

    /// <summary>Draws the model as finely as the screen shows it.</summary>
    private void FitTarget(Camera camera)
    {
        _picture ??= GameObject.GetComponentInParent<TextureImage>()
            ?? throw new InvalidOperationException($"{GameObject} needs a picture around it.");
        var size = _picture.RectTransform.Rect.Size * UiRoot.Instance!.RootCanvas.PixelsPerUnit;
        var (width, height) = (Mathematics.ToInt(size.X), Mathematics.ToInt(size.Y));
        if (width < 1 || height < 1 || camera.Target is { } old && old.Width == width && old.Height == height)
            return;
        if (camera.Target is { } last)
            RenderTexture.ReturnTemporary(last);
        camera.Target = RenderTexture.TakeTemporary(new(width, height, DepthBits: 24, Samples: Samples));
        camera.Enabled = true;
        _picture.Texture = camera.Target;
    }
}
