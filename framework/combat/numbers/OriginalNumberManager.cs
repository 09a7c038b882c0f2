using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>The numbers of a kind of entity at a level.</summary>
/// <param name="Key">The key for the kind and the level, from <see cref="OriginalNumberManager.GetKey"/>.</param>
/// <param name="Value">The numbers. If one is NaN, the authored one is kept.</param>
public record struct OriginalNumberItem(long Key, EntityNumberElements Value);

public class OriginalNumberManagerWrapper : ConfigurableComponentWrapper<OriginalNumberManager>
{
    /// <summary>The most combinations of kinds and levels.</summary>
    public int Capacity = 256;
}

/// <summary>
/// Holds the numbers of kinds from the game's tables. The game sets those that it needs before a fight. Worlds find the manager on their
/// node or above it.
/// </summary>
public class OriginalNumberManager : ConfigurableComponent<OriginalNumberManagerWrapper>, IInitializable, IDestroyable
{
    private const int Levels = 100;

    /// <summary>The index of the numbers for each key.</summary>
    public ParallelHashMap<long, int> Dic;
    public UnmanagedBuffer<OriginalNumberItem> Numbers;

    public static long GetKey(int id, int level) => (long)id * Levels + level;

    public void Initialize()
    {
        Dic = new(data.Capacity, AllocatorKind.Persistent);
        Numbers = new(data.Capacity, AllocatorKind.Persistent);
    }

    /// <summary>Sets the numbers of a kind at a level. This must not happen during a world's tick.</summary>
    public unsafe void UpdateNumber(int key, int start, EntityNumberElements value)
    {
        var item = new OriginalNumberItem(GetKey(key, start), value);
        if (Dic.TryGetValue(item.Key, out var index))
            *Numbers[index] = item;
        else
            Dic.Add(item.Key, Numbers.Add(item));
    }

    public void Destroy()
    {
        Dic.Dispose();
        Numbers.Dispose();
    }
}
