using Engine.Entities;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>
/// Brings into a fight what belongs to the player's run through the breach: the buffs of his cards, each once for every unit, and what his
/// settings carry over. The level lets it look after that in each tick.
/// </summary>
internal sealed unsafe class RogueFight
{
    private readonly CombatMapMainSystem _level;
    private readonly RogueDataManager _run;

    /// <summary>The instance ids of the units that have got their buffs. One that comes back from the dead keeps them.</summary>
    private readonly HashSet<int> _units = [];

    /// <summary>What the player had when his units were last seen.</summary>
    private int _inventory = -1;

    private bool _knowsBastion;

    public RogueFight(CombatMapMainSystem level)
    {
        _level = level;
        _run = level.World.FindComponent<RogueDataManager>(true)!;
        // Some may be left from a fight that was lost or given up.
        _run.GetAll().ForEach(card => card.AddedBuffs.Clear());
    }

    public void Update()
    {
        if (!_knowsBastion && _level.Bastion != Entity.Null)
            RestoreBastion();
        if (_run.ResourceAutoAdd && _level.Status == CombatStatus.Combat)
            AddEnergy();
        if (!_level.World.Values->Nodes.TryGet(_level.MainPlayer, out var player, EntityRequireLevel.NotDispose)
            || player->InventoryVersion == _inventory)
            return;
        _inventory = player->InventoryVersion;
        foreach (EntityNode* unit in player->Children)
        {
            if (!unit->NeedDispose && _run[unit->Id] is { } card && _units.Add(unit->Instance))
                GiveBuffs(unit, card);
        }
    }

    private void GiveBuffs(EntityNode* unit, RogueInfo card)
    {
        var spawner = _level.World.EntitySystem.Spawner;
        foreach (var buff in _run.GetBuffs(card))
        {
            var request = spawner.Spawn(buff.Id, spawner.TaskIdentityGetter.Get(), unit, default);
            request.Writer.Write(new EntityClassify(EntityCamp.CampA));
            request.Finish();
        }
        if (card.AddedBuffs.Count == 0)
            card.NewBuffAdded();
    }

    private void RestoreBastion()
    {
        _knowsBastion = true;
        if (!_run.SaveBaseHp || _run.IsFirst || _run.BaseHp < 1)
            return;
        var resources = _level.World.EntityManager.Get<EntityResources>(_level.Bastion);
        _level.World.EntityManager.Set(_level.Bastion, resources with { Hp = Math.Min(_run.BaseHp, resources.Hp) });
    }

    /// <summary>Adds to the energy that every level gives by itself.</summary>
    private void AddEnergy()
    {
        var (entities, time) = (_level.World.EntityManager, _level.World.Time.Frame);
        if (time % Math.Max(_level.World.Tick.Convert2Frame(_run.ResourceAutoAddTimer), 1) != 0 || !entities.Exists(_level.MainPlayer))
            return;
        var resources = entities.Get<EntityResources>(_level.MainPlayer);
        var most = (int)entities.Get<EntityNumber>(_level.MainPlayer).Value.MAX_MP;
        entities.Set(_level.MainPlayer, resources with { Mp = Math.Max(Math.Min(resources.Mp + _run.ResourceAutoAddNum, most), resources.Mp) });
    }
}
