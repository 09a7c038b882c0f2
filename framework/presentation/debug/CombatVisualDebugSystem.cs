using Engine.Drawing;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Framework.Ai;
using Framework.Assets;
using Framework.World;

namespace Framework.Presentation;

public class CombatVisualDebugSystemWrapper : CombatSystemWrapper<CombatVisualDebugSystem>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>Lets the main camera show the shapes of a world's bodies and triggers, once somebody switches that on.</summary>
public class CombatVisualDebugSystem : CombatSystem<CombatVisualDebugSystemWrapper>
{
    /// <summary>What draws the shapes; null where there is no camera.</summary>
    public CombatVisualDebugGUI? _gui { get; private set; }

    protected override void OnStartRunning()
    {
        base.OnStartRunning();
        _gui = CameraManager.Instance?.Camera.GameObject.AddComponent<CombatVisualDebugGUI>();
        _gui?.SetWorld(World);
    }

    protected override void OnUpdate() { }

    protected override void OnStopRunning()
    {
        base.OnStopRunning();
        Lifetime.Destroy(_gui);
        _gui = null;
    }
}

/// <summary>Draws the bodies, the triggers and the ranges of shots over the picture, in the colours of their camps.</summary>
public unsafe class CombatVisualDebugGUI : Behaviour, ICameraDrawnHandler
{
    private static readonly float4 Neutral = new(0, 1, 0, 1), Enemy = new(1, 0, 0, 1), Friend = new(0, 0, 1, 1);

    /// <summary>How bright the shapes of bodies are, and those of triggers.</summary>
    private const float Bright = 1, Dim = 0.5f;

    /// <summary>The height of the labels' letters, and that of the labels above the ground, in units.</summary>
    private const float LetterSize = 0.7f, LabelHeight = 4;

    private readonly List<TextMesh> _labels = [];

    /// <summary>The number of labels that are used in this frame.</summary>
    private int _shown;
    private EntityQuery _physicsQuery, _tirggerQuery, _targetTirggerQuery, _mindQuery;
    private EntityNodeStorage Nodes;

    public CombatWorld _World { get; private set; } = null!;

    /// <summary>Whether anything is drawn.</summary>
    public bool bEnableDebug { get; set; }

    /// <summary>What the labels above the units say about their minds, for as many units as have one.</summary>
    public IEnumerable<string> Minds => _labels.Where(label => label.GameObject.IsActive).Select(label => label.Text);

    public void SetWorld(CombatWorld world)
    {
        _World = world;
        Nodes = world.EntitySystem.Nodes;
        _physicsQuery = Query<MiniPhysicsBody>();
        _tirggerQuery = Query<PhysicsTrigger>();
        _targetTirggerQuery = Query<TargetTrigger>(CombatSystem.RO<EntityTarget>());
        _mindQuery = Query<EntityBehavior>();
    }

    public void OnCameraDrawn(CameraFrame frame)
    {
        if (!bEnableDebug)
            return;
        VisualDebug.Frame = frame;
        try
        {
            DrawAll(_physicsQuery, entity => Draw(entity, Get<MiniPhysicsBody>(entity).Shape, Bright));
            DrawAll(_tirggerQuery, entity => Draw(entity, Get<PhysicsTrigger>(entity).Shape, Dim));
            DrawAll(_targetTirggerQuery, DrawRange);
        }
        finally { VisualDebug.Frame = null; }
    }

    protected override void OnLateFrame()
    {
        _shown = 0;
        if (bEnableDebug)
            DrawAll(_mindQuery, ShowMind);
        for (var i = _shown; i < _labels.Count; i++)
            _labels[i].GameObject.SetActive(false);
    }

    protected override void OnDestroyed() => _labels.ForEach(label => Lifetime.Destroy(label.GameObject));

    /// <summary>Writes above a unit which tasks of its trees run or have failed, and whom it aims at.</summary>
    private void ShowMind(Entity unit)
    {
        if (_shown == _labels.Count)
            _labels.Add(new GameObject("Mind").AddComponent<TextMesh>());
        var label = _labels[_shown++];
        label.GameObject.SetActive(true);
        label.Size = LetterSize;
        label.Text = BehaviorReport.Summarise(_World, unit) + FindTarget(unit);
        label.Transform.Position = Get<Translation>(unit).Value + new float3(0, LabelHeight, 0);
        label.Transform.Rotation = Transform.Rotation;
    }

    private string FindTarget(Entity unit) => _World.EntityManager.Has<EntityTarget>(unit)
        && Nodes.TryGet(Get<EntityTarget>(unit).Value, out var target, EntityRequireLevel.NotDispose)
            ? $"\n-> {ConfigsManager.Instance.Read<EntityData>(target->Id)?.Name} {target->Entity}" : "";

    private EntityQuery Query<T>(params ReadOnlySpan<ComponentType> more) => _World.EntitySystem.ActiveQueryRO<EntityClassify, T>(
        [CombatSystem.RO<Translation>(), CombatSystem.RO<Rotation>(), CombatSystem.RO<Scale>(), .. more]);

    private T Get<T>(Entity entity) where T : unmanaged, IEntityComponent => _World.EntityManager.Get<T>(entity);

    private static void DrawAll(EntityQuery query, Action<Entity> draw)
    {
        var entities = query.ToArray(AllocatorKind.Temporary);
        for (var i = 0; i < entities.Count; i++)
            draw(entities.Get(i));
        entities.Dispose();
    }

    private void Draw(Entity entity, in PhysicsShape shape, float brightness) => VisualDebug.DrawPhysicsShape(
        shape, Get<Translation>(entity).Value, Get<Scale>(entity).Value, Get<Rotation>(entity).Value,
        VisualDebugDisplay.GL, FindColour(entity) * brightness);

    /// <summary>Draws the range of something that flies after its target: a sphere round that, and a line to its nearest point.</summary>
    private void DrawRange(Entity entity)
    {
        if (!Nodes.TryGet(Get<EntityTarget>(entity).Value, out var target, EntityRequireLevel.NotDispose))
            return;
        var middle = Get<Translation>(target->Entity).Value;
        var range = MathF.Sqrt(Get<TargetTrigger>(entity).RangeSq);
        var from = Get<Translation>(entity).Value;
        var colour = FindColour(entity) with { W = VisualDebug.Opacity };
        using var lines = new ViaualDisplay(VisualDebugDisplay.GL, VisualDebug._material, colour);
        lines.Sphere(new(middle, range));
        if (from != middle)
            lines.Line(from, middle + Mathematics.Normalise(from - middle) * range);
    }

    private float4 FindColour(Entity entity) => Get<EntityClassify>(entity).Camp switch
    {
        EntityCamp.Neutral => Neutral,
        EntityCamp.CampB => Enemy,
        _ => Friend,
    };
}
