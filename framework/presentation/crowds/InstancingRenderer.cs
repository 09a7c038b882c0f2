/*
 * Collects, for each mesh and material, the instances of a frame and draws them together.
 * InstancingCreator picks a renderer and a matching part from the shader's name, so the casts in
 * the renderers hold. Each frame runs as Clear, then Add for each instance, then Draw with the
 * same transform block that Add was given. Add copies the values into parallel lists, in which one
 * position belongs to one instance; Draw turns them into matrices and a property block. Subclasses
 * extend each of these steps with their own lists and call the base step for the shared ones,
 * except where sectors replace AddOwn.
 */
using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Maths;
using Framework.Assets;

namespace Framework.Presentation;

/// <summary>Draws all instances of a part in one draw call. If there are too many, the rest is drawn by a second renderer.</summary>
public class InstancingRenderer(Mesh mesh, Material material, ShadowCasting castShadow, bool receiveShadows, int layer, int capacity)
{
    /// <summary>The most instances in one draw call.</summary>
    protected const int Most = 1023;

    /// <summary>The indexes of this frame's instances in the transform block.</summary>
    protected readonly List<int> _Indicies = new(capacity);

    /// <summary>
    /// Filled anew by each Draw. It starts at the limit of a draw call, so it never has to grow.
    /// </summary>
    private readonly List<float4x4> _matrices = new(Most);

    public Mesh Mesh { get; } = mesh;
    public Material Material { get; } = material;
    public ShadowCasting CastShadow { get; } = castShadow;
    public bool ReceiveShadows { get; } = receiveShadows;
    public int Layer { get; } = layer;

    /// <summary>The values that differ between instances.</summary>
    public PropertyBlock Block { get; } = new();

    /// <summary>The renderer for the instances that don't fit in here.</summary>
    public InstancingRenderer? _Next { get; private set; }

    /// <summary>Whether another instance would exceed the limit.</summary>
    protected virtual bool IsFull => _Indicies.Count >= Most;

    /// <summary>
    /// Runs only when this renderer is full, so the capacity passed on is at least 1023 and the
    /// link's lists needn't grow. A subclass with values of its own must override this, or its
    /// overflow would be drawn without them.
    /// </summary>
    protected virtual InstancingRenderer CreateLink() => new(Mesh, Material, CastShadow, ReceiveShadows, Layer, _Indicies.Capacity);

    /// <summary>
    /// Passes the instance down the chain to the first renderer with room: of 2500 instances, 1023
    /// stay here, 1023 go to the first link and 454 to the second. Values are read now, so the
    /// appearance must be placed and posed before; later changes show only after the next Clear and
    /// Add.
    /// </summary>
    public void Add(InstancingEntity entity, InstancingTransformBlock block, InstancingAppearance appearance)
    {
        if (IsFull)
            (_Next ??= CreateLink()).Add(entity, block, appearance);
        else
            AddOwn(entity, block, appearance);
    }

    /// <summary>
    /// Must run before a new frame's instances are added, or they would pile up on the old ones.
    /// The links are emptied but kept, so a crowd that stays large doesn't create them again.
    /// </summary>
    public virtual void Clear()
    {
        Block.Clear();
        _Indicies.Clear();
        _Next?.Clear();
    }

    public void Draw(Camera? camera, InstancingTransformBlock block)
    {
        // Stopping here skips no link, because a link gets instances only while this renderer is
        // full, and Clear empties the whole chain.
        if (_Indicies.Count == 0)
            return;
        _matrices.Clear();
        RefreshPropertyBlock();
        // Keeps the order of the indexes, so that each matrix lines up with the colours and other
        // values at the same position in the block.
        foreach (var index in _Indicies)
            _matrices.Add(block.Matrices[index]);
        DrawRequests.DrawInstanced(Mesh, 0, ChooseMaterial(), CollectionsMarshal.AsSpan(_matrices),
            Block, CastShadow, ReceiveShadows, Layer, camera);
        _Next?.Draw(camera, block);
    }

