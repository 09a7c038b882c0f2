using Engine.Drawing;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>The look of a kind of bar. Each three vertices form a triangle.</summary>
public class HudBloodAsset : ConfigAsset, IReservedAsset
{
    private HudBlood? _blood;

    public float3[] vertices = [];
    public float2[] uvs = [];
    public float2[] uv2s = [];

    /// <summary>
    /// The shader, which gets the parts of life, trailing bar and mana, and the fury, as "INS_VALUES", and the pixels for a unit of the
    /// interface as "_uiScale".
    /// </summary>
    public Shader? shader;
    public Texture2D? _Texture;

    /// <summary>Bars of a higher order cover others, and from 2 on the numbers of hits, too.</summary>
    public int Order;

    public override IIdentityData Data => _blood is { IsDestroyed: false } ? _blood : _blood = new(this);
}

public class HudBloodAssetReference(string guid = "") : ConfigAssetReference<HudBloodAsset>(guid);

/// <summary>The mesh and material for a kind of bar.</summary>
public class HudBlood : IdentityData, IDestroyable
{
    private const int TransparentQueue = 3000;

    public HudBlood(HudBloodAsset asset)
    {
        sharedMesh = new() { Name = asset.Name, Positions = asset.vertices, Uv = asset.uvs, Uv2 = asset.uv2s };
        material = new(asset.shader!) { Name = asset.Name, MainTexture = asset._Texture, RenderQueue = TransparentQueue + asset.Order };
        foreach (var corner in asset.vertices)
            HalfSize = float2.Max(HalfSize, new(corner.X, corner.Y));
        material.WarmUp(ShaderUse.Instanced);
    }

    public Mesh sharedMesh { get; }
    public Material material { get; }

    /// <summary>Half the width and height of the bar, in units of the interface.</summary>
    public float2 HalfSize { get; }

    public bool IsDestroyed => sharedMesh.IsDestroyed;

    public void Destroy()
    {
        Lifetime.Destroy(sharedMesh);
        Lifetime.Destroy(material);
    }
}
