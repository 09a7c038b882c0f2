using System.Runtime.CompilerServices;

namespace Benchmarks;

/// <summary>
/// A little of what all of the game does: it follows references, decides and calculates. How long that takes says how fast this machine is
/// at the moment, beside whatever else it does. It calls nothing: calls can take twice as long, depending on where the called code lies.
/// </summary>
internal sealed class Yardstick
{
    /// <summary>The nanoseconds that it took where the bounds were found.</summary>
    public const double Usual = 85_000;

    private const int Things = 256, Steps = 20_000;

    private readonly Thing[] _things = new Thing[Things];

    public Yardstick()
    {
        var random = new Random(1);
        for (var i = 0; i < Things; i++)
            _things[i] = new() { Place = new(random.Next(100), 0, random.Next(100)) };
        var way = Enumerable.Range(0, Things).ToArray();
        random.Shuffle(way);
        for (var i = 0; i < Things; i++)
            _things[way[i]].Next = way[(i + 1) % Things];
    }

    public int Far { get; private set; }

    // The same code from the first call on: the runtime would compile it anew while others are measured.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Measure()
    {
        var thing = _things[0];
        for (var i = 0; i < Steps; i++)
        {
            var other = _things[thing.Next];
            if (float3.Distance(thing.Place, other.Place) > 50)
                Far++;
            thing = _things[other.Next];
        }
    }

    private sealed class Thing
    {
        public float3 Place;
        public int Next;
    }
}
