/*
 * Feeds small sheets, under the name Ware.csv, to the generator TableClasses and looks at its raw
 * result: the diagnostics for a faulty header, or the generated text for a good one. The first
 * line of a sheet names the columns and the second gives their types, which is where the line
 * numbers in the messages come from.
 */
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Tools.Tables;

namespace Tools.Tests;

public sealed class TableClassesTests
{
    /// <summary>
    /// A type that is missing is read as '', and an empty sheet as one column without a name.
    /// Assert.Single also demands that one fault brings one message.
    /// </summary>
    [Theory]
    [InlineData("Id,Icon\nint,picture\n1,a\n",
        "Ware.csv:2: the column Icon has the type 'picture'; there are int, float, bool, string, sprite, template, audio, entity")]
    [InlineData("Id,Icon\nint\n", "Ware.csv:2: the column Icon has the type ''")]
    [InlineData("Id,Small icon\nint,sprite\n", "Ware.csv:1: 'Small icon' can't be the name of a column")]
    [InlineData("", "Ware.csv:1: '' can't be the name of a column")]
    public void A_column_that_can_not_be_read_is_named(string sheet, string problem) =>
        Assert.StartsWith(problem, Assert.Single(Generate(sheet).Diagnostics).GetMessage());

    /// <summary>Spreadsheet programs write some of this.</summary>
    [Theory]
    [InlineData("\uFEFF\"Id\",\"Name\"\r\n\"int\",\"string\"\r\n")]
    [InlineData("Id,Name\nint,string")]
    public void A_table_without_rows_has_its_classes_and_is_on_the_list(string sheet)
    {
        // The order of the trees matters: the class of the table comes first, and the list of all
        // tables second.
        var made = Generate(sheet).GeneratedTrees.Select(tree => tree.ToString()).ToList();
        Assert.Contains("    public int Id;\n    public string Name = \"\";\n", made[0]);
        Assert.Contains("excels.Add(new WareDBModelGenWrapper());", made[1]);
    }

    private static GeneratorDriverRunResult Generate(string sheet) => CSharpGeneratorDriver
        .Create([new TableClasses().AsSourceGenerator()], [new ScreenClassesTests.Source("Ware.csv", sheet)])
        .RunGenerators(CSharpCompilation.Create("Game")).GetRunResult();
}
