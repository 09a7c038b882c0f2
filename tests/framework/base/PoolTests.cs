/*
 * Checks the pools for objects and lists, the registry that asks them to free memory, and two
 * containers: a pool with versioned handles and a stack. The class and list pools are static and
 * answer to ReleaseRegestry.Instance, so releasing it empties them; the registry tests use
 * instances of their own.
 */
using Engine.Memory;
using Framework.Base;

namespace Framework.Tests.Base;

public class PoolTests
{
    [Fact]
    public void Objects_are_reset_and_reused_the_last_one_first_until_memory_runs_low()
    {
        var (a, b) = (new Card { Text = "a" }, new Card { Text = "b" });
        // A null is ignored; it must not come out of a later Get.
        ClassPool<Card>.Recycle(null);
        ClassPool<Card>.Recycle(a);
        ClassPool<Card>.Recycle(b);
        Assert.Same(b, ClassPool<Card>.Get());
        Assert.Equal("", b.Text);

        ReleaseRegestry.Instance.Release();
        // Objects still waiting in the pool are destroyed on release, not merely dropped.
        Assert.True(a.IsTornUp);
        Assert.NotSame(a, ClassPool<Card>.Get());
    }

    [Fact]
    public void Lists_are_emptied_and_reused_the_first_one_first()
    {
        List<int> a = [1], b = [2];
        ListPool<int>.Recycle(a);
        ListPool<int>.Recycle(b);
        // Lists come back in the order they were handed in, unlike the objects above.
        Assert.Same(a, ListPool<int>.Get());
        Assert.Empty(a);
        ReleaseRegestry.Instance.Release();
        Assert.NotSame(b, ListPool<int>.Get());
    }

    [Fact]
    public void A_release_may_delete_what_would_be_released_next()
    {
        var registry = new ReleaseRegestry();
        var (a, b) = (new Cache(), new Cache());
        a.Releasing = () => registry.UnRegister(b);
        b.Releasing = () => registry.UnRegister(a);
        registry.Register(a);
        // A second registration has no effect; otherwise a would be released twice.
        registry.Register(a);
        registry.Register(b);
        registry.Release();
        // Whichever comes first removes the other, so the sum is 1 in either order.
        Assert.Equal(1, a.Releases + b.Releases);
    }

    [Fact]
    public void A_release_that_throws_keeps_no_other_from_freeing_its_memory()
    {
        var registry = new ReleaseRegestry();
        var (a, b) = (new Cache(), new Cache());
        a.Releasing = b.Releasing = () => throw new InvalidOperationException("in use");
        registry.Register(a);
        registry.Register(b);
        registry.Release();
        Assert.Equal(1, a.Releases);
        Assert.Equal(1, b.Releases);
    }

    [Fact]
    public void A_slot_knows_its_own_handles()
    {
        var pool = new ManagedPool<string>(2);
        var (a, b, c) = (pool.Write("a"), pool.Write("b"), pool.Write("c"));
        // A handle is a slot index and a version that starts at 1. The third write outgrows the
        // capacity of 2 and doubles it.
        Assert.Equal([new(0, 1), new(1, 1), new(2, 1)], new[] { a, b, c });
        Assert.Equal(4, pool.Capacity);
        Assert.Equal("a", pool[a]);
        Assert.Equal("c", pool[c]);

        pool.RemoveAt(b);
        // End stays at 3 because c lies behind the gap. Once c goes too, End drops past both free
        // slots to 1.
        Assert.Equal(3, pool.End);
        pool.RemoveAt(c);
        Assert.Equal(1, pool.End);
        Assert.Throws<OutOfMemoryException>(() => pool[c]);
        // Slot 1 lies past End but within the capacity, so it reads as empty; index 4 equals the
        // capacity and throws.
        Assert.False(pool.TryIterate(1, out var handle, out var value));
        Assert.Equal(new(1, 0), handle);
        Assert.Null(value);
        Assert.Throws<IndexOutOfRangeException>(() => pool.TryIterate(4, out _, out _));

        // The slot freed last is filled first, now under a new version, so the old handle c no
        // longer fits.
        Assert.Equal(2, pool.Write("d").Index);
        Assert.Equal("Version doesn't match", Assert.Throws<Exception>(() => pool[c]).Message);
        Assert.Equal("Version doesn't match", Assert.Throws<Exception>(() => pool.RemoveAt(b)).Message);
    }

    [Fact]
    public void A_handle_out_of_nowhere_fits_no_slot_however_often_that_was_used()
    {
        var pool = new ManagedPool<string>(2);
        // Occupies slot 0 for good, so that each write below lands in slot 1 and raises the same
        // version.
        pool.Write("first");
        var last = VersionedIndex.Null;
        for (var i = 0; i < 2048; i++)
            pool.RemoveAt(last = pool.Write("again"));
        pool.Write("again");
        Assert.Throws<Exception>(() => pool.RemoveAt(last));
        Assert.Throws<Exception>(() => pool.RemoveAt(VersionedIndex.Null));
        // Version 0 must not fit a filled slot, however far its version has run.
        Assert.Throws<Exception>(() => pool.RemoveAt(new(1, 0)));
    }

    [Fact]
    public void A_cleared_pool_starts_afresh()
    {
        var pool = new ManagedPool<string>(3);
        pool.Write("a");
        pool.Write("b");
        pool.Clear();
        Assert.Equal(2, pool.End);
        Assert.False(pool.TryIterate(1, out _, out _));
        // Versions start over as well, so this handle equals the one "a" had; handles from before
        // Clear must not be used after it.
        Assert.Equal(new(0, 1), pool.Write("c"));
    }

    [Fact]
    public void A_stack_can_be_looked_into()
    {
        var stack = new ManagedStack<string>(1);
        Assert.Null(stack.Pop());
        foreach (var letter in "abcde")
            stack.Push(letter.ToString());
        Assert.Equal("e", stack.Peek());
        // Index 0 is the bottom of the stack, and enumeration runs from there to the top.
        Assert.Equal("a", stack[0]);
        Assert.Equal(5, stack.Count);
        Assert.Equal("e", stack.Pop());
        Assert.Equal(["a", "b", "c", "d"], stack.Cast<string>());
        // The limit is the count after Pop, not the capacity.
        Assert.Equal("4 out of 4", Assert.Throws<IndexOutOfRangeException>(() => stack[4]).Message);
    }

    private sealed class Card : IReset, IDestroyable
    {
        public string Text { get; set; } = "";
        public bool IsTornUp { get; private set; }

        public void Reset() => Text = "";

        public void Destroy() => IsTornUp = true;
    }

    private sealed class Cache : IRelease
    {
        public Action? Releasing { get; set; }
        public int Releases { get; private set; }

        public void Release()
        {
            // Counted before the callback, so a release that throws is still counted.
            Releases++;
            Releasing?.Invoke();
        }
    }
}
