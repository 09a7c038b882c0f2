using Engine.Entities;
using Engine.Input;
using Engine.Maths;
using Engine.Memory;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;

namespace Game.Tests;

/// <summary>A unit or a building of a fight. The kind is the id of its config.</summary>
public readonly record struct Unit(Entity Entity, int Kind, EntityCamp Camp, float3 Place, int Hp);

/// <summary>A hit, with the kinds of both units.</summary>
public readonly record struct Blow(int From, int To, float Damage);

/// <summary>A level of the game, played without a window as fast as it goes.</summary>
/// <example><code>
/// using var fight = new Fight("1-1");
/// fight.Play(20);
/// Assert.NotEmpty(fight.Enemies);
/// </code></example>
public sealed unsafe class Fight : Journey
{
    private const int FramesPerSecond = 60;

    private static readonly EntityClassifyFilter Buffs = ClassifyHelper.GetClassifyFilter([
        new EntityTypeFilterSegment { Value = EntityTypeFilter.Accessory },
        new AccessoryTypeFilterSegment { Value = AccessoryTypeFilter.Buff },
    ]);

    private EntityQuery _units;

    /// <summary>The number of frames since the last tick.</summary>
    private int _still;
    private int _lastTick;

    /// <param name="level">Its name.</param>
    /// <param name="formation">The cards that the player brings; without any those of a new player.</param>
    public Fight(string level, params int[] formation) : this(level, null, null, formation) { }

    /// <param name="level">Its name.</param>
    /// <param name="guide">The steps at which the guide stands.</param>
    /// <param name="formation">The cards that the player brings.</param>
    public Fight(string level, IReadOnlyDictionary<string, int> guide, params int[] formation) : this(level, guide, null, formation) { }

    /// <param name="level">Its name.</param>
    /// <param name="saves">What the player has saved before.</param>
    /// <param name="formation">The cards that he brings.</param>
    public Fight(string level, IReadOnlyDictionary<string, string> saves, params int[] formation) : this(level, null, saves, formation) { }

    private Fight(string level, IReadOnlyDictionary<string, int>? guide,
        IReadOnlyDictionary<string, string>? saves, int[] formation) : base(guide)
    {
        GameApp.SingleLevel = (level, 1);
        foreach (var (key, text) in saves ?? new Dictionary<string, string>())
            Saves["shortcut_" + key] = text;
        if (formation.Length > 0)
            Saves["shortcut_formationList0"] = "l" + string.Concat(formation.Select(card => $"-{card}"));
        Clock.IsSteady = true;
        Start();
        Enter();
    }

    /// <summary>A fight that has begun, in which nobody comes by himself.</summary>
    public static Fight WithoutWaves(string level, params int[] formation)
    {
        var fight = new Fight(level, formation);
        fight.World.FindSystem<CombatMapMainSystem>()!.AutoStartCombat = false;
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        return fight;
    }

    public CombatWorld World { get; private set; } = null!;

    /// <summary>The player's cards. Slot 0 on tile (9, 4): <c>fight.Hand.Play(0, new(9, 4))</c>.</summary>
    public Hand Hand { get; private set; } = null!;

    /// <summary>The screen of the fight.</summary>
    public MainCombatUIView Screen { get; private set; } = null!;

    public CombatStatus Status => World.GetSingleton<CombatMapMainComponent>().Status;

    public float Seconds => World.Time.Frame * World.Tick.Delta;

    public List<Unit> Enemies => Units.FindAll(unit => unit.Camp == EntityCamp.CampB);

    public List<Unit> Units
    {
        get
        {
            var entities = _units.ToArray(AllocatorKind.Persistent);
            var units = new List<Unit>();
            for (var i = 0; i < entities.Count; i++)
            {
                var entity = entities.Get(i);
                units.Add(new(entity, Get<EntityId>(entity).Value, Get<EntityClassify>(entity).Camp, Get<Translation>(entity).Value,
                    Get<EntityResources>(entity).Hp));
            }
            entities.Dispose();
            return units;
        }
    }

    /// <summary>The hits of the last tick.</summary>
    public List<Blow> Blows
    {
        get
        {
            var hits = World.Values->Hits.GetHits(World.Time.Frame);
            var blows = new List<Blow>();
            for (var i = 0; i < hits.Count; i++)
                blows.Add(new(hits[i]->From->Id, hits[i]->To->Id, hits[i]->Result.Value));
            return blows;
        }
    }

