/*
 * Scales and fades rectangles: popups that close, and bubbles that open and close. Each movement
 * is a TweenSequence in which a CanvasGroup, added if the target has none, fades while the scale
 * changes. The last sequence of each bubble is kept in a table, so that the next movement or a
 * reset can kill it. Closing popups aren't entered there.
 */
using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;
using Engine.Canvas;
using Engine.Motion;
using Engine.Objects;

namespace Game.Screens;

/// <summary>Animates closing popups, and the bubbles above buildings. The callbacks run at the end of the animations.</summary>
public static class TweenHelper
{
    /// <summary>
    /// A closing popup grows to 1.2 in 0.1 s, then shrinks to 0.6 in 0.2 s, and fades during all
    /// 0.3 s.
    /// </summary>
    private const float Swollen = 1.2f;
    private const float Shrunk = 0.6f;

    // The times are in seconds.
    private const float SwellTime = 0.1f;
    private const float ShrinkTime = 0.2f;

    /// <summary>The last animation of each bubble.</summary>
    private static readonly ConditionalWeakTable<RectTransform, Tween> Bubbles = [];

    public static void ClosePopupWindow(RectTransform target, RectTransform? background, Action? callback)
    {
        var sequence = new TweenSequence()
            .Append(target.TweenScale(Swollen, SwellTime))
            .Append(target.TweenScale(Shrunk, ShrinkTime).OnComplete(() =>
            {
                callback?.Invoke();
                // The closed screen is reused, so it must be visible when it opens again.
                if (target.GameObject.IsActiveInHierarchy)
                    return;
                // Set here because ResetCanvasGroup restores the scale only of targets in the
                // bubble table.
                target.LocalScale = new(1);
                ResetCanvasGroup(target);
                if (background != null)
                    ResetCanvasGroup(background);
            }))
            .Insert(0, GroupOf(target).TweenOpacity(0, SwellTime + ShrinkTime));
        // The background only fades, and keeps its size.
        if (background != null)
            sequence.Insert(0, GroupOf(background).TweenOpacity(0, SwellTime + ShrinkTime));
    }

    public static void OpenCityUIBubbleTips(
        RectTransform? target, float3 startScale, float3 endScale, float startOpacity, float endOpacity, float duration, Action? callback)
    {
        Require(target);
        target.LocalScale = startScale;
        GroupOf(target).Alpha = startOpacity;
        Move(target, endScale, endOpacity, duration, callback);
    }

    public static void CloseCityUIBubbleTips(RectTransform? target, float duration, Action? callback)
    {
        Require(target);
        // The default scale is zero. No start values are set, so a half-opened bubble shrinks from
        // its present size and opacity.
        Move(target, default, 0, duration, callback);
    }

    /// <summary>Makes a bubble visible in its full size before it is reused, and stops its animation.</summary>
    public static void ResetCanvasGroup(RectTransform target)
    {
        GroupOf(target).Alpha = 1;
        // A target that never moved as a bubble gets back its opacity, but keeps its scale.
        if (!Bubbles.TryGetValue(target, out var movement))
            return;
        movement.Kill();
        target.LocalScale = new(1);
    }

    private static void Move(RectTransform bubble, float3 scale, float opacity, float duration, Action? callback)
    {
        // Otherwise two sequences would set the same scale and opacity.
        if (Bubbles.TryGetValue(bubble, out var last))
            last.Kill();
        Bubbles.AddOrUpdate(bubble, new TweenSequence()
            .Append(bubble.TweenScale(scale, duration).OnComplete(() => callback?.Invoke()))
            .Insert(0, GroupOf(bubble).TweenOpacity(opacity, duration)));
    }

    private static CanvasGroup GroupOf(RectTransform target) =>
        target.GetComponent<CanvasGroup>() ?? target.GameObject.AddComponent<CanvasGroup>();

    private static void Require([NotNull] RectTransform? target)
    {
        if (target == null)
            throw new Exception("target不能为空。");
    }
}
