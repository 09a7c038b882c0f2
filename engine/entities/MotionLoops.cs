using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Engine.Entities;

/// <summary>
/// The hot loop of motion, over the component arrays of a chunk or a run of them. It works on several floats at once and gives what the
/// plain loop gives, to the last bit. It needs no index: the work for one made the time depend on where the code lies.
/// </summary>
public static unsafe class MotionLoops
{
    /// <summary>position += direction × speed × time, where a velocity is its direction and then its speed.</summary>
    public static void Advance<TVelocity>(Span<Translation> positions, ReadOnlySpan<TVelocity> velocities, float time)
        where TVelocity : unmanaged
    {
        var velocity = MemoryMarshal.Cast<TVelocity, float4>(velocities);
        if (velocity.Length != positions.Length)
            throw new ArgumentException($"{positions.Length} positions can't be moved by {velocity.Length} velocities.");
        fixed (Translation* position = positions)
        fixed (float4* first = velocity)
        {
            float* to = (float*)position, from = (float*)first, end = from + 4 * velocity.Length;
            // Two at a time; the last one isn't among them, since eight floats are read where six are meant.
            for (; Vector256.IsHardwareAccelerated && from + 8 < end; to += 6, from += 8)
            {
                var pair = Vector256.Load(from);
                var way = pair * Vector256.Shuffle(pair, Vector256.Create(3, 3, 3, 3, 7, 7, 7, 7)) * time;
                var moved = Vector256.Load(to) + Vector256.Shuffle(way, Vector256.Create(0, 1, 2, 4, 5, 6, 7, 7));
                moved.GetLower().Store(to);
                *(double*)(to + 4) = moved.GetUpper().AsDouble().ToScalar();
            }
            for (; from < end; to += 3, from += 4)
                *(float3*)to += new float3(from[0], from[1], from[2]) * from[3] * time;
        }
    }
}
