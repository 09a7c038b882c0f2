using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Map;
using Framework.Presentation;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>The result of playing a card. Only <see cref="Played"/> means that something has changed.</summary>
public enum CardPlay
{
    Played,
    /// <summary>The fight hasn't started, or is over.</summary>
    NotNow,
    /// <summary>The slot is empty, or its card hasn't been spawned yet.</summary>
    NoCard,
    TooLittleEnergy,
    /// <summary>Nothing can be built on the tile.</summary>
    NoRoom,
    /// <summary>The card's unit hasn't been spawned yet.</summary>
    Busy,
    /// <summary>The card's unit is dying, or is a hero who has yet to come back.</summary>
    Fallen,
    /// <summary>The card's unit already has all its stars.</summary>
    Complete,
}

/// <summary>
/// The player's cards in a fight. It draws them into three slots, and plays them for build energy. The level updates it in each tick, and
/// the screen shows it.
/// </summary>
public sealed unsafe partial class Hand
{
    public const int SlotCount = 3;

    // Special values of a slot that waits for a card: any card, or one that was drawn for it.
    private const int Any = 0, Drawn = -1;

    /// <summary>The ticks from playing a card until its unit occupies the tile.</summary>
    private const int BuildTicks = 3;

    private readonly CombatMapMainSystem _level;
    private readonly CardDataManager _cards;
    private readonly EntityQuery _maps;

    /// <summary>The instance id of the card in each slot, which may not exist yet, or one of the special values.</summary>
    private readonly int[] _ids = new int[SlotCount];
    private readonly UsableItem?[] _slots = new UsableItem?[SlotCount];

    /// <summary>The last frame in which each prop's unit is still being spawned or upgraded.</summary>
    private readonly Dictionary<int, int> _busy = [];

    /// <summary>The version of the player's inventory at the last update of the cards.</summary>
    private int _inventory = -1;

    /// <summary>
    /// The frame in which the unit of the last played card has been spawned or upgraded. Then its other cards must show the next star.
    /// </summary>
    private int _standing = int.MaxValue;

    /// <summary>The skill that gives the player energy.</summary>
    private EntityAbbr _source;

    /// <summary>The energy that was spent since the last tick, and is subtracted in the next.</summary>
    private int _spent;
    private int _spentFrame;

    public Hand(CombatMapMainSystem level)
    {
        _level = level;
        _cards = level.World.Require<CardDataManager>();
        _maps = level.World.EntityManager.GetQuery(new QueryDescription().All<TiledMap>());
        level.PropInit(_cards.GetSelectFormationPropIds());
    }

    /// <summary>The cards in the slots; null for an empty slot.</summary>
    public IReadOnlyList<UsableItem?> Slots => _slots;

    /// <summary>
    /// The version of the cards, which changes with them, with their stars, and with everything else that belongs to the player. Below 0
    /// before the first update.
    /// </summary>
    public int Version { get; private set; } = -1;

    /// <summary>Whether the first cards were drawn.</summary>
    public bool IsDealt { get; private set; }

    /// <summary>The energy that the player can spend.</summary>
    public int Energy => TryGetPlayer(out var player)
        ? Accessor.GetResources(player)->Mp - (_spentFrame > _level.World.Time.Frame ? _spent : 0)
        : 0;

    /// <summary>The progress towards the next build energy, from 0 to 1. It is 1 if the player has the maximum.</summary>
    public float EnergyProgress
    {
        get
        {
            if (!TryGetPlayer(out var player) || Accessor.GetResources(player)->Mp >= Accessor.GetNumber(player)->Value.MAX_MP)
                return 1;
            if (!Nodes.TryGet(_source, out var source, EntityRequireLevel.MustAlive)
                || Accessor.Get<EntityEventListener>(source)->Timer is not (> 0 and var timer))
                return 0;
            return (float)((_level.World.Time.Frame - Accessor.Get<EntityLived>(source)->Birth) % timer) / timer;
        }
    }

    /// <summary>How often cards can still be played in this level.</summary>
    public int UsesLeft => CombatMapMainSystem.MostUses * _level.PropTypeIdDic.Count - _level.PropDic.Values.Sum();

    /// <summary>The tiles on which cards are played. They exist from the first tick on.</summary>
    public NativeTiledMap Ground
    {
        get
        {
            foreach (var map in new FoundEntities(_maps))
                return _level.World.EntityManager.Get<TiledMap>(map).Map;
            return default;
        }
    }

