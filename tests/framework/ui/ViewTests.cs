/*
 * Checks three things about views on a UiStage: the sorting of nested canvases, the choice of one
 * background, and closing with a fade. The fade test counts on the stage's default frame of 1/60
 * second.
 */
using Engine.Canvas;
using Engine.Objects;
using Framework.Ui;

namespace Framework.Tests.Ui;

public sealed class ViewTests : IDisposable
{
    private readonly UiStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void A_canvas_lies_at_its_distance_over_the_one_above()
    {
        var outer = Add(_stage.Root.GameObject, 10);
        var inner = Add(outer.GameObject, 3);
        var innermost = Add(inner.GameObject, 4);
        outer.SetLayer(5, true);
        // The outer one gets 5 + 10 = 15. Both others add their own distance to that 15, giving 18
        // and 19; the innermost does not count from the middle one, which would give 22.
        Assert.Equal([15, 18, 19], new[] { outer, inner, innermost }.Select(one => one.GetComponent<UiCanvas>()!.SortingOrder));
        Assert.True(inner.GetComponent<UiCanvas>()!.HasOwnSorting && inner.GetComponent<CanvasRaycaster>() != null);

        static UiDepthComponent Add(GameObject parent, int distance)
        {
            var component = UiStage.Place<UiDepthComponent>(parent, 0, 0, 10, 10);
            component.BaseLayer = distance;
            return component;
        }
    }

    [Fact]
    public void One_background_is_shown_at_a_time()
    {
        var root = _stage.Root;
        root.Backgrounds = [new("a"), new("b"), new("c")];
        root.DefaultBackground = 1;
        root.SetBackgroundVisible(false);
        Assert.Equal("", Shown());
        root.SetBackground(2);
        Assert.Equal("c", Shown());
        root.SetBackgroundVisible(false);
        Assert.Equal("", Shown());
        // The choice made earlier is kept while hidden, so "c" returns and not the default.
        root.SetBackgroundVisible(true);
        Assert.Equal("c", Shown());
        // There is no background 7, so the default at index 1 is shown.
        root.SetBackground(7);
        Assert.Equal("b", Shown());
        Assert.Equal(1080, root.UiStandard);

        string Shown() => string.Concat(root.Backgrounds.Where(one => one.IsActive).Select(one => one.Name));
    }

    [Fact]
    public void A_screen_fades_out_before_it_closes()
    {
        var key = _stage.Declare<TestScreen>("Fading", EnumUiType.Normal);
        var view = UiStage.MakeView();
        var fade = UiStage.Fill(new GameObject("Fade", view)).AddComponent<UiTweenComponent>();
        // The tween sits on a child but fades the whole view.
        fade.target = view.Transform;
        fade.Asset = new()
        {
            data = new()
            {
                Action = new()
                {
                    _Actions = [new UiTweenActionSequence { _Actions = [new UiTweenAlpha { fromValue = 1, Duration = 0.2f }] }],
                },
            }
        };
        view.GetComponent<UiViewComponent>()!.elements.elements.Add(new(fade, null, "") { Key = "FadeOut" });
        // Replaces the empty view that Declare provided under the same name.
        _stage.Catalog.Provide("Fading", view);

        for (var round = 0; round < 3; round++)
        {
            var handle = UIHelper.Show(_stage.Focus, key)!;
            handle.Close(fade: true);
            // Asking twice must not start the fade again: after 6 frames, 0.1 of 0.2 seconds, it
            // is still visible, and after 14, about 0.23, it is gone.
            handle.Close(fade: true);
            _stage.Run(6);
            Assert.True(handle.Visible);
            _stage.Run(8);
            Assert.False(handle.Visible);

            // One that is opened again meanwhile stays.
            UIHelper.Show(_stage.Focus, key);
            handle.Close(fade: true);
            _stage.Run(3);
            // Closes at once in the middle of the fade. The screen shown next must outlast the 20
            // frames, about 0.33 seconds, in which the old fade would have ended.
            handle.Close();
            UIHelper.Show(_stage.Focus, key);
            _stage.Run(20);
            Assert.True(handle.Visible);
            // Leaves the screen closed, so the next round starts as the first did.
            handle.Close();
        }
        Assert.Empty(_stage.Journal.Errors);
    }
}
