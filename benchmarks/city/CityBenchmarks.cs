using BenchmarkDotNet.Attributes;
using Engine.Jobs;
using Engine.Objects;

namespace Benchmarks.City;

/// <summary>The whole game with a city that is as large as its rules allow, without a window.</summary>
public class CityBenchmarks
{
    /// <summary>Ticks in a second of the city, which pass in one frame here.</summary>
    private const int Second = 30;

    private Game.Tests.City _city = null!;

    [Params(0, 3)]
    public int Workers { get; set; }

    [GlobalSetup]
    public void Fill()
    {
        JobSystem.WorkerCount = Workers;
        _city = new();
        _city.Grow();
        _city.World.PlaySpeed = 2 * Second;
    }

    [GlobalCleanup]
    public void Empty()
    {
        _city.Dispose();
        JobSystem.WorkerCount = 0;
    }

    [Benchmark(OperationsPerInvoke = Second), Bound("a tick of a grown city", Nanoseconds = 400_000)]
    public void Tick() => FrameLoop.Run();

    [Benchmark, Bound("save a grown city", Nanoseconds = 2_000_000)]
    public void Save() => _city.Main.CityDataSelectSystem.TrySave();
}
