using System.Runtime.InteropServices;
using Engine.Jobs;
using Engine.Maths;
using Engine.Memory;

namespace Framework.Presentation;

/// <summary>The transforms of all parts of all instances in one frame.</summary>
public sealed unsafe class InstancingTransformBlock(int capacity) : IDisposable
{
    /// <summary>The number of entries that a worker takes at a time.</summary>
    private const int Run = 32;

    private UnmanagedList<float4x4> Matrixs = new(capacity, AllocatorKind.Persistent);
    private UnmanagedList<float3> Positions = new(capacity, AllocatorKind.Persistent);
    private UnmanagedList<Quaternion> Rotations = new(capacity, AllocatorKind.Persistent);
    private UnmanagedList<float3> Scales = new(capacity, AllocatorKind.Persistent);

    /// <summary>The transforms, which lead from a part to its model before <see cref="Sync"/>, and to the world after it.</summary>
    public ReadOnlySpan<float4x4> Matrices => new(Matrixs.Array, Matrixs.Count);

    /// <summary>Adds an entry and returns its index.</summary>
    public int Add(in float4x4 toRoot, float3 position, Quaternion rotation, float3 scale)
    {
        Matrixs.Add(toRoot);
        Positions.Add(position);
        Rotations.Add(rotation);
        Scales.Add(scale);
        return Matrixs.Count - 1;
    }

    public void Sync()
    {
        var job = new InstancingMatrixJob
        {
            Matrixs = Matrixs.Array,
            Positions = Positions.Array,
            Rotations = Rotations.Array,
            Scales = Scales.Array,
        };
        JobSystem.ScheduleParallelFor(job, Matrixs.Count, Run).Complete();
    }

    public void Clear()
    {
        Matrixs.Clear();
        Positions.Clear();
        Rotations.Clear();
        Scales.Clear();
    }

    public void Dispose()
    {
        Matrixs.Dispose();
        Positions.Dispose();
        Rotations.Dispose();
        Scales.Dispose();
    }

    [StructLayout(LayoutKind.Auto)]
    private struct InstancingMatrixJob : IJobFor
    {
        public float4x4* Matrixs;
        public float3* Positions;
        public Quaternion* Rotations;
        public float3* Scales;

        public readonly void Execute(int index) =>
            Matrixs[index] = float4x4.Transformation(Positions[index], Rotations[index], Scales[index]) * Matrixs[index];
    }
}
