/*
 * Turns XML screens into game objects and checks the result, or the error when something in them
 * is wrong. Read sends the text through the asset kind for .xml: Prepare takes the bytes, then
 * Create gets the test class as resolver. When a style sheet is asked for, the resolver's Find
 * builds one from Styles along the same path, so the screens depend on the names defined there.
 * TestView, the root component of the screens, gathers the keys, controls and calls that the
 * assertions look at.
 */
using System.Text;
using Engine.Canvas;
using Engine.Canvas.Screens;
using Engine.Content;
using Engine.Objects;

namespace Engine.Tests.Canvas;

public class ScreenReaderTests : IAssetResolver
{
    private const string Styles = """
        <styles>
          <colour name="night" is="#14202A"/>
          <font name="body" size="24" line="36"/>
          <box name="raised"><fill colour="night 50%" corner="8"/></box>
          <element name="view" components="TestView"/>
          <element name="image" components="Image"/>
          <element name="text" components="Label" font="body"/>
          <element name="row" components="LinearLayout"/>
          <element name="slider" components="TouchArea Slider"/>
          <element name="dropdown" components="Image Dropdown"/>
          <element name="button" components="Image Button" width="160" height="72" caption="Caption">
            <row name="Face" slot="true"><text name="Caption"/></row>
          </element>
          <style name="plain" normal="raised night bold" inked="Caption"/>
          <style name="large" like="plain" height="96"/>
        </styles>
        """;

    /// <summary>
    /// Lets the style sheet name TestView as a component. A static constructor runs before the
    /// first instance is made, so the type is known before a test reads a screen.
    /// </summary>
    static ScreenReaderTests() => ContentAssembly.Register(typeof(TestView).Assembly);

    [Theory]
    [InlineData("<page/>", "there is no element page")]
    [InlineData("<image style=\"golden\"/>", "there is no style golden")]
    [InlineData("<image sprite=\"icon/none\"/>", "there is no asset icon/none")]
    [InlineData("<image sprite=\"raisd\"/>", "there is no box raisd; is it raised?")]
    [InlineData("<image colour=\"pink\"/>", "there is no colour pink")]
    [InlineData("<image colour=\"nihgt\"/>", "there is no colour nihgt; is it night?")]
    [InlineData("<text font=\"huge\"/>", "there is no font huge")]
    [InlineData("<image glow=\"1\"/>", "<image> has no 'glow'")]
    [InlineData("<image widht=\"1\"/>", "<image> has no 'widht'; is it width?")]
    [InlineData("<image style=\"plain\"/>", "<image>, as kit.styles:")]
    [InlineData("<image left=\"wide\"/>", "'wide' is no number")]
    [InlineData("<image left=\"NaN\"/>", "'NaN' is no number")]
    [InlineData("<image left=\"0\" right=\"0\" width=\"9\"/>", "held at both edges")]
    [InlineData("<image><Glow/></image>", "there is no component Glow")]
    [InlineData("<image key=\"Icon\"/>", "line 2 has the same key, Icon")]
    [InlineData("<button clicked=\"Explode\"/>", "no component with a public method Explode")]
    [InlineData("<image><TestView>{ \"Numbers\": [1, \"x\"] }</TestView></image>", "Numbers[1]")]
    public void What_is_wrong_is_named_with_file_and_line(string element, string problem)
    {
        var error = Assert.Throws<ContentException>(() => Read($"<view>\n<image key=\"Icon\"/>\n{element}\n</view>"));

        Assert.StartsWith("Screen.xml:3: ", error.Message);
        Assert.Contains(problem, error.Message);
    }

    [Fact]
    public void What_is_wrong_in_the_styles_is_named_too()
    {
        // The font is the third line of Styles, and swapping one attribute for another keeps the
        // line count, hence kit.styles:3.
        var error = Assert.Throws<ContentException>(() => Create(".styles", Styles.Replace("line=\"36\"", "bold=\"very\""), "kit.styles"));

        Assert.Equal("kit.styles:3: true or false belongs here, not 'very'", error.Message);
    }

