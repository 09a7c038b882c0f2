using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Game.Modes;

// The cards that a level draws from. In the player's hand a card is an entity, its prop, which stands for the same as the unit it brings.
public unsafe partial class CombatMapMainSystem
{
    /// <summary>How often each card may be played in a level.</summary>
    public const int MostUses = 3;

    private const int Nothing = -1;

    /// <summary>The stars of a unit that can't rise any further, counted from 0.</summary>
    private const int LastStar = 2;

    private List<int> randomProps = [];
    private EntityQuery _buildings;
    private XorShift _luck;

    /// <summary>For each prop how often it was used. A run that goes on brings its own.</summary>
    public Dictionary<int, int> PropDic { get; set; } = [];

    /// <summary>For each prop of the level what it stands for.</summary>
    public Dictionary<int, int> PropTypeIdDic { get; } = [];

    public Dictionary<int, int> TypeIdPropDic { get; } = [];

    /// <summary>With the same seed a level offers the same cards. Otherwise each begins with the moment.</summary>
    public int PropSeed { set => _luck = new(DeterministicRandom.WangHash((uint)value) | 1); }

    /// <summary>Chooses the props of the level. One whose kind there isn't yet is named, and left out.</summary>
    public void PropInit(List<int>? props)
    {
        randomProps = [];
        PropTypeIdDic.Clear();
        TypeIdPropDic.Clear();
        if (props == null || Configs.data.PropCountLimit <= 0)
            return;
        foreach (var prop in props)
        {
            if (ConfigsManager.Instance.Read<EntityData>(prop)?.Read<EntityStaticWrapper>() != null)
                randomProps.Add(prop);
            else
                Log.Warn("The card {0} can't be played: there is no such kind of entity yet.", prop);
        }
        Shuffle(randomProps, randomProps.Count);
        if (randomProps.Count > Configs.data.PropCountLimit)
            randomProps.RemoveRange(Configs.data.PropCountLimit, randomProps.Count - Configs.data.PropCountLimit);
        foreach (var prop in randomProps)
        {
            var type = ConfigsManager.Instance.Read<EntityData>(prop)!.Read<EntityStaticWrapper>()!.TypeId;
            PropTypeIdDic.Add(prop, type);
            TypeIdPropDic.Add(type, prop);
        }
    }

    /// <summary>Draws some of the level's props, each once, whether they can still be used or not. Missing ones are -1.</summary>
    public List<int> RandomProp(int num)
    {
        Shuffle(randomProps, num);
        return Take(randomProps, num, Nothing);
    }

    /// <summary>Draws props by how often they can still be used, one perhaps several times. Missing ones are -1.</summary>
    /// <param name="num">How many.</param>
    /// <param name="exclude">Uses that are spoken for.</param>
    public List<int> RandomProp(int num, IReadOnlyDictionary<int, int> exclude)
    {
        var uses = new List<int>();
        foreach (var prop in randomProps)
        {
            var used = PropDic.GetValueOrDefault(prop) + exclude.GetValueOrDefault(prop);
            if (used < MostUses && CanBuild(prop))
                uses.AddRange(Enumerable.Repeat(prop, MostUses - used));
        }
        if (uses.Count <= num)
            return Take(uses, num, Nothing);
        var drawn = new List<int>();
        while (drawn.Count < num)
        {
            var place = Draw(uses.Count);
            drawn.Add(uses[place]);
            uses.RemoveAt(place);
        }
        return drawn;
    }

    /// <summary>Draws props that can still be used, each once.</summary>
    /// <param name="num">How many.</param>
    /// <param name="exclude">Props that aren't wanted.</param>
    /// <param name="initProp">Takes the places of missing ones if it can still be used; otherwise they are -1.</param>
    public List<int> RandomProp(int num, IReadOnlySet<int> exclude, int initProp)
    {
        var candidates = randomProps.FindAll(prop =>
            !exclude.Contains(prop) && PropDic.GetValueOrDefault(prop) < MostUses && CanBuild(prop));
        Shuffle(candidates, num);
        return Take(candidates, num, PropDic.TryGetValue(initProp, out var used) && used < MostUses ? initProp : Nothing);
    }

    /// <summary>Gives the uses of a card back whose unit has died in this tick.</summary>
    public void RestoreProp()
    {
        if (!World.Values->Events.ReadEvents(SystemEventType.EntityDie, out var deaths))
            return;
        for (var i = 0; i < deaths.Count; i++)
        {
            if (!Nodes.TryGet(deaths[i]->Entity, out var node, EntityRequireLevel.NotNull)
                || !TypeIdPropDic.TryGetValue(node->TypeId, out var prop))
                continue;
            PropDic[prop] = 0;
            return;
        }
    }

    /// <summary>The unit that a card has brought, or none.</summary>
    public Entity FindBuilding(int prop) => World.EntitySystem.FindBuild(_buildings, PropTypeIdDic.GetValueOrDefault(prop)).Result;

    /// <summary>Whether the card can still bring its unit, or another star for it.</summary>
    public bool CanBuild(int prop) => !Nodes.TryGet(FindBuilding(prop), out var node, EntityRequireLevel.MustAlive)
        || World.Values->Accessor.GetLevel(node->Accessor)->Value < LastStar;

    private static List<int> Take(List<int> props, int num, int missing)
    {
        var taken = props.GetRange(0, Math.Clamp(num, 0, props.Count));
        while (taken.Count < num)
            taken.Add(missing);
        return taken;
    }

    /// <summary>Swaps each of the first ones with any other.</summary>
    private void Shuffle(List<int> props, int count)
    {
        for (var i = 0; i < Math.Min(count, props.Count); i++)
        {
            var other = Draw(props.Count);
            (props[i], props[other]) = (props[other], props[i]);
        }
    }

    private int Draw(int limit) => _luck.Next(0, limit);
}