    /// <summary>The map of tiles, which exists from the first tick on.</summary>
    public NativeTiledMap Ground => Get<TiledMap>(Find<TiledMap>()).Map;

    public LevelDataManger Levels => World.FindComponent<LevelDataManger>(true)!;

    public new List<string> Errors => base.Errors;

    private static MapNode? Map => SceneManager.Instance?.FocusScene?.GetComponent<MapNode>();

    public T Get<T>(Entity entity) where T : unmanaged, IEntityComponent => World.EntityManager.Get<T>(entity);

    /// <summary>Gives all of these kinds their full hit points again.</summary>
    public void Heal(params int[] kinds)
    {
        foreach (var unit in Units.Where(unit => kinds.Contains(unit.Kind)))
            SetHp(unit, (int)Get<EntityNumber>(unit.Entity).Value.MAX_HP);
    }

    public void SetHp(Unit unit, int hp) => World.EntityManager.Set(unit.Entity, Get<EntityResources>(unit.Entity) with { Hp = hp });

    /// <summary>Lets several slots contain the same card, so that few cards fill the player's hand.</summary>
    public void RepeatCards() => World.FindSystem<CombatMapMainSystem>()!.Configs.data.CanRefereshSameProp = true;

    /// <summary>Sets the energy that the player can spend.</summary>
    public void SetEnergy(int energy)
    {
        var player = World.FindSystem<CombatMapMainSystem>()!.MainPlayer;
        World.EntityManager.Set(player, Get<EntityResources>(player) with { Mp = energy });
    }

    /// <summary>Fills the light of the bastion.</summary>
    public void ChargeLight() => World.EntityManager.Set(Screen.BaseTower, Get<EntityResources>(Screen.BaseTower) with { Mp = 100 });

    /// <summary>Plays a card, which places its unit or gives it another star, regardless of the player's hand and energy.</summary>
    public void PlayCard(int card, int2 tile)
    {
        SetEnergy(12);
        Hand.ChangeProp(0, 10 * card);
        Play(0.1f);
        Assert.Equal(CardPlay.Played, Hand.Play(0, tile));
        Play(0.3f);
    }

    /// <summary>Takes the card of a slot up and holds it at a point of the screen, until the finger is lifted.</summary>
    public void HoldCard(int slot, float2 point)
    {
        InputQueue.PutFinger(1, Slot(slot));
        Play(0.1f);
        InputQueue.MoveFinger(1, point);
    }

    /// <summary>Plays some seconds of the level's time.</summary>
    public void Play(float seconds)
    {
        var end = Seconds + seconds;
        while (Seconds < end)
            Advance();
    }

    public void PlayUntil(Func<bool> isReached, float longest)
    {
        var end = Seconds + longest;
        while (!isReached())
        {
            if (Seconds >= end)
                Assert.Fail($"It takes too long; the level is at {Status}.");
            Advance();
        }
    }

    /// <summary>Runs some frames, even if the level's time stands still.</summary>
    public void Wait(int frames) => Run(frames);

    /// <summary>Waits until a screen is open, which is loaded in the background.</summary>
    public void WaitForScreen(UIKey screen) => WaitFor(screen.Name, () => IsOpen(screen));

    public bool Shows(UIKey screen) => IsOpen(screen);

    public void WaitForMap() =>
        WaitFor("the world map", () => SceneManager.Instance?.FocusScene is { Name: "WorldMap", runner.Started: true });

    /// <summary>Starts the level again.</summary>
    public void Restart()
    {
        var (last, screen) = (Map, Screen);
        screen.OnClicked("RestartBtn");
        // A second finger comes too late.
        screen.OnClicked("RestartBtn");
        screen.OnClicked("ExitBtn");
        WaitFor("the end of the last fight", () => Map != last);
        Enter();
    }

    /// <summary>Taps a corner of the window.</summary>
    public void TapBeside()
    {
        InputQueue.PutFinger(1, new(2));
        InputQueue.LiftFinger(1);
        RunFrame();
    }

    /// <summary>The position of a tile's centre on the screen, in pixels.</summary>
    public float2 At(int2 tile) => See(Ground.IndexCenter(tile));

    /// <summary>The position of a slot's platform on the screen, in pixels.</summary>
    public float2 Slot(int index) => See(Screen.CombatConsole!.Platforms[index].Position);

    /// <summary>Puts a finger on the screen, takes it along some points and lifts it there.</summary>
    public void Touch(params ReadOnlySpan<float2> way)
    {
        for (var i = 0; i < way.Length; i++)
        {
            if (i == 0)
                InputQueue.PutFinger(1, way[i]);
            else
                InputQueue.MoveFinger(1, way[i]);
            Advance();
        }
        InputQueue.LiftFinger(1);
        Advance();
    }