    /// <summary>Whether all slots are empty, and no more cards will come.</summary>
    public bool IsUsedUp => UsesLeft == 0 && Array.TrueForAll(_slots, item => item == null);

    private EntityAccessor Accessor => _level.World.Values->Accessor;

    private EntityNodeStorage Nodes => _level.World.Values->Nodes;

    /// <summary>Draws new cards for all slots.</summary>
    public void RefreshProp()
    {
        var drawn = _level.Configs.data.CanRefereshSameProp
            ? _level.RandomProp(SlotCount, new Dictionary<int, int>())
            : _level.RandomProp(SlotCount);
        for (var i = 0; i < SlotCount; i++)
            ChangeProp(i, drawn[i]);
    }

    /// <summary>Draws a new card for one slot.</summary>
    public void RefreshProp(int index)
    {
        if ((uint)index >= SlotCount)
            return;
        var held = _slots.OfType<UsableItem>().Select(item => item.Id);
        var drawn = _level.Configs.data.CanRefereshSameProp
            ? _level.RandomProp(1, held.CountBy(prop => prop).ToDictionary())
            : _level.RandomProp(1, held.ToHashSet(), _slots[index]?.Id ?? -1);
        ChangeProp(index, drawn[0]);
    }

    /// <summary>Puts a certain card into a slot, if it can still be used.</summary>
    public void RefreshPropByIDAtIndex(int id, int index)
    {
        var used = _level.PropDic.GetValueOrDefault(id);
        if ((uint)index < SlotCount && _level.PropTypeIdDic.ContainsKey(id) && used < CombatMapMainSystem.MostUses && _level.CanBuild(id))
            ChangeProp(index, id);
    }

    /// <summary>Replaces the card in a slot; -1 empties it.</summary>
    public void ChangeProp(int index, int newPropId)
    {
        if (!TryGetPlayer(out var player))
            return;
        if (TryGet(_ids[index], out var gone))
            gone->SetDispose();
        Empty(index);
        if (newPropId < 0)
            return;
        var request = _level.World.EntitySystem.Spawner.Spawn(newPropId, player);
        request.Writer.Write(new EntityClassify(EntityCamp.CampA));
        request.Finish();
        _ids[index] = request.InstanceId;
    }

    /// <summary>Counts the seconds until fallen heroes come back. Returns whether one has passed since the last call.</summary>
    public bool CountDown()
    {
        var hasPassed = false;
        foreach (var card in _slots)
        {
            if (card is not { HasFallen: true } || !Nodes.TryGet(card.Unit, out var unit, EntityRequireLevel.NotDispose)
                || (Accessor.Get<EntitySetting>(unit)->Options & EntityOptions.Resuscitable) == 0)
                continue;
            var seconds = (int)MathF.Ceiling(Accessor.GetLived(unit)->Timer * _level.World.Tick.Delta);
            hasPassed |= seconds != card.SecondsToReturn;
            card.SecondsToReturn = seconds;
        }
        return hasPassed;
    }

    /// <summary>Whether the card in a slot could be played now, on some tile.</summary>
    public CardPlay Check(int index) => Check(index, out _, out _, out _);

    /// <summary>Finds where the card in a slot can be played now. Null if nowhere.</summary>
    /// <param name="index">The index of the slot.</param>
    /// <param name="near">If the card brings a new unit, the free tile that is nearest to this place is taken.</param>
    /// <param name="isFine">Whether a tile will do.</param>
    public float3? FindPlace(int index, float3 near, Func<float3, bool> isFine)
    {
        if (Check(index, out var prop, out var launched, out var unit) != CardPlay.Played)
            return null;
        if (launched != prop)
            return Accessor.GetTranslation(unit)->Value;
        var map = Ground;
        var room = FindRoom(Accessor.Get<Operational>(prop)->Operation.FitRequire, tile =>
        {
            var place = map.IndexCenter(tile);
            return isFine(place) ? -float3.DistanceSquared(place, near) : float.NegativeInfinity;
        });
        return room is { } found ? map.RectCenter(found) : null;
    }

    /// <summary>Draws the first cards, unless a guide does so.</summary>
    internal void Deal()
    {
        if (IsDealt || !_level.Configs.AutoRefresh)
            return;
        IsDealt = true;
        if (_level.PropDic.Count == 0)
        {
            RefreshProp();
            return;
        }
        // Units that came along have used some cards up. The others are drawn one after another.
        Array.Fill(_ids, Drawn);
        RefreshProp(0);
    }

