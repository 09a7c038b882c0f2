/*
 * Drives a UiStage through 5000 random steps and checks the tree of screens after each one.
 * Declare registers the keys, Do picks one action, Check walks both windows, and Finish shows that
 * plain opening and closing still work. Screens call Interfere through the static hook
 * TestScreen.Told, and it may run Do again inside the step that is under way, with _depth as the
 * limit. The choices come from one seeded generator, and _steps holds what led up to a failure.
 */
using Framework.App;
using Framework.Base;
using Framework.Ui;

namespace Framework.Tests.Ui;

/// <summary>
/// Screens of all kinds open, close, go back and change scenes in any order. Some load late, and some open or close others, or themselves,
/// while they start, end or hear of another argument.
/// </summary>
public sealed class RandomScreensTests
{
    /// <summary>
    /// Parts of messages that count as a proper refusal of a step. Try swallows exceptions that
    /// contain one and Check lets such journal lines pass, so a wider text here hides more
    /// failures.
    /// </summary>
    private static readonly string[] StatedErrors =
        ["There is No Page while opening ", "There is No Page", "PageStack Is Empty",
            " is not the top page current top page is ", "Close Null UI"];

    /// <summary>
    /// Each handle is held once, up to 40. Closed ones stay in the list, so later steps also act on
    /// screens that are gone.
    /// </summary>
    private readonly List<IUiHandle> _handles = [];
    private readonly List<UIKey> _keys = [];
    private readonly List<string> _steps = [];
    private UiStage _stage = null!;
    private Random _random = null!;
    private int _depth;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(113)]
    public void Any_order_of_opening_and_closing_stays_sound(int seed)
    {
        _random = new(seed);
        _stage = new();
        try
        {
            Declare();
            TestScreen.Told = Interfere;
            for (var step = 0; step < 5000; step++)
            {
                Do();
                Check();
            }
            Finish();
        }
        catch (Exception exception) when (exception is not Xunit.Sdk.IAssertionException)
        {
            Assert.Fail($"{exception}\nThe last steps: {string.Join(", ", _steps.TakeLast(10))}");
        }
        finally
        {
            // The hook is static, so it is cleared even after a failure, and before the stage is
            // disposed, so that screens no longer call back into this test.
            TestScreen.Told = null;
            _stage.Dispose();
        }
        Assert.Empty(_stage.Catalog.Held);
    }

    private void Declare()
    {
        foreach (var type in Enum.GetValues<EnumUiType>())
        {
            for (var i = 0; i < 4; i++)
            {
                // The number picks the variant: 0 has no view ready and waits for an answer, 1 is
                // multi, 2 is global and 3 goes to the top layer, while Subui stays in Inner.
                // Answer relies on four keys to a type in this order.
                var layer = type == EnumUiType.Subui ? new UiLayer("Inner") : i == 3 ? UiLayers.Top : null;
                var name = $"{type}{i}";
                _keys.Add(_stage.Declare<TestScreen>(name, type, layer, global: i == 2, multi: i == 1, hasView: i != 0));
                if (i != 0)
                    _stage.Catalog.Provide(name, () => UiStage.MakeFadingView("Inner"));
            }
        }
    }

    private void Do()
    {
        var key = _keys[_random.Next(_keys.Count)];
        var context = _random.Next(3) > 0 && _handles.Count > 0
            ? (UiNode)_handles[_random.Next(_handles.Count)]
            : (RunnableNode)_stage.Focus;
        // A kept handle may be of a screen that no longer hangs under a scene or the app; the
        // focus then takes its place.
        if (context.FindParent<SceneNode>(true) == null && context.FindParent<AppNode>(true) == null)
            context = _stage.Focus;
        // Of the numbers 0 to 19, nine show and four close. A number whose guard fails matches no
        // case, for example 10 while no handle is kept, and the step does nothing.
        switch (_random.Next(20))
        {
            case < 9:
                Try($"show {key}", () => Keep(UIHelper.Show(context, key, _random.Next(3))));
                break;
            case < 13 when _handles.Count > 0:
                var index = _random.Next(_handles.Count);
                Try($"close {_handles[index]}", () => _handles[index].Close(_random.Next(2) == 0));
                break;
            case 13:
                Try($"hide {key}", () => UIHelper.Hide(context, key));
                break;
            case 14:
                Try("pop", () => _stage.Window.Pop());
                break;
            case 15:
                Try("to root", () => _stage.Window.ToRoot());
                break;
            // Scene changes and frames are left to the outer loop: inside Interfere _depth is at
            // least 1, so neither starts in the middle of another action.
            case 16 when _depth == 0 && _random.Next(3) == 0:
                Try("scene", () => SceneManager.Instance!.RunAsync(_stage.Focus.Name == "City" ? "Combat" : "City"));
                break;
            case 17:
                Answer();
                break;
            case > 17 when _depth == 0:
                _stage.Run();
                break;
        }
    }

    /// <summary>What a screen may do to others in the middle of things.</summary>
    private void Interfere(TestScreen screen, string moment)
    {
        // Goes on about once in six calls, and at most three deep, since it returns at _depth 3.
        if (moment is "init" or "destroy" || _depth > 2 || _random.Next(6) > 0)
            return;
        _depth++;
        if (_random.Next(2) == 0)
            Try($"{moment}: close itself", () => screen.Handle!.Close());
        else
            Do();
        _depth--;
    }

    private void Try(string what, Action action)
    {
        // Noted before the action runs, so a step that throws is in the list too.
        _steps.Add(what);
        try { action(); }
        catch (Exception exception) when (Array.Exists(StatedErrors, exception.Message.Contains)) { }
    }

    private void Keep(IUiHandle? handle)
    {
        if (handle != null && !_handles.Contains(handle))
            _handles.Add(handle);
        if (_handles.Count > 40)
            _handles.RemoveAt(0);
    }

    /// <summary>Answers one of the views that are still loading.</summary>
    private void Answer()
    {
        // Keys stand in fours, so 0, 4, 8, 12 and 16 are those without a ready view. This needs at
        // least five types.
        var key = _keys[_random.Next(5) * 4];
        if (_stage.Catalog.IsAwaited(key.Name))
            _stage.Catalog.Answer(key.Name, UiStage.MakeView("Inner"));
    }

    /// <summary>No screen is in two places, each one that is seen hangs in its parent, and only one page is seen.</summary>
    private void Check()
    {
        // One set serves both windows, so a screen that hangs in both is found as well.
        var seen = new HashSet<UiNode>();
        Check(_stage.App.Window!, seen);
        Check(_stage.Window, seen);
        // Only lines that speak of an exception, or the one about releasing what is not one's own,
        // are failures. The list is then emptied, so each step answers for its own lines.
        Assert.DoesNotContain(_stage.Journal.Errors, line => (line.Contains("Exception") || line == "不能释放不属于自己的资源")
            && !Array.Exists(StatedErrors, line.Contains));
        _stage.Journal.Errors.Clear();
    }

    private void Check(UiNode node, HashSet<UiNode> seen)
    {
        Assert.True(seen.Add(node), $"{node} is open twice after {string.Join(", ", _steps.TakeLast(10))}");
        var children = new List<UiNode>();
        node.GetComponents(children);
        // Counts direct children only, so pages under different parents may be seen together.
        var pages = children.Count(child => child is { UiType: EnumUiType.Newpage, Visible: true });
        Assert.True(pages <= 1, $"{pages} pages are seen after {string.Join(", ", _steps.TakeLast(10))}");
        foreach (var child in children)
        {
            Assert.Same(node, child.Context);
            Assert.False(child.Visible && !node.Visible);
            Check(child, seen);
        }
    }

    /// <summary>Everything can still be opened and closed.</summary>
    private void Finish()
    {
        TestScreen.Told = null;
        foreach (var late in _keys)
        {
            while (_stage.Catalog.IsAwaited(late.Name))
                _stage.Catalog.Answer(late.Name, UiStage.MakeView("Inner"));
        }
        SceneManager.Instance!.RunAsync(_stage.Focus.Name == "City" ? "Combat" : "City");
        foreach (var key in _keys)
        {
            if (key.Type == EnumUiType.Subui || key.IsGlobal)
                continue;
            var handle = UIHelper.Show(_stage.Focus, key)!;
            // Show returns the handle before a late view has come, so visibility is checked only
            // after the answer.
            while (_stage.Catalog.IsAwaited(key.Name))
                _stage.Catalog.Answer(key.Name, UiStage.MakeView("Inner"));
            Assert.True(handle.Visible, key.Name);
            handle.Close();
            Assert.False(handle.Visible, key.Name);
        }
    }
}
