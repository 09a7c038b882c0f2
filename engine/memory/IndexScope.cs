namespace Engine.Memory;

/// <summary>A run of entries in a shared array, in one word: it starts below 1,048,576 and is shorter than 4,096.</summary>
public readonly record struct IndexScope
{
    public const uint IndexMask = 0xFFFFF;
    public const uint CountMask = 0xFFF00000;

    private readonly uint _value;

    public IndexScope(int index, int count) => _value = (uint)index | ((uint)count << 20);

    public int Index => (int)(_value & IndexMask);

    public int Count => (int)((_value & CountMask) >> 20);
}