    protected virtual void AddOwn(InstancingEntity entity, InstancingTransformBlock block, InstancingAppearance appearance) =>
        _Indicies.Add(block.Add(entity.ToRoot, appearance.Position, appearance.Rotation, appearance.Scale));

    /// <summary>
    /// Empties the block for the values of this draw. Overrides call the base first and then set
    /// theirs; the other way round, this would wipe them.
    /// </summary>
    protected virtual void RefreshPropertyBlock() => Block.Clear();

    protected virtual Material ChooseMaterial() => Material;
}

public class InstancingRendererCommon(Mesh mesh, Material material, ShadowCasting castShadow, bool receiveShadows, int layer, int capacity)
    : InstancingRenderer(mesh, material, castShadow, receiveShadows, layer, capacity)
{
    protected readonly List<float4> Colors = new(capacity);
    protected readonly List<float4> TexureSTs = new(capacity);
    protected readonly List<float> LivedTime = new(capacity);

    public override void Clear()
    {
        base.Clear();
        Colors.Clear();
        TexureSTs.Clear();
        LivedTime.Clear();
    }

    protected override InstancingRenderer CreateLink() =>
        new InstancingRendererCommon(Mesh, Material, CastShadow, ReceiveShadows, Layer, _Indicies.Capacity);

    /// <summary>
    /// Adds exactly one entry to each list, also to that of the indexes, because a missing one
    /// would shift the values of all later instances.
    /// </summary>
    protected override void AddOwn(InstancingEntity entity, InstancingTransformBlock block, InstancingAppearance appearance)
    {
        base.AddOwn(entity, block, appearance);
        var common = (InstancingEntityCommon)entity;
        Colors.Add(common.Color);
        TexureSTs.Add(common.TexST);
        LivedTime.Add(appearance.Lived);
    }

    protected override void RefreshPropertyBlock()
    {
        base.RefreshPropertyBlock();
        Block.SetVectors(MaterialConstant.COLOR, CollectionsMarshal.AsSpan(Colors));
        Block.SetVectors(MaterialConstant.BASE_MAP_ST, CollectionsMarshal.AsSpan(TexureSTs));
        Block.SetFloats(MaterialConstant.FRAME, CollectionsMarshal.AsSpan(LivedTime));
    }
}

/// <summary>
/// Adds no values to its base, so the inherited CreateLink, which makes a link of the base type,
/// draws the overflow in the same way.
/// </summary>
public class InstancingRendererFXStandard(
    Mesh mesh, Material material, ShadowCasting castShadow, bool receiveShadows, int layer, int capacity)
    : InstancingRendererCommon(mesh, material, castShadow, receiveShadows, layer, capacity);

