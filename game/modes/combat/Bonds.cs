using Engine.Entities;
using Engine.Maths;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>
/// Updates the player's units in a fight. They have the effects of a bond while all its members are alive, and the range, the respawn time
/// and the critical blows that their numbers say.
/// </summary>
public sealed unsafe class Bonds
{
    /// <summary>The distance from the bastion's centre at which heroes come back to life, in units.</summary>
    private const float ReturnDistance = 4;

    /// <summary>Where blows find the critical chance and damage of a unit on its blackboard, in percent.</summary>
    private const int CritPlace = 0, CritDamagePlace = 1;

    private readonly CombatMapMainSystem _level;
    private readonly CardDataManager _cards;
    private readonly Bond[] _bonds;

    /// <summary>The living units by the ids of their cards.</summary>
    private readonly Dictionary<int, Entity> _standing = [];

    public Bonds(CombatMapMainSystem level)
    {
        _level = level;
        _cards = level.World.FindComponent<CardDataManager>(true)!;
        _bonds = [.. Find(_cards).Select(row => new Bond(row.ActiveListIds, row.EffectIds))];
    }

    private EntityAccessor Accessor => _level.World.Values->Accessor;

    private EntityNodeStorage Nodes => _level.World.Values->Nodes;

    /// <summary>The bonds whose cards are all in the player's formation.</summary>
    public static IEnumerable<FettersEntityGen> Find(CardDataManager cards)
    {
        var bonds = new List<FettersInfo>();
        cards.GetCurrentListFettersInfos(bonds);
        return bonds.Where(bond => bond.IsActive).Select(bond => bond.Info);
    }

    /// <summary>Updates all units and bonds once a tick.</summary>
    internal void Update()
    {
        _standing.Clear();
        if (!Nodes.TryGet(_level.MainPlayer, out var player, EntityRequireLevel.NotDispose))
            return;
        foreach (EntityNode* unit in player->Children)
        {
            if (!CommonFilterUtil.SelfCharacterFilter.Have(unit->Classify))
                continue;
            if (unit->LiveState == EntityLiveState.Resurgence)
                ReturnToBastion(unit);
            if (!Nodes.TryGet(unit->Entity, out _, EntityRequireLevel.MustAlive) || Accessor.GetResources(unit)->Hp <= 0)
                continue;
            ApplyNumbers(unit);
            _standing[unit->Id] = unit->Entity;
        }
        foreach (var bond in _bonds)
        {
            var isInForce = IsInForce(bond);
            if (isInForce == bond.IsInForce)
                continue;
            bond.IsInForce = isInForce;
            for (var i = 0; i < bond.Cards.Count; i++)
            {
                if (bond.Effects[i] == 0)
                    continue;
                if (isInForce)
                    bond.Given[i] = SpawnEffect(bond.Effects[i], _standing[bond.Cards[i]]);
                else
                    RemoveEffect(bond.Given[i]);
            }
        }
    }

    private bool IsInForce(Bond bond)
    {
        foreach (var card in bond.Cards)
        {
            if (!_standing.ContainsKey(card))
                return false;
        }
        return true;
    }

    /// <summary>Spawns an effect for a unit, and returns its instance id.</summary>
    private int SpawnEffect(int effect, Entity unit)
    {
        var spawner = _level.World.EntitySystem.Spawner;
        var request = spawner.Spawn(effect, spawner.TaskIdentityGetter.Get(), Nodes[unit], default);
        request.Finish();
        return request.InstanceId;
    }

    private void RemoveEffect(int effect)
    {
        if (Nodes.IdEntities.TryGetValue(effect, out var entity) && Nodes.TryGet(entity, out var node, EntityRequireLevel.NotDispose))
            node->SetDispose();
    }

    /// <summary>Moves a hero who comes back to life in front of the bastion, on the side where he died.</summary>
    private void ReturnToBastion(EntityNode* hero)
    {
        if (!Nodes.TryGet(_level.Bastion, out var bastion, EntityRequireLevel.MustAlive))
            return;
        var home = Accessor.Get<Translation>(bastion)->Value;
        var place = Accessor.Get<Translation>(hero);
        var agent = Accessor.Get<NavigationAgent>(hero);
        var ground = _level.World.EntityManager.GetManaged<NavMeshQueryComponent>(_level.World.Singleton)!.Value;
        agent->Location = agent->FindGround(ground, home + Mathematics.Normalise(place->Value - home) * ReturnDistance);
        place->Value = agent->Location.Position;
        Accessor.Get<PathFindingComponent>(hero)->Cancel();
    }

    private void ApplyNumbers(EntityNode* unit)
    {
        var numbers = Accessor.GetNumber(unit)->Value;
        var trigger = Accessor.Get<PhysicsTrigger>(unit, safety: true);
        if (trigger != null && numbers.Attackmode > 0)
            trigger->Shape.Values.X = trigger->Shape.Values.Z = 2 * numbers.Range;
        Accessor.Get<EntityTimeData>(unit)->Resurgence = _level.World.Tick.Convert2Frame(numbers.RebornTime);
        var resources = Accessor.GetResources(unit);
        resources->Hp = Math.Min(resources->Hp, (int)numbers.MAX_HP);
        if (_cards.GetCardInfo(unit->Id) is not { } card || _cards.GetCardNumber(unit->Id, card.PlayerData.CardLevel) is not { } row)
            return;
        var values = Accessor.GetBlackboard(unit);
        values->SetProperty(CritPlace, row.Crit);
        values->SetProperty(CritDamagePlace, row.CritDamage);
    }

    /// <param name="Cards">The ids of the bond's cards.</param>
    /// <param name="Effects">The id of the effect for each card; 0 if there is none.</param>
    private sealed record Bond(List<int> Cards, List<int> Effects)
    {
        /// <summary>The instance ids of the spawned effects.</summary>
        public int[] Given { get; } = new int[Cards.Count];

        public bool IsInForce { get; set; }
    }
}
