using Engine.Entities;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>
/// Takes the player's units with most stars along into the next level of the breach, where they begin with one. They stand beside the
/// enemies' ways there, each where it guards most of what others don't.
/// </summary>
internal sealed unsafe class RogueTeam(CombatMapMainSystem level, RogueDataManager run)
{
    /// <summary>With more of them, even beginners never lose.</summary>
    private const int MostUnits = 3;

    private WorldValues* World => level.World.Values;

    /// <summary>Saves a world of which only these units are left.</summary>
    public void Save()
    {
        using var builder = new SnapshotBuilder();
        builder.BeginWorld(level.World.Require<LevelDataManger>().CurrentLevel!.MapId, builder.NextInstance());
        builder.Add();
        run.PropCountDic = [];
        foreach (var entity in level.Standing.Where(HasCard).OrderByDescending(CountStars).Take(MostUnits))
        {
            var kind = World->Nodes[entity]->Id;
            builder.Writer.Spawn(kind, builder.NextInstance(), default, default);
            builder.Add();
            run.PropCountDic[CardPartIds.PropOf(kind)] = 1;
        }
        run.SetSnapshot(builder.Finish());
    }

    /// <summary>Brings the units back whose cards are still in the team. All other cards can be played anew.</summary>
    public void Restore()
    {
        var steps = level.World.Context!.GetComponent<EnemyWays>()!.data.Ways.SelectMany(way => way.Walk()).ToList();
        var guards = new int[steps.Count];
        var home = World->Accessor.GetTranslation(World->Nodes[level.Bastion])->Value;
        for (var i = 0; i < run.SaveSnapshot.EntityCount; i++)
        {
            var kind = run.SaveSnapshot[i].Id;
            var prop = CardPartIds.PropOf(kind);
            if (!level.PropTypeIdDic.ContainsKey(prop))
                continue;
            var range = level.GetRange(level.World.Require<CardDataManager>().GetCardNumber(kind, out _)!);
            if (level.Hand!.TakeRoom(prop, Judge) is not { } room)
                continue;
            Spawn(kind, room);
            level.PropDic[prop] = run.PropCountDic.GetValueOrDefault(prop);
            foreach (var step in FindGuarded(level.Hand.Ground.RectCenter(room)))
                guards[step]++;

            // Of equal places the one that is nearest to the bastion is the safest.
            float Judge(float3 place) => FindGuarded(place).Sum(step => 1f / (1 + guards[step])) - float3.Distance(place, home) / 1000;

            IEnumerable<int> FindGuarded(float3 place) =>
                Enumerable.Range(0, steps.Count).Where(step => float3.Distance(steps[step], place) < range);
        }
    }

    /// <summary>Whether a card has called the unit. Repaired ruins stay where they are.</summary>
    private bool HasCard(Entity unit) => level.PropTypeIdDic.ContainsKey(CardPartIds.PropOf(World->Nodes[unit]->Id));

    private int CountStars(Entity unit) => World->Accessor.GetLevel(World->Nodes[unit])->Value;

    private void Spawn(int kind, TiledRect room)
    {
        var request = level.World.EntitySystem.Spawner.Spawn(kind, World->Nodes[level.MainPlayer]);
        request.Writer.Write(new EntityClassify(EntityCamp.CampA));
        request.Writer.Write(new Translation { Value = level.Hand!.Ground.RectCenter(room) });
        request.Writer.WriteRaw(TileOccupier.Raw(room, notRotateWithRect: true));
        request.Finish();
    }
}
