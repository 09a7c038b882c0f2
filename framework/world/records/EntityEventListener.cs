using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>Which events launch a skill, whose they are, and who then acts.</summary>
public struct EntityEventListener(EventSourcesType listen, EventExecutorType executor, EntityEventMask events, int timer,
    float probability, EntityFilterCombination filter) : IEntityComponent
{
    private const int Certain = ushort.MaxValue;

    private byte _target = (byte)listen;
    private byte _executor = (byte)executor;
    private ushort _event = (ushort)events;
    private ushort _timer = (ushort)timer;
    private readonly ushort _probability = (ushort)Mathematics.ToInt(probability / 100 * Certain);

    /// <summary>Whose events count.</summary>
    public EntityFilterCombination Filter = filter;

    public EventSourcesType Listen { readonly get => (EventSourcesType)_target; set => _target = (byte)value; }

    public EventExecutorType Executor { readonly get => (EventExecutorType)_executor; set => _executor = (byte)value; }

    /// <summary>The events of entities that it hears, unless it listens to the system.</summary>
    public EntityEventMask Event { readonly get => (EntityEventMask)_event; set => _event = (ushort)value; }

    /// <summary>The events of the world that it hears, if it listens to the system.</summary>
    public SystemEventMask SystemEvent { readonly get => (SystemEventMask)_event; set => _event = (ushort)value; }

    /// <summary>In ticks.</summary>
    public int Timer { readonly get => _timer; set => _timer = (ushort)value; }

    /// <summary>Draws whether it reacts this time.</summary>
    public readonly bool ProbabilityTest(ref XorShift random) => _probability >= random.Next(Certain);

    public override readonly string ToString() => $"Listener(Listen {Listen}'{Event} ExeBy{Executor} Per{Timer})";
}
