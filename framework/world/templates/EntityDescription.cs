using Engine.Content;
using Engine.Drawing;
using Framework.Assets;
using Framework.Base;

namespace Framework.World;

/// <summary>What screens show about a kind of entity.</summary>
public class EntityDescription : ControllerWrapper, IAssetCollector
{
    public string Name = "";
    public string Desc = "";
    public int Quality;
    public int CoolDownTime;

    public AssetReference<Sprite>? Card;
    public float3 CardPositionOffset;
    public float2 CardSize;

    public AssetReference<Sprite>? Icon;
    public float3 IconPositionOffset;
    public float2 IconSize;

    /// <summary>The models that stand for the entity on the map while the player chooses a place.</summary>
    public List<IndicatorStateAssetInfo> Models = [];

    public void CollectAssets(List<AssetReference> assets)
    {
        if (Card.NotNull())
            assets.Add(Card);
        if (Icon.NotNull())
            assets.Add(Icon);
        foreach (var model in Models)
            model.CollectAssets(assets);
    }
}

/// <summary>The point from which an effect takes its position or rotation while the player aims.</summary>
public enum IndicatorPointType
{
    /// <summary>The point that the player aims at.</summary>
    Mouse,
    /// <summary>The entity that acts.</summary>
    Self,
    Parent,
    Group,
    /// <summary>The target that was set at the start.</summary>
    Target,
}

/// <summary>An effect that is shown while the player aims.</summary>
[Authored]
public class IndicatorStateAssetInfo : IAssetCollector
{
    public IndicatorPointType Type;
    public IndicatorPointType RotationType;

    /// <summary>Whether the effect stays visible when the others are hidden.</summary>
    public bool StillDisplay;
    public AppearanceAssetReference? Asset;
    public float Scale = 1;
    public AppearanceVariants Variants = [];

    public void CollectAssets(List<AssetReference> assets)
    {
        if (Asset.NotNull())
            assets.Add(Asset);
        foreach (var variant in Variants)
            (variant as IAssetCollector)?.CollectAssets(assets);
    }
}

public static class EntityDescriptionHelper
{
    /// <summary>The description of a kind; null if the kind isn't loaded or has none.</summary>
    public static EntityDescription? ReadEntityDesc(this ConfigsManager configs, int id) =>
        configs.Read<EntityData>(id)?.Read<EntityDescription>();
}
