/*
 * Fills a scene with one camera and a grid of small triangles, then measures whole frames of it.
 * The constructor does all the setup, with a device that records nothing, so a frame's own work is
 * what remains.
 */
using BenchmarkDotNet.Attributes;
using Engine.Drawing;
using Engine.Objects;

namespace Benchmarks;

/// <summary>What a frame costs before the graphics device, with 10,000 things of three kinds in sight.</summary>
[MemoryDiagnoser]
public class DrawingBenchmarks
{
    private const int Things = 10_000;

    public DrawingBenchmarks()
    {
        Pipeline.Start(new RecordingDevice { IsRecording = false });
        new GameObject("Camera").AddComponent<Camera>().Transform.Position = new(50, 50, -100);
        var material = new Material(Shader.Find("Lit")!);
        var meshes = Enumerable.Range(0, 3).Select(_ => new Mesh { Positions = [new(0, 0, 0), new(0, 1, 0), new(1, 0, 0)] }).ToArray();
        for (var i = 0; i < Things; i++)
        {
            var renderer = new GameObject("Thing").AddComponent<MeshRenderer>();
            // Neighbours differ in mesh but share the material.
            renderer.Mesh = meshes[i % 3];
            renderer.SharedMaterial = material;
            // A grid of 100 by 100 before the camera: thing 1234 stands at (34, 12).
            renderer.Transform.Position = new(i % 100, i / 100, 0);
        }
    }

    [Benchmark, Bound("a frame with 10,000 things in sight", Nanoseconds = 1_000_000)]
    public void DrawTenThousandThings() => FrameLoop.Run();
}