public class InstancingRendererStandard(
    Mesh mesh, Material material, ShadowCasting castShadow, bool receiveShadows, int layer, int capacity)
    : InstancingRendererCommon(mesh, material, castShadow, receiveShadows, layer, capacity)
{
    protected readonly List<float4> _Rims = new(capacity);
    protected readonly List<float4> _BrightnessColors = new(capacity);

    /// <summary>
    /// Made along with each renderer, links included, even if no instance ever glows. The mesh
    /// decides which use is warmed up: one with motions needs the moving kind.
    /// </summary>
    private readonly Material _rimMaterial = MakeRimMaterial(material, mesh.Motions == null ? ShaderUse.Instanced : ShaderUse.Moving);

    public override void Clear()
    {
        base.Clear();
        _Rims.Clear();
        _BrightnessColors.Clear();
    }

    protected override InstancingRenderer CreateLink() =>
        new InstancingRendererStandard(Mesh, Material, CastShadow, ReceiveShadows, Layer, _Indicies.Capacity);

    protected override void AddOwn(InstancingEntity entity, InstancingTransformBlock block, InstancingAppearance appearance)
    {
        base.AddOwn(entity, block, appearance);
        var standard = (InstancingEntityStandard)entity;
        _Rims.Add(standard.Rim);
        _BrightnessColors.Add(standard.EmissionColor);
    }

    protected override void RefreshPropertyBlock()
    {
        base.RefreshPropertyBlock();
        Block.SetVectors(MaterialConstant.RIM, CollectionsMarshal.AsSpan(_Rims));
        Block.SetVectors(MaterialConstant.EMISSION, CollectionsMarshal.AsSpan(_BrightnessColors));
    }

    /// <summary>Chooses the material. Glowing edges are costly and rare, so they have a material of their own.</summary>
    protected override Material ChooseMaterial()
    {
        // One instance with a rim W above 0 switches the whole draw call, so the up to 1022 others
        // in it use the rim material too. Each link decides for itself.
        foreach (var rim in _Rims)
        {
            if (rim.W > 0)
                return _rimMaterial;
        }
        return Material;
    }

    /// <summary>Makes the material for glowing edges, and has drivers finish its program early.</summary>
    internal static Material MakeRimMaterial(Material material, ShaderUse use)
    {
        var rim = new Material(material);
        // Set before the warm-up, so that the program prepared is the one with the keyword on.
        rim.SetKeyword(MaterialConstant.RIM_KEY, true);
        rim.WarmUp(use);
        return rim;
    }
}

/// <summary>Draws baked models, each in its own pose.</summary>
public class InstancingRendererSkinningStandard(
    Mesh mesh, Material material, ShadowCasting castShadow, bool receiveShadows, int layer, int capacity)
    : InstancingRendererStandard(mesh, material, castShadow, receiveShadows, layer, capacity)
{
    private readonly List<float> _frames = new(capacity);

    public override void Clear()
    {
        base.Clear();
        _frames.Clear();
    }

    protected override InstancingRenderer CreateLink() =>
        new InstancingRendererSkinningStandard(Mesh, Material, CastShadow, ReceiveShadows, Layer, _Indicies.Capacity);

    /// <summary>
    /// Reads the frame that the appearance's Pose has stored, so Pose must come before Add for the
    /// instance to show its current pose.
    /// </summary>
    protected override void AddOwn(InstancingEntity entity, InstancingTransformBlock block, InstancingAppearance appearance)
    {
        base.AddOwn(entity, block, appearance);
        _frames.Add(appearance.ShownFrame);
    }

    protected override void RefreshPropertyBlock()
    {
        base.RefreshPropertyBlock();
        // Uses the same constant as the lived time in the base class, so it has to follow the base
        // call for the frames to be what is set last.
        Block.SetFloats(MaterialConstant.FRAME, CollectionsMarshal.AsSpan(_frames));
    }
}

