using BenchmarkDotNet.Attributes;
using Engine.Objects;

namespace Benchmarks;

[MemoryDiagnoser]
public class ObjectBenchmarks
{
    private const int Trees = 100;

    private readonly GameObject _template = MakeTree(20);
    private readonly GameObject[] _moving = [.. Enumerable.Range(0, Trees).Select(_ => Lifetime.Instantiate(MakeTree(20)))];
    private readonly List<Transform> _places = [];
    private float _x;

    public ObjectBenchmarks()
    {
        foreach (var tree in _moving)
            tree.GetComponentsInChildren(_places);
        for (var i = 0; i < 10_000; i++)
            new GameObject("plain").AddComponent<Part>();
        for (var i = 0; i < 1_000; i++)
            new GameObject("ticking").AddComponent<Counter>();
    }

    /// <summary>A result that can be read: without one, the compiler might leave out what is measured.</summary>
    public float Sum { get; private set; }

    /// <summary>With 1,000 behaviours that are called in it and 10,000 that aren't.</summary>
    [Benchmark, Bound("a frame in which 1,000 behaviours are called", Nanoseconds = 10_000)]
    public void RunFrame() => FrameLoop.Run();

    /// <summary>An object with 19 others below it, three deep, each with a component of its own.</summary>
    [Benchmark, Bound("copy twenty objects and destroy them", Nanoseconds = 15_000)]
    public void CopyTwentyObjectsAndDestroyThem() => Lifetime.DestroyNow(Lifetime.Instantiate(_template));

    /// <summary>Moves the roots of 100 such trees and asks for the world matrices of all 2,000 objects.</summary>
    [Benchmark, Bound("move 100 trees and read 2,000 matrices", Nanoseconds = 120_000)]
    public void MoveTreesAndReadTheirMatrices()
    {
        _x += 0.01f;
        foreach (var tree in _moving)
            tree.Transform.LocalPosition = new(_x, 0, 0);
        foreach (var place in _places)
            Sum += place.LocalToWorld.c3.X;
    }

    private static GameObject MakeTree(int count)
    {
        var things = new List<GameObject> { GameObject.CreateTemplate("root") };
        while (things.Count < count)
            things.Add(new GameObject("part", things[(things.Count - 1) / 3]));
        foreach (var thing in things)
            thing.AddComponent<Part>().Root = things[0].Transform;
        return things[0];
    }

    private sealed class Counter : Behaviour
    {
        public int Frames { get; private set; }

        protected override void OnFrame() => Frames++;
    }

    private sealed class Part : Behaviour
    {
        public Transform? Root;
        public string Key = "part";
        public float Speed = 1;
        public float3[] Path = [float3.Zero, float3.One];
    }
}
