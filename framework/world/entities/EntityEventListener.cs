using Engine.Entities;
using Engine.Maths;

namespace Framework.World;

/// <summary>Says which events launch a skill, whose events they are, and who then acts.</summary>
public struct EntityEventListener(EventSourcesType listen, EventExecutorType executor, EntityEventMask events, int timer,
    float probability, EntityFilterCombination filter) : IEntityComponent
{
    private const int Certain = ushort.MaxValue;

    private byte _target = (byte)listen;
    private byte _executor = (byte)executor;
    private ushort _event = (ushort)events;
    private ushort _timer = (ushort)timer;
    private readonly ushort _probability = (ushort)Mathematics.ToInt(probability / 100 * Certain);

    /// <summary>The filter for the entities whose events count.</summary>
    public EntityFilterCombination Filter = filter;

    public EventSourcesType Listen { readonly get => (EventSourcesType)_target; set => _target = (byte)value; }

    public EventExecutorType Executor { readonly get => (EventExecutorType)_executor; set => _executor = (byte)value; }

    /// <summary>The entity events to listen to, unless the source is the system.</summary>
    public EntityEventMask Event { readonly get => (EntityEventMask)_event; set => _event = (ushort)value; }

    /// <summary>The world's events to listen to, if the source is the system.</summary>
    public SystemEventMask SystemEvent { readonly get => (SystemEventMask)_event; set => _event = (ushort)value; }

    /// <summary>The interval of the timer event in ticks.</summary>
    public int Timer { readonly get => _timer; set => _timer = (ushort)value; }

    /// <summary>Decides at random whether the listener reacts this time.</summary>
    public readonly bool ProbabilityTest(ref XorShift random) => _probability >= random.Next(Certain);

    public override readonly string ToString() => $"Listener(Listen {Listen}'{Event} ExeBy{Executor} Per{Timer})";
}
