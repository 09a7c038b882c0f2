/*
 * Checks by reflection that classes of screens and items are named after their bases and that the
 * keys in UIDefines lead somewhere, then tries tweens and the placing of signs and descriptions on
 * bare objects. The tween tests hold a FastClock and turn the frame loop themselves. Tests that
 * create objects destroy them at the end, since the scene is shared.
 */
using Engine.Canvas;
using Engine.Objects;
using Engine.Tests;
using Framework.Ui;
using Game.Screens;
using Tests.Shared;

namespace Game.Tests;

public class ScreenTests
{
    /// <summary>Under another name it would never be used, and an empty one would take its place.</summary>
    [Fact]
    public void Every_class_of_a_screen_or_an_item_is_named_after_it() => Assert.All(typeof(UIDefines).Assembly.GetTypes(), type =>
    {
        // Cuts off the suffix that .NET adds to the names of generic types; a type without a base
        // gives an empty name and is passed over. A base called ShopViewBase, for example, asks
        // for a class called ShopView.
        var made = type.BaseType?.Name.Split('`')[0] ?? "";
        if (made.EndsWith("ViewBase", StringComparison.Ordinal) || made.EndsWith("ItemBusinessBase", StringComparison.Ordinal))
            Assert.Equal(made[..^"Base".Length], type.Name);
    });

    [Fact]
    public void Every_screen_has_a_key_that_opens_it_or_says_that_it_is_missing() => Assert.All(typeof(UIDefines).GetFields(), field =>
    {
        var key = Assert.IsType<UIKey>(field.GetValue(null));
        // Creating a screen may fail, but only with a message that contains the key's name, so
        // that a missing screen can be recognised.
        var problem = Record.Exception(() => key.BusinessProvider!.Create());
        Assert.True(problem == null || problem.Message.Contains(key.Name));
    });

    [Fact]
    public void A_window_that_has_shrunk_away_is_whole_for_its_next_opening()
    {
        using var clock = new FastClock();
        var screen = new GameObject("Screen");
        var box = new GameObject("Box", screen).AddComponent<RectTransform>();
        var opacity = 1f;
        // The callback sees the window at opacity 0 and hides the screen. Opacity and size must be
        // back at 1 afterwards, so the restored window isn't seen.
        TweenHelper.ClosePopupWindow(box, null, () =>
        {
            opacity = box.GetComponent<CanvasGroup>()!.Alpha;
            screen.SetActive(false);
        });
        foreach (var _ in Waiting.Until("The end of the window", () => !screen.IsActive))
            FrameLoop.Run();
        Assert.Equal(0, opacity);
        Assert.Equal(1, box.GetComponent<CanvasGroup>()!.Alpha);
        Assert.Equal(float3.One, box.LocalScale);
        Lifetime.DestroyNow(screen);
    }

    /// <summary>Bubbles are used again for other buildings.</summary>
    [Theory]
    [InlineData(5)]
    [InlineData(60)]
    public void A_bubble_that_is_given_back_while_it_is_hidden_is_whole_for_its_next_building(int frames)
    {
        using var clock = new FastClock();
        var bubble = new GameObject("Bubble").AddComponent<RectTransform>();
        TweenHelper.CloseCityUIBubbleTips(bubble, 0.3f, null);
        Run(frames);
        TweenHelper.ResetCanvasGroup(bubble);
        // If the reset left the closing tween running, these frames would let it fade the bubble
        // again.
        Run(60);
        Assert.Equal(1, bubble.GetComponent<CanvasGroup>()!.Alpha);
        Assert.Equal(float3.One, bubble.LocalScale);
        Lifetime.DestroyNow(bubble.GameObject);

        static void Run(int frames)
        {
            for (var frame = 0; frame < frames; frame++)
                FrameLoop.Run();
        }
    }

    [Fact]
    public void The_time_over_a_building_stays_near_it_among_other_signs()
    {
        var window = new GameObject("Window").AddComponent<RectTransform>();
        window.SizeDelta = new(1920, 1080);
        var places = new SignPlaces(window);
        places.BeginFrame();
        // It doesn't fit between these two. Under the second one there is room at once, above it only much farther up.
        Assert.NotNull(places.Take(new(-265, -120, 0), new(270, 200)));
        // Both signs must get a place, or they would not stand in the way of the next one.
        Assert.NotNull(places.Take(new(200, 60, 0), new(126, 54)));
        // The sign asks for the origin and may move down by at most 40.
        var time = places.Take(default, new(255, 70), isTime: true);
        Assert.InRange(time!.Value.Y, -40, 0);
        Lifetime.DestroyNow(window.GameObject);
    }

    /// <summary>The description stands beside the tower, on the side that has more room, above the console and within the screen.</summary>
    [Theory]
    [InlineData(-600, 0, 400, 320, -200)]
    [InlineData(700, 0, 400, -320, -200)]
    [InlineData(-300, -200, 400, 320, -25)]
    [InlineData(-600, 500, 400, 320, -360)]
    [InlineData(-900, -500, 400, 320, -40)]
    public void The_description_of_a_tower_is_seen_whole(float x, float y, float height, float toX, float toY) =>
        Assert.Equal(new(toX, toY), BuildDescriptionPanelView.FindPlace(new(x, y), new(400, height), new(1920, 1080), 0));
}
