/*
 * Searches the objects of each asset for controls and reports those that no touch reaches or that
 * make no sound. FindControls picks the controls, and the inner FindProblems judges each one by
 * its own components and the graphics below it.
 */
using Engine.Canvas;
using Engine.Objects;
using Orvek.UIControls;

namespace Tools;

/// <summary>What can be pressed has something that takes the touch, unless that is switched off, and is heard.</summary>
public sealed class Controls : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content) =>
        from source in content.Assets
        from control in FindControls(source.Asset as GameObject)
        from problem in FindProblems(control)
        select $"{source}: {control.Transform.Parent?.Name}/{control.Name} {problem}";

    private static IEnumerable<UiBehaviour> FindControls(GameObject? asset)
    {
        var controls = new List<UiBehaviour>();
        // Parts that are switched off count as well, since they may be shown later. An asset that
        // is no GameObject leaves the list empty.
        asset?.GetComponentsInChildren(controls, includeInactive: true);
        return controls.Where(control => control is ButtonBase or Toggle or UiTab or UiList { MaxSelection: > 0 });
    }

    private static IEnumerable<string> FindProblems(UiBehaviour control)
    {
        var graphics = new List<Graphic>();
        control.GameObject.GetComponentsInChildren(graphics, includeInactive: true);
        // Any graphic on the control itself is enough, even one that takes no touches; without
        // one, some graphic below must be a raycast target.
        if (control.GetComponent<Graphic>() == null && !graphics.Exists(graphic => graphic.IsRaycastTarget))
            yield return "can't be touched: it needs a <TouchArea/>";
        var isHeard = control is UiList || control.GetComponent<UiSound>() != null || graphics is [TouchArea { LetsThrough: true }, ..];
        if (!isHeard)
            yield return "is silent: it needs a <UiSound/>";
    }
}
