using System.Runtime.InteropServices;
using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;

namespace Framework.Ui;

public enum ShaderPropertyType { Color, Vector, Float, Range, Texture }

/// <summary>
/// Shows particles as a part of the canvas: they lie between its other elements, masks cut them, and they take no touches. While it is
/// enabled, the particles are drawn nowhere else.
/// </summary>
public class UiParticleRenderer : Graphic
{
    /// <summary>The shader adds a picture as light if its texture coordinates lie this far to the right.</summary>
    private const float Light = 2;

    private static readonly int TargetFactor = ShaderProperty.Id("_DstFactor"), ClipRect = ShaderProperty.Id("_ClipRect");
    private static readonly List<float3> s_Vertices = [];
    private static readonly List<UiParticleRenderer> s_ActiveParticles = [];
    private static Particle[] s_Particles = new Particle[4096];
    private static Material? _canvasMaterial;

    [NonSerialized] private Mesh? _mesh;
    [NonSerialized] private ParticleRenderer? _renderer;
    [NonSerialized] private EffectBaker? _effect;
    [NonSerialized] private Transform? _effectSource;
    [NonSerialized] private float3 _oldPos;

    /// <summary>Whether the particles are light, which is added to what lies behind them.</summary>
    [NonSerialized] private bool _adds;

    /// <summary>What changes in the material while the particles are shown, if masks can cut what it draws.</summary>
    public AnimatableProperty[] m_AnimatableProperties = [];

    /// <summary>Whether the particles' trails are shown in place of the particles.</summary>
    public bool m_IsTrail;

    /// <summary>What is shown; unless it is set, the system on the same object.</summary>
    public ParticleSystem? m_ParticleSystem;

    /// <summary>The size of a unit of the particles in units of the canvas.</summary>
    public float scale = 1;

    /// <summary>The object that the particles come from.</summary>
    public Transform? Source => _effectSource ?? cachedParticleSystem?.Transform;

    /// <summary>The material of the particles, or of their trails.</summary>
    public Material? material => m_IsTrail ? _renderer?.TrailMaterial : _renderer?.SharedMaterial;

    public override Texture? MainTexture =>
        _effect != null ? EffectStage.Instance?.Pictures
        : !m_IsTrail && _renderer?.Sprites is [var first, ..] ? first.Texture
        : material?.MainTexture ?? WhiteTexture;

    private ParticleSystem? cachedParticleSystem => m_ParticleSystem ??= GetComponent<ParticleSystem>();

    /// <summary>Shows an effect in place of a particle system, turned and sized like its source.</summary>
    public void Play(Effect effect, Transform source)
    {
        _effect = new(effect);
        _effectSource = source;
    }

    /// <summary>Brings the particles of all renderers to this moment.</summary>
    public static void UpdateMeshes()
    {
        foreach (var shown in s_ActiveParticles)
        {
            try { shown.UpdateMesh(); }
            catch (Exception exception) { Log.Exception(exception); }
        }
    }

    /// <summary>
    /// The material for the canvas: if masks can cut what that of the particles draws, this one or a copy that follows it. Otherwise the
    /// given one.
    /// </summary>
    public Material GetModifiedMaterial(Material baseMaterial) =>
        material is not { } own || !own.Has(ClipRect) ? baseMaterial : m_AnimatableProperties.Length > 0 ? new(own) : own;

