using System.Diagnostics;
using Engine.Canvas;
using Engine.Input;
using Engine.Objects;
using Framework.App;
using Framework.Ui;
using Game.Data;
using Game.Screens;
using Orvek.UIControls;

namespace Game.Tests;

/// <summary>A test that opens screens over the city of a player who has won the first level, and touches them.</summary>
public abstract class ScreenJourney : Journey
{
    protected ScreenJourney()
    {
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        Login();
        WaitFor("the city", () => IsInCity() && !IsOpen(UIDefines.CombatLoading));
        Cards = Scene.FindComponent<CardDataManager>(true)!;
        Items = Scene.FindComponent<ItemDataManager>(true)!;
    }

    protected static SceneNode Scene => SceneManager.Instance!.FocusScene!;

    protected CardDataManager Cards { get; }

    protected ItemDataManager Items { get; }

    protected void Give(params List<ItemInfo> items) => items.ForEach(item => Items.Update(item, true));

    protected static T Open<T>(UIKey key, object? argument = null) where T : AbstractUiBusiness
    {
        var watch = Stopwatch.StartNew();
        UIHelper.Show(Scene, key, argument);
        WaitFor(key.Name, () => IsOpen(key));
        TestContext.Current.SendDiagnosticMessage($"{key.Name} was there after {watch.Elapsed.TotalMilliseconds:0} ms.");
        return WaitForScreen<T>(key);
    }

    /// <summary>Waits until a screen is open and has its pictures.</summary>
    protected static T WaitForScreen<T>(UIKey key) where T : AbstractUiBusiness
    {
        UiNode? screen = null;
        WaitFor(key.Name, () => UIHelper.GetWindow(Scene, false)!.HasName(key.Name, out screen) && screen.runner.Started);
        Run(30);
        return (T)screen!.VM!;
    }

    protected static RectTransform Find(AbstractUiBusiness screen, string key) =>
        ((UiElement)screen.View!.FindUiele(key)!).Element!.RectTransform;

    /// <summary>An element of an item in a list, which shows the record with this index.</summary>
    protected static RectTransform Find(RectTransform list, int index, string key) =>
        list.GetChild(index + 1).GetComponent<UiListcell>()!.Listitem!.elements.Find(key)!.Element!.RectTransform;

    protected static string Text(AbstractUiBusiness screen, string key) => Find(screen, key).GetComponent<Label>()!.Text;

    protected static Rect ScreenOf(RectTransform area)
    {
        var (low, high) = (ScreenSpace.ToScreen(area, area.Rect.Min), ScreenSpace.ToScreen(area, area.Rect.Max));
        return new(low.X, low.Y, high.X - low.X, high.Y - low.Y);
    }

    /// <summary>Puts a finger on the screen, takes it along some points and lifts it there.</summary>
    protected static void Touch(params ReadOnlySpan<float2> way) => Touch(1, way);

    /// <inheritdoc cref="Touch(ReadOnlySpan{float2})"/>
    /// <param name="frames">The frames for which the finger rests before it moves.</param>
    /// <param name="way">The points in pixels.</param>
    protected static void Touch(int frames, ReadOnlySpan<float2> way)
    {
        InputQueue.PutFinger(1, way[0]);
        Run(frames);
        for (var i = 1; i < way.Length; i++)
        {
            // Hands begin a drag with a small movement. This one goes across the list of cards, which takes a card out of it.
            InputQueue.MoveFinger(1, way[i - 1] + new float2(way[i].X > way[i - 1].X ? 20 : -20, 0));
            RunFrame();
            InputQueue.MoveFinger(1, way[i]);
            RunFrame();
        }
        InputQueue.LiftFinger(1);
        RunFrame();
    }
}
