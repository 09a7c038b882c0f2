/*
 * Tests an observable store of records through a small Shelf of Books: lookup, filtering, sorting,
 * the place a record keeps, and who is told of a change. Reader observes both single records and
 * the whole set, and writes what it hears to the Journal, so a test compares one line of text for
 * content and order. Its Reading hook lets a test change the observers, or throw, in the middle of
 * a notification.
 */
using Framework.Base;

namespace Framework.Tests.Base;

/// <summary>A shelf of books by number, which tells its observers of every change.</summary>
public sealed class RecordTests : IDisposable
{
    private readonly Journal _journal = new();
    private readonly Shelf _shelf = new();

    /// <summary>
    /// The journal listens to a static log event and would go on collecting entries if it were not
    /// disposed.
    /// </summary>
    public void Dispose() => _journal.Dispose();

    [Fact]
    public void Records_are_found_and_sorted()
    {
        foreach (var (key, pages) in new[] { (3, 200), (1, 90), (2, 200) })
            _shelf.Update(new(key, pages), true);
        Assert.Equal(3, _shelf.Count);
        Assert.Equal(90, _shelf[1]!.Pages);
        Assert.Null(_shelf[9]);
        Assert.Equal(3, _shelf.Find(new Thick())!.Key);
        Assert.Equal(2, _shelf.FindNum(new Thick()));
        Assert.True(_shelf.Have(new Thick()));
        Assert.True(_shelf.Have(2));
        Assert.False(_shelf.Have(9));

        // Starts with a stale book to show that Select replaces the content of the list instead of
        // adding to it.
        var found = new List<Book> { new(0, 0) };
        _shelf.Select(null, null, found);
        Assert.Equal([3, 1, 2], found.Select(book => book.Key));
        // Pages decide first, keys break the tie: 90 pages puts 1 in front, then 2 and 3 with 200
        // each.
        _shelf.Select(null, new DatacompareSequence<Book>([new ByPages(), new ByKey()]), found);
        Assert.Equal([1, 2, 3], found.Select(book => book.Key));
        _shelf.Select(new Thick(), new DatacompareSequence<Book>([new ByKey()]), found);
        Assert.Equal([2, 3], found.Select(book => book.Key));
        // A sequence without comparers finds any two records equal.
        Assert.Equal(0, new DatacompareSequence<Book>(null).Compare(found[0], found[1]));
    }

    [Fact]
    public void A_record_keeps_its_place_and_a_new_one_takes_a_freed_one()
    {
        foreach (var key in new[] { 1, 2, 3 })
            _shelf.Update(new(key, 0), true);
        // Key 1 exists, so its record is replaced where it stands. Key 4 is new and fills the
        // place that 2 left, which gives 1, 4, 3.
        _shelf.Update(new(1, 5), true);
        _shelf.Delete(2, true);
        _shelf.Update(new(4, 0), true);
        var found = new List<Book>();
        _shelf.Select(null, null, found);
        Assert.Equal([1, 4, 3], found.Select(book => book.Key));
        Assert.Equal(5, found[0].Pages);
    }

    [Fact]
    public void Observers_hear_of_changes_in_their_order()
    {
        var (a, b) = (new Reader(_journal, "a"), new Reader(_journal, "b"));
        _shelf.AutoRegist(a, true);
        _shelf.AutoRegist(b, false);
        // An object that is no observer is accepted and leaves no line. Only a, registered with
        // true, hears Extra at once.
        _shelf.AutoRegist("somebody else", true);
        Assert.Equal("a:Extra", _journal.Read());

        _shelf.Update(new(1, 90), true);
        // Observers of the set are told last registered first, those of the record in order of
        // registration. Changing a known key tells only the latter.
        Assert.Equal("b:Add a:Add a:1 b:1", _journal.Read());
        _shelf.Update(new(1, 91), true);
        Assert.Equal("a:1 b:1", _journal.Read());
        // Reader's CanNotify refuses keys that are not positive, so only the set's Add is heard.
        _shelf.Update(new(-1, 0), true);
        Assert.Equal("b:Add a:Add", _journal.Read());
        _shelf.Delete(9, true);
        _shelf.Clear(true);
        Assert.Equal("b:Delete a:Delete b:Renew a:Renew", _journal.Read());

        _shelf.AutoUnRegist(a);
        // With false the change is made in silence, so b hears of the Delete only.
        _shelf.Update(new(1, 90), false);
        _shelf.Delete(1, true);
        Assert.Equal("b:Delete", _journal.Read());
    }

    [Fact]
    public void Observers_come_and_go_while_they_are_told()
    {
        var (a, b, c) = (new Reader(_journal, "a"), new Reader(_journal, "b"), new Reader(_journal, "c"));
        foreach (var reader in new[] { a, b, c })
            _shelf.AddDatasetObserver(reader, false);
        // c is told first. It removes a, which has not had its turn and stays silent, while b is
        // still told; the newcomer has to wait for the next change.
        c.Reading = () =>
        {
            _shelf.RemoveDatasetObserver(a);
            _shelf.RemoveDatasetObserver(c);
            _shelf.AddDatasetObserver(new Reader(_journal, "new"), false);
        };
        _shelf.Clear(true);
        Assert.Equal("c:Renew b:Renew", _journal.Read());
    }

    [Fact]
    public void An_observer_that_throws_stops_neither_the_change_nor_the_others()
    {
        var (a, b) = (new Reader(_journal, "a"), new Reader(_journal, "b"));
        // b comes before a in the order of telling, so a's line proves that the round went on
        // after the exception.
        b.Reading = () => throw new InvalidOperationException("no glasses");
        _shelf.AutoRegist(a, false);
        _shelf.AutoRegist(b, false);
        _shelf.Clear(true);
        Assert.Equal("b:Renew a:Renew", _journal.Read());
        Assert.Contains("no glasses", _journal.ReadError());
    }

    private sealed record Book(int Key, int Pages) : IDataElement<int>;

    private sealed class Shelf : ObservableDataManager<int, Book, Shelf>;

    private sealed class Thick : IDataFilter<Book>
    {
        public bool Pass(Book data) => data.Pages > 100;
    }

    private sealed class ByPages : IDatacompare<Book>
    {
        public int Compare(Book a, Book b) => a.Pages.CompareTo(b.Pages);
    }

    private sealed class ByKey : IDatacompare<Book>
    {
        public int Compare(Book a, Book b) => a.Key.CompareTo(b.Key);
    }

    private sealed class Reader(Journal journal, string name) : IDataObserver<Book>, IDatasetObserver<Shelf>
    {
        public Action? Reading { get; set; }

        public bool CanNotify(Book data) => data.Key > 0;

        public void NofityDATA(Book data) => journal.Write($"{name}:{data.Key}");

        public void NotifySET(Shelf? dataMgr, DatasetChangeArgs<Shelf> args)
        {
            Assert.NotNull(dataMgr);
            // Written before Reading runs, so the line is there even when Reading throws.
            journal.Write($"{name}:{args.Type}");
            Reading?.Invoke();
        }
    }
}
