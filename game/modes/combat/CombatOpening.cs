using Engine.Entities;
using Engine.Memory;
using Framework.World;

namespace Game.Modes;

// When a fight begins, and when it is lost.
public unsafe partial class CombatMapMainSystem
{
    /// <summary>
    /// Seconds from the first tick to the fight, in which the screen opens. If that takes longer, the world waits for it: a level always
    /// begins in the same tick, or it wouldn't always end the same.
    /// </summary>
    private const float Opening = 3;

    private bool _isOpen;

    /// <summary>The tick in which the first enemies were let in; 0 until then.</summary>
    private int _begun;

    /// <summary>The kinds of enemies that have come so far, in their order.</summary>
    public List<int> EnemyKinds { get; } = [];

    /// <summary>Seconds since the first enemies were let in.</summary>
    public float FightTime => _begun == 0 ? 0 : (Time.Frame - _begun) * Tick.Delta;

    /// <summary>The player's cards; null until there is a player.</summary>
    public Hand? Hand { get; private set; }

    /// <summary>What the player defends; null until it was found.</summary>
    public Entity Bastion { get; private set; }

    /// <summary>False for one that has fallen, or isn't there yet.</summary>
    public bool IsBastionStanding => Nodes.TryGet(Bastion, out var node, EntityRequireLevel.MustAlive) && Accessor.GetResources(node)->Hp > 0;

    /// <summary>The screen has opened: the fight begins as soon as its tick has come.</summary>
    public void BeginCombat()
    {
        _isOpen = true;
        World.Resume();
    }

    private void WaitForScreen()
    {
        var first = Tick.Convert2Frame(Opening);
        if (!_isOpen && Time.Frame >= first - 1)
            World.Stop();
        if (!_isOpen || Time.Frame < first)
            return;
        Hand?.Deal();
        World.SetSingleton(new CombatMapMainComponent(CombatStatus.Combat));
    }

    private void WatchBastion()
    {
        if (Bastion == Entity.Null)
            FindBastion();
        else if (Status == CombatStatus.Combat && !IsBastionStanding)
            World.SetSingleton(new CombatMapMainComponent(CombatStatus.Failed));
    }

    private void FindBastion()
    {
        var bodies = _buildings.ToArray(AllocatorKind.Temporary);
        for (var i = 0; i < bodies.Count && Bastion == Entity.Null; i++)
        {
            if (CommonFilterUtil.BaseFilter.Have(World.EntityManager.Get<EntityClassify>(bodies.Get(i))))
                Bastion = bodies.Get(i);
        }
        bodies.Dispose();
    }

    private void NoteEnemies()
    {
        if (!World.Values->Events.ReadEvents(SystemEventType.EntityBirth, out var births))
            return;
        for (var i = 0; i < births.Count; i++)
        {
            if (Nodes.TryGet(births[i]->Entity, out var node, EntityRequireLevel.NotNull) && node->Classify.Camp == EntityCamp.CampB
                && !EnemyKinds.Contains(node->Id))
                EnemyKinds.Add(node->Id);
        }
    }
}