    public override bool IsHit(float2 screenPoint) => false;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        IsRaycastTarget = false;
        if (s_ActiveParticles.Count == 0)
            FrameLoop.BeforeCanvasesRender += UpdateMeshes;
        s_ActiveParticles.Add(this);
        _renderer = cachedParticleSystem?.GetComponent<ParticleRenderer>();
        if (_renderer != null)
            _renderer.Enabled = false;
        Material = GetModifiedMaterial(_canvasMaterial ??= new(Shader.Find("UI/Particles")!));
        _adds = Material == _canvasMaterial && material?.GetInt(TargetFactor) == (int)BlendFactor.One;
        _mesh = new() { Name = "Particles of the canvas" };
        _oldPos = Transform.Position;
    }

    protected override void OnDisabled()
    {
        s_ActiveParticles.Remove(this);
        if (s_ActiveParticles.Count == 0)
            FrameLoop.BeforeCanvasesRender -= UpdateMeshes;
        if (!Lifetime.IsMissing(_renderer))
            _renderer.Enabled = true;
        Lifetime.DestroyNow(_mesh);
        _mesh = null;
        base.OnDisabled();
    }

    protected override void Fill(CanvasMesh mesh)
    {
        if (_mesh is not { VertexCount: > 0 } baked)
            return;
        var tint = Material == _canvasMaterial && material is { } own ? Colour * own.Colour : Colour;
        for (var i = 0; i < baked.VertexCount; i++)
        {
            var (place, colour, uv) = (baked.Positions[i], baked.Colours[i], baked.Uv[i]);
            var isLight = _adds || _effect != null && colour.W == 0;
            if (_effect != null && isLight)
                colour.W = 1;
            mesh.AddVertex(new(place.X, place.Y), colour * tint, isLight ? uv + new float2(Light, 0) : uv);
        }
        var indices = baked.Indices;
        for (var i = 0; i < indices.Length; i += 3)
            mesh.AddTriangle(indices[i], indices[i + 1], indices[i + 2]);
    }

    private void UpdateMesh()
    {
        if (Lifetime.IsMissing(Source) || GameObject.GetComponentInParent<UiCanvas>()?.Root is not { } canvas
            || (canvas.Camera ?? Camera.Main) is not { } camera)
            return;
        SetVerticesDirty();
        // Turned elements are flattened, and the particles are to keep their depth until then.
        Transform.Rotation = canvas.Transform.Rotation;
        if (_effect != null)
        {
            _effect.Bake(_mesh!, Source, camera.Transform.Forward, GameTime.Delta);
            Move(ToCanvas(canvas, isInWorld: false));
            return;
        }
        if (_renderer == null)
            return;
        var system = m_ParticleSystem!;
        if (system.Space == ParticleSpace.World)
            Carry(system, canvas);
        _renderer.Bake(_mesh!, camera, m_IsTrail);
        Move(ToCanvas(canvas, system.Space == ParticleSpace.World));
        UpdateAnimatableMaterialProperties();
    }

    private void UpdateAnimatableMaterialProperties()
    {
        if (material is not { } from || Material is not { } to || to == from || to == _canvasMaterial)
            return;
        foreach (var property in m_AnimatableProperties)
        {
            if (property.m_Type == ShaderPropertyType.Texture)
                to.SetTexture(property.id, from.GetTexture(property.id));
            else
                to.SetVector(property.id, from.GetVector(property.id));
        }
    }

    /// <summary>How large a unit of the world becomes that the particles are in.</summary>
    private float Enlargement(UiCanvas canvas)
    {
        // What hangs in the canvas itself has its size already.
        var hasSize = m_ParticleSystem is { Scaling: ParticleScaling.Hierarchy } system
            && system.GameObject.GetComponentInParent<UiCanvas>() != null;
        return hasSize ? scale : scale * canvas.RectTransform.LocalScale.X;
    }

    /// <summary>From the baked particles to this element, which lies flat in its canvas.</summary>
    private float4x4 ToCanvas(UiCanvas canvas, bool isInWorld)
    {
        var own = isInWorld ? Transform.WorldToLocal
            : float4x4.Transformation(default, Transform.Rotation, Transform.LossyScale).Inverse();
        return float4x4.Transformation(default, Quaternion.Identity, new(Enlargement(canvas))) * own;
    }

    /// <summary>
    /// Keeps particles of the world in their places on the screen while the element moves: their distance to it is enlarged, but not its
    /// own way.
    /// </summary>
    private void Carry(ParticleSystem system, UiCanvas canvas)
    {
        var way = Transform.Position - _oldPos;
        _oldPos = Transform.Position;
        var enlargement = Enlargement(canvas);
        if (enlargement == 0 || way == default)
            return;
        way *= 1 - 1 / enlargement;
        while (system.ParticleCount > s_Particles.Length)
            s_Particles = new Particle[s_Particles.Length * 2];
        var particles = s_Particles.AsSpan(0, system.GetParticles(s_Particles));
        foreach (ref var particle in particles)
            particle.Position += way;
        system.SetParticles(particles);
    }

    private void Move(in float4x4 place)
    {
        s_Vertices.Clear();
        foreach (var position in _mesh!.Positions)
            s_Vertices.Add(place.Point(position));
        _mesh.Positions = CollectionsMarshal.AsSpan(s_Vertices);
    }

    /// <summary>Names a property of a shader.</summary>
    [Authored]
    public class AnimatableProperty
    {
        public string m_Name = "";
        public ShaderPropertyType m_Type = ShaderPropertyType.Vector;

        public int id => ShaderProperty.Id(m_Name);
    }
}
