using Engine.Drawing;
using Engine.Entities;

namespace Framework.World;

/// <summary>
/// The mesh and material of entities that are drawn instanced. Entities that look alike share chunks, whatever their shadows.
/// </summary>
public sealed class SharedInstancingRenderer : ISharedEntityComponent, IEquatable<SharedInstancingRenderer>
{
    public Mesh? Mesh;
    public int SubIndex;
    public Material? Material;
    public int Layer;
    public ShadowCasting CastingMode;
    public bool ReceiveShadow;

    public bool Equals(SharedInstancingRenderer? other) =>
        other != null && Mesh == other.Mesh && SubIndex == other.SubIndex && Material == other.Material && Layer == other.Layer;

    public override bool Equals(object? other) => Equals(other as SharedInstancingRenderer);

    public override int GetHashCode() => HashCode.Combine(Mesh, SubIndex, Material, Layer);
}

public record struct MainColor(float4 Value) : IEntityComponent;

/// <summary>The scale and the offset of the main texture.</summary>
public record struct MainTextureST(float4 Value) : IEntityComponent;