    /// <summary>
    /// Reserves the best free tiles for a card's unit on the enemies' way and beside it. Null if there are none.
    /// </summary>
    /// <param name="prop">The card.</param>
    /// <param name="judge">Says how good a place is.</param>
    internal TiledRect? TakeRoom(int prop, Func<float3, float> judge)
    {
        var map = Ground;
        var pattern = ConfigsManager.Instance.Read<EntityData>(prop)!.Read<OperationalWrapper>()!.Native->FitRequire;
        var room = FindRoom(pattern, tile => IsAtWay(map, tile) ? judge(map.IndexCenter(tile)) : float.NegativeInfinity);
        if (room != null)
            Reserve(room.Value);
        return room;
    }

    /// <summary>Updates the cards once a tick, and draws new ones for empty slots.</summary>
    internal void Update()
    {
        if (!TryGetPlayer(out var player))
            return;
        var stands = _level.World.Time.Frame >= _standing;
        if (player->InventoryVersion == _inventory && !stands && !HasHeroFallenOrReturned())
            return;
        if (stands)
            _standing = int.MaxValue;
        if (Version < 0)
            SetEnergyTimer(player);
        _inventory = player->InventoryVersion;
        Version++;
        Sort(player);
        if (_level.Configs.AutoRefresh && Array.IndexOf(_ids, Drawn) is >= 0 and var empty)
            RefreshProp(empty);
    }

    /// <summary>Whether a hero has fallen or come back since his card was updated. He stays in the inventory meanwhile.</summary>
    private bool HasHeroFallenOrReturned()
    {
        foreach (var card in _slots)
        {
            if (card != null && Nodes.TryGet(card.Unit, out _, EntityRequireLevel.MustAlive) != card.Count > 0)
                return true;
        }
        return false;
    }

    private void Empty(int index)
    {
        _ids[index] = Drawn;
        _slots[index] = null;
    }

    /// <summary>Assigns the player's cards to their slots.</summary>
    private void Sort(EntityNode* player)
    {
        Array.Clear(_slots);
        foreach (EntityNode* prop in player->Children)
        {
            if (prop->NeedDispose || !CommonFilterUtil.SkillMainAttackFilter.Have(prop->Classify)
                || FindSlot(prop->Instance) is not (>= 0 and var slot)
                || _cards.GetCardInfo(CardPartIds.CardOf(prop->Id)) is not { } card)
                continue;
            _ids[slot] = prop->Instance;
            _slots[slot] = MakeItem(prop, card.CardBaseInfo.Cost);
        }
    }

    private int FindSlot(int instance) => Array.IndexOf(_ids, instance) is >= 0 and var own ? own : Array.IndexOf(_ids, Any);

    private UsableItem MakeItem(EntityNode* prop, int cost)
    {
        var standing = _level.FindBuilding(prop->Id);
        var level = Nodes.TryGet(standing, out var unit, EntityRequireLevel.MustAlive) ? Accessor.GetLevel(unit)->Value + 1 : 0;
        return new()
        {
            Entity = prop->Entity,
            Id = prop->Id,
            TypeId = prop->TypeId,
            Unit = standing,
            Count = level,
            Cost = cost,
            Upgrade = level > 0 && _level.CanBuild(prop->Id),
            Description = ConfigsManager.Instance.ReadEntityDesc(prop->Id),
            Data = ConfigsManager.Instance.Read<EntityData>(prop->Id),
        };
    }

    private CardPlay Check(int index, out EntityNode* prop, out EntityNode* launched, out EntityNode* master)
    {
        prop = launched = master = null;
        if (_level.World.GetSingleton<CombatMapMainComponent>().Status != CombatStatus.Combat)
            return CardPlay.NotNow;
        if (_slots[index] is not { } card || !TryGet(_ids[index], out prop))
            return CardPlay.NoCard;
        if (Energy < card.Cost)
            return CardPlay.TooLittleEnergy;
        return FindLaunch(card, prop, out launched, out master);
    }