/// <summary>Draws sectors on the ground, in the colours of their material.</summary>
public class InstancingRendererAlarm(Mesh mesh, Material material, ShadowCasting castShadow, bool receiveShadows, int layer, int capacity)
    : InstancingRendererCommon(mesh, material, castShadow, receiveShadows, layer, capacity)
{
    private const float Height = 3;

    private static readonly int AngleId = ShaderProperty.Id("_Angle");

    private readonly List<float> Angles = new(capacity);

    /// <summary>
    /// Equals the limit of the base class, as AddOwn adds one angle for each index.
    /// </summary>
    protected override bool IsFull => Angles.Count >= Most;

    public override void Clear()
    {
        base.Clear();
        Angles.Clear();
    }

    protected override InstancingRenderer CreateLink() =>
        new InstancingRendererAlarm(Mesh, Material, CastShadow, ReceiveShadows, Layer, _Indicies.Capacity);

    /// <summary>
    /// Doesn't call the base method, so the lists for colours, texture transforms and lived times
    /// stay empty, and the part's own colour isn't used.
    /// </summary>
    protected override void AddOwn(InstancingEntity entity, InstancingTransformBlock block, InstancingAppearance appearance)
    {
        var alarm = (InstancingEntityAlarm)entity;
        // Without the cap, 400 degrees would give the cosine of 200, about -0.94, and so a
        // narrower sector than the -1 of a full circle. An angle of 90 gives about 0.71. Negative
        // angles count as 0 and give 1, where the cosine alone would treat -90 like 90.
        var angle = Mathematics.Min(360, alarm.Angle);
        // The shader compares with the cosine of half the angle.
        Angles.Add(angle < 0 ? 1 : MathF.Cos(angle * 0.5f * Mathematics.DegreesToRadians));
        // The second size runs along Z, since the sector lies flat. A scale of 2 on all axes with
        // a size of 1.5 by 4 gives 3, 6 and 8.
        var scale = appearance.Scale * new float3(alarm.Size.X, Height, alarm.Size.Y);
        _Indicies.Add(block.Add(entity.ToRoot, appearance.Position, appearance.Rotation, scale));
    }

    protected override void RefreshPropertyBlock()
    {
        base.RefreshPropertyBlock();
        Block.SetFloats(AngleId, CollectionsMarshal.AsSpan(Angles));
    }
}

/// <summary>Creates the renderers and parts that belong to a shader, which is recognised by its name.</summary>
public static class InstancingCreator
{
    /// <summary>The keyword of materials for baked models.</summary>
    private const string Skinning = "SKINNING_ANIMATION";

    /// <summary>
    /// A new kind needs a case in both Create methods, because the renderer casts each part to the
    /// type that belongs to its kind.
    /// </summary>
    private enum Kind { Plain, Standard, Skinning, FX, Alarm }

    public static InstancingEntity Create(int index, Material material, float4x4 matrix)
    {
        InstancingEntity entity = FindKind(material) switch
        {
            Kind.Standard => new InstancingEntityStandard(),
            Kind.Skinning => new InstancingEntitySkinningStandard(),
            Kind.FX => new InstancingEntityFXStandard(),
            Kind.Alarm => new InstancingEntityAlarm(),
            _ => new InstancingEntity(),
        };
        entity.Initialize(index, material, matrix);
        return entity;
    }

    public static InstancingRenderer Create(
        Mesh mesh, Material material, ShadowCasting castShadow, bool receiveShadows, int layer, int capacity) =>
        FindKind(material) switch
        {
            Kind.Standard => new InstancingRendererStandard(mesh, material, castShadow, receiveShadows, layer, capacity),
            Kind.Skinning => new InstancingRendererSkinningStandard(mesh, material, castShadow, receiveShadows, layer, capacity),
            Kind.FX => new InstancingRendererFXStandard(mesh, material, castShadow, receiveShadows, layer, capacity),
            Kind.Alarm => new InstancingRendererAlarm(mesh, material, castShadow, receiveShadows, layer, capacity),
            _ => new InstancingRenderer(mesh, material, castShadow, receiveShadows, layer, capacity),
        };

    /// <summary>
    /// Names must match exactly, including case. Any other shader counts as plain, and its
    /// instances then differ only in their transforms. The keyword matters only for the lit
    /// shaders.
    /// </summary>
    private static Kind FindKind(Material material) => material.Shader.Name switch
    {
        "Lit" or "Kelvor/SimLit" or "Kelvor/Matcap" => material.IsKeywordEnabled(Skinning) ? Kind.Skinning : Kind.Standard,
        "Unlit" or "Kelvor/FX_Comprehensive" or "Kelvor/FX_Standard" or "Kelvor/FX_CartoonExplosion"
            or "Kelvor/FX_Dissolve" or "Kelvor/FX_DualTexture" => Kind.FX,
        "Kelvor/FX_Decal" => Kind.Alarm,
        _ => Kind.Plain,
    };
}
