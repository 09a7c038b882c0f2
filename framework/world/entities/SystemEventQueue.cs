using Engine.Machine;
using Engine.Memory;

namespace Framework.World;

public unsafe partial struct SystemEventQueue
{
    /// <summary>The capacity for events of fights and rounds, of which few begin or end in a tick.</summary>
    private const int SmallCapacity = 4;

    /// <param name="capacity">How many events of each type that entities raise fit into a tick.</param>
    public SystemEventQueue(int capacity)
    {
        for (var type = SystemEventType.CombatBegin; type < SystemEventType.MAX; type++)
            _queues[(int)type] = new(type < SystemEventType.EntitySpawn ? SmallCapacity : capacity, AllocatorKind.Persistent);
    }

    public readonly UnmanagedBuffer<SystemEvent> this[SystemEventType type] => _queues[(int)type];

    /// <summary>Adds an event. If the queue is full, the event is logged and lost, so that the caller can go on.</summary>
    public readonly void Raise(SystemEventType type, SystemEvent raised)
    {
        var queue = this[type];
        if (queue.Count < queue.Capacity)
            queue.Add(raised);
        else
            ConsoleLog.Error($"{type} of {raised.Entity} is lost: {queue.Capacity} such events fit into a tick");
    }

    public readonly void Write(SystemEventType type, SystemEvent* events, int count) => this[type].AddRange(events, count);

    /// <summary>Gets the events of a type; false if there are none.</summary>
    public readonly bool ReadEvents(SystemEventType type, out UnmanagedBuffer<SystemEvent> buffer)
    {
        buffer = this[type];
        return buffer.Count > 0;
    }

    public readonly void Clear()
    {
        foreach (var queue in _queues)
        {
            if (queue.Count != 0)
                queue.Clear();
        }
    }

    public void Dispose()
    {
        foreach (ref var queue in _queues)
            queue.Dispose();
    }
}
