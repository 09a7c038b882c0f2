using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>The numbers that are about to float up over a world, such as damage. Several jobs may add at once.</summary>
public struct FlutterEventBuffer(HitClassifyFilter filter) : IEntityComponent
{
    public const int Capacity = 256;

    public UnmanagedRingBuffer<FlutterEvent> Buffer = new(Capacity, AllocatorKind.Persistent);

    /// <summary>The classes of hits that are shown.</summary>
    public HitClassifyFilter Filter = filter;

    public readonly bool IsNull => Buffer.IsNull;

    /// <param name="position">The place where the number appears.</param>
    /// <param name="result">The result of the hit to show.</param>
    /// <param name="camp">The camp of the entity that was hit.</param>
    /// <param name="target">Its instance id, by which fast hits are summed up; 0 for a number that stands alone.</param>
    public readonly void Enqueue(float3 position, HitResult result, EntityCamp camp = EntityCamp.CampA, int target = 0)
    {
        if (IsNull || result.HasOptions(HitOptions.NoText) || !HitClassifyHelper.IsClassify(result.Classify, Filter))
            return;
        Buffer.TryAdd(new() { Position = position, Camp = camp, Value = result, Target = target });
    }

    public readonly bool Fetch(out FlutterEvent next) => Buffer.Fetch(out next);

    public void Dispose() => Buffer.Dispose();
}
