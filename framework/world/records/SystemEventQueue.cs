using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>
/// What happened in a world since the entity system's last tick: a buffer for each type of event. Copies are the same queue, and any
/// number of jobs may write to it at once.
/// </summary>
public partial struct SystemEventQueue : IEntityComponent
{
    public const int QueueNum = (int)SystemEventType.MAX;

    private Queues _queues;

    [InlineArray(QueueNum)]
    private struct Queues
    {
        private UnmanagedBuffer<SystemEvent> _first;
    }
}
