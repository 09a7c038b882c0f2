/*
 * Checks the properties through which a screen's business reaches its controls: texts, progress,
 * choices, pictures and colours. Open builds a view with a single control under the key "It",
 * shows it as a Screen and hands back both. A test then asks the screen for a property by
 * interface and key, changes one side and looks at the other. Events come back through Screen,
 * which writes them into Heard, and errors are read from the stage's journal. Counter is a
 * property of the tests' own that shows when marked properties are applied.
 */
using Engine.Canvas;
using Engine.Drawing;
using Framework.Assets;
using Framework.Ui;
using Tests.Shared;

namespace Framework.Tests.Ui;

/// <summary>A screen with one control, under the key "It", which its business reads, writes and hears of.</summary>
public sealed class BindingTests : IDisposable
{
    private readonly UiStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Texts_are_read_and_written_wherever_they_stand()
    {
        // The text carries a "_&" in front and a zero-width space at its end. Text drops only the
        // space, while Format drops both, so that it can go straight into string.Format.
        var label = Open<Label>(out var screen, it => it.Text = "_&生命 {0}\u200B");
        var text = screen.GetProperty<IUiText>("It")!;
        Assert.Equal("_&生命 {0}", text.Text);
        Assert.Equal("生命 {0}", text.Format);
        text.Text = string.Format(text.Format, 7);
        Assert.Equal("生命 7", label.Text);
        Assert.Same(text, screen.GetProperty<IUiText>("It"));
        // An element that is there but doesn't fit the interface gives null without an error; an
        // unknown key gives null and an error.
        Assert.Null(screen.GetProperty<IUiList>("It"));
        Assert.Empty(_stage.Journal.Errors);
        Assert.Null(screen.GetProperty<IUiText>("Other"));
        Assert.Equal("find uielement Other is null", _stage.Journal.ReadError());
    }

    /// <summary>Two properties of one element: hiding it by the one isn't undone by writing to the other.</summary>
    [Fact]
    public void An_element_stays_hidden_while_its_text_changes()
    {
        var field = Open<InputField>(out var screen);
        var (text, area) = (screen.GetProperty<IUiText>("It")!, screen.GetProperty<IUiRect>("It")!);
        area.Active = false;
        text.Text = "城";
        Assert.False(field.GameObject.IsActive);
        Assert.False(text.Active);
        Assert.Equal("城", field.Text);
        // The player's typing is newer than the "城" that the business wrote, so showing the
        // element again must not write the old text back.
        field.Text = "typed";
        text.Active = true;
        Assert.True(area.Active);
        Assert.Equal("typed", field.Text);
    }

    [Fact]
    public void A_slider_knows_its_part()
    {
        var slider = Open<Slider>(out var screen, it => (it.MinValue, it.MaxValue, it.Value) = (10, 20, 15));
        var progress = screen.GetProperty<IUiProgress>("It")!;
        // (15 - 10) / (20 - 10) = 0.5. The other way round, 0.25 gives 10 + 0.25 * 10 = 12.5.
        Assert.Equal(0.5f, progress.Progress);
        progress.Progress = 0.25f;
        Assert.Equal(12.5f, slider.Value);
        // One entry only: the value the slider started with isn't reported.
        Assert.Equal("It=12.5", screen.Heard);
    }

    [Fact]
    public void An_index_follows_the_players_choice()
    {
        var dropdown = Open<Dropdown>(out var screen);
        var (options, index) = (screen.GetProperty<IUiDropDown>("It")!, screen.GetProperty<IUiSelectedIndex>("It")!);
        options.Options = [new("a"), new("b"), new("c")];
        Assert.Equal(["a", "b", "c"], dropdown.Options.Select(option => option.Text));
        index.SelectedIndex = 2;
        // Stands for the player's choice. The property was last given 2, so it has to notice this
        // change, or the next line would be taken for a repetition and do nothing.
        dropdown.Value = 0;
        index.SelectedIndex = 2;
        Assert.Equal(2, dropdown.Value);
        // Choices are told whether the business or the control made them.
        Assert.Equal("It2It0It2", screen.Heard);
    }

