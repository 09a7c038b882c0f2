using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Jobs;
using Engine.Machine;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;

namespace Framework.Presentation;

/// <summary>A straight piece of a path.</summary>
public struct Segment
{
    public float3 Position;

    /// <summary>The direction, and in w the length.</summary>
    public float4 Vector;

    /// <summary>The part of the path before the segment, and up to its end.</summary>
    public float Time, NextTime;
    public Quaternion Rotation;
}

/// <summary>A place on a path: the number of a segment, and the part of the whole path that lies before the place.</summary>
public struct SegmentIterator
{
    public int Index;
    public float Time;
}

public struct RendererNode
{
    public SegmentIterator Iterator;
}

/// <summary>Lets small meshes, such as arrows, flow along a path. All of them are one draw.</summary>
public unsafe class PathRenderer : Behaviour
{
    /// <summary>The smallest gap, as a part of the path.</summary>
    private const float SmallestGap = 0.001f;

    private UnmanagedArray<Segment> _segments;
    private UnmanagedList<RendererNode> _nodes;
    private float4x4[] matries = [];
    private float _distance;
    private JobHandle _handle;

    public CurvedPath? m_Path;
    public Mesh? m_Mesh;
    public Material? m_Material;

    /// <summary>The distance between two meshes.</summary>
    public float m_Gap = 1;

    /// <summary>The speed of the arrows in units per second.</summary>
    public float m_MoveSpeed = 1;
    public float m_MeshScale = 1;

    /// <summary>A rotation of the mesh itself, in degrees.</summary>
    public float3 m_MeshRotation;

    private bool IsRenderable => !_nodes.IsNull && !Lifetime.IsMissing(m_Mesh) && !Lifetime.IsMissing(m_Material);

    protected override void OnEnabled()
    {
        Free();
        // A path without a length leads nowhere.
        if (Lifetime.IsMissing(m_Path) || m_Path.Sample(out _distance) is not { Length: > 1 } points)
            return;
        _segments = new(points.Length - 1, AllocatorKind.Persistent);
        var capacity = Math.Max(1, (int)(1 / MathF.Max(m_Gap / _distance, SmallestGap)));
        _nodes = new(capacity, AllocatorKind.Persistent);
        for (var i = 0; i < _segments.Count; i++)
        {
            var (from, to) = (points[i], points[i + 1]);
            var way = to.Position - from.Position;
            var length = Mathematics.Length(way);
            *_segments[i] = new()
            {
                Position = from.Position,
                Vector = new(way / length, length),
                Time = from.Time,
                NextTime = to.Time,
                Rotation = Mathematics.LookRotation(way / length, from.Normal),
            };
            while (_nodes.Count < capacity && to.Time > (float)_nodes.Count / capacity)
                _nodes.Add(new RendererNode { Iterator = new() { Index = i, Time = (float)_nodes.Count / capacity } });
        }
        // The job writes to the array by its address.
        matries = GC.AllocateArray<float4x4>(_nodes.Count, pinned: true);
    }

    protected override void OnDisabled() => Free();

    protected override void OnFrame()
    {
        if (!IsRenderable)
            return;
        _handle = JobSystem.ScheduleParallelFor(new IterateJob
        {
            Segments = _segments,
            Nodes = _nodes,
            Matrices = (float4x4*)Marshal.UnsafeAddrOfPinnedArrayElement(matries, 0),
            Move = GameTime.Delta * m_MoveSpeed / _distance,
            Scale = m_MeshScale,
            Rotation = Mathematics.FromEuler(m_MeshRotation),
        }, _nodes.Count, run: 1);
    }

    protected override void OnLateFrame()
    {
        if (!IsRenderable)
            return;
        _handle.Complete();
        DrawRequests.DrawInstanced(m_Mesh!, 0, m_Material!, matries, shadowCasting: ShadowCasting.Off, layer: GameObject.Layer);
    }

    private void Free()
    {
        _handle.Complete();
        if (!_segments.IsNull)
            _segments.Dispose();
        if (!_nodes.IsNull)
            _nodes.Dispose();
        _segments = default;
        _nodes = default;
    }

    /// <summary>Moves each node along the path, and from its end to its start.</summary>
    private struct IterateJob : IJobFor
    {
        public UnmanagedArray<Segment> Segments;
        public UnmanagedList<RendererNode> Nodes;
        public float4x4* Matrices;

        /// <summary>The part of the path that a node moves on.</summary>
        public float Move;
        public float Scale;
        public Quaternion Rotation;

        public readonly void Execute(int index)
        {
            ref var place = ref Nodes[index]->Iterator;
            place.Time += Move;
            while (place.Time > Segments[place.Index]->NextTime)
            {
                if (++place.Index < Segments.Count)
                    continue;
                place.Index = 0;
                place.Time -= 1;
            }
            ref var segment = ref *Segments[place.Index];
            var part = (place.Time - segment.Time) / (segment.NextTime - segment.Time);
            var position = segment.Position + new float3(segment.Vector.X, segment.Vector.Y, segment.Vector.Z) * (segment.Vector.W * part);
            Matrices[index] = float4x4.Transformation(position, Mathematics.Multiply(segment.Rotation, Rotation), new(Scale));
        }
    }
}