    /// <summary>Places three bolt towers with all their stars at the way of the first level.</summary>
    public void Defend()
    {
        var towers = new EntityDataAssetReference("86114d995dbe4570938c3d5699616e9d");
        World.FindComponent<MapStaticEntities>(true)!.Spawn(new()
        {
            Key = "defence",
            Entities = [.. new int2[] { new(9, 4), new(8, 5), new(8, 6) }.Select(tile => new EntityPersistent
            {
                Kind = towers,
                Position = Ground.IndexCenter(tile),
                Direction = 180,
                Camp = EntityCamp.CampA,
                Level = 2,
                Tiles = new(tile.x, tile.y, 1, 1),
            })],
        });
    }

    /// <summary>
    /// Spawns an enemy whose kind the level has loaded. He follows the way of his leader; without one he stays where he is.
    /// </summary>
    public Unit Spawn(int kind, float3 place, Entity leader = default) => Spawn(kind, EntityCamp.CampB, writer =>
    {
        writer.Write(new Translation { Value = place });
        if (leader != default)
            writer.WriteRaw(new VertexPathRefComponent { RefEntity = leader });
    });

    /// <summary>Spawns a tower, regardless of the player's hand.</summary>
    public Unit Build(int card, int2 tile) => Spawn(card, EntityCamp.CampA, writer =>
        writer.WriteRaw(TileOccupier.Raw(new(Find<TiledMap>(), TileDirection.Up, tile, new(1, 1)), notRotateWithRect: true)));

    /// <summary>The first entity with this component.</summary>
    public Entity Find<T>() where T : unmanaged
    {
        var found = World.EntityManager.GetQuery(new QueryDescription().All<T>()).ToArray(AllocatorKind.Temporary);
        var first = found.Get(0);
        found.Dispose();
        return first;
    }

    /// <summary>What has been done to a unit, by the names of the states.</summary>
    public List<string> StatesOf(Unit unit)
    {
        var states = new List<string>();
        foreach (EntityNode* child in World.Values->Nodes[unit.Entity]->Children)
        {
            if (Buffs.Have(child->Classify))
                states.Add(ConfigsManager.Instance.Read<EntityData>(child->Id)!.Name);
        }
        return states;
    }

    /// <summary>Removes a unit from the fight.</summary>
    public void Remove(Unit unit) => World.Values->Nodes[unit.Entity]->SetDispose();

    public override void Dispose()
    {
        GameApp.SingleLevel = null;
        base.Dispose();
    }

    private Unit Spawn(int kind, EntityCamp camp, Action<EntitySnapWriter> write)
    {
        var request = World.Values->Spawner.Spawn(kind);
        request.Writer.Write(new EntityClassify(camp));
        write(request.Writer);
        request.Finish();
        PlayUntil(() => Units.Exists(IsIt), 1);
        return Units.Find(IsIt);

        bool IsIt(Unit unit) => Get<EntityInstanceId>(unit.Entity).Value == request.InstanceId;
    }

    private void Enter()
    {
        WaitFor("the level", () => Map is { runner.Started: true });
        World = Map!.GetComponent<CombatWorld>()!;
        _units = World.EntityManager.GetQuery(new QueryDescription().NotDisposing().All<EntityResources, Translation>());
        var level = World.FindSystem<CombatMapMainSystem>()!;
        Assert.Null(level.Hand);
        level.PropSeed = 1;
        WaitFor("the screen", () => FindScreen() is { CombatConsole: not null });
        Screen = FindScreen()!;
        Hand = level.Hand!;
    }

    /// <summary>The position of a point of the world on the screen, in pixels.</summary>
    public static float2 See(float3 place)
    {
        var seen = CameraManager.Instance!.Camera.WorldToScreen(place);
        return new(seen.X, seen.Y);
    }

    private static MainCombatUIView? FindScreen() =>
        SceneManager.Instance!.FocusScene!.UI!.HasName(UIDefines.MainCombatUI.Name, out var node) ? node.VM as MainCombatUIView : null;

    private void Advance()
    {
        RunFrame();
        _still = World.Time.Frame == _lastTick ? _still + 1 : 0;
        _lastTick = World.Time.Frame;
        if (_still > FramesPerSecond)
            Assert.Fail($"The level's time stands still; it is at {Status}.");
    }
}
