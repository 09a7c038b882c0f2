/*
 * Checks the ways in which news travels: the fixed list of presentation events, the queue of
 * system events, the listener that reacts by chance, handlers under a key, and a value that
 * reports its changes. The tests stand alone, and only the queue needs a WorldStage, from which it
 * also reads the logged errors. What they share is a concern with limits: what happens when a
 * buffer is full, and who still hears after leaving.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Tests.World;

public unsafe class EventTests
{
    [Fact]
    public void What_ends_a_step_always_finds_room()
    {
        // One event more than fits is added, so the list is surely full when the stop arrives. The
        // stop then takes the last place, and the count stays at the capacity.
        var events = new PresentationEvents();
        for (var i = 1; i <= PresentationEvents.Capacity + 1; i++)
            events.Add(PresentationEvent.Run(i, i, PresentationEvent.NormalSpeed, 0));
        var end = PresentationEvent.Stop(1, 1);
        events.Add(end);
        Assert.Equal(PresentationEvents.Capacity, events.Count);
        Assert.Equal(end, events[PresentationEvents.Capacity - 1]);
    }

    [Fact]
    public void Events_wait_until_the_queue_is_cleared()
    {
        using var stage = new WorldStage();
        var queue = new SystemEventQueue(2);
        // Events are raised through the copy and read through the original, so both have to refer
        // to the same memory. Only one of them may be disposed of.
        var copy = queue;
        var entity = stage.Create();
        SystemEvent raised = entity;
        Assert.False(queue.ReadEvents(SystemEventType.EntityDie, out _));

        // Room for two: of nine raised events two are kept and seven are counted as lost. Raise
        // doesn't throw, and the loss is logged by the next Clear.
        for (var i = 0; i < 9; i++)
            copy.Raise(SystemEventType.EntityDie, raised);
        Assert.True(queue.ReadEvents(SystemEventType.EntityDie, out var deaths));
        Assert.Equal(2, deaths.Count);
        Assert.Equal(raised, deaths.Get(1));

        // Write is stricter than Raise: four events fit, and the fifth throws.
        for (var i = 0; i < 4; i++)
            BeginRound(raised);
        Assert.Throws<OutOfMemoryException>(() => BeginRound(raised));
        Assert.Equal("Add to Unmanaged Buffer 4 out of Capacity 4", stage.ReadError());

        queue.Clear();
        Assert.StartsWith("7 times EntityDie was lost", stage.ReadError());
        queue.Clear();
        Assert.False(copy.ReadEvents(SystemEventType.EntityDie, out _));
        Assert.Equal(0, copy[SystemEventType.RoundBegin].Count);
        queue.Dispose();

        // A value parameter lies on the stack, so its address can be taken without fixed. It is
        // good only until this call returns.
        void BeginRound(SystemEvent world) => copy.Write(SystemEventType.RoundBegin, &world, 1);
    }

    [Theory]
    [InlineData(100, 10000, 10000)]
    [InlineData(0, 0, 5)]
    [InlineData(25, 2300, 2700)]
    public void A_listener_reacts_as_often_as_it_is_told_to(float percent, int least, int most)
    {
        // At 25 percent about 2500 of 10000 tries succeed, and the case allows 200 either way. The
        // fixed seed makes each run the same.
        var listener = new EntityEventListener(EventSourcesType.System, EventExecutorType.Group, 0, 30, percent, default)
        {
            SystemEvent = SystemEventMask.EntityDie | SystemEventMask.EntityDispose,
        };
        // Passed by reference, so that each try moves the generator on instead of repeating the
        // first draw.
        var random = new XorShift(7);
        var reactions = 0;
        for (var i = 0; i < 10000; i++)
            reactions += listener.ProbabilityTest(ref random) ? 1 : 0;
        Assert.InRange(reactions, least, most);
        Assert.Equal(EventSourcesType.System, listener.Listen);
        Assert.Equal(EventExecutorType.Group, listener.Executor);
        Assert.Equal(30, listener.Timer);
        // The system events set above are read back here as entity events: the two flags together
        // are 64 and 256.
        Assert.Equal((EntityEventMask)(64 | 256), listener.Event);
    }

    [Fact]
    public void Handlers_hear_of_their_key()
    {
        var events = new CommonEvent();
        var heard = new List<object?>();
        // Each use of heard.Add makes a new delegate. The removal below still finds it, because
        // delegates with the same target and method are equal.
        events.AddEventListener(3, heard.Add);
        events.AddEventListener(3, Leave);
        events.AddEventListener(4, heard.Add);
        events.Dispatch(3, "first");
        events.Dispatch(3);
        events.RemoveEventListener(3, heard.Add);
        events.Dispatch(3, "late");
        // The first dispatch reaches both handlers of key 3, and Leave removes itself while it is
        // being called. The second, without an argument, brings null to the one that remains. Key
        // 4 is never dispatched.
        Assert.Equal(["first", "first", null], heard);

        void Leave(object? user)
        {
            heard.Add(user);
            events.RemoveEventListener(3, Leave);
        }
    }

    [Fact]
    public void A_value_tells_of_its_changes()
    {
        var value = new NoticeableWrapperFloat(1);
        var heard = new List<(float, float)>();
        void Hear(float now, float before) => heard.Add((now, before));
        value.AddListener(Hear);
        // Setting the value it already has tells nobody, so only the step from 1 to 2 is heard.
        value.Value = 1;
        value.Value = 2;
        value.RemoveLListener(Hear);
        value.Value = 3;
        Assert.Equal([(2, 1)], heard);
        Assert.Equal(3, (float)value);
    }
}