    /// <summary>Finds the skill to launch: the card itself spawns its unit, while an existing unit gives itself another star.</summary>
    private CardPlay FindLaunch(UsableItem card, EntityNode* prop, out EntityNode* launched, out EntityNode* master)
    {
        launched = prop;
        if (!TryGetPlayer(out master))
            return CardPlay.NotNow;
        var standing = _level.FindBuilding(card.Id);
        var isAlive = Nodes.TryGet(standing, out var unit, EntityRequireLevel.MustAlive) && !unit->NeedDispose;
        if (_busy.GetValueOrDefault(card.Id) > _level.World.Time.Frame)
            return CardPlay.Busy;
        if (standing != Entity.Null && !isAlive)
            return CardPlay.Fallen;
        if (!isAlive)
            return CardPlay.Played;
        master = unit;
        var evolution = EntityNode.GetFirstFilterChild(unit, CommonFilterUtil.EvolutionSkillFilter);
        return _level.CanBuild(card.Id) && Nodes.TryGet(evolution, out launched, EntityRequireLevel.NotDispose)
            ? CardPlay.Played
            : CardPlay.Complete;
    }

    /// <summary>
    /// Completes the launch after it was requested: sets the price and the unit on the blackboard, and reserves the tiles.
    /// </summary>
    private void Settle(int index, EntityNode* prop, EntityNode* launched)
    {
        var card = _slots[index]!;
        var frame = _level.World.Time.Frame;
        var values = Accessor.GetBlackboard(launched);
        values->SetProperty(BlackboardSlots.LauncherProperty.Cost, card.Cost);
        if (launched == prop)
        {
            values->SetProperty(BlackboardSlots.LauncherProperty.Unit, CardPartIds.CardOf(card.Id));
            Reserve(Accessor.GetInput(prop)->Rect);
        }
        else
            prop->SetDispose();
        _spent = card.Cost + (_spentFrame > frame ? _spent : 0);
        _spentFrame = frame + 1;
        _busy[card.Id] = frame + BuildTicks;
        _standing = frame + BuildTicks + 1;
        _level.PropDic[card.Id] = _level.PropDic.GetValueOrDefault(card.Id) + 1;
        Empty(index);
    }

    private static bool IsAtWay(NativeTiledMap map, int2 tile)
    {
        for (var y = tile.y - 1; y <= tile.y + 1; y++)
        {
            for (var x = tile.x - 1; x <= tile.x + 1; x++)
            {
                if (map.Validate(new int2(x, y)) && map[x, y]->Layer == TileLayer.Path)
                    return true;
            }
        }
        return false;
    }

    /// <summary>The best free tiles for a unit, by what each tile is worth. Null if there are none.</summary>
    private TiledRect? FindRoom(TiledPattern pattern, Func<int2, float> judge)
    {
        var map = Ground;
        TiledRect? best = null;
        var most = float.NegativeInfinity;
        for (var i = 0; !map.IsNull && i < map.Count; i++)
        {
            var tile = new int2(i % map.Cells.x, i / map.Cells.x);
            var worth = judge(tile);
            if (worth <= most || !map.Matching(pattern, tile.x, tile.y, Nodes, default, _level.World.Time.Frame, out var room))
                continue;
            best = room;
            most = worth;
        }
        return best;
    }

    /// <summary>Reserves the tiles until the unit is spawned.</summary>
    private void Reserve(TiledRect rect)
    {
        var map = Accessor.Get<TiledMap>(Nodes[rect.Map])->Map;
        for (var y = rect.Min.y; y <= rect.Max.y; y++)
        {
            foreach (ref var tile in map.GetRow(rect, y))
                tile.SetLocking(_level.World.Time.Frame + BuildTicks);
        }
    }

    /// <summary>Sets the interval of the player's energy, which depends on the level.</summary>
    private void SetEnergyTimer(EntityNode* player)
    {
        _source = EntityNode.GetFirstFilterChild(player, CommonFilterUtil.PassiveSkillFilter);
        if (Nodes.TryGet(_source, out var source, EntityRequireLevel.NotDispose)
            && _level.World.Require<LevelDataManger>().CurrentLevel is { } row)
            Accessor.Get<EntityEventListener>(source)->Timer = _level.World.Tick.Convert2Frame(row.ResourceAddTimer);
    }

    private bool TryGetPlayer(out EntityNode* player) => Nodes.TryGet(_level.MainPlayer, out player, EntityRequireLevel.NotDispose);

    private bool TryGet(int instance, out EntityNode* prop)
    {
        prop = null;
        return Nodes.IdEntities.TryGetValue(instance, out var entity) && Nodes.TryGet(entity, out prop, EntityRequireLevel.NotDispose);
    }
}
