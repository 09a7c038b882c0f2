/*
 * Sets up two fighters on a routine stage and plays hits between them. The constructor launches
 * one routine and equips both; Strike calls a hit on that routine, with the stage's master as
 * attacker and its launcher as target. Strike has to come before Settle, which runs the tick and
 * then reads the hits of the frame it has reached. The duel owns its stage, so disposing the duel
 * ends both.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.Actions;
using Framework.Combat;
using Framework.Tests.Actions;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Combat;

/// <summary>Two fighters with 100 of 1000 hit points, in a world that works out their hits.</summary>
public sealed unsafe class Duel : IDisposable
{
    private readonly RoutineStage _stage = new(systems: new DamageSystemWrapper { Fighting = 0.1f });
    private readonly VersionedIndex _routine;

    public Duel()
    {
        _routine = _stage.Launch(RoutineStage.Track(new ReturnActionWrapper()));
        Equip(Attacker);
        Equip(Defender);
    }

    public WorldStage World => _stage.World;

    public Entity Attacker => _stage.Master;

    public Entity Defender => _stage.Launcher;

    public static HitActionWrapper Hit(float value, HitClassify classify = HitClassify.Physics) => new()
    {
        To = TrackTargetType.Launcher,
        Value = value,
        Classify = classify,
    };

    public static HitActionWrapper Regain(float value, EntityResourceType resource) => new()
    {
        To = TrackTargetType.Launcher,
        Value = value,
        Classify = HitClassify.RegainHp,
        Function = HitFunctionType.PlusResources,
        Resource = resource,
    };

    /// <summary>Gives an entity all that a fighter has.</summary>
    public void Equip(Entity entity)
    {
        // With 100 of 1000 hit points a fighter can regain 900 before the maximum matters.
        World.Set(entity, new EntityNumber(new() { MAX_HP = 1000, MAX_MP = 50 }));
        World.Set(entity, new EntityResources { Hp = 100 });
        World.Set(entity, new ActorHit());
        World.Set(entity, new ActorHurt());
        World.Set(entity, new ActorStatusComponent());
        World.Entities.Add<HitModifer>(entity);
        World.Entities.Add<HurtModifer>(entity);
        World.Entities.Add<HostilityRecord>(entity);
        // UpdateState works on the value that was read, and Set then puts the result into the
        // world.
        var lived = World.Get<EntityLived>(entity);
        lived.UpdateState(false, World.Get<EntityTimeData>(entity));
        World.Set(entity, lived);
    }

    public NativeActionNodeReturn Strike(HitActionWrapper hit) => _stage.Call(hit, _routine);

    /// <summary>The last tick's hits.</summary>
    public Hit[] Settle()
    {
        World.Tick();
        // ToArray copies the hits, so the result stays readable after later ticks.
        return World.World.Values->Hits.GetHits(World.World.Time.Frame).AsArray().AsSpan().ToArray();
    }

    public void Dispose() => _stage.Dispose();
}
