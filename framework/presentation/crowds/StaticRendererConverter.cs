using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;

namespace Framework.Presentation;

/// <summary>The transform and the look of a single instance.</summary>
[Authored]
public class TRS
{
    public float3 Position;
    public float3 Scale = float3.One;
    public Quaternion Rotation = Quaternion.Identity;
    public float4 MainColor = Colour.White;

    /// <summary>The scale and the offset of the main texture.</summary>
    public float4 MainTextureST = new(1, 1, 0, 0);

    public float4x4 Matrix => float4x4.Transformation(Position, Rotation, Scale);
}

/// <summary>Instances that look alike, with their transforms.</summary>
[Authored]
public class StaticRendererItem
{
    public Mesh? Mesh;

    /// <summary>The index of the sub-mesh to draw.</summary>
    public int SubIndex;
    public Material? Material;
    public int Layer;
    public ShadowCasting CastingMode = ShadowCasting.On;
    public bool ReceiveShadow = true;
    public List<TRS> Entities = new(128);
}

/// <summary>A large number of scenery objects, which the <see cref="SimpleRenderingWorld"/> above draws.</summary>
public class StaticRendererConverter : Behaviour
{
    /// <summary>The model from which the items were created, as a note for authors.</summary>
    public AppearanceAssetReference Asset = new();
    public StaticRendererItem[] Renders = [];
}