    [Fact]
    public void Elements_get_their_parts_styles_places_and_calls()
    {
        using var stage = new CanvasStage();
        var view = Lifetime.Instantiate(Read("""
            <view>
              <button key="OK" style="large" text="确定" right="32" bottom="24" clicked="view.Remember(7)" Caption.key="Words">
                <image width="32" name="Extra"/>
              </button>
              <TestView>{ "Numbers": [3, 4], "Target": "#OK" }</TestView>
            </view>
            """), stage.Canvas.Transform);
        stage.Run();
        var root = view.GetComponent<TestView>()!;
        var button = (Button)root.Elements[0];

        Assert.Equal(["Words", "OK"], root.Keys.Order(StringComparer.Ordinal).Reverse());
        // The width 160 comes from the button element; the height 96 comes from the style large,
        // which beats the element's 72.
        Assert.Equal(new(160, 96), button.RectTransform.Rect.Size);
        // The left edge follows from right="32": 1728 + 160 + 32 = 1920, the width of the stage.
        Assert.Equal(new(1728, 24), ScreenSpace.ToScreen(button.RectTransform, button.RectTransform.Rect.Min),
            (a, b) => (a - b).Length() < 0.01f);
        Assert.Equal("确定", button.Text);
        Assert.True(button.Caption!.Font.Bold);
        // Face is marked as the slot, so a child written inside the button lands there and not
        // directly under the button.
        Assert.Equal("Face", button.Transform.Find("Face/Extra")!.Parent!.Name);
        Assert.Equal([3, 4], root.Numbers);
        Assert.Same(button, root.Target);

        // The button spans 1728 to 1888 across and 24 to 120 up from the bottom, so y = 1000 hits
        // it because Tap counts from the top.
        stage.Tap(1800, 1000);
        Assert.Equal([7], root.Remembered);
    }

    [Fact]
    public void A_value_may_stand_before_its_bounds_and_options_and_is_no_news()
    {
        // Both controls name their value before what gives it room: 50 needs maxValue, and index 1
        // needs the second option. The handler stands before the value too, yet setting the value
        // mustn't call it.
        var view = Read("""
            <view>
              <slider key="Loudness" valueChanged="view.Remember(1)" value="50" maxValue="100"/>
              <dropdown key="Chapter" value="1" options="旧港|石桥"/>
            </view>
            """).GetComponent<TestView>()!;

        Assert.Equal(50, ((Slider)view.Elements[0]).Value);
        Assert.Equal(1, ((Dropdown)view.Elements[1]).Value);
        Assert.Empty(view.Remembered);
    }

    string IAssetResolver.FindGuid(AuthoredValue reference) => "";

    /// <summary>
    /// Answers a request for a style sheet whatever its reference says. Others are refused with an
    /// error made by the reference, which supplies file and line.
    /// </summary>
    EngineObject? IAssetResolver.Find(AuthoredValue reference, Type type) =>
        type == typeof(StyleSheet) ? Create(".styles", Styles, "kit.styles")
            : throw reference.Error($"there is no asset {reference.Text}");

    private GameObject Read(string xml) => (GameObject)Create(".xml", xml, "Screen.xml");

    private EngineObject Create(string kind, string text, string file) =>
        AssetKind.Find(kind)!.Create(AssetKind.Find(kind)!.Prepare(Encoding.UTF8.GetBytes(text), file), this);
}

public sealed class TestView : UiBehaviour, IViewRoot
{
    public List<int> Numbers = [];
    public Button? Target;
    public List<string> Keys = [];
    public List<UiBehaviour> Elements = [];
    public List<int> Remembered = [];

    /// <summary>
    /// Appends, so a second call on the same view would double the keys and break the assertion
    /// that expects exactly two.
    /// </summary>
    public void SetElements(IReadOnlyList<KeyedElement> elements)
    {
        Keys.AddRange(elements.Select(element => element.Key));
        Elements.AddRange(elements.Select(element => element.Control));
    }

    public void Remember(int number) => Remembered.Add(number);
}
