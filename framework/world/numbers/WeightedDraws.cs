using Engine.Maths;

namespace Framework.World;

/// <summary>A choice and its weight, with the sum of the weights up to and including it.</summary>
public struct WeightedIntElement
{
    public int Value;
    public int Weight;
    public int Total;
}

/// <summary>Draws from weighted lists. If there is nothing to draw, no random number is used.</summary>
public static class WeightedDraw
{
    /// <summary>The index of the drawn element, or -1.</summary>
    public static int RandomIndex(ReadOnlySpan<WeightedIntElement> list, ref XorShift random)
    {
        if (list.Length == 0 || list[^1].Total < 1)
            return -1;
        var drawn = random.Next(0, list[^1].Total);
        for (var i = list.Length - 1; i > 0; i--)
        {
            if (list[i].Weight != 0 && list[i - 1].Total <= drawn)
                return i;
        }
        return 0;
    }

    public static int RandomInt(ReadOnlySpan<WeightedIntElement> list, ref XorShift random)
    {
        var index = RandomIndex(list, ref random);
        return index >= 0 ? list[index].Value : throw new Exception("Can't random any element");
    }
}
