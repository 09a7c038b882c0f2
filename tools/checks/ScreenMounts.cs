using Engine.Objects;
using Framework.Ui;
using Game.Screens;
using Orvek.UIControls;

namespace Tools;

/// <summary>A screen hangs on a mount of the view around it.</summary>
public sealed class ScreenMounts : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        UIDefines.Init();
        var tabs = content.Assets.SelectMany(FindTabs).ToHashSet();
        return from key in UIKey.All
               let view = content.Find(key.Name)
               where view != null && !tabs.Contains(key.Name) && !content.Assets.Exists(other => other != view && HasMount(other, key.Layer))
               select $"{view}: no other view has the mount {key.Layer.Mount}, on which this screen is shown";
    }

    private static bool HasMount(AssetSource source, UiLayer layer) => ViewOf(source)?.Mounts.Exists(mount => mount.Key == layer.Mount) == true;

    /// <summary>The screens that a strip of tabs shows on the mount that it names.</summary>
    private static IEnumerable<string> FindTabs(AssetSource source) =>
        from component in ViewOf(source)?.UiComponents ?? []
        let strip = (component as UiTabSubuiManager)?.tab
        where strip != null
        from i in Enumerable.Range(0, strip.Transform.ChildCount)
        select strip.Transform.GetChild(i).GetComponent<UiTabItem>()?.Key;

    private static UiViewComponent? ViewOf(AssetSource source) => (source.Asset as GameObject)?.GetComponent<UiViewComponent>();
}
