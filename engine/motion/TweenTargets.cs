/*
 * Builds tweens that read and write one property of an object through a pair of lambdas. Creating
 * one already queues it for the next frame, and its start value is read only at its first step, so
 * a part of a sequence starts from what earlier parts left. The object is also handed over as
 * target, which ends the tween once it is destroyed.
 */
using Engine.Canvas;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Motion;

/// <summary>Tweens of what objects have.</summary>
public static class TweenTargets
{
    public static Tween TweenPosition(this Transform transform, float3 goal, float seconds) =>
        new ValueTween<float3>(transform, () => transform.Position, value => transform.Position = value, goal, seconds, Mathematics.Lerp);

    /// <summary>
    /// Writes all three coordinates each step, so it overrides the y of a TweenLocalY that was
    /// created before it and runs alongside.
    /// </summary>
    public static Tween TweenLocalPosition(this Transform transform, float3 goal, float seconds) => new ValueTween<float3>(
        transform, () => transform.LocalPosition, value => transform.LocalPosition = value, goal, seconds, Mathematics.Lerp);

    /// <summary>Moves only the y of the local position.</summary>
    public static Tween TweenLocalY(this Transform transform, float goal, float seconds) => new ValueTween<float>(transform,
        () => transform.LocalPosition.Y, value => transform.LocalPosition = transform.LocalPosition with { Y = value },
        goal, seconds, Mathematics.Lerp);

    public static Tween TweenScale(this Transform transform, float3 goal, float seconds) => new ValueTween<float3>(
        transform, () => transform.LocalScale, value => transform.LocalScale = value, goal, seconds, Mathematics.Lerp);

    /// <summary>
    /// Axes still start from their own values: from (1, 2, 1) to 3, half the way gives (2, 2.5, 2).
    /// </summary>
    public static Tween TweenScale(this Transform transform, float goal, float seconds) => transform.TweenScale(new float3(goal), seconds);

    /// <summary>Interpolates along the shorter arc.</summary>
    public static Tween TweenLocalRotation(this Transform transform, Quaternion goal, float seconds) => new ValueTween<Quaternion>(
        transform, () => transform.LocalRotation, value => transform.LocalRotation = value, goal, seconds, Mathematics.Slerp);

    /// <summary>
    /// The goal isn't clamped here, and the last step writes it exactly.
    /// </summary>
    public static Tween TweenOpacity(this CanvasGroup group, float goal, float seconds) =>
        new ValueTween<float>(group, () => group.Alpha, value => group.Alpha = value, goal, seconds, Mathematics.Lerp);
}
