using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;

namespace Framework.Presentation;

/// <summary>Where one of many things stands, and its own look.</summary>
[Authored]
public class TRS
{
    public float3 Position;
    public float3 Scale = float3.One;
    public Quaternion Rotation = Quaternion.Identity;
    public float4 MainColor = Colour.White;

    /// <summary>Scale and offset of the main texture.</summary>
    public float4 MainTextureST = new(1, 1, 0, 0);

    public float4x4 Matrix => float4x4.Transformation(Position, Rotation, Scale);
}

/// <summary>Things that look alike, and where they stand.</summary>
[Authored]
public class StaticRendererItem
{
    public Mesh? Mesh;

    /// <summary>The sub-mesh that is drawn.</summary>
    public int SubIndex;
    public Material? Material;
    public int Layer;
    public ShadowCasting CastingMode = ShadowCasting.On;
    public bool ReceiveShadow = true;
    public List<TRS> Entities = new(128);
}

/// <summary>Scenery in great numbers, which the <see cref="SimpleRenderingWorld"/> above it draws.</summary>
public class StaticRendererConverter : Behaviour
{
    /// <summary>The model that it was made of, for authors.</summary>
    public AppearanceAssetReference Asset = new();
    public StaticRendererItem[] Renders = [];
}
