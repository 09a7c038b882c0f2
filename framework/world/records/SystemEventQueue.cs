using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>
/// The events of a world since the entity system's last tick, in a buffer for each type. Copies share the same memory, and several jobs
/// may add at once.
/// </summary>
public partial struct SystemEventQueue : IEntityComponent
{
    public const int QueueNum = (int)SystemEventType.MAX;

    private Queues _queues;

    /// <summary>How many events of each type have found no room.</summary>
    private UnmanagedArray<int> _lost;

    [InlineArray(QueueNum)]
    private struct Queues
    {
        private UnmanagedBuffer<SystemEvent> _first;
    }
}
