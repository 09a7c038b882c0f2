using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>The numbers of one kind at one level.</summary>
/// <param name="Key">Of both, as <see cref="OriginalNumberManager.GetKey"/> makes it.</param>
/// <param name="Value">Where it is no number, the kind keeps its own.</param>
public record struct OriginalNumberItem(long Key, EntityNumberElements Value);

public class OriginalNumberManagerWrapper : ConfigurableComponentWrapper<OriginalNumberManager>
{
    /// <summary>The most kinds and levels.</summary>
    public int Capacity = 256;
}

/// <summary>
/// The numbers that kinds have by the game's tables. The game writes those it needs before a fight; worlds find the manager on their node
/// or above it.
/// </summary>
public class OriginalNumberManager : ConfigurableComponent<OriginalNumberManagerWrapper>, IInitializable, IDestroyable
{
    private const int Levels = 100;

    /// <summary>Where each key has its numbers.</summary>
    public ParallelHashMap<long, int> Dic;
    public UnmanagedBuffer<OriginalNumberItem> Numbers;

    public static long GetKey(int id, int level) => (long)id * Levels + level;

    public void Initialize()
    {
        Dic = new(data.Capacity, AllocatorKind.Persistent);
        Numbers = new(data.Capacity, AllocatorKind.Persistent);
    }

    /// <summary>Sets the numbers of a kind at a level. Not while a world ticks.</summary>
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
