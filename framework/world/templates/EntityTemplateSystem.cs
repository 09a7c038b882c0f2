using Engine.Entities;
using Engine.Memory;
using Framework.Assets;
using Framework.Base;

namespace Framework.World;

/// <summary>The settings of the template system, which belongs directly before the entity system.</summary>
[RunsBefore]
public class EntityTemplateSystemWrapper : UnmanagedCombatSystemWrapper<EntityTemplateSystem>, ISingletonArchetypeBuilder
{
    /// <summary>The initial capacity for templates. There is room for twice as many children.</summary>
    public int Capacity = 256;

    public void BuildArchetype(List<ComponentType> types)
    {
        types.Attach<EntityTemplateManager>();
        types.Attach<ComponentSerializerManager>();
    }

    protected override void InitializeParameter() => EntityTemplateSystemParameter.Capacity = Capacity;
}

/// <summary>The settings for the next template system that is created.</summary>
public static class EntityTemplateSystemParameter
{
    public static int Capacity;
}

/// <summary>
/// Builds the templates of all requested kinds and their children, before the entity system needs them. If a template can't be built, the
/// error is logged and the others are built nevertheless.
/// </summary>
public unsafe struct EntityTemplateSystem : IUnmanagedSystem
{
    // Templates are built one at a time on the main thread, so the lists can be shared.
    private static readonly List<ComponentType> cTypes = new(64);
    private static readonly List<IComponentWrapper> iWrappers = new(64);

    private WorldValues* _world;

    /// <summary>The ids of the kinds whose templates are still to be built.</summary>
    private UnmanagedList<int> _templateTask;

    public void OnCreate(ref SystemState state)
    {
        _world = WorldValues.Of(state);
        _world->Templates = new(EntityTemplateSystemParameter.Capacity);
        _world->Serializers = new(64, AllocatorKind.Persistent);
        _templateTask = new(32, AllocatorKind.Persistent);
        state.SetSingleton(_world->Serializers);
        state.SetSingleton(_world->Templates);
    }

    public void OnUpdate(ref SystemState state)
    {
        var requests = _world->Spawner.Snaps;
        if (requests.IsNull)
            return;
        for (var i = 0; i < requests.SnapCount; i++)
        {
            if (requests[i].Type == EntitySnapType.Create)
                Want(requests[i].Id);
        }
        for (var i = 0; i < _templateTask.Count; i++)
        {
            try { WantChildren(Create(ref state, _templateTask.Get(i))); }
            catch (Exception exception) { Log.Error($"The kind {_templateTask.Get(i)} can't be made. {exception}"); }
        }
        _templateTask.Count = 0;
    }

    public void OnDestroy(ref SystemState state)
    {
        _templateTask.Dispose();
        _world->Serializers.Dispose();
        _world->Templates.Dispose();
    }

