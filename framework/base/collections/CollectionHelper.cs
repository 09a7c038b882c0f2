using System.Diagnostics.CodeAnalysis;
using Engine.Machine;
using Engine.Maths;

namespace Framework.Base;

public static class CollectionHelper
{
    public static int Num<T>(ICollection<T>? list) => list?.Count ?? 0;

    public static bool IsNullOrEmpty<T>([NotNullWhen(false)] ICollection<T>? list) => Num(list) == 0;

    /// <summary>Swaps two elements. False, without a change, if an index is outside the list.</summary>
    public static bool Swap<T>(IList<T> list, int indexA, int indexB)
    {
        if ((uint)indexA >= (uint)list.Count || (uint)indexB >= (uint)list.Count)
            return false;
        (list[indexA], list[indexB]) = (list[indexB], list[indexA]);
        return true;
    }

    /// <summary>Removes an element quickly, by moving the last one into its place.</summary>
    public static void FastRemoveAt<T>(IList<T> list, int index)
    {
        var last = list.Count - 1;
        list[index] = list[last];
        list.RemoveAt(last);
    }

    /// <summary>Gathers elements that are to be removed at the end of the list; accumulated tells how many are there already.</summary>
    public static void TobeRemoveAt<T>(IList<T> list, int index, int accumulated) => Swap(list, index, list.Count - 1 - accumulated);

    /// <summary>Wraps an index round at either end of the list.</summary>
    public static int CircleIndex<T>(IList<T> list, int index) => (index + list.Count) % list.Count;

    public static T CircleElement<T>(IList<T> list, int index) => list[CircleIndex(list, index)];

    public static T PopFirst<T>(IList<T>? list) => Pop(list, 0);

    public static T PopLast<T>(IList<T>? list) => Pop(list, (list?.Count ?? 0) - 1);

    public static void Shuffle<T>(IList<T>? list)
    {
        if (list is not { Count: > 0 })
            throw new Exception();
        var random = new XorShift((uint)GameTime.Clock.UtcNow.ToLocalTime().Ticks);
        for (var i = 0; i < list.Count; i++)
            Swap(list, i, random.Next(0, list.Count));
    }

    /// <summary>Inserts a value into a list that is sorted upwards, or downwards if increase is false.</summary>
    public static void FastInsert<T>(IList<T> list, T value, bool increase) where T : IComparable<T>
    {
        if (list.Count == 0)
        {
            list.Add(value);
            return;
        }
        var (low, high) = (0, list.Count);
        while (low < high)
        {
            var mid = (low + high - 1) / 2;
            if (IsBefore(value, list[mid]))
            {
                if (low + high < 3 || mid == list.Count - 1)
                {
                    list.Insert(mid, value);
                    return;
                }
                high = mid;
                continue;
            }
            low = mid + 1;
            if (low == list.Count || !IsBefore(list[low], value))
            {
                list.Insert(low, value);
                return;
            }
        }
        // Only a list that isn't sorted this way leads here.
        Log.Error("Error {0}", -1);
        throw new ArgumentOutOfRangeException(nameof(list));

        bool IsBefore(T a, T b) => increase ? a.CompareTo(b) < 0 : a.CompareTo(b) > 0;
    }

    /// <summary>Appends the numbers from start up to, but not including, count.</summary>
    public static void FillIndices(IList<int> list, int start, int count)
    {
        for (var i = start; i < count; i++)
            list.Add(i);
    }

    /// <summary>The next multiple above a number, even if the number is a multiple itself.</summary>
    public static int UpToMultiple(int num, int multiple) => (num / multiple + 1) * multiple;

    private static T Pop<T>(IList<T>? list, int index)
    {
        if (list is not { Count: > 0 })
            throw new Exception();
        var taken = list[index];
        list.RemoveAt(index);
        return taken;
    }
}
