using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>The numbers that are to float up over a world. Jobs may add to it at once.</summary>
public struct FlutterEventBuffer(HitClassifyFilter filter) : IEntityComponent
{
    public const int Capacity = 256;

    public UnmanagedRingBuffer<FlutterEvent> Buffer = new(Capacity, AllocatorKind.Persistent);

    /// <summary>The kinds of hits that are shown.</summary>
    public HitClassifyFilter Filter = filter;

    public readonly bool IsNull => Buffer.IsNull;

    /// <param name="position">Where it begins.</param>
    /// <param name="result">What it tells.</param>
    /// <param name="camp">That of the one who was hit.</param>
    public readonly void Enqueue(float3 position, HitResult result, EntityCamp camp = EntityCamp.CampA)
    {
        if (IsNull || result.HasOptions(HitOptions.NoText) || !HitClassifyHelper.IsClassify(result.Classify, Filter))
            return;
        Buffer.TryAdd(new() { Position = position, Camp = camp, Value = result });
    }

    public readonly bool Fetch(out FlutterEvent next) => Buffer.Fetch(out next);

    public void Dispose() => Buffer.Dispose();
}
