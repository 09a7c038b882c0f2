using Engine.Entities;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>
/// Takes the player's units along into the next level of the breach, with their stars. They stand beside the enemies' way there, as near as
/// possible to where they stood before as seen from the bastion.
/// </summary>
internal sealed unsafe class RogueTeam(CombatMapMainSystem level)
{
    private WorldValues* World => level.World.Values;

    private float3 Home => World->Accessor.GetTranslation(World->Nodes[level.Bastion])->Value;

    /// <summary>A world of which only these units are left. Their places are relative to the bastion.</summary>
    public Snapshot Save(IEnumerable<Entity> units)
    {
        var levels = level.World.Require<LevelDataManger>();
        using var builder = new SnapshotBuilder();
        builder.BeginWorld(levels.GetChapterSectionLevelConfigInfo(levels.NowChapterLevelID)!.MapId, builder.NextInstance());
        builder.Add();
        foreach (var entity in units)
        {
            var unit = World->Nodes[entity];
            builder.Writer.Spawn(unit->Id, builder.NextInstance(), default, default);
            builder.Writer.Write(*World->Accessor.GetLevel(unit));
            builder.Writer.Write(new Translation { Value = World->Accessor.GetTranslation(unit)->Value - Home });
            builder.Add();
        }
        return builder.Finish();
    }

    /// <summary>
    /// Brings the units back whose cards are still in the team. How often these were played counts here, too; all others can be played anew.
    /// </summary>
    public void Restore(Snapshot saved, IReadOnlyDictionary<int, int> uses)
    {
        for (var i = 0; i < saved.EntityCount; i++)
        {
            var unit = saved[i];
            var prop = CardPartIds.PropOf(unit.Id);
            if (!level.PropTypeIdDic.ContainsKey(prop) || level.Hand!.TakeRoom(prop, Home + Read<Translation>(unit).Value) is not { } room)
                continue;
            Spawn(unit, room);
            level.PropDic[prop] = uses.GetValueOrDefault(prop);
        }
    }

    private void Spawn(EntitySnap unit, TiledRect room)
    {
        var spawner = level.World.EntitySystem.Spawner;
        var request = spawner.Spawn(unit.Id, spawner.TaskIdentityGetter.Get(), World->Nodes[level.MainPlayer], default);
        request.Writer.Write(new EntityClassify(EntityCamp.CampA));
        request.Writer.Write(Read<EntityLevel>(unit));
        request.Writer.Write(new Translation { Value = level.Hand!.Ground.RectCenter(room) });
        request.Writer.WriteRaw(TileOccupier.Raw(room, notRotateWithRect: true));
        request.Finish();
    }

    private T Read<T>(EntitySnap unit) where T : unmanaged =>
        unit.TryFind(level.World.EntitySystem.Spawner.Serializer.GetSerializerIndex<T>(), out var component) ? *(T*)component.Data : default;
}
