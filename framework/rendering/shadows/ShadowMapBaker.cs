using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;

namespace Framework.Rendering;

/// <summary>
/// Says from where and how far the sun's shadows are cast: by the place and the measures of the camera on its object, which never draws by
/// itself. A scene has one.
/// </summary>
public sealed class ShadowMapBaker : Behaviour
{
    private const int DepthOrder = -200;

    private static readonly int ShadowColor = ShaderProperty.Id("_MyShadowColor");
    private static readonly int ShadowParameter = ShaderProperty.Id("_MyShadowParameter");
    private static readonly int ShadowProjectionParams = ShaderProperty.Id("_MyShadowProjectionParams");
    private static readonly int ShadowP = ShaderProperty.Id("_MyShadowP");
    private static readonly int ShadowV = ShaderProperty.Id("_MyShadowV");
    private static readonly int ShadowVP = ShaderProperty.Id("_MyShadowVP");

    /// <summary>The enabled bakers, of which there are several while scenes overlap. The last one counts.</summary>
    private static readonly List<ShadowMapBaker> Active = [];

    private Camera _camera = null!;
    private RenderTexture? _textureStatic;
    private float3 _position;
    private Quaternion _rotation;
    private float4 _cameraParameter;

    /// <summary>The shadow's colour, and in the opacity how much of the sun it takes.</summary>
    public float4 Color = new(0, 0, 0, 0.5f);
    public int2 TextureSize = new(1024, 1024);

    /// <summary>The layers of what stands still, and of what moves.</summary>
    public uint StaticLayerMask, DynamicLayerMask;

    /// <summary>Where shadows begin to show at the border of the map, and where they are full, in parts of its size.</summary>
    public float2 StaticEdgeFade = new(0.02f, 0.1f), DynamicEdgeFade = new(0.02f, 0.2f);

    /// <summary>How often the shadows of what stands still are blurred.</summary>
    public int StaticSoft = 1;

    /// <summary>How far behind what casts it a shadow begins.</summary>
    public float _Bias = 0.2f;

    public static ShadowMapBaker? Instance => Active.Count > 0 ? Active[^1] : null;

    /// <summary>Whether what stands still has to be drawn again.</summary>
    public static bool StaticDirty { get; set; } = true;

    public float4x4 ViewMatrix => _camera.View;
    internal float4x4 ProjectionMatrix => _camera.Projection;
    internal RenderTexture TextureStatic => _textureStatic!;

    /// <summary>
    /// What shadow maps are made of. Copying and reading a large one in every frame is too much for a machine without a graphics card.
    /// </summary>
    internal TargetDescription Description
    {
        get
        {
            var part = Pipeline.IsQuick ? 2 : 1;
            return new(TextureSize.x / part, TextureSize.y / part,
                ShadowMapRendererFeature.MapFormat, Filter: ShadowMapRendererFeature.DepthFilter);
        }
    }

    public void SetParameters()
    {
        var (near, far) = (_camera.NearPlane, _camera.FarPlane);
        ShaderGlobals.Set(ShadowV, ViewMatrix);
        ShaderGlobals.Set(ShadowP, ProjectionMatrix);
        ShaderGlobals.Set(ShadowVP, ProjectionMatrix * ViewMatrix);
        ShaderGlobals.Set(ShadowParameter, new float4(1, near, _Bias / far, 1 / far));
        ShaderGlobals.Set(ShadowProjectionParams, new float4(1, near, far, 1 / far));
        ShaderGlobals.Set(ShadowColor, Color);
    }

    /// <summary>Takes the texture away from the camera.</summary>
    public void Clear() => _camera.Target = null;

    protected override void OnEnabled()
    {
        if (!Lifetime.IsMissing(Instance))
            Log.Error("Only one ShadowMap Baker can exist in Scene");
        _camera = GameObject.GetComponent<Camera>()
            ?? throw new InvalidOperationException($"{GameObject} needs a camera to cast shadows.");
        Active.Add(this);
        _camera.Clears = ClearFlags.All;
        _camera.ClearColour = default;
        _camera.Depth = DepthOrder;
        TakeTexture();
        SetParameters();
        _camera.Enabled = false;
    }

    protected override void OnLateFrame()
    {
        if (Instance != this)
            return;
        if (TextureStatic.Description != Description)
        {
            RenderTexture.ReturnTemporary(TextureStatic);
            TakeTexture();
        }
        if (!HasMoved())
            return;
        StaticDirty = true;
        SetParameters();
    }

    protected override void OnDisabled()
    {
        if (!Active.Remove(this))
            return;
        StaticDirty = true;
        if (Instance is { } other)
            other.SetParameters();
        else
            ShaderGlobals.Set(ShadowParameter, float4.Zero);
        Clear();
        RenderTexture.ReturnTemporary(TextureStatic);
        _textureStatic = null;
    }

    private void TakeTexture()
    {
        _camera.Target = _textureStatic = RenderTexture.TakeTemporary(Description);
        StaticDirty = true;
    }

    private bool HasMoved()
    {
        var (position, rotation) = (Transform.Position, Transform.Rotation);
        var parameter = new float4(_camera.NearPlane, _camera.FarPlane, _camera.OrthographicSize, _camera.FieldOfView);
        var turned = new float4(rotation.X, rotation.Y, rotation.Z, rotation.W)
            - new float4(_rotation.X, _rotation.Y, _rotation.Z, _rotation.W);
        if ((position - _position).LengthSquared() <= 0.001f && turned.LengthSquared() <= 0.00001f
            && (parameter - _cameraParameter).LengthSquared() <= 0.001f)
            return false;
        _position = position;
        _rotation = rotation;
        _cameraParameter = parameter;
        return true;
    }
}

/// <summary>Stands on what casts a shadow without moving, so that shadows follow when it comes or goes.</summary>
public sealed class StaticShadowElement : Behaviour
{
    protected override void OnEnabled() => ShadowMapBaker.StaticDirty = true;

    protected override void OnDisabled() => ShadowMapBaker.StaticDirty = true;
}
