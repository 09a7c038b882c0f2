using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Motion;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.Presentation;
using Framework.Services;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>A way that enemies take.</summary>
[Authored]
public class EnemyWay
{
    private const float TileSize = 2;

    /// <summary>The corners from the gate to the bastion.</summary>
    public float3[] Corners = [];

    /// <summary>The seconds from the start of the fight to each wave that takes the way.</summary>
    public float[] Times = [];

    /// <summary>Places a tile apart on the way.</summary>
    public IEnumerable<float3> Walk() => Corners.Zip(Corners.Skip(1), (from, to) =>
    {
        var count = (int)MathF.Ceiling(float3.Distance(from, to) / TileSize);
        return Enumerable.Range(0, count).Select(i => float3.Lerp(from, to, (float)i / count));
    }).SelectMany(steps => steps);
}

public class EnemyWaysWrapper : ConfigurableComponentWrapper<EnemyWays>, ICombatRuntimeTypeFilter, IAssetCollector
{
    public List<EnemyWay> Ways = [];

    /// <summary>The effect at the gate when a wave comes.</summary>
    public AppearanceAssetReference Start = new();

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    public void CollectAssets(List<AssetReference> assets) => assets.Add(Start);
}

/// <summary>
/// Announces each wave that is about to come: arrows move along its way, its gate draws together, and sounds count the last seconds.
/// </summary>
public class EnemyWays : ConfigurableComponent<EnemyWaysWrapper>, IUpdate
{
    /// <summary>The seconds for which a wave is announced, and those in which its arrows appear and disappear.</summary>
    private const float Announced = 3, Fading = 0.3f;

    /// <summary>The duration of the effect at the gate in seconds.</summary>
    private const float StartSeconds = 3;

    private const float ArrowSize = 1.1f, ArrowGap = 2, ArrowSpeed = 3, ArrowOpacity = 0.7f;

    /// <summary>Where arrows of two ways come towards each other, they are smaller and keep to their right.</summary>
    private const float LaneSize = 0.62f, LaneShift = 0.37f;

    /// <summary>The height of the arrows above the ground, which is also above the slabs of roads.</summary>
    private const float Lift = 0.14f;

    /// <summary>How far a gate may stand from the start of its way.</summary>
    private const float GateDistance = 3;

    private static readonly int Alarm = Animator.Id("Alarm"), Attack = Animator.Id("Attack");

    /// <summary>The arrows of each way. They are active while a wave is announced.</summary>
    private readonly List<PathRenderer> _arrows = [];

    /// <summary>The gate of each way, which is a part of the scenery.</summary>
    private readonly List<Animator?> _gates = [];
    private CombatMapMainSystem _level = null!;
    private Mesh _arrow = null!;
    private Mesh _laneArrow = null!;

    /// <summary>The number that was last counted; 0 if no wave is near.</summary>
    private int _counted;

    /// <summary>The time of the fight at the last update.</summary>
    private float _lastTime;

    public override void OnStart()
    {
        base.OnStart();
        _level = Context.GetComponent<CombatWorld>()!.FindSystem<CombatMapMainSystem>()!;
        _arrow = MakeArrow(1, 0);
        _laneArrow = MakeArrow(LaneSize, LaneShift);
        var models = new List<MovingModel>();
        foreach (var root in Context.GetComponent<MapScene>()?.Scene?.Roots ?? [])
            root.GetComponentsInChildren(models, includeInactive: false);
        foreach (var way in data.Ways)
        {
            _arrows.Add(Draw(way));
            var gate = models.Find(model => float3.Distance(model.Transform.Position, way.Corners[0]) < GateDistance);
            _gates.Add(gate == null ? null : AppearanceAsset.Make(gate.GameObject).Animators[0]);
        }
    }

