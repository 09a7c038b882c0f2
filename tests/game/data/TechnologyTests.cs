/*
 * Builds technology trees from short texts and checks where the technologies stand, which lines
 * join them and how texts that are no tree are refused. Start turns a text into rows, puts them
 * into a table and calls OnStart, which must come before the hierarchy is read. The tests then
 * read rows and columns from the table, or hand it to TechnologyItemNode.Arrange and write the
 * result as a drawing.
 */
using Game.Data;
using Game.Screens;

namespace Game.Tests.Data;

/// <summary>Trees are written as technologies with those that follow: 1>2|3 2>4. From 90 on there are none.</summary>
public sealed class TechnologyTests
{
    [Theory]
    [InlineData("1", 1, "1@0")]
    [InlineData("1>2|3|4", 3, "1@1 / 2@0 3@1 4@2")]
    [InlineData("1>2|x|0", 1, "1@0 / 2@0")]
    [InlineData("1>2|99|3", 3, "1@1 / 2@0 99@ 3@2")]
    // The second parent moves right, to where there is room for its follower.
    [InlineData("1>2|3 2>4|5 3>6", 3, "1@1 / 2@0 3@2 / 4@0 5@1 6@2")]
    // Whoever stands there moves right, too.
    [InlineData("1>2|3|4 2>5|6 3>7", 4, "1@1 / 2@0 3@2 4@3 / 5@0 6@1 7@2")]
    public void Technologies_stand_in_rows_below_those_that_they_follow(string tree, int columns, string places)
    {
        var table = Start(tree);
        var rows = table.TechnologyTreeHierarchyDic;
        Assert.Equal(places, string.Join(" / ", rows[..^1].Select(row => string.Join(' ', row.Select(WritePlace)))));
        // The hierarchy ends with an empty row, which the line above cuts off.
        Assert.Empty(rows[^1]);
        Assert.Equal(columns, table.MaxHierarchyNodeCount);

        // A follower without a row of its own has no column and is written "99@". It still takes
        // up room: in "1>2|99|3" the 3 stands at 2, not at 1.
        string WritePlace(int id) => table.TechnologyTreeHierarchyIndexDic.TryGetValue(id, out var column) ? $"{id}@{column}" : $"{id}@";
    }

    [Fact]
    public void No_two_technologies_stand_in_one_place()
    {
        // The seed is fixed, so that a failure comes back with the next run.
        var random = new Random(1);
        for (var round = 0; round < 300; round++)
        {
            var followers = Enumerable.Range(0, 36).Select(_ => new List<int>()).ToArray();
            // The parent is one of the up to six ids before, for 10 one of 4 to 9. So each has one
            // parent, nothing runs in a circle, and 1 is the only start.
            for (var id = 2; id < followers.Length; id++)
                followers[random.Next(Math.Max(1, id - 6), id)].Add(id);
            var table = Start(string.Join(' ', followers.Select((next, id) => $"{id}>{string.Join('|', next)}").Skip(1)));
            foreach (var row in table.TechnologyTreeHierarchyDic)
            {
                var columns = row.ConvertAll(id => table.TechnologyTreeHierarchyIndexDic[id]);
                Assert.Distinct(columns);
                Assert.All(columns, column => Assert.InRange(column, 0, table.MaxHierarchyNodeCount - 1));
            }
        }
    }

    [Theory]
    [InlineData("1>2 2>1", "Excel表格TechnologyTree没有起始节点，请检查是否存在循环!")]
    [InlineData("1>3 2>4", "Excel表格TechnologyTree存在两个或两个以上起始节点!")]
    [InlineData("1>2|3 2>4 3>4", "An item with the same key has already been added. Key: 4")]
    [InlineData("1>2 2>3 3>2", "An item with the same key has already been added. Key: 2")]
    public void What_is_no_tree_is_refused(string tree, string problem) =>
        Assert.Equal(problem, Assert.ThrowsAny<Exception>(() => Start(tree)).Message);

    /// <summary>Each row of the drawing from above; the first technology stands at its left.</summary>
    [Theory]
    [InlineData("1", "1")]
    [InlineData("1>2 2>3", "1─2─3")]
    [InlineData("1>2|3|4", " ┌4\n1┼3\n └2")]
    // The followers of the first stand apart, and lines pass between them.
    [InlineData("1>2|3 2>4|5 3>6", " ┌3─6\n1┤ ┌5\n └2┴4")]
    public void Lines_lead_from_each_technology_to_those_that_follow(string tree, string drawing)
    {
        var table = Start(tree);
        var places = TechnologyItemNode.Arrange(table, id => new() { Key = id });
        // Places are counted upwards through one column of the drawing after the other, so the
        // remainder is the height, and Reverse brings the highest line to the top.
        var rows = Enumerable.Range(0, table.MaxHierarchyNodeCount).Reverse()
            .Select(row => string.Concat(places.Where((_, place) => place % table.MaxHierarchyNodeCount == row).Select(Draw)).TrimEnd());
        Assert.Equal(drawing, string.Join('\n', rows));

        // The sum of the arms is the index of the sign: right and down give 2 + 8 = 10, which is
        // ┌.
        static string Draw(TechnologyItemNode? node) => node switch
        {
            null => " ",
            { TechnologyInfo: { } technology } => $"{technology.Key}",
            _ => $"{" ╴╶─╵┘└┴╷┐┌┬│┤├┼"[(node.Left ? 1 : 0) + (node.Right ? 2 : 0) + (node.Up ? 4 : 0) + (node.Down ? 8 : 0)]}",
        };
    }

    private static TechnologyTreeDBModelGen Start(string tree)
    {
        var followers = tree.Split(' ').Select(one => one.Split('>')).ToDictionary(one => one[0], one => one.ElementAtOrDefault(1) ?? "");
        // Whoever is named gets a row, even if only as a follower. What is dropped here, such as
        // x, 0 or 99, still stands in the NextTechnology of its parent.
        var ids = tree.Split(' ', '>', '|').Distinct().Where(id => int.TryParse(id, out var number) && number is > 0 and < 90);
        var table = new TableNode().Add<TechnologyTreeDBModelGen, TechnologyTreeEntityGen>([.. ids.Select(MakeRow)]);
        table.OnStart();
        return table;

        TechnologyTreeEntityGen MakeRow(string id) => new() { Id = int.Parse(id), NextTechnology = followers.GetValueOrDefault(id, "") };
    }
}
