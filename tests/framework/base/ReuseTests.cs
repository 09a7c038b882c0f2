/*
 * Tests how objects are lent, given back and destroyed, both through owners that share what they
 * return and through a ReusePool of its own. Yard makes the Buildings and ends them through Go, so
 * IsGone shows that the factory's Destroy was reached. Recycle gives an object back, Release
 * destroys what nobody holds, and Destroy ends an owner's claim. Boats are lent to one borrower at
 * a time, lighthouses to many.
 */
using System.Runtime.CompilerServices;
using Framework.Base;

namespace Framework.Tests.Base;

/// <summary>Two owners borrow boats and lighthouses; there is only one lighthouse for each place.</summary>
public sealed class ReuseTests : IDisposable
{
    private readonly Journal _journal = new();
    /// <summary>
    /// Both owners are created with the same type arguments, and the tests rely on one getting what
    /// the other returned.
    /// </summary>
    private readonly IReuseProxy<Building, string, int> _a = ReuseProxyCreator.Create<Building, string, Yard, int>();
    private readonly IReuseProxy<Building, string, int> _b = ReuseProxyCreator.Create<Building, string, Yard, int>();

    public void Dispose()
    {
        Instantiation.Delete(_a);
        Instantiation.Delete(_b);
        _journal.Dispose();
    }

    [Fact]
    public void What_one_owner_gives_back_the_next_one_gets()
    {
        var boat = _a.Get("boat", 1)!;
        Assert.NotSame(boat, _b.Get("boat", 1));
        _a.Recycle(boat);
        // Resetting happens on the way back, before the next owner asks.
        Assert.Equal(1, boat.Resets);
        Assert.Same(boat, _b.Get("boat", 1));

        // b holds the boat now, so this release must pass it over; only after b's Recycle does the
        // next one end it.
        ReleaseRegestry.Instance.Release();
        Assert.False(boat.IsGone);
        _b.Recycle(boat);
        ReleaseRegestry.Instance.Release();
        Assert.True(boat.IsGone);
        Assert.NotSame(boat, _a.Get("boat", 1));
    }

    [Fact]
    public void A_shared_one_goes_when_the_last_owner_has_settled()
    {
        var lighthouse = _a.Get("lighthouse", 1)!;
        Assert.Same(lighthouse, _a.Get("lighthouse", 1));
        Assert.Same(lighthouse, _b.Get("lighthouse", 1));
        // a holds two claims and b one. This leaves a with one and the next line b with none, so
        // the lighthouse survives the release and goes with a's last claim, without another
        // release.
        _a.Recycle(lighthouse);
        _b.Destroy(lighthouse);
        ReleaseRegestry.Instance.Release();
        Assert.False(lighthouse.IsGone);

        _a.Destroy(lighthouse);
        Assert.True(lighthouse.IsGone);
        Assert.NotSame(lighthouse, _b.Get("lighthouse", 1));
    }

    [Fact]
    public void An_owner_that_goes_gives_back_everything()
    {
        var (idle, kept) = (_a.Get("boat", 1)!, _a.Get("boat", 1)!);
        _a.Recycle(idle);
        // Ends the idle boat and the one still lent out, with no Release needed.
        _a.Destroy();
        Assert.True(idle.IsGone && kept.IsGone);
    }

    [Fact]
    public void Giving_back_too_much_is_reported_and_takes_nothing_from_others()
    {
        // This boat was not lent by the owner, and the message says that it does not belong to it.
        _a.Recycle(new Boat("boat"));
        Assert.Equal("不能释放不属于自己的资源", _journal.ReadError());

        var lighthouse = _a.Get("lighthouse", 1)!;
        _b.Get("lighthouse", 1);
        _a.Recycle(lighthouse);
        // a's second return against a single claim, hence 2>1 in the message. The surplus must not
        // use up b's claim, so the lighthouse outlives the release.
        _a.Recycle(lighthouse);
        Assert.Equal("Reuse Type=Lighthouse Key=lighthouse 的释放次数大于引用数2>1", _journal.ReadError());
        ReleaseRegestry.Instance.Release();
        Assert.False(lighthouse.IsGone);
    }

