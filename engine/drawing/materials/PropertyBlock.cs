using System.Runtime.InteropServices;
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>
/// Values for each instance of a draw, which win over the material's. The draw copies what it needs, so a block can be filled again
/// at once. Longer arrays than there are instances are fine; an empty one counts as not set.
/// </summary>
public sealed class PropertyBlock
{
    private readonly List<Array> _arrays = [];

    internal ReadOnlySpan<Array> Arrays => CollectionsMarshal.AsSpan(_arrays);

    public void Clear()
    {
        foreach (var array in _arrays)
            array.Count = 0;
    }

    public void SetFloats(int property, ReadOnlySpan<float> values) => Set(property, values, 1);

    public void SetVectors(int property, ReadOnlySpan<float4> values) => Set(property, MemoryMarshal.Cast<float4, float>(values), 4);

    public void SetMatrices(int property, ReadOnlySpan<float4x4> values) => Set(property, MemoryMarshal.Cast<float4x4, float>(values), 16);

    private void Set(int property, ReadOnlySpan<float> values, int stride)
    {
        // Without a lambda, which would be made anew at each call.
        Array? array = null;
        foreach (var known in _arrays)
            array = known.Property == property ? known : array;
        if (array is null)
            _arrays.Add(array = new(property));
        if (array.Values.Length < values.Length)
            array.Values = new float[Math.Max(values.Length, array.Values.Length * 2)];
        values.CopyTo(array.Values);
        array.Count = values.Length;
        array.Stride = stride;
    }

    internal sealed class Array(int property)
    {
        public int Property { get; } = property;
        public float[] Values { get; set; } = [];
        /// <summary>The number of floats in all.</summary>
        public int Count { get; set; }
        public int Stride { get; set; }
    }
}
