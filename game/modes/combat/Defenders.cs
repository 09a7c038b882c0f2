using Engine.Entities;
using Engine.Maths;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>
/// Keeps the player's units in a fight as their numbers say: their range, their health, their critical blows, and the time until they come
/// back to life, which heroes do at the bastion.
/// </summary>
internal sealed unsafe class Defenders(CombatMapMainSystem level)
{
    /// <summary>The distance from the bastion's centre at which heroes come back to life, in units.</summary>
    private const float ReturnDistance = 4;

    private readonly CardDataManager _cards = level.World.Require<CardDataManager>();

    /// <summary>The units that stood in the last tick, by the ids of their cards.</summary>
    private Dictionary<int, Entity> _before = [];

    /// <summary>The living units by the ids of their cards.</summary>
    public Dictionary<int, Entity> Standing { get; private set; } = [];

    private EntityAccessor Accessor => level.World.Values->Accessor;

    private EntityNodeStorage Nodes => level.World.Values->Nodes;

    /// <summary>Updates all units once a tick.</summary>
    public void Update()
    {
        (_before, Standing) = (Standing, _before);
        Standing.Clear();
        if (!Nodes.TryGet(level.MainPlayer, out var player, EntityRequireLevel.NotDispose))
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
            if (_before.GetValueOrDefault(unit->Id) != unit->Entity)
                WriteCriticalNumbers(unit);
            Standing[unit->Id] = unit->Entity;
        }
    }

    /// <summary>Moves a hero who comes back to life in front of the bastion, on the side where he died.</summary>
    private void ReturnToBastion(EntityNode* hero)
    {
        if (!Nodes.TryGet(level.Bastion, out var bastion, EntityRequireLevel.MustAlive))
            return;
        var home = Accessor.Get<Translation>(bastion)->Value;
        var place = Accessor.Get<Translation>(hero);
        var agent = Accessor.Get<NavigationAgent>(hero);
        var ground = level.World.EntityManager.GetManaged<NavMeshQueryComponent>(level.World.Singleton)!.Value;
        agent->Location = agent->FindGround(ground, home + Mathematics.Normalise(place->Value - home) * ReturnDistance);
        place->Value = agent->Location.Position;
        Accessor.Get<PathFindingComponent>(hero)->Cancel();
        // The skill that mends him has ended with the fight: he would stand there under an empty bar.
        if (level.Status == CombatStatus.End)
            Accessor.GetResources(hero)->Hp = (int)Accessor.GetNumber(hero)->Value.MAX_HP;
    }

    private void ApplyNumbers(EntityNode* unit)
    {
        var numbers = Accessor.GetNumber(unit)->Value;
        var trigger = Accessor.Get<PhysicsTrigger>(unit, safety: true);
        if (trigger != null && numbers.Attackmode > 0)
            trigger->Shape.Values.X = trigger->Shape.Values.Z = 2 * numbers.Range;
        Accessor.Get<EntityTimeData>(unit)->Resurgence = level.World.Tick.Convert2Frame(numbers.RebornTime);
        var resources = Accessor.GetResources(unit);
        resources->Hp = Math.Min(resources->Hp, (int)numbers.MAX_HP);
    }

    /// <summary>Writes how often and how hard a unit strikes critically, which never changes in a fight.</summary>
    private void WriteCriticalNumbers(EntityNode* unit)
    {
        if (_cards.GetCardInfo(unit->Id) is not { } card || _cards.GetCardNumber(unit->Id, card.PlayerData.CardLevel) is not { } row)
            return;
        var values = Accessor.GetBlackboard(unit);
        values->SetProperty(BlackboardSlots.MasterProperty.Crit, row.Crit);
        values->SetProperty(BlackboardSlots.MasterProperty.CritDamage, row.CritDamage);
    }
}
