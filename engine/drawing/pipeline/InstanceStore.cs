using System.Runtime.InteropServices;
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>Values for each instance: where they begin in the store's data, and how many numbers one instance takes.</summary>
public readonly record struct InstanceArray(int Property, int First, int Stride);

/// <summary>The matrices and block values of many draws in one piece of memory, as the device takes them.</summary>
internal sealed class InstanceStore
{
    private readonly List<InstanceArray> _arrays = [];
    private float4[] _data = [];
    private int _length;

    public ReadOnlySpan<float4> Data => _data.AsSpan(0, _length);
    public ReadOnlySpan<InstanceArray> Arrays => CollectionsMarshal.AsSpan(_arrays);

    public void Clear()
    {
        _arrays.Clear();
        _length = 0;
    }

    /// <summary>Each piece begins where a matrix could, since devices count the place of a draw's first matrix in matrices.</summary>
    public Span<float4> Grow(int count)
    {
        var first = _length;
        _length += (count + 3) / 4 * 4;
        if (_data.Length < _length)
            Array.Resize(ref _data, Math.Max(_length, _data.Length * 2));
        return _data.AsSpan(first, count);
    }

    public int Add(ReadOnlySpan<float4x4> matrices)
    {
        var first = _length;
        MemoryMarshal.Cast<float4x4, float4>(matrices).CopyTo(Grow(matrices.Length * 4));
        return first;
    }

    /// <summary>Copies what so many instances need of the block.</summary>
    public (int FirstArray, int Count) Add(PropertyBlock? block, int instances)
    {
        if (block is null)
            return default;
        var firstArray = _arrays.Count;
        foreach (var array in block.Arrays)
        {
            if (array.Count == 0)
                continue;
            if (array.Count < instances * array.Stride)
                throw new ArgumentException(
                    $"The block has too few values of {ShaderProperty.Name(array.Property)} for {instances} instances.");
            var first = _length;
            array.Values.AsSpan(0, instances * array.Stride)
                .CopyTo(MemoryMarshal.Cast<float4, float>(Grow((instances * array.Stride + 3) / 4)));
            _arrays.Add(new(array.Property, first, array.Stride));
        }
        return (firstArray, _arrays.Count - firstArray);
    }

    /// <summary>Copies one draw out of another store.</summary>
    public (int FirstMatrix, int FirstArray) Add(InstanceStore from, int firstMatrix, int instances, int firstArray, int arrays)
    {
        var matrices = _length;
        from.Data.Slice(firstMatrix, instances * 4).CopyTo(Grow(instances * 4));
        var copied = _arrays.Count;
        foreach (var array in from.Arrays.Slice(firstArray, arrays))
        {
            _arrays.Add(array with { First = _length });
            var length = (instances * array.Stride + 3) / 4;
            from.Data.Slice(array.First, length).CopyTo(Grow(length));
        }
        return (matrices, copied);
    }
}
