/*
 * Runs the source generators ScreenClasses and TableClasses in memory and checks what a programmer
 * would see of the result. Compile takes hand-written code and a view, lets ScreenClasses add its
 * classes, and returns the error messages as one string, so "" means that everything compiled. The
 * outline test instead compares generated text, without compiling it. The rows of the theories are
 * pieces of C# that are set into a class template, and the constants View and Sheet give them the
 * keys they use.
 */
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.Text;
using Tools.Screens;
using Tools.Tables;

namespace Tools.Tests;

/// <summary>A view, and the classes that a programmer writes for it.</summary>
public sealed class ScreenClassesTests
{
    /// <summary>
    /// The keys decide which rows below pass. Those within the item Ware belong to the item's class
    /// and not to the view's, and Detail gets no field, since the sheet marks mount with ownKey.
    /// Caption.key puts the key Price on the text within the button, hence m_Price. A lower-case
    /// key keeps its case in the field, m_mask, but not in the handler, OnMaskClick.
    /// </summary>
    private const string View = """
        <view>
          <text key="Title"/>
          <image key="Bar" as="IUiProgress"/>
          <gestures key="mask"><UniqueObject key="the-mask"/></gestures>
          <mount key="Detail"/>
          <drop key="Slot"/>
          <list key="Wares"><items><item name="Ware">
            <drag key="Card"/><text key="Name"/><gestures key="Look"/><button key="Buy" Caption.key="Price"/>
          </item></items></list>
        </view>
        """;

    /// <summary>
    /// Each element has to be declared here before View can use it. The list names its inner Cells
    /// as its control, and that one carries UiList; m_Wares.Select(0) below relies on it.
    /// </summary>
    private const string Sheet = """
        <styles>
          <element name="view" components="UiPanel"/>
          <element name="text" components="Label"/>
          <element name="image" components="Image"/>
          <element name="button" components="Image Button"><text name="Caption"/></element>
          <element name="gestures" components="TouchArea UiEventDispatcher"/>
          <element name="drag" components="TouchArea UiDrag"/>
          <element name="drop" components="TouchArea UiDrop"/>
          <element name="mount" components="UiMount" ownKey="true"/>
          <element name="cells" components="LinearLayout UiList"/>
          <element name="list" components="RectMask ScrollView" control="Cells"><cells name="Cells"/></element>
          <element name="items" components="UiListitemTemplate"/>
          <element name="item" components="UiListitem"/>
        </styles>
        """;

    [Fact]
    public void A_class_without_code_is_made_for_each_view() => Assert.Equal("", Compile(""));

    /// <summary>
    /// Each code lands in the body of OnStart. A row that begins with } ends that method early and
    /// leaves its own last brace open, because the template closes it: "} protected override void
    /// OnMaskClick() {" gives two whole methods. The last row closes ShopView as well, to declare a
    /// class for which there is no view.
    /// </summary>
    [Theory]
    [InlineData("m_Title.Text = \"\"; m_Bar.Progress = 1; m_Wares.Select(0); m_mask.Active = false;", "")]
    [InlineData("m_Titl.Text = \"\";", "Shop.xml has no element with the key Titl; is it Title?")]
    [InlineData("m_Name.Text = \"\";", "Shop.xml has no element with the key Name")]
    [InlineData("m_Detail.Active = false;", "Shop.xml has no element with the key Detail")]
    [InlineData("} protected override void OnMaskClick() { } protected override void OnWaresSelected(int index) {", "")]
    [InlineData("} protected override void OnSlotDrop(object? record, PointerEventData data) {", "")]
    [InlineData("} protected override void OnMaskClicked() {", "Shop.xml has no key that calls OnMaskClicked; is it OnMaskClick?")]
    [InlineData("} protected override void OnShow() {",
        "Shop.xml has no key that calls OnShow; without a key, there are OnInitialized, OnDestroy, OnLocalizationChanged, OnStart, OnEnd")]
    [InlineData("} } public class NoteView : NoteViewBase { public void Write() {", "there is no view Note.xml")]
    public void The_compiler_knows_the_keys_of_the_view(string code, string problem) =>
        Assert.Equal(problem, Compile($"public class ShopView : ShopViewBase {{ public override void OnStart() {{ {code} }} }}"));