    [Fact]
    public void What_was_destroyed_never_comes_back()
    {
        var boat = _a.Get("boat", 1)!;
        _a.Recycle(boat);
        _a.Recycle(boat);
        ReleaseRegestry.Instance.Release();
        // Returning a boat that is already destroyed must not make it available again.
        _a.Recycle(boat);
        Assert.NotSame(boat, _b.Get("boat", 1));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void One_that_can_not_be_destroyed_keeps_no_other(bool pooled)
    {
        IReuseProxy<Building, string, int> owner = pooled ? new ReusePool<Building, string, int>(new Yard()) : _a;
        var (wreck, boat) = (owner.Get("wreck", 1)!, owner.Get("boat", 1)!);
        // The wreck throws when it is destroyed. The boat must go all the same, the error must be
        // logged, and the wreck must not be lent again.
        owner.Recycle(wreck);
        owner.Recycle(boat);
        owner.Destroy();
        Assert.True(boat.IsGone);
        Assert.Contains("stuck in the mud", _journal.ReadError());
        Assert.NotSame(wreck, owner.Get("wreck", 1));
    }

    [Fact]
    public void A_factory_may_have_nothing()
    {
        Assert.Null(_a.Get("unicorn", 1));
    }

    [Fact]
    public void A_pool_of_ones_own_destroys_what_is_idle()
    {
        var pool = new ReusePool<Building, string, int>(new Yard());
        var (idle, other, out_) = (pool.Get("boat", 1)!, pool.Get("boat", 1)!, pool.Get("boat", 1)!);
        pool.Recycle(other);
        pool.Recycle(idle);
        // Destroys one idle boat at once and leaves the other idle one to Release. The third is
        // still lent out, so Release does not touch it.
        pool.Destroy(other);
        Assert.True(other.IsGone);
        Assert.False(idle.IsGone);
        pool.Release();
        Assert.True(idle.IsGone);
        Assert.False(out_.IsGone);
        Assert.NotSame(idle, pool.Get("boat", 1));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void What_comes_back_from_one_that_is_destroyed_goes_too(bool pooled)
    {
        IReuseProxy<Building, string, int> owner = pooled ? new ReusePool<Building, string, int>(new Yard()) : _a;
        var (ferry, car) = (owner.Get("boat", 1)!, owner.Get("boat", 1)!);
        // The car comes back while the release is still destroying the ferry. It must go in that
        // same release, without an error.
        ferry.Going = () => owner.Recycle(car);
        owner.Recycle(ferry);
        owner.Release();
        Assert.True(ferry.IsGone && car.IsGone);
        Assert.Empty(_journal.Errors);
    }

    [Fact]
    public void What_is_gone_leaves_no_memory_with_an_owner_who_stays()
    {
        var boat = UseOnce();
        GC.Collect();
        Assert.False(boat.IsAlive);

        // Kept out of line so that its local reference to the boat ends with the call; otherwise
        // the caller's frame could keep the boat alive through the collection.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference UseOnce()
        {
            var boat = _a.Get("boat", 1)!;
            _a.Recycle(boat);
            _a.Release();
            return new(boat);
        }
    }

    private abstract class Building(string key) : IReset
    {
        public string Key => key;
        public int Resets { get; private set; }
        public bool IsGone { get; private set; }
        public Action? Going { get; set; }

        public void Reset() => Resets++;

        public void Go()
        {
            // Throws before IsGone is set, so a wreck never counts as gone.
            if (Key == "wreck")
                throw new InvalidOperationException("stuck in the mud");
            IsGone = true;
            Going?.Invoke();
        }
    }

    private sealed class Boat(string key) : Building(key);

    private sealed class Lighthouse(string key) : Building(key), ISharedAsset;

    private sealed class Yard : IReuseFactory<Building, string, int>
    {
        /// <summary>
        /// The parameter plays no part. An unknown key gives null, which the owner hands on.
        /// </summary>
        public Building? Create(string key, int parameter) => key switch
        {
            "boat" or "wreck" => new Boat(key),
            "lighthouse" => new Lighthouse(key),
            _ => null,
        };

        public void Destroy(Building role) => role.Go();

        public string IdentifyKey(Building role) => role.Key;
    }
}
