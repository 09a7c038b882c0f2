using Engine.Drawing;
using Engine.Objects;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>How the bars of one kind look. Every three vertices are a triangle.</summary>
public class HudBloodAsset : ConfigAsset
{
    private HudBlood? _blood;

    public float3[] vertices = [];
    public float2[] uvs = [];
    public float2[] uv2s = [];

    /// <summary>
    /// Gets the parts of life, of the bar behind it and of mana as "INS_VALUES", and "_uiScale", the pixels of a unit of the interface.
    /// </summary>
    public Shader? shader;
    public Texture2D? _Texture;

    public override IIdentityData Data => _blood is { IsDestroyed: false } ? _blood : _blood = new(this);
}

public class HudBloodAssetReference(string guid = "") : ConfigAssetReference<HudBloodAsset>(guid);

/// <summary>What the bars of one kind are drawn with.</summary>
public class HudBlood : IdentityData, IDestroyable
{
    private const int TransparentQueue = 3000;

    public HudBlood(HudBloodAsset asset)
    {
        sharedMesh = new() { Name = asset.Name, Positions = asset.vertices, Uv = asset.uvs, Uv2 = asset.uv2s };
        material = new(asset.shader!) { Name = asset.Name, MainTexture = asset._Texture, RenderQueue = TransparentQueue };
    }

    public Mesh sharedMesh { get; }
    public Material material { get; }
    public bool IsDestroyed => sharedMesh.IsDestroyed;

    public void Destroy()
    {
        Lifetime.Destroy(sharedMesh);
        Lifetime.Destroy(material);
    }
}
