using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Engine.Entities;

/// <summary>
/// The hot loop of motion, over the component arrays of a chunk or a run of them. It works on several floats at once and gives what the
/// plain loop gives, to the last bit.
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
        fixed (Translation* to = positions)
        fixed (float4* from = velocity)
        {
            var i = 0;
            // Two at a time; the last one isn't among them, since eight floats are read where six are meant.
            for (; Vector256.IsHardwareAccelerated && i < positions.Length - 2; i += 2)
            {
                var pair = Vector256.Load((float*)(from + i));
                var way = pair * Vector256.Shuffle(pair, Vector256.Create(3, 3, 3, 3, 7, 7, 7, 7)) * time;
                var moved = Vector256.Load((float*)(to + i)) + Vector256.Shuffle(way, Vector256.Create(0, 1, 2, 4, 5, 6, 7, 7));
                moved.GetLower().Store((float*)(to + i));
                *((double*)(to + i) + 2) = moved.GetUpper().AsDouble().ToScalar();
            }
            for (; i < positions.Length; i++)
                to[i].Value += new float3(from[i].X, from[i].Y, from[i].Z) * from[i].W * time;
        }
    }
}
