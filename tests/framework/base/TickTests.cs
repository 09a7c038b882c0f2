/*
 * Tests the update driver and the list that can be changed while it is walked. Small tick objects
 * write to the Journal, so the text shows who was ticked and in which order, and their Ticking
 * hook changes the registrations in the middle of a pass. Most tests use a driver of their own;
 * the one for DriverHelper works on shared drivers and therefore takes its object out again.
 */
using Framework.Base;
using Tests.Shared;

namespace Framework.Tests.Base;

public sealed class TickTests : IDisposable
{
    private readonly Journal _journal = new();
    private readonly UpdateDriver _driver = new();

    public void Dispose() => _journal.Dispose();

    [Fact]
    public void Lower_priorities_tick_first_and_the_rest_in_the_order_of_registration()
    {
        foreach (var priority in new[] { 5, -1, 0, -7, 2, 0, int.MinValue, int.MaxValue })
            _driver.Register(new Ordered(_journal, priority));
        // Has no priority and is ranked as 0, behind the two zeros registered before it.
        _driver.Register(new Ticker(_journal, "none"));
        _driver.Update();
        Assert.Equal("-2147483648 -7 -1 0 0 none 2 5 2147483647", _journal.Read());
    }

    [Fact]
    public void Objects_come_and_go_during_a_pass()
    {
        var (a, b, c, d, e) = (Make("a"), Make("b"), Make("c"), Make("d"), Make("e"));
        // a removes itself without b being skipped. d is removed before its turn and stays silent,
        // c only after it has ticked. Both newcomers still tick in this pass, sorted by priority:
        // "new" as 0, then 3.
        a.Ticking = () => _driver.UnRegister(a);
        b.Ticking = () =>
        {
            _driver.UnRegister(d);
            _driver.Register(new Ordered(_journal, 3));
            _driver.Register(new Ticker(_journal, "new"));
        };
        e.Ticking = () => _driver.UnRegister(c);
        _driver.Update();
        Assert.Equal("a b c e new 3", _journal.Read());
    }

    [Fact]
    public void An_object_that_throws_is_logged_and_the_next_one_ticks()
    {
        // The name is written before the exception, so "a b" shows that both were reached.
        Make("a").Ticking = () => throw new InvalidOperationException("flat tyre");
        Make("b");
        _driver.Update();
        Assert.Equal("a b", _journal.Read());
        Assert.Contains("flat tyre", _journal.ReadError());
    }

    [Fact]
    public void An_object_is_ticked_once_in_each_driver_that_it_has_a_tick_for()
    {
        var both = new Both(_journal);
        DriverHelper.Register(both);
        // Registering twice must not give two ticks, and removing twice must do no harm. The
        // object has no fixed tick, so FixedUpdate leaves no line.
        DriverHelper.Register(both);
        DriverHelper.Update();
        DriverHelper.LateUpdate();
        DriverHelper.FixedUpdate();
        DriverHelper.UnRegister(both);
        DriverHelper.UnRegister(both);
        DriverHelper.Update();
        Assert.Equal("update late", _journal.Read());
    }

    [Fact]
    public void A_frame_of_ten_thousand_objects_allocates_nothing()
    {
        var counter = new Counter();
        for (var i = 0; i < 10_000; i++)
            _driver.Register(new Counted(counter));
        // The first pass may still allocate, so only the second is measured. Two passes over
        // 10,000 objects give 20,000 ticks.
        _driver.Update();
        Garbage.AssertNone(_driver.Update);
        Assert.Equal(20_000, counter.Ticks);
    }

    /// <summary>The walk stands on the element with the index 2 of "abcde".</summary>
    [Theory]
    [InlineData("remove 0", "de")]
    [InlineData("remove 2", "de")]
    [InlineData("remove 3", "e")]
    [InlineData("insert 0", "de")]
    [InlineData("insert 2", "de")]
    [InlineData("insert 3", "xde")]
    [InlineData("insert 5", "dex")]
    [InlineData("clear", "")]
    public void A_walk_goes_on_with_what_it_has_not_seen(string change, string rest)
    {
        var list = new IterateSafeArrayList<char>(1);
        foreach (var letter in "abcde")
            list.Add(letter);
        using var walk = list.GetEnumerator();
        // Stops on 'c'. "remove 2" then takes away that very element and 'd' moves to index 2, yet
        // it must still be seen. "insert 2" puts 'x' in front of 'c', where the walk has already
        // been.
        while (walk.Current != 'c')
            walk.MoveNext();

        // The index is the last character as a digit. For "clear" it is meaningless and not used.
        var (what, index) = (change.Split(' ')[0], change[^1] - '0');
        if (what == "remove")
            list.RemoveAt(index);
        else if (what == "insert")
            list.Insert(index, 'x');
        else
            list.Clear();
        var seen = "";
        while (walk.MoveNext())
            seen += walk.Current;
        Assert.Equal(rest, seen);
    }

    private Ticker Make(string name)
    {
        // Registered at once, so the order of the calls to Make is the order of ticking.
        var ticker = new Ticker(_journal, name);
        _driver.Register(ticker);
        return ticker;
    }

    private sealed class Ticker(Journal journal, string name) : IUpdate
    {
        public Action? Ticking { get; set; }

        public void Update()
        {
            journal.Write(name);
            Ticking?.Invoke();
        }
    }

    private sealed class Ordered(Journal journal, int priority) : IUpdate, ITickOrdered
    {
        public int TickPriority => priority;

        public void Update() => journal.Write(priority.ToString());
    }

    private sealed class Both(Journal journal) : IUpdate, ILateUpdate
    {
        public void Update() => journal.Write("update");

        public void LateUpdate() => journal.Write("late");
    }

    private sealed class Counter
    {
        /// <summary>
        /// One counter is shared by all Counted objects, so the total shows that none was left out.
        /// </summary>
        public int Ticks;
    }

    private sealed class Counted(Counter counter) : IUpdate
    {
        public void Update() => counter.Ticks++;
    }
}
