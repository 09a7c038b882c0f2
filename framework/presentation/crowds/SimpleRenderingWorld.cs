/*
 * Builds an entity world when the behaviour starts, steps it in each frame and disposes it at the
 * end. OnStarted collects the presentation systems of the enabled groups in _items, then creates
 * the singleton, the systems and last the scenery, which comes from the StaticRendererConverter
 * components that GetComponentsInChildren finds. OnFrame updates the groups and then lets the
 * systems that implement IRenderUpdate draw.
 */
using Engine.Entities;
using Engine.Objects;
using Framework.World;

namespace Framework.Presentation;

/// <summary>A small world that only draws the scenery below its object, without any simulation.</summary>
public sealed class SimpleRenderingWorld : Behaviour
{
    [NonSerialized] private readonly List<CombatSystemGroup> _groups = new(16);
    [NonSerialized] private readonly List<SysItem> _items = [];

    /// <summary>The authored settings with the groups of systems.</summary>
    public CombatWorldAsset? InfoAsset;

    public EntityWorld? World { get; private set; }

    /// <summary>The world's own entity.</summary>
    public Entity Singleton { get; private set; }

    private CombatWorldData Info => InfoAsset!.data;

    protected override void OnStarted()
    {
        World = new(GameObject.Name);
        foreach (var wrapper in Info.groups)
        {
            // An empty or disabled entry is skipped, and so is one whose wrapper creates no group.
            if (wrapper is not { Enabled: true } || wrapper.Create() is not { } group)
                continue;
            _groups.Add(group);
            World.Add(group);
            group.GenerateSystems(_items, CombatRuntimeType.Presentation);
        }
        // The wrappers in _items add to the singleton's archetype, so the loop above must have
        // filled the list. The systems in it are created only afterwards, when Singleton is
        // already set.
        CreateSingleton(World.EntityManager);
        foreach (var item in _items)
        {
            // An unmanaged system leaves item.System as it is, and that is where OnFrame looks for
            // systems that draw.
            if (item.Wrapper.Unmanaged)
                item.Group.Add(item.Wrapper.CreateUnmanaged(World));
            else if ((item.System = item.Wrapper.Create()) is { } system)
                item.Group.Add(World.Add(system));
        }
        CreateScenery(World.EntityManager);
    }

    protected override void OnFrame()
    {
        if (World == null)
            return;
        foreach (var group in _groups)
            group.Update();
        // Drawing waits until all groups have updated, so that it shows the results of this frame.
        foreach (var item in _items)
        {
            if (item.System is IRenderUpdate render)
                World.Guard(render, static system => system.RenderUpdate());
        }
    }

    protected override void OnDestroyed()
    {
        World?.Dispose();
        // OnFrame returns early once this is null.
        World = null;
    }

    private void CreateSingleton(EntityManager entities)
    {
        var types = new List<ComponentType> { ComponentType.ReadOnly<CombatType>(), ComponentType.ReadOnly<SystemEnabledComponent>() };
        foreach (var item in _items)
            (item.Wrapper as ISingletonArchetypeBuilder)?.BuildArchetype(types);
        Singleton = entities.Create(entities.CreateArchetype([.. types]));
        entities.Set(Singleton, new CombatType(CombatRuntimeType.Presentation));
        entities.Set(Singleton, new SystemEnabledComponent(SystemEnabledComponent.All));
    }

    private void CreateScenery(EntityManager entities)
    {
        var archetype = entities.CreateArchetype([
            ComponentType.ReadWrite<SharedInstancingRenderer>(), ComponentType.ReadWrite<WorldMatrix>(),
            ComponentType.ReadWrite<MainColor>(), ComponentType.ReadWrite<MainTextureST>(),
        ]);
        var converters = new List<StaticRendererConverter>();
        GameObject.GetComponentsInChildren(converters);
        foreach (var item in converters.SelectMany(converter => converter.Renders))
        {
            // All places of an item share this one look, which lets the renderer batch them.
            var look = new SharedInstancingRenderer
            {
                Mesh = item.Mesh,
                SubIndex = item.SubIndex,
                Material = item.Material,
                Layer = item.Layer,
                CastingMode = item.CastingMode,
                ReceiveShadow = item.ReceiveShadow,
            };
            foreach (var place in item.Entities)
            {
                var entity = entities.Create(archetype);
                entities.SetShared(entity, look);
                // The matrix is used as authored. The transform of the converter's own object
                // isn't applied to it.
                entities.Set(entity, new WorldMatrix { Value = place.Matrix });
                entities.Set(entity, new MainColor(place.MainColor));
                entities.Set(entity, new MainTextureST(place.MainTextureST));
            }
        }
    }
}
