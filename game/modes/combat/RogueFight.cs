using Engine.Entities;
using Framework.Assets;
using Framework.Combat;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>
/// Applies the player's run through the breach to a fight: the buffs of his cards, which each unit gets once, and the values that his
/// settings carry over. The level updates it in each tick.
/// </summary>
internal sealed unsafe class RogueFight
{
    private readonly CombatMapMainSystem _level;
    private readonly RogueDataManager _run;

    /// <summary>The instance ids of the units that already have their buffs. Units that come back to life keep them.</summary>
    private readonly HashSet<int> _units = [];

    /// <summary>The version of the player's inventory when his units were last checked.</summary>
    private int _inventory = -1;

    /// <summary>Whether what comes along from the last level is here.</summary>
    private bool _isRestored;

    public RogueFight(CombatMapMainSystem level)
    {
        _level = level;
        _run = level.World.Require<RogueDataManager>();
        // Marks may be left from a fight that was lost or abandoned.
        _run.GetAll().ForEach(card => card.AddedBuffs.Clear());
    }

    public void Update()
    {
        if (!_isRestored && _level.Bastion != Entity.Null)
        {
            _isRestored = true;
            RestoreBastion();
            if (_run is { SaveData: true, IsFirst: false })
                new RogueTeam(_level, _run).Restore();
        }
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

    /// <summary>The range that a card's unit will have with the card's buffs.</summary>
    public float AddBuffs(int card, float range)
    {
        if (_run[card] is not { } bearer)
            return range;
        var gains = from buff in _run.GetBuffs(bearer)
                    from attachment in ConfigsManager.Instance.Read<EntityData>(buff.Id)?.Read<AccessoryAttachmentWrapper>()?.data ?? []
                    select attachment is AccessoryNumberAttachmentWrapper { data: { Property: EntityNumberTypes.Range } gain }
                        ? gain.Value - 1
                        : 0;
        return range * (1 + gains.Sum());
    }

    /// <summary>Saves what the run carries over into its next level.</summary>
    public void Save()
    {
        var entities = _level.World.EntityManager;
        if (entities.Exists(_level.MainPlayer))
            _run.CurResource = entities.Get<EntityResources>(_level.MainPlayer).Mp;
        if (_level.IsBastionStanding)
        {
            var numbers = entities.Get<EntityNumber>(_level.Bastion).Value;
            _run.BaseHp = entities.Get<EntityResources>(_level.Bastion).Hp;
            _run.BaseHpMax = (int)numbers.MAX_HP;
            _run.BaseAttack = (int)numbers.Attack;
            new RogueTeam(_level, _run).Save();
        }
        var levels = _level.World.Require<LevelDataManger>();
        _run.PassLevel(isLast: levels.GetNextChapterSection(levels.NowChapterLevelID) < 1);
    }

    private void GiveBuffs(EntityNode* unit, RogueInfo card)
    {
        foreach (var buff in _run.GetBuffs(card))
        {
            var request = _level.World.EntitySystem.Spawner.Spawn(buff.Id, unit);
            request.Writer.Write(new EntityClassify(EntityCamp.CampA));
            request.Finish();
        }
        if (card.AddedBuffs.Count == 0)
            card.NewBuffAdded();
    }

    private void RestoreBastion()
    {
        if (!_run.SaveBaseHp || _run.IsFirst || _run.BaseHpMax < 1)
            return;
        var resources = _level.World.EntityManager.Get<EntityResources>(_level.Bastion);
        // The bastions of some levels are stronger: with the same number, an undamaged one would lose almost half of its health.
        var hp = (long)resources.Hp * _run.BaseHp / _run.BaseHpMax;
        _level.World.EntityManager.Set(_level.Bastion, resources with { Hp = (int)Math.Clamp(hp, 1, resources.Hp) });
    }

    /// <summary>Adds energy at the interval of the run, in addition to the energy that every level gives.</summary>
    private void AddEnergy()
    {
        var entities = _level.World.EntityManager;
        var interval = Math.Max(_level.World.Tick.Convert2Frame(_run.ResourceAutoAddTimer), 1);
        if (_level.World.Time.Frame % interval != 0 || !entities.Exists(_level.MainPlayer))
            return;
        var resources = entities.Get<EntityResources>(_level.MainPlayer);
        var most = (int)entities.Get<EntityNumber>(_level.MainPlayer).Value.MAX_MP;
        var energy = Math.Max(Math.Min(resources.Mp + _run.ResourceAutoAddNum, most), resources.Mp);
        entities.Set(_level.MainPlayer, resources with { Mp = energy });
    }
}
