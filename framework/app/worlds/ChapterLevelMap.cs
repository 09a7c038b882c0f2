using Engine.Content;
using Engine.Entities;
using Framework.Actions;
using Framework.Base;
using Framework.Ui;
using Framework.World;

namespace Framework.App;

/// <summary>The map on which the player walks from level to level.</summary>
public class ChapterLevelMapConfigWrapper : ConfigurableComponentWrapper<ChapterLevelMapConfig>, ICombatRuntimeTypeFilter, IAssetCollector
{
    /// <summary>The screen that opens with it.</summary>
    public string MainUI = "";

    /// <summary>The kind of entity that stands for a section of the chapter.</summary>
    public EntityDataAssetReference? ChapterSectionEntity;

    /// <summary>The player's vehicle there.</summary>
    public EntityDataAssetReference? BaseCarEntity;

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [ChapterSectionEntity, BaseCarEntity]);
}

/// <summary>Holds the settings of the chapter map, where its screen finds them.</summary>
public class ChapterLevelMapConfig : ConfigurableComponent<ChapterLevelMapConfigWrapper>;

public class ChapterLevelMapSystemWrapper
    : CombatSystemWrapper<ChapterLevelMapSystem>, ISingletonArchetypeBuilder, ICombatRuntimeTypeFilter
{
    public void BuildArchetype(List<ComponentType> types) => types.Attach<MainPlayerComponent>();

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;
}

/// <summary>Opens the screen of the map as soon as the player's entity is there.</summary>
public class ChapterLevelMapSystem : CombatSystem<ChapterLevelMapSystemWrapper>
{
    public ChapterLevelMapConfig? Configs { get; set; }

    /// <summary>The player's entity; empty until it exists.</summary>
    public Entity MainPlayer { get; private set; }

    protected override void OnCreate() => Configs = World.FindComponent<ChapterLevelMapConfig>(true);

    protected override void OnUpdate()
    {
        if (MainPlayer != Entity.Null)
            return;
        MainPlayer = World.GetSingleton<MainPlayerComponent>().Value;
        if (MainPlayer != Entity.Null && UIKey.GetKey(Configs?.data.MainUI) is { } screen)
            UIHelper.Show(World, screen, this);
    }
}
