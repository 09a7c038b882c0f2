using Engine.Content;
using Engine.Drawing;
using Framework.Assets;
using Framework.Base;

namespace Framework.World;

/// <summary>What screens show of a kind.</summary>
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

    /// <summary>What stands for it on the map while the player looks for a place.</summary>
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

/// <summary>From where an effect has its position or its rotation while the player chooses.</summary>
public enum IndicatorPointType
{
    /// <summary>Where he points.</summary>
    Mouse,
    /// <summary>The one who acts.</summary>
    Self,
    Parent,
    Group,
    /// <summary>The one for whom it is meant from the start.</summary>
    Target,
}

/// <summary>An effect that is shown while the player chooses.</summary>
[Authored]
public class IndicatorStateAssetInfo : IAssetCollector
{
    public IndicatorPointType Type;
    public IndicatorPointType RotationType;

    /// <summary>It isn't hidden with the others.</summary>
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
    /// <summary>Null for a kind that isn't loaded or has no description.</summary>
    public static EntityDescription? ReadEntityDesc(this ConfigsManager configs, int id) =>
        configs.Read<EntityData>(id)?.Read<EntityDescription>();
}
