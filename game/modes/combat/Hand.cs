using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>What came of playing a card. Only the first has changed anything.</summary>
public enum CardPlay
{
    Played,
    /// <summary>The fight hasn't begun, or is over.</summary>
    NotNow,
    /// <summary>The slot is empty, or its card is only about to come.</summary>
    NoCard,
    TooLittleEnergy,
    /// <summary>Nothing can be built on that tile.</summary>
    NoRoom,
    /// <summary>The card's unit is only about to come, or lies on the ground.</summary>
    Busy,
    /// <summary>The card's unit has all its stars already.</summary>
    Complete,
}

/// <summary>A card that lies ready.</summary>
/// <param name="Prop">The kind of entity that it is.</param>
/// <param name="Instance">The instance id of that entity, which is there from the next tick on.</param>
/// <param name="Card">The player's card.</param>
public sealed record HeldCard(int Prop, int Instance, PlayerCardInfo Card)
{
    /// <summary>In build energy.</summary>
    public int Cost => Card.CardBaseInfo.Cost;
}

/// <summary>
/// The player's cards in a fight: draws them, and plays them for build energy. Whoever owns it shows it, and lets it update in each frame.
/// </summary>
public sealed unsafe class Hand
{
    public const int SlotCount = 3;

    // Where a card, or the skill of a new star, finds on its blackboard what it costs, and which kind of unit it brings.
    private const int CostPlace = 2, UnitPlace = 3;

    /// <summary>Ticks from the play of a card until its unit stands on the tile.</summary>
    private const int BuildTicks = 3;

    /// <summary>The first cards are dealt when all that stands on the map is there, always in the same tick.</summary>
    private const int FirstDeal = 5;

    private readonly CombatMapMainSystem _level;
    private readonly HeldCard?[] _slots = new HeldCard?[SlotCount];
    private readonly List<PlayerCardInfo> _formation;
    private readonly EntityQuery _maps;

    /// <summary>For each prop the last frame in which its unit is still to come, or to rise.</summary>
    private readonly Dictionary<int, int> _busy = [];

    /// <summary>The version of the player's belongings for which an empty slot was filled last; below 0 before the first cards.</summary>
    private int _version = -1;

    /// <summary>What was spent since the last tick, which takes it.</summary>
    private int _spent;
    private int _spentFrame;

    public Hand(CombatMapMainSystem level)
    {
        _level = level;
        _formation = level.World.FindComponent<CardDataManager>(true)!.GetSelectedFormation();
        _maps = level.World.EntityManager.GetQuery(new QueryDescription().All<TiledMap>());
        level.PropInit(_formation.ConvertAll(card => card.CardBaseInfo.PropID));
    }

    /// <summary>Null where a slot is empty.</summary>
    public IReadOnlyList<HeldCard?> Slots => _slots;

    /// <summary>What the player can spend.</summary>
    public int Energy => TryGetPlayer(out var player)
        ? Accessor.GetResources(player)->Mp - (_spentFrame > _level.World.Time.Frame ? _spent : 0)
        : 0;

    /// <summary>How often cards can still be played in this level.</summary>
    public int UsesLeft => CombatMapMainSystem.MostUses * _level.PropTypeIdDic.Count - _level.PropDic.Values.Sum();

    private EntityAccessor Accessor => _level.World.Values->Accessor;

    private EntityNodeStorage Nodes => _level.World.Values->Nodes;

    /// <summary>Deals the first cards, and then one into an empty slot whenever something has changed for the player.</summary>
    public void Update()
    {
        if (_level.World.Time.Frame < FirstDeal || !TryGetPlayer(out var player) || player->InventoryVersion == _version)
            return;
        if (_version < 0)
        {
            SetEnergyTimer(player);
            RefreshProp();
        }
        else if (_level.Configs.AutoRefresh && Array.IndexOf(_slots, null) is >= 0 and var empty)
            RefreshProp(empty);
        _version = player->InventoryVersion;
    }

    /// <summary>Draws all cards anew.</summary>
    public void RefreshProp()
    {
        var drawn = _level.Configs.data.CanRefereshSameProp
            ? _level.RandomProp(SlotCount, new Dictionary<int, int>())
            : _level.RandomProp(SlotCount);
        for (var i = 0; i < SlotCount; i++)
            ChangeProp(i, drawn[i]);
    }

    /// <summary>Draws the card of one slot anew.</summary>
    public void RefreshProp(int index)
    {
        var held = _slots.OfType<HeldCard>().Select(card => card.Prop);
        var drawn = _level.Configs.data.CanRefereshSameProp
            ? _level.RandomProp(1, held.CountBy(prop => prop).ToDictionary())
            : _level.RandomProp(1, held.ToHashSet(), _slots[index]?.Prop ?? -1);
        ChangeProp(index, drawn[0]);
    }

    /// <summary>Puts a certain card into a slot, if it can still be used.</summary>
    public void RefreshPropByIDAtIndex(int id, int index)
    {
        var used = _level.PropDic.GetValueOrDefault(id);
        if (_level.PropTypeIdDic.ContainsKey(id) && used < CombatMapMainSystem.MostUses && _level.CanBuild(id))
            ChangeProp(index, id);
    }

