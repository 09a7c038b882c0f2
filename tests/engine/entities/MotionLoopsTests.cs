/*
 * Compares the vectorised advance of positions with a plain loop, bit for bit, for lengths from 0
 * to 39.
 */
using Engine.Entities;
using Engine.Maths;

namespace Engine.Tests.Entities;

public class MotionLoopsTests
{
    /// <summary>The lengths leave every possible rest behind the last group of floats.</summary>
    [Fact]
    public void Whole_arrays_move_as_a_plain_loop_moves_them_to_the_last_bit()
    {
        var random = new XorShift(5);
        for (var length = 0; length < 40; length++)
        {
            // One position more than is handed over: it must stay unchanged, which shows a write
            // past the end.
            var positions = new Translation[length + 1];
            var ways = new float4[length];
            for (var i = 0; i <= length; i++)
                positions[i].Value = new(Draw(), Draw(), Draw());
            for (var i = 0; i < length; i++)
                ways[i] = new(Draw(), Draw(), Draw(), Draw());
            var expected = positions.Select(position => position.Value).ToArray();
            // The factors keep this order, as rounding makes float products depend on it and the
            // results must match exactly.
            for (var i = 0; i < length; i++)
                expected[i] += new float3(ways[i].X, ways[i].Y, ways[i].Z) * ways[i].W * 0.07f;

            MotionLoops.Advance<float4>(positions.AsSpan(0, length), ways, 0.07f);
            Assert.Equal(expected, positions.Select(position => position.Value));
        }
        // Three positions with two ways are refused.
        Assert.Throws<ArgumentException>(() => MotionLoops.Advance<float4>(new Translation[3], new float4[2], 1));

        float Draw() => (random.Next(0, 20_000) - 10_000) / 777f;
    }
}
