/*
 * Holds the keys of UIDefines against the views among the assets, in both directions. It reports a
 * screen without a mount to hang on, a panel that nothing opens, and a tab whose view doesn't
 * exist. Tabs are gathered first, because a screen that a tab shows needs no mount.
 */
using Engine.Content;
using Engine.Objects;
using Framework.Ui;
using Game.Screens;
using Orvek.UIControls;

namespace Tools;

/// <summary>
/// The game knows each screen by a key. It hangs on a mount of the view around it, or on the one beside the tab that shows it.
/// </summary>
public sealed class ScreenMounts : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        UIDefines.Init();
        var tabs = content.Assets.SelectMany(FindTabs).ToList();
        // Keys without a view are passed over here. A mount in the screen's own view doesn't
        // count, since it can't hang on itself.
        var lost = from key in UIKey.All
                   let view = content.Find(key.Name)
                   where view != null && !tabs.Exists(tab => tab.Screen == key.Name)
                       && !content.Assets.Exists(other => other != view && HasMount(other, key.Layer))
                   select $"{view}: no other view has the mount {key.Layer.Mount}, on which this screen is shown";
        var known = UIKey.All.Select(key => key.Name).ToHashSet();
        // Keys that still lack a view are the ones to suggest for an unknown address.
        var unused = known.Where(name => content.Find(name) == null).ToList();
        var windows = content.Records.Select(one => one.Record).OfType<UiWindowWrapper>()
            .Select(window => window.View?.Guid).ToHashSet();
        // A panel may also be opened by a window record that refers to its guid. Without any
        // window records, no panel is reported.
        var unknown = from source in content.Assets
                      let view = ViewOf(source)
                      where windows.Count > 0 && view is UiPanel && !known.Contains(source.Address) && !windows.Contains(source.Guid)
                      select $"{source}: nothing can open this screen before game/screens/UIDefines.cs has a line for {source.Address}"
                          + Spelling.Suggest(source.Address, unused);
        return lost.Concat(unknown).Concat(
            from tab in tabs
            where content.Find(tab.Screen) == null
            select $"{tab.Host}: there is no view {tab.Screen}, which a tab shows");
    }

    private static bool HasMount(AssetSource source, UiLayer layer) =>
        ViewOf(source)?.Mounts.Exists(mount => mount.Key == layer.Mount) == true;

    /// <summary>
    /// Only direct children of the strip with a UiTabItem are tabs; the key of each is the name of
    /// its screen.
    /// </summary>
    private static IEnumerable<(AssetSource Host, string Screen)> FindTabs(AssetSource source) =>
        from component in ViewOf(source)?.UiComponents ?? []
        let strip = (component as UiTabSubuiManager)?.tab
        where strip != null
        from i in Enumerable.Range(0, strip.Transform.ChildCount)
        let tab = strip.Transform.GetChild(i).GetComponent<UiTabItem>()
        where tab != null
        select (source, tab.Key);

    /// <summary>
    /// Looks at the root object alone, so views deeper in an asset don't count.
    /// </summary>
    private static UiViewComponent? ViewOf(AssetSource source) => (source.Asset as GameObject)?.GetComponent<UiViewComponent>();
}
