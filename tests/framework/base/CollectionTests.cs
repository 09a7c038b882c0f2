/*
 * Pins down the results of the collection helpers, the weighted list, the tree and the digit
 * splitter, mainly at their edges. Lists are written as strings of digits or letters, so that a
 * whole order can be compared at a glance.
 */
using Framework.Base;
using Framework.Ui;

namespace Framework.Tests.Base;

public class CollectionTests
{
    /// <summary>
    /// The rows cover the middle, both ends and the empty list. In the falling list 9751, the value
    /// 6 belongs between 7 and 5, which gives 97651.
    /// </summary>
    [Theory]
    [InlineData(true, "156", 4, "1456")]
    [InlineData(true, "156", 0, "0156")]
    [InlineData(true, "156", 7, "1567")]
    [InlineData(true, "", 7, "7")]
    [InlineData(false, "9751", 6, "97651")]
    [InlineData(false, "9751", 0, "97510")]
    public void A_value_goes_to_its_place(bool increase, string sorted, int value, string expected)
    {
        var list = sorted.Select(digit => digit - '0').ToList();
        CollectionHelper.FastInsert(list, value, increase);
        Assert.Equal(expected, string.Concat(list));
    }

    [Fact]
    public void A_long_list_stays_sorted_whatever_is_inserted()
    {
        // The fixed seed repeats the same values on each run, and 300 draws from 100 numbers are
        // bound to contain duplicates.
        var random = new Random(1);
        List<int> up = [], down = [];
        for (var i = 0; i < 300; i++)
        {
            var value = random.Next(100);
            CollectionHelper.FastInsert(up, value, true);
            CollectionHelper.FastInsert(down, value, false);
        }
        Assert.Equal(up.Order(), up);
        Assert.Equal(up.OrderDescending(), down);
    }

    /// <summary>
    /// With a length of 5, 7 gives 2 and -1 gives 4, while -7, more than one length below zero,
    /// gives -2.
    /// </summary>
    [Theory]
    [InlineData(-1, 4)]
    [InlineData(7, 2)]
    [InlineData(-7, -2)]
    public void An_index_goes_round(int index, int expected)
    {
        Assert.Equal(expected, CollectionHelper.CircleIndex(new int[5], index));
    }

    [Fact]
    public void Elements_are_moved_and_taken()
    {
        var list = "abcde".ToList();
        // The last element fills the gap, so removal does not keep the order: abcde becomes ebcd.
        CollectionHelper.FastRemoveAt(list, 0);
        Assert.Equal("ebcd", string.Concat(list));
        // Swaps the element with the one that many places before the last and removes nothing: e
        // at 0 and c at 2 change places.
        CollectionHelper.TobeRemoveAt(list, 0, 1);
        Assert.Equal("cbed", string.Concat(list));
        // Index 4 lies outside the four elements, so the swap is refused and the list stays as it
        // is.
        Assert.False(CollectionHelper.Swap(list, 0, 4));
        Assert.Equal('c', CollectionHelper.PopFirst(list));
        Assert.Equal('d', CollectionHelper.PopLast(list));
        CollectionHelper.Shuffle(list);
        // Shuffling may give either order, so the two remaining letters are sorted before they are
        // compared.
        Assert.Equal("be", string.Concat(list.Order()));
        Assert.Throws<Exception>(() => CollectionHelper.PopLast(new List<int>()));

        Assert.Equal(0, CollectionHelper.Num<int>(null));
        Assert.True(CollectionHelper.IsNullOrEmpty<int>([]));
        var indexes = new List<int>();
        // The end is exclusive: 2 to 5 gives 2, 3 and 4.
        CollectionHelper.FillIndices(indexes, 2, 5);
        Assert.Equal([2, 3, 4], indexes);
        // The result lies above the value even if that is a multiple already: 8 becomes 12, not 8.
        Assert.Equal(12, CollectionHelper.UpToMultiple(8, 4));
        Assert.Equal(8, CollectionHelper.UpToMultiple(7, 4));
    }

    [Fact]
    public void Weights_stay_with_their_values()
    {
        using var journal = new Journal();
        var list = new WeightedList<string> { _list = { new() { weight = 3, data = "a" }, new() { weight = 1, data = "b" } } };
        // Setting through the indexer replaces the data and keeps the weight of that place.
        list[0] = "c";
        Assert.Equal(3, list.Get(0).weight);
        Assert.Equal("c", list.Get(0).data);
        Assert.True(list.Remove("b"));
        Assert.False(list.Remove("b"));
        Assert.Equal("Item is not exist in this weight list", journal.ReadError());
        Assert.Equal("禁止使用", Assert.Throws<NotImplementedException>(() => list.Add("d")).Message);
        Assert.Equal("c", string.Join(" ", list));
        Assert.Throws<IndexOutOfRangeException>(() => list[1]);
    }

    [Fact]
    public void A_tree_adopts_each_child_once()
    {
        var (root, child) = (new Tree<int>(1), new Tree<int>(2));
        root.Add(child);
        // The same node is adopted once, whereas adding values makes a new node for each, even if
        // an equal value is there. Removing 2 then takes only the first match.
        root.Add(child);
        root.Add([3, 2]);
        Assert.Equal([2, 3, 2], root.Nodes.Select(node => node.Data));
        Assert.Same(root, child.Parent);
        root.Remove(2);
        Assert.Equal([3, 2], root.Nodes.Select(node => node.Data));
    }

    /// <summary>
    /// Zero and negative numbers have no digits at all, and both settings of the flag give the
    /// digits from the highest to the lowest.
    /// </summary>
    [Theory]
    [InlineData(0, "")]
    [InlineData(-7, "")]
    [InlineData(10, "10")]
    [InlineData(int.MaxValue, "2147483647")]
    public void A_number_falls_into_its_digits(int value, string digits)
    {
        Assert.Equal(digits, string.Concat(StringHelper.Split(value, true)));
        Assert.Equal(digits, string.Concat(StringHelper.Split(value, false).Select(digit => (int)digit)));
    }
}
