using Engine.Content;
using Engine.Objects;

namespace Framework.Base;

/// <summary>One classification's run of bits and the value in it.</summary>
[Authored]
public interface IClassifySegment
{
    int BitStart { get; }
    int BitCount { get; }
    int BitIndex { get; }
}

/// <summary>One classification's run of bits and the values that are accepted in it, a bit for each.</summary>
[Authored]
public interface IClassifyFilterSegment
{
    int BitStart { get; }
    int BitCount { get; }
    uint BitValue { get; }
}

/// <summary>Builds classifications and filters out of segments.</summary>
public static class ClassifyHelper
{
    public static Classify GetClassify(IList<IClassifySegment> segments)
    {
        var word = uint.MaxValue;
        foreach (var segment in segments)
        {
            var run = Run(segment.BitStart, segment.BitCount);
            // An unknown value has no bit in its run, and must not touch its neighbour's.
            word = (word & ~run) | ((1u << (segment.BitStart + segment.BitIndex)) & run);
        }
        return word;
    }

    public static ClassifyFilter GetClassifyFilter(IList<IClassifyFilterSegment> segments)
    {
        var filter = uint.MaxValue;
        foreach (var segment in segments)
            filter &= GetClassifyFilter(segment.BitStart, segment.BitCount, segment.BitValue);
        return filter;
    }

    public static ClassifyFilter GetClassifyFilter(int bitStart, int bitCount, uint bitValue) =>
        ~(Run(bitStart, bitCount) & ~(bitValue << bitStart));

    private static uint Run(int start, int count) => uint.MaxValue >> start << (32 - count) >> (32 - count - start);
}

/// <summary>The authored tree of the categories' names.</summary>
public class ClassificationDefineAsset : ScriptableAsset
{
    public ClassificationNode[] Nodes = [];
}

[Authored]
public class ClassificationNode
{
    public string Name = "";
    public ClassificationNode[] Children = [];
}
