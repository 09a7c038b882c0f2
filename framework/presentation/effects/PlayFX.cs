using Engine.Content;
using Framework.Actions;
using Framework.Ai;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Plays an effect at a place of the map, which lasts for its duration. The tree goes on meanwhile.</summary>
public class PlayFX : WorldTask, IAssetCollector
{
    public AppearanceAssetReference? Asset;
    public AppearanceOptions Mask = AppearanceOptions.FX;
    public SharedVector3 Position = new();
    public SharedQuaternion Rotation = new();
    public SharedVector3 Scale = new() { Value = float3.One };

    /// <summary>The seconds for which the effect is seen.</summary>
    public SharedFloat Duration = new() { Value = 0.5f };
    public SharedFloat PlaySpeed = new() { Value = 1 };

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        world.GetEcsSystem<FXSystem>()?.PlayMap(
            Asset, Position.Value, Rotation.Value, Scale.Value, Duration.Value, PlaySpeed.Value, Mask);
        return TaskReturn.Success;
    }
}