    /// <summary>
    /// The same splicing, but into OnRefresh of the item's class. Title exists in the view, and
    /// still has to be refused here, as Name is refused in the view.
    /// </summary>
    [Theory]
    [InlineData("m_Name.Text = data.ToString(); m_Price.Text = \"\";", "")]
    [InlineData("} protected override void OnBuyClick() {", "")]
    [InlineData("} protected override void OnLookClick() { } protected override void OnCardEndDrag(PointerEventData data) {", "")]
    [InlineData("m_Title.Text = \"\";", "Shop.xml has no element with the key Title")]
    public void A_list_item_has_keys_of_its_own(string code, string problem) =>
        Assert.Equal(problem,
            Compile($"public class WareBusiness : WareBusinessBase<int> {{ protected override void OnRefresh() {{ {code} }} }}"));

    /// <summary>
    /// In turn: a tag without its end, a key that can't be part of a C# name, a key used twice, and
    /// an unknown element. Only the start is compared, so the wording after the file name is free.
    /// </summary>
    [Theory]
    [InlineData("<view>")]
    [InlineData("<view><text key='the-title'/></view>")]
    [InlineData("<view><text key='Title'/><text key='Title'/></view>")]
    [InlineData("<view><txet key='Title'/></view>")]
    public void A_broken_view_is_named(string view) => Assert.StartsWith("Shop.xml: ", Compile("", view));

    /// <summary>
    /// The tags balance, so no missing end stops the reading early. A stack overflow can't be
    /// caught in .NET: a walk that recursed through all levels would end the test process instead
    /// of failing this test.
    /// </summary>
    [Fact]
    public void A_view_that_is_nested_too_deep_is_named_too() =>
        Assert.StartsWith("Shop.xml: ",
            Compile("", string.Concat(Enumerable.Repeat("<image>", 100_000).Concat(Enumerable.Repeat("</image>", 100_000)))));

    /// <summary>The build compiles outlines of screens and tables, so that a changed text or number compiles nothing.</summary>
    [Fact]
    public void An_outline_becomes_the_classes_of_the_whole_file()
    {
        var content = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content"));
        var files = Directory.GetFiles(content, "*", SearchOption.AllDirectories)
            .Where(file => Path.GetExtension(file) is ".xml" or ".styles" or ".csv").Order(StringComparer.Ordinal).ToList();
        // The outlines are derived from the list of files, so both lists have the same order and
        // length. They have to be written before this test runs, or reading them throws.
        var outlines = files.ConvertAll(file => file.Replace(content, Path.Combine(content, "../artifacts/outline/content")));
        Assert.Equal(Generate(files), Generate(outlines));

        // An empty compilation without references will do, since only the text of the generated
        // trees is compared.
        static IEnumerable<string> Generate(List<string> files) => CSharpGeneratorDriver
            .Create([new ScreenClasses().AsSourceGenerator(), new TableClasses().AsSourceGenerator()],
                files.ConvertAll(file => new Source(file, File.ReadAllText(file))))
            .RunGenerators(CSharpCompilation.Create("Game")).GetRunResult().GeneratedTrees.Select(tree => tree.ToString());
    }

    /// <summary>What the compiler has against it.</summary>
    private static string Compile(string code, string view = View)
    {
        // The runtime lists here the paths of the assemblies that this process can load, which
        // lets the compiled code find Engine.Canvas as well as the base library.
        var libraries = ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator);
        var compilation = CSharpCompilation.Create("Game",
            [CSharpSyntaxTree.ParseText("#nullable enable\nusing Engine.Canvas; namespace Game.Screens;" + code)],
            libraries.Select(path => MetadataReference.CreateFromFile(path)),
            new(OutputKind.DynamicallyLinkedLibrary, nullableContextOptions: NullableContextOptions.Enable));
        // The generated base classes are named after the file, so Shop.xml has to match the
        // ShopViewBase in the rows. The generator's own problems replace those of the compiler,
        // which would otherwise add an error about the same unknown name.
        CSharpGeneratorDriver.Create([new ScreenClasses().AsSourceGenerator()],
            [new Source("Shop.xml", view), new Source("kit.styles", Sheet)])
            .RunGeneratorsAndUpdateCompilation(compilation, out var complete, out var problems);
        // The start shows what the compiler says only where nothing is wrong with the views.
        return string.Join("\n", (problems.IsEmpty ? complete.GetDiagnostics() : problems)
            .Where(problem => problem.Severity == DiagnosticSeverity.Error).Select(problem => problem.GetMessage()).Distinct());
    }

    /// <summary>
    /// Gives the generators a file that needn't exist on disk; the tests of the tables use it, too.
    /// </summary>
    internal sealed class Source(string path, string text) : AdditionalText
    {
        public override string Path { get; } = path;

        public override SourceText GetText(CancellationToken cancellationToken = default) => SourceText.From(text);
    }
}