    public void Update()
    {
        for (var i = 0; i < _arrows.Count; i++)
        {
            var opacity = FindOpacity(data.Ways[i].Times);
            if (opacity > 0 && !_arrows[i].GameObject.IsActive)
                _gates[i]?.SetTrigger(Alarm);
            _arrows[i].GameObject.SetActive(opacity > 0);
            if (opacity == 0)
                continue;
            _arrows[i].m_MoveSpeed = ArrowSpeed * _level.World.PlaySpeed;
            var material = _arrows[i].m_Material!;
            material.Colour = material.Colour with { W = opacity };
        }
        if (_level.Status == CombatStatus.Combat)
            CountDown();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        foreach (var arrows in _arrows)
        {
            Lifetime.Destroy(arrows.m_Material);
            Lifetime.DestroyNow(arrows.GameObject);
        }
        _arrows.Clear();
        _gates.Clear();
        Lifetime.Destroy(_arrow);
        Lifetime.Destroy(_laneArrow);
    }

    private static Mesh MakeArrow(float size, float shift)
    {
        float3[] corners = [
            new(0, 0, 0.35f), new(0.5f, 0, -0.05f), new(0.5f, 0, -0.35f),
            new(0, 0, 0.05f), new(-0.5f, 0, -0.35f), new(-0.5f, 0, -0.05f),
        ];
        var arrow = new Mesh { Name = "Arrow", Positions = Array.ConvertAll(corners, corner => corner * size + new float3(shift, 0, 0)) };
        arrow.SetIndices([0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5]);
        return arrow;
    }

    private PathRenderer Draw(EnemyWay way)
    {
        var place = new GameObject("EnemyWay");
        place.SetActive(false);
        var path = place.AddComponent<CurvedPath>();
        path.Corners = Array.ConvertAll(way.Corners, corner => corner + new float3(0, Lift, 0));
        var arrows = place.AddComponent<PathRenderer>();
        arrows.m_Path = path;
        arrows.m_Mesh = MeetsAnother(way) ? _laneArrow : _arrow;
        arrows.m_Material = GroundPaint.Make("EnemyWay", Palette.Shared["danger"]);
        arrows.m_Gap = ArrowGap;
        arrows.m_MeshScale = ArrowSize;
        return arrows;
    }

    /// <summary>Whether another way leads along a part of this one in the opposite direction.</summary>
    private bool MeetsAnother(EnemyWay way)
    {
        var steps = FindSteps(way).ToHashSet();
        return data.Ways.Exists(other => FindSteps(other).Any(step => steps.Contains((step.To, step.From))));

        static IEnumerable<(float3 From, float3 To)> FindSteps(EnemyWay way)
        {
            var places = way.Walk().Select(float3.Round).ToList();
            return places.Zip(places.Skip(1));
        }
    }

    /// <summary>Counts the last seconds before a wave, and opens the gates of those that come now.</summary>
    private void CountDown()
    {
        var now = _level.FightTime;
        var next = float.MaxValue;
        for (var i = 0; i < data.Ways.Count; i++)
        {
            foreach (var time in data.Ways[i].Times)
            {
                if (time > now)
                    next = MathF.Min(next, time - now);
                else if (time > _lastTime)
                    OpenGate(data.Ways[i].Corners[0], _gates[i]);
            }
        }
        var seconds = now > 0 && next <= Announced ? (int)MathF.Ceiling(next) : 0;
        if (seconds > 0 && seconds != _counted)
            AudioManager.Instance?.PlayByEvent(SoundEvents.Countdown[seconds - 1], null, AudioType.FXEffect);
        _counted = seconds;
        _lastTime = now;
    }

    private void OpenGate(float3 place, Animator? gate)
    {
        _level.World.GetEcsSystem<FXSystem>()?.PlayMap(data.Start, place, Quaternion.Identity, float3.One, StartSeconds, 1);
        gate?.SetTrigger(Attack);
    }

    /// <summary>The arrows fade in when a wave is announced, and out when it comes.</summary>
    private float FindOpacity(float[] times)
    {
        if (_level.Status != CombatStatus.Combat)
            return 0;
        var now = _level.FightTime;
        var opacity = 0f;
        foreach (var time in times)
        {
            var left = time - now;
            if (now > 0 && left is > -Fading and < Announced)
                opacity = MathF.Max(opacity, MathF.Min(1, MathF.Min(Announced - left, left + Fading) / Fading));
        }
        return opacity * ArrowOpacity;
    }
}