    /// <summary>Puts a card into a slot in place of the one there; -1 empties it.</summary>
    public void ChangeProp(int index, int newPropId)
    {
        if (_slots[index] is { } old && TryGet(old, out var gone))
            gone->SetDispose();
        _slots[index] = null;
        if (newPropId < 0 || !TryGetPlayer(out var player))
            return;
        var spawner = _level.World.EntitySystem.Spawner;
        var request = spawner.Spawn(newPropId, spawner.TaskIdentityGetter.Get(), player, default);
        request.Writer.Write(new EntityClassify(EntityCamp.CampA));
        request.Finish();
        _slots[index] = new(newPropId, request.InstanceId, _formation.Find(card => card.CardBaseInfo.PropID == newPropId)!);
    }

    /// <summary>
    /// Plays the card of a slot. It brings its unit, which then stands on the tile; if that stands anywhere already, it gets another star.
    /// </summary>
    public CardPlay Play(int index, int2 tile)
    {
        if (_level.World.GetSingleton<CombatMapMainComponent>().Status != CombatStatus.Combat || !TryGetPlayer(out var player))
            return CardPlay.NotNow;
        if (_slots[index] is not { } card || !TryGet(card, out var prop))
            return CardPlay.NoCard;
        if (Energy < card.Cost)
            return CardPlay.TooLittleEnergy;
        var frame = _level.World.Time.Frame;
        var standing = _level.FindBuilding(card.Prop);
        var isAlive = Nodes.TryGet(standing, out var unit, EntityRequireLevel.MustAlive);
        if (_busy.GetValueOrDefault(card.Prop) > frame || standing != Entity.Null && !isAlive)
            return CardPlay.Busy;
        var result = isAlive ? Raise(card, unit, prop) : Build(card, player, prop, tile);
        if (result != CardPlay.Played)
            return result;
        _spent = card.Cost + (_spentFrame > frame ? _spent : 0);
        _spentFrame = frame + 1;
        _busy[card.Prop] = frame + BuildTicks;
        _level.PropDic[card.Prop] = _level.PropDic.GetValueOrDefault(card.Prop) + 1;
        _slots[index] = null;
        return CardPlay.Played;
    }

    /// <summary>The unit gives itself the star, and the card goes.</summary>
    private CardPlay Raise(HeldCard card, EntityNode* unit, EntityNode* prop)
    {
        var evolution = EntityNode.GetFirstFilterChild(unit, CommonFilterUtil.EvolutionSkillFilter);
        if (!_level.CanBuild(card.Prop) || !Nodes.TryGet(evolution, out var skill, EntityRequireLevel.NotDispose))
            return CardPlay.Complete;
        Accessor.GetBlackboard(skill)->SetProperty(CostPlace, card.Cost);
        Accessor.GetInput(skill)->Launch(unit, _level.World.Time.Frame + 1, default(float4), default(EntityAbbr));
        prop->SetDispose();
        return CardPlay.Played;
    }

    /// <summary>The card itself brings the unit, and goes.</summary>
    private CardPlay Build(HeldCard card, EntityNode* player, EntityNode* prop, int2 tile)
    {
        if (!TryReserve(tile, out var rect))
            return CardPlay.NoRoom;
        Accessor.GetBlackboard(prop)->SetProperty(CostPlace, card.Cost);
        Accessor.GetBlackboard(prop)->SetProperty(UnitPlace, card.Card.Key);
        Accessor.GetInput(prop)->Launch(player, _level.World.Time.Frame + 1, rect, []);
        return CardPlay.Played;
    }

    /// <summary>Keeps a free tile of open ground for the unit that is to come.</summary>
    private bool TryReserve(int2 tile, out TiledRect rect)
    {
        rect = TiledRect.Empty;
        var maps = _maps.ToArray(AllocatorKind.Temporary);
        var entity = maps.Count > 0 ? maps.Get(0) : Entity.Null;
        maps.Dispose();
        if (entity == Entity.Null)
            return false;
        var map = _level.World.EntityManager.Get<TiledMap>(entity).Map;
        if (map.IsNull || !map.Validate(tile))
            return false;
        var frame = _level.World.Time.Frame;
        if (map[tile]->Layer != TileLayer.Field || !map[tile]->IsFree(frame + 1))
            return false;
        map[tile]->SetLocking(frame + BuildTicks);
        rect = new(entity, TileDirection.Up, tile, new int2(1, 1));
        return true;
    }

    /// <summary>Each level says how fast the player gets energy.</summary>
    private void SetEnergyTimer(EntityNode* player)
    {
        var levels = _level.World.FindComponent<LevelDataManger>(true)!;
        var passive = EntityNode.GetFirstFilterChild(player, CommonFilterUtil.PassiveSkillFilter);
        if (Nodes.TryGet(passive, out var source, EntityRequireLevel.NotDispose)
            && levels.GetChapterSectionLevelConfigInfo(levels.NowChapterLevelID) is { } row)
            Accessor.Get<EntityEventListener>(source)->Timer = _level.World.Tick.Convert2Frame(row.ResourceAddTimer);
    }

    private bool TryGetPlayer(out EntityNode* player) => Nodes.TryGet(_level.MainPlayer, out player, EntityRequireLevel.NotDispose);

    private bool TryGet(HeldCard card, out EntityNode* prop)
    {
        prop = null;
        return Nodes.IdEntities.TryGetValue(card.Instance, out var entity) && Nodes.TryGet(entity, out prop, EntityRequireLevel.NotDispose);
    }
}