    /// <summary>Builds the template of a kind and returns its index.</summary>
    public readonly int Create(ref SystemState state, int id)
    {
        var data = ConfigsManager.Instance.Read<EntityData>(id) ?? throw new Exception($"{id} is null");
        var life = data.Read<EntityStaticWrapper>() ?? throw new Exception($"{data.Name} has no {nameof(EntityStaticWrapper)}");
        FindWrappers(data);
        cTypes.Clear();
        cTypes.Attach<EntityId>();
        cTypes.Attach<EntitySetting>();
        cTypes.Attach<EntityInstanceId>();
        cTypes.Attach<EntitySpawning>();
        cTypes.Attach<EntityLived>();
        foreach (var wrapper in iWrappers)
            wrapper.BuildArchetypes(cTypes);

        var archetype = state.EntityManager.CreateArchetype([.. cTypes]);
        var template = new EntityTemplate
        {
            Index = _world->Templates.Templates.Count,
            Id = id,
            TypeId = life.TypeId,
            Archetype = archetype,
            ArchetypeSerializerIndex = _world->Templates.GetArchetypeSerializerIndex(archetype, _world->Serializers),
            TemplateClassify = ClassifyHelper.GetClassify(life.Classifies),
        };
        template.Setting = new(life.Options, life.Exclusion, template.Index, template.ArchetypeSerializerIndex);

        var area = stackalloc long[EntityTemplateBuffer.MaxBytes / sizeof(long)];
        var values = (EntityTemplateBuffer*)area;
        values->Initialize();
        var build = new EntityTemplateBuildEssential(values, archetype, state);
        foreach (var wrapper in iWrappers)
            wrapper.BuildTemplate(build);
        // These values come last, so that they override those of the wrappers.
        build.AddComponent(new EntityId(id));
        build.AddComponent(template.Setting);
        build.AddComponent(life.GetTimes(build.Tick));
        build.AddComponent(new EntityTypeId(life.TypeId));
        build.AddComponent(new EntityCount(1));
        build.AddComponent(template.TemplateClassify);
        build.AddComponent(new EntityAbilitySwitch(life.DeadLimitation, (EntitySwitchableAbility)(-1)));

        template.Subs = AddChildren(data);
        template.StaticDataBuffer = new(NativeMemory.Allocate(values->Bytes, 8, AllocatorKind.Persistent));
        NativeMemory.Copy(values, template.StaticDataBuffer.Value, values->Bytes);
        _world->Templates.Add(template);
        return template.Index;
    }

    private readonly void Want(int id)
    {
        if (!_world->Templates.TryGet(id, out _) && !_templateTask.AsArray().AsSpan().Contains(id))
            _templateTask.Add(id);
    }

    private readonly void WantChildren(int template)
    {
        var children = _world->Templates[template]->Subs;
        for (var i = 0; i < children.Count; i++)
            Want(_world->Templates.SubNodes[children.Index + i]->Id);
    }

    /// <summary>
    /// Collects the wrappers of a kind, those of its shared template first. Wrappers of the kind itself replace inherited ones of the same
    /// type, even if they are disabled.
    /// </summary>
    private readonly void FindWrappers(EntityData data)
    {
        iWrappers.Clear();
        foreach (var wrapper in data.FindTemplate()?.components ?? [])
            Take(wrapper);
        var inherits = iWrappers.Count > 0;
        foreach (var wrapper in data.components)
        {
            var same = inherits ? FindExist(wrapper.GetType()) : -1;
            if (same >= 0)
                iWrappers.RemoveAt(same);
            Take(wrapper);
        }
    }

    private readonly void Take(IComponentWrapper wrapper)
    {
        if (wrapper.Enabled && (wrapper is not ICombatRuntimeTypeFilter filter || filter.CanRun(_world->RuntimeType)))
            iWrappers.Add(wrapper);
    }

    private static int FindExist(Type type) => iWrappers.FindIndex(wrapper => wrapper.GetType() == type);

    /// <summary>
    /// Adds the children to the list of all templates. This must be the last step: a kind that fails in every tick would otherwise fill up
    /// the list.
    /// </summary>
    private readonly IndexScope AddChildren(EntityData data)
    {
        var nodes = new List<EntityFixedSubNode>();
        for (var i = 0; i < data.Children.Length; i++)
        {
            if (data.Children[i].Asset.AssetGuid().Length != 0)
                nodes.Add(data.Children[i].Node);
            else
                Log.Error($"实体{data.Name}存在空的Children引用，Index={i},请排查");
        }
        for (var i = 0; i < data.NestedChildren.Count; i++)
        {
            if (data.NestedChildren[i]?.Asset != null)
                nodes.Add(data.NestedChildren[i].Node);
            else
                Log.Error($"实体{data.Name}存在空的子实体引用，Index={i},请排查");
        }
        if (nodes.Count == 0)
            return default;
        fixed (EntityFixedSubNode* first = nodes.ToArray())
            return new(_world->Templates.SubNodes.AddRange(first, nodes.Count), nodes.Count);
    }
}
