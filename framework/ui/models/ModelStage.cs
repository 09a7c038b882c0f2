using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Framework.Ui;

/// <summary>A place for one model, far from all others, with a camera that draws it into the picture of a screen.</summary>
internal sealed class ModelStage : IDisposable
{
    private const float FieldOfView = 15;

    /// <summary>Degrees by which the camera looks down.</summary>
    private const float Pitch = 17;

    /// <summary>How far the camera stands from the point that it looks at, and how high that is. So 6 units fill the picture.</summary>
    private const float Distance = 23, Middle = 2.3f;

    /// <summary>The distance between two places, at which no camera sees the model of another place or its shadow.</summary>
    private const float Apart = 100;
    private const int Places = 32;

    private static int _lastPlace;

    private readonly GameObject _stage;
    private readonly Camera _camera;
    private readonly TextureImage _picture;

    public ModelStage(GameObject root, TextureImage picture, bool hasShadow)
    {
        _picture = picture;
        _stage = new GameObject("Model of a screen", root);
        _stage.Transform.LocalPosition = new((1 + _lastPlace++ % Places) * Apart, 0, 0);
        Mount = new GameObject("Mount", _stage).Transform;
        _camera = new GameObject("Camera", _stage).AddComponent<Camera>();
        _camera.FieldOfView = FieldOfView;
        _camera.NearPlane = 1;
        _camera.FarPlane = Apart / 2;
        _camera.Transform.LocalRotation = Mathematics.FromEuler(new(Pitch, 0, 0));
        _camera.Transform.LocalPosition = new float3(0, Middle, 0) - _camera.Transform.Forward * Distance;
        _camera.Enabled = false;
        _camera.GameObject.AddComponent<ModelCamera>().HasShadow = hasShadow;
    }

    /// <summary>Where the model hangs.</summary>
    public Transform Mount { get; }

    /// <summary>Draws the model as finely as the screen shows it.</summary>
    public void FitTarget()
    {
        var size = _picture.RectTransform.Rect.Size * UiRoot.Instance!.RootCanvas.PixelsPerUnit;
        var (width, height) = (Mathematics.ToInt(size.X), Mathematics.ToInt(size.Y));
        if (width < 1 || height < 1 || _camera.Target is { } old && old.Width == width && old.Height == height)
            return;
        ReturnTarget();
        _camera.Target = RenderTexture.TakeTemporary(new(width, height, DepthBits: 24, Samples: Pipeline.Samples));
        _camera.Enabled = true;
        _picture.Texture = _camera.Target;
    }

    public void Dispose()
    {
        _picture.Texture = null;
        ReturnTarget();
        Lifetime.DestroyNow(_stage);
    }

    private void ReturnTarget()
    {
        if (_camera.Target is not { } target)
            return;
        _camera.Target = null;
        RenderTexture.ReturnTemporary(target);
    }
}
