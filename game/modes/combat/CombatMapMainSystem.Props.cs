using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Game.Modes;

// This part manages the cards of a level. In the player's hand a card is represented by an entity, its prop, which has the same type id as
// the card's unit.
public unsafe partial class CombatMapMainSystem
{
    /// <summary>How often each card can be played in a level.</summary>
    public const int MostUses = 3;

    private const int Nothing = -1;

    /// <summary>The level of a unit with all its stars, counted from 0.</summary>
    private const int LastStar = 2;

    private List<int> randomProps = [];
    private EntityQuery _activeBodies;
    private XorShift _luck;

    /// <summary>How often each prop was used. Units that come along through the breach have used theirs once.</summary>
    public Dictionary<int, int> PropDic { get; set; } = [];

    /// <summary>The type id of each prop in the level.</summary>
    public Dictionary<int, int> PropTypeIdDic { get; } = [];

    public Dictionary<int, int> TypeIdPropDic { get; } = [];

    /// <summary>The seed for drawing cards. With the same seed a level offers the same cards. By default it depends on the time.</summary>
    public int PropSeed { set => _luck = new(DeterministicRandom.WangHash((uint)value) | 1); }

    /// <summary>Sets the props of the level. If the kind of one isn't loaded, this is logged and the prop is left out.</summary>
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

    /// <summary>Draws some of the level's props, each once, even if they can't be used any more. Missing ones are -1.</summary>
    public List<int> RandomProp(int num)
    {
        Shuffle(randomProps, num);
        return Take(randomProps, num, Nothing);
    }

    /// <summary>Draws props, weighted by their remaining uses. The same one may be drawn several times. Missing ones are -1.</summary>
    /// <param name="num">The number of props.</param>
    /// <param name="exclude">Uses that are already taken.</param>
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
    /// <param name="num">The number of props.</param>
    /// <param name="exclude">Props that must not be drawn.</param>
    /// <param name="initProp">The prop that replaces missing ones if it can still be used. Otherwise they are -1.</param>
    public List<int> RandomProp(int num, IReadOnlySet<int> exclude, int initProp)
    {
        var candidates = randomProps.FindAll(prop =>
            !exclude.Contains(prop) && PropDic.GetValueOrDefault(prop) < MostUses && CanBuild(prop));
        Shuffle(candidates, num);
        return Take(candidates, num, PropDic.TryGetValue(initProp, out var used) && used < MostUses ? initProp : Nothing);
    }

    /// <summary>Resets the uses of the first card whose unit has died in this tick.</summary>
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

    /// <summary>The unit of a card, or none.</summary>
    public Entity FindBuilding(int prop) => World.EntitySystem.FindBuild(_activeBodies, PropTypeIdDic.GetValueOrDefault(prop)).Result;

    /// <summary>Whether the card can still place its unit, or give it another star.</summary>
    public bool CanBuild(int prop) => !Nodes.TryGet(FindBuilding(prop), out var node, EntityRequireLevel.MustAlive)
        || World.Values->Accessor.GetLevel(node->Accessor)->Value < LastStar;

    private static List<int> Take(List<int> props, int num, int missing)
    {
        var taken = props.GetRange(0, Math.Clamp(num, 0, props.Count));
        while (taken.Count < num)
            taken.Add(missing);
        return taken;
    }

    /// <summary>Swaps each of the first entries with a random one.</summary>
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
