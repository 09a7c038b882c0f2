using Engine.Entities;
using Engine.Maths;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>
/// Looks after the player's units in a fight: gives them what their bonds say, as long as all members of a bond stand, and lets them reach
/// and come back as their numbers say.
/// </summary>
public sealed unsafe class Bonds
{
    /// <summary>From the middle of the bastion, in units.</summary>
    private const float ToTheGate = 4;

    private readonly CombatMapMainSystem _level;
    private readonly Bond[] _bonds;

    /// <summary>Who stands, by card.</summary>
    private readonly Dictionary<int, Entity> _standing = [];

    public Bonds(CombatMapMainSystem level)
    {
        _level = level;
        _bonds = [.. Find(level.World.FindComponent<CardDataManager>(true)!).Select(row => new Bond(row.ActiveListIds, row.EffectIds))];
    }

    private EntityAccessor Accessor => _level.World.Values->Accessor;

    private EntityNodeStorage Nodes => _level.World.Values->Nodes;

    /// <summary>Those of which all cards are in the player's formation.</summary>
    public static IEnumerable<FettersEntityGen> Find(CardDataManager cards)
    {
        var bonds = new List<FettersInfo>();
        cards.GetCurrentListFettersInfos(bonds);
        return bonds.Where(bond => bond.IsActive).Select(bond => bond.Info);
    }

    /// <summary>Once a tick.</summary>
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
                BringHome(unit);
            if (!Nodes.TryGet(unit->Entity, out _, EntityRequireLevel.MustAlive) || Accessor.GetResources(unit)->Hp <= 0)
                continue;
            FollowNumbers(unit);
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
                    bond.Given[i] = Give(bond.Effects[i], _standing[bond.Cards[i]]);
                else
                    Take(bond.Given[i]);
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

    /// <summary>Lets an effect come to a unit, and returns the instance id that it will have.</summary>
    private int Give(int effect, Entity unit)
    {
        var spawner = _level.World.EntitySystem.Spawner;
        var request = spawner.Spawn(effect, spawner.TaskIdentityGetter.Get(), Nodes[unit], default);
        request.Finish();
        return request.InstanceId;
    }

    private void Take(int effect)
    {
        if (Nodes.IdEntities.TryGetValue(effect, out var entity) && Nodes.TryGet(entity, out var node, EntityRequireLevel.NotDispose))
            node->SetDispose();
    }

    /// <summary>Lets a hero who has come back stand before the bastion, on the side where he fell.</summary>
    private void BringHome(EntityNode* hero)
    {
        if (!Nodes.TryGet(_level.Bastion, out var bastion, EntityRequireLevel.MustAlive))
            return;
        var home = Accessor.Get<Translation>(bastion)->Value;
        var place = Accessor.Get<Translation>(hero);
        var agent = Accessor.Get<NavigationAgent>(hero);
        var ground = _level.World.EntityManager.GetManaged<NavMeshQueryComponent>(_level.World.Singleton)!.Value;
        agent->Location = agent->FindGround(ground, home + Mathematics.Normalise(place->Value - home) * ToTheGate);
        place->Value = agent->Location.Position;
        Accessor.Get<PathFindingComponent>(hero)->Cancel();
    }

    private void FollowNumbers(EntityNode* unit)
    {
        var numbers = Accessor.GetNumber(unit)->Value;
        var trigger = Accessor.Get<PhysicsTrigger>(unit, safety: true);
        if (trigger != null && numbers.Attackmode > 0)
            trigger->Shape.Values.X = trigger->Shape.Values.Z = 2 * numbers.Range;
        Accessor.Get<EntityTimeData>(unit)->Resurgence = _level.World.Tick.Convert2Frame(numbers.RebornTime);
        var resources = Accessor.GetResources(unit);
        resources->Hp = Math.Min(resources->Hp, (int)numbers.MAX_HP);
    }

    /// <param name="Cards">Its members.</param>
    /// <param name="Effects">For each of them the kind of what he gets.</param>
    private sealed record Bond(List<int> Cards, List<int> Effects)
    {
        /// <summary>The instance ids of the effects.</summary>
        public int[] Given { get; } = new int[Cards.Count];

        public bool IsInForce { get; set; }
    }
}
