/*
 * Packs small CSV sheets with TableKind and loads the bytes into a CommonTipDBModelGen. Intact
 * sheets must come back cell by cell, and faulty ones must make Pack throw with the place of the
 * fault. Damaged bytes must still load, with zeros where data is lacking.
 */
using System.Text;
using Engine.Content;
using Engine.Objects;
using Game.Data;

namespace Game.Tests;

public sealed class TableTests
{
    private const string Head = "Id,Content,Type,Remarks\nint,string,int,string\n";

    [Fact]
    public void A_sheet_becomes_rows_with_its_texts_as_they_were()
    {
        var table = new CommonTipDBModelGen();
        // The quoted cell holds doubled quotes and a line break, which must not end the row; the
        // rows themselves end once in \n and once in \r\n.
        using var stream = new M_MemoryStream(Pack(Head + "7,\"金币不足，\"\"还差\"\"{0},\n再等等\",2,\n-1,是,0,备注\r\n"));
        table.LoadList(stream);
        Assert.Equal(2, table.Count);
        Assert.Equal(2, table.GetData(7)!.Type);
        Assert.Equal("", table.GetData(7)!.Remarks);
        Assert.Equal("金币不足，\"还差\"{0},\n再等等", table.GetData(7)!.Content);
        Assert.Equal("备注", table.GetData(-1)!.Remarks);
        Assert.Null(table.GetData(0));
    }

    [Theory]
    [InlineData("1,a,x,\n", "t.csv:3: Type: 'x' is no whole number")]
    [InlineData("1,a,0,\n2,\"b,0,\n3,c,0,\n", "t.csv:4: the quotes of a cell are never closed")]
    [InlineData("1,\uFFFD,0,\n", "t.csv: this is no text in UTF-8")]
    [InlineData("1,a\n", "t.csv:3: Id: this row has 2 cells in place of 4")]
    public void What_is_wrong_is_named_with_its_line(string rows, string problem) =>
        Assert.StartsWith(problem, Assert.Throws<ContentException>(() => Pack(Head + rows)).Message);

    /// <summary>Cut off in the text of the second row; or with a first number that asks for more rows than there are.</summary>
    [Theory]
    [InlineData(8, 2, new[] { 1, 2 }, "b\0\0")]
    [InlineData(0, int.MaxValue, new[] { 1, 2, 0 }, "bcd")]
    [InlineData(0, -1, new int[0], null)]
    public void Damaged_data_reads_as_zero_behind_its_end(int missing, int count, int[] keys, string? second)
    {
        var packed = Pack(Head + "1,a,0,\n2,bcd,0,\n");
        // The packed data begins with the number of rows, so this puts count in place of 2.
        BitConverter.TryWriteBytes(packed, count);
        var table = new CommonTipDBModelGen();
        using var stream = new M_MemoryStream(packed[..^missing]);
        table.LoadList(stream);
        // A count that is too high gives a single row of zeros after the real ones, then loading
        // stops; -1 gives no rows.
        Assert.Equal(keys, table.Values.Select(row => row.Id));
        Assert.Equal(second, table.GetData(2)?.Content);
    }

    private static byte[] Pack(string sheet) => new TableKind().Pack(Encoding.UTF8.GetBytes(sheet), "t.csv", new NoAssets());

    private sealed class NoAssets : IAssetResolver
    {
        public string FindGuid(AuthoredValue reference) => throw reference.Error("no assets here");

        public EngineObject? Find(AuthoredValue reference, Type type) => null;
    }
}