    [Fact]
    public void A_property_is_applied_once_a_frame_however_often_it_is_marked()
    {
        Open<Label>(out var screen);
        var counter = new Counter();
        Assert.True(counter.Initialize("It", screen.View!.FindUiele("It"), screen, true));
        for (var frame = 1; frame <= 3; frame++)
        {
            counter.SetDirty();
            counter.SetDirty();
            // Runs on past the frame that applies the property, to show that a mark is used up and
            // not applied again.
            _stage.Run(2);
            Assert.Equal(frame, counter.Applied);
        }
        counter.SetDirty();
        // Destroying a property drops its pending mark, so the count stays at 3.
        counter.Destroy();
        _stage.Run();
        Assert.Equal(3, counter.Applied);
    }

    [Fact]
    public void An_element_that_fails_is_named_and_holds_up_no_other()
    {
        Open<Label>(out var screen);
        // The broken one comes first, so its exception is thrown before the other's turn.
        Counter[] counters = [new() { IsBroken = true }, new()];
        foreach (var counter in counters)
            Assert.True(counter.Initialize("It", screen.View!.FindUiele("It"), screen, true));
        // The second round shows that a failure neither removes the broken property nor keeps it
        // from being tried again.
        for (var frame = 1; frame <= 2; frame++)
        {
            foreach (var counter in counters)
                counter.SetDirty();
            _stage.Run();
            Assert.Equal(frame, counters[1].Applied);
            Assert.Contains("It is broken.", _stage.Journal.Errors[^1], StringComparison.Ordinal);
        }
    }

    [Fact]
    public void Only_the_last_of_two_pictures_is_shown_and_all_are_given_back()
    {
        var image = Open<Image>(out var screen, it => it.Sprite = new Sprite(new Texture2D(1, 1), new(0, 0, 1, 1)));
        var picture = screen.GetProperty<IUiImage>("It")!;
        // Hiding and showing must not clear a picture that came with the view and was never set
        // through the property.
        picture.Active = false;
        picture.Active = true;
        Assert.NotNull(image.Sprite);

        var (one, two) = (new Sprite(new Texture2D(1, 1), new(0, 0, 1, 1)), new Sprite(new Texture2D(1, 1), new(0, 0, 1, 1)));
        picture.Asset = "one";
        picture.Asset = "two";
        // "one" was asked for first and is still unanswered; the picture asked for last counts.
        _stage.Catalog.Answer("two", two);
        Assert.Same(two, image.Sprite);
        picture.Asset = "one";
        _stage.Catalog.Answer("one", one);
        Assert.Same(one, image.Sprite);
        // Setting the asset that is already shown must not start another load.
        var asked = _stage.Catalog.Loads.Count;
        picture.Asset = "one";
        Assert.Equal(asked, _stage.Catalog.Loads.Count);
        // Lists change their pictures while they scroll.
        Change();
        // The call before this one lets first-time allocations happen outside the measurement.
        // Both pictures are loaded by now, so Change gets them without a new answer and ends on
        // "one".
        Garbage.AssertNone(Change);
        Assert.Same(one, image.Sprite);
        // An empty asset clears the picture and also switches the image off, as an enabled one
        // without a sprite would show as a plain area.
        picture.Asset = "";
        Assert.Null(image.Sprite);
        Assert.False(image.Enabled);
        Assert.Empty(_stage.Journal.Errors);
        picture.Asset = "lost";
        _stage.Catalog.Answer("lost", null);
        Assert.Contains("lost", _stage.Journal.ReadError());
        // An element without a picture is no white area while its first one is coming.
        image.Enabled = true;
        picture.Asset = "late";
        Assert.False(image.Enabled);
        _stage.Catalog.Answer("late", one);
        Assert.Equal(one, image.Sprite);
        Assert.True(image.Enabled);

        void Change()
        {
            picture.Asset = "two";
            picture.Asset = "one";
        }
    }

