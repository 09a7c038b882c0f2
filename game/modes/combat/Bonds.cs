using Engine.Entities;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>Gives the player's units in a fight the effects of their bonds, as long as all members of a bond are alive.</summary>
public sealed unsafe class Bonds
{
    private readonly CombatMapMainSystem _level;
    private readonly Bond[] _bonds;

    public Bonds(CombatMapMainSystem level)
    {
        _level = level;
        _bonds = [.. Find(level.World.Require<CardDataManager>()).Select(row => new Bond(row.ActiveListIds, row.EffectIds))];
    }

    private EntityNodeStorage Nodes => _level.World.Values->Nodes;

    /// <summary>The bonds whose cards are all in the player's formation.</summary>
    public static IEnumerable<FettersEntityGen> Find(CardDataManager cards)
    {
        var bonds = new List<FettersInfo>();
        cards.GetCurrentListFettersInfos(bonds);
        return bonds.Where(bond => bond.IsActive).Select(bond => bond.Info);
    }

    /// <summary>Updates all bonds once a tick.</summary>
    /// <param name="standing">The living units by the ids of their cards.</param>
    internal void Update(Dictionary<int, Entity> standing)
    {
        foreach (var bond in _bonds)
        {
            var isInForce = IsInForce(bond, standing);
            if (isInForce == bond.IsInForce)
                continue;
            bond.IsInForce = isInForce;
            for (var i = 0; i < bond.Cards.Count; i++)
            {
                if (bond.Effects[i] == 0)
                    continue;
                if (isInForce)
                    bond.Given[i] = SpawnEffect(bond.Effects[i], standing[bond.Cards[i]]);
                else
                    RemoveEffect(bond.Given[i]);
            }
        }
    }

    private static bool IsInForce(Bond bond, Dictionary<int, Entity> standing)
    {
        foreach (var card in bond.Cards)
        {
            if (!standing.ContainsKey(card))
                return false;
        }
        return true;
    }

    /// <summary>Spawns an effect for a unit, and returns its instance id.</summary>
    private int SpawnEffect(int effect, Entity unit)
    {
        var request = _level.World.EntitySystem.Spawner.Spawn(effect, Nodes[unit]);
        request.Finish();
        return request.InstanceId;
    }

    private void RemoveEffect(int effect)
    {
        if (Nodes.IdEntities.TryGetValue(effect, out var entity) && Nodes.TryGet(entity, out var node, EntityRequireLevel.NotDispose))
            node->SetDispose();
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
