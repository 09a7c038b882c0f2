/*
 * Starts a fight straight on an authored map. The map asset loads together with the component; on
 * start, GenerateSnapshot describes a world with a single entity, the player's team, and the
 * combat scene is run on that. The context must offer a SnapshotManager and a CombatAssetsManager,
 * which knows the team's kind.
 */
using Engine.Entities;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Framework.App;

public class CombatAssetsManagerWrapper : ConfigurableComponentWrapper<CombatAssetsManager>
{
    /// <summary>The kind of the entity that the player plays as in a fight.</summary>
    public EntityDataAssetReference? TeamAsset;
}

/// <summary>Holds the settings that all fights have in common.</summary>
public class CombatAssetsManager : ConfigurableComponent<CombatAssetsManagerWrapper>;

public class StartupCombatWrapper : ConfigurableComponentWrapper<StartupCombat>
{
    public MapNodeAssetReference? Asset;
    public string Scene = "CombatScene";
}

/// <summary>Begins a fight on a map at once, without a level: for trying things out.</summary>
public class StartupCombat : ConfigurableComponent<StartupCombatWrapper>
{
    /// <summary>
    /// Kept only to hold the map in memory and to give it back on unload. The snapshot takes the
    /// map's identity from data.Asset.
    /// </summary>
    private MapNodeAsset? _asset;

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        if (data.Asset.NotNull())
            ResManager.Instance.GetResAsync(data.Asset).Then(request => _asset = request.GetResult()).Join(group);
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        ResManager.Instance.RecycleRes(_asset);
        _asset = null;
    }

    public override void OnStart()
    {
        base.OnStart();
        // Pushed before the scene is run, because a launcher such as CombatLauncher takes the top
        // snapshot as soon as it starts.
        Context.FindComponent<SnapshotManager>(true)!.Push(GenerateSnapshot());
        SceneManager.Instance!.RunAsync(data.Scene);
    }

    public Snapshot GenerateSnapshot()
    {
        using var builder = new SnapshotBuilder();
        // Drawn first, since the world's entry already refers to the team's instance. Each Add
        // then closes one entry: the world, and after it the team.
        var team = builder.NextInstance();
        builder.BeginWorld(data.Asset.GetAssetIdentity(), team);
        builder.Add();

        var kind = Context.FindComponent<CombatAssetsManager>(true)!.data.TeamAsset.GetAssetIdentity();
        builder.Writer.Spawn(kind, team, default, default, new(EntityCamp.CampA));
        builder.Writer.Write(new Translation());
        builder.Writer.Write(new EntityResources { Hp = 2000, Mp = 2000, Coin = 1_000_000 });
        builder.Add();
        return builder.Finish();
    }
}