    [Fact]
    public void A_picture_that_is_still_on_its_way_when_its_scene_ends_is_no_fault()
    {
        Open<Image>(out var screen);
        screen.GetProperty<IUiImage>("It")!.Asset = "late";
        // The load of "late" is still unanswered when its owner goes, and that must not be logged
        // as a failed one.
        screen.Context!.FindComponent<ResourcesCenter>(true)!.Destroy();
        Assert.Empty(_stage.Journal.Errors);
    }

    /// <summary>The state of a button chooses the picture of its ground, and the colour of its icon.</summary>
    [Fact]
    public void The_colour_of_a_button_is_that_of_its_ground()
    {
        // Ground and icon are separate images, so a colour that went to the wrong one would show.
        var button = Open<Button>(out var screen, it => (it.TargetGraphic, it.Glyph) = (Part(it), Part(it)));
        var picture = screen.GetProperty<IUiImage>("It")!;
        picture.Color = new(1, 0, 0, 1);
        Assert.Equal(picture.Color, button.TargetGraphic!.Colour);
        Assert.Equal(Colour.White, button.Glyph!.Colour);

        static Image Part(Button button) => UiStage.Place<Image>(button.GameObject, 0, 0, 10, 10);
    }

    [Fact]
    public void A_screens_argument_may_be_a_record_or_its_text()
    {
        Open<Label>(out var screen);
        screen.Parameter = new Order("铁", 2);
        Assert.True(screen.RequireParameter<Order>(out var order));
        screen.Parameter = """{ "Ware": "铁", "Count": 2 }""";
        // The same record is read from JSON; records compare by value, so Equal covers both
        // fields.
        Assert.True(screen.RequireParameter<Order>(out var read));
        Assert.Equal(order, read);
        // Nothing, a value of another type and broken JSON are refused by returning false, not by
        // throwing.
        foreach (var wrong in new object?[] { null, 7, "{" })
        {
            screen.Parameter = wrong;
            Assert.False(screen.RequireParameter(out order));
        }
        _stage.Journal.ReadError();
        // The parameter is still "{" here, and a value type is refused in the same way.
        Assert.False(screen.RequireParameter<DateTime>(out _));
        _stage.Journal.ReadError();
    }

    /// <summary>
    /// Shows a view with one control and returns that control as the open view finds it. The change
    /// runs before the view is provided, so its values count as those the view was made with and
    /// not as later edits.
    /// </summary>
    private T Open<T>(out Screen screen, Action<T>? change = null) where T : UiBehaviour, new()
    {
        var key = _stage.Declare<Screen>("Bound", EnumUiType.Normal);
        var view = UiStage.MakeView();
        var control = UiStage.Place<T>(view, 0, 0, 100, 100);
        change?.Invoke(control);
        view.GetComponent<UiViewComponent>()!.elements.elements.Add(new(control, null, "") { Key = "It" });
        _stage.Catalog.Provide("Bound", view);
        screen = (Screen)((UiNode)UIHelper.Show(_stage.Focus, key)!).VM!;
        _stage.Run();
        return ((UiView_Canvas)screen.View!).GetUiComponent<T>("It")!;
    }

    private sealed record Order(string Ware, int Count);

    /// <summary>
    /// Joins each event onto Heard, so that one string shows their number, order and values:
    /// "It=12.5" for progress, "It2" for a choice.
    /// </summary>
    private sealed class Screen : AbstractUiBusiness, IUiProgressValueHandler, IUiSelectedIndexEventHandler
    {
        public string Heard { get; private set; } = "";

        public void OnProgressValueChanged(string key, float value) => Heard += $"{key}={value}";

        public void OnSelectedIndex(string key, int index) => Heard += key + index;
    }

    /// <summary>
    /// Accepts any control and counts its runs. A broken one throws before it counts, so its
    /// Applied stays 0.
    /// </summary>
    private sealed class Counter : UiProperty
    {
        public bool IsBroken { get; init; }

        public int Applied { get; private set; }

        protected override bool Support(UiBehaviour? control) => true;

        protected override void Execute(UiBehaviour? control)
        {
            if (IsBroken)
                throw new InvalidOperationException("It is broken.");
            Applied++;
        }
    }
}
