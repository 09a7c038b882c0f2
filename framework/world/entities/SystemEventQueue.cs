using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// The events of a world since the entity system's last tick, in a buffer for each type. Copies share the same memory, and several jobs
/// may add at once.
/// </summary>
public unsafe struct SystemEventQueue : IEntityComponent
{
    public const int QueueNum = (int)SystemEventType.MAX;

    private Queues _queues;

    /// <summary>How many events of each type have found no room.</summary>
    private UnmanagedArray<int> _lost;

    /// <summary>The capacity for events of fights and rounds, of which few begin or end in a tick.</summary>
    private const int SmallCapacity = 4;

    /// <param name="capacity">How many events of each type that entities raise fit into a tick.</param>
    public SystemEventQueue(int capacity)
    {
        for (var type = SystemEventType.CombatBegin; type < SystemEventType.MAX; type++)
            _queues[(int)type] = new(type < SystemEventType.EntitySpawn ? SmallCapacity : capacity, AllocatorKind.Persistent);
        _lost = new(QueueNum, AllocatorKind.Persistent);
    }

    public readonly UnmanagedBuffer<SystemEvent> this[SystemEventType type] => _queues[(int)type];

    /// <summary>Adds an event. If the queue is full, the event is lost, so that the caller can go on.</summary>
    public readonly void Raise(SystemEventType type, SystemEvent raised)
    {
        var queue = this[type];
        if (queue.Count < queue.Capacity)
            queue.Add(raised);
        else
            Interlocked.Increment(ref *_lost[(int)type]);
    }

    public readonly void Write(SystemEventType type, SystemEvent* events, int count) => this[type].AddRange(events, count);

    /// <summary>Gets the events of a type; false if there are none.</summary>
    public readonly bool ReadEvents(SystemEventType type, out UnmanagedBuffer<SystemEvent> buffer)
    {
        buffer = this[type];
        return buffer.Count > 0;
    }

    /// <summary>Empties all queues, and says how many events the last tick has lost.</summary>
    public readonly void Clear()
    {
        for (var i = 0; i < QueueNum; i++)
        {
            var queue = _queues[i];
            if (queue.Count == 0)
                continue;
            queue.Clear();
            if (*_lost[i] == 0)
                continue;
            Log.Error($"{*_lost[i]} times {(SystemEventType)i} was lost: {queue.Capacity} such events fit into a tick");
            *_lost[i] = 0;
        }
    }

    public void Dispose()
    {
        foreach (ref var queue in _queues)
            queue.Dispose();
        _lost.Dispose();
    }

    [InlineArray(QueueNum)]
    private struct Queues
    {
        private UnmanagedBuffer<SystemEvent> _first;
    }
}
