using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;
using Orvek.UIControls;

namespace Framework.Ui;

/// <summary>Lets an item's tween play only while its list moves so fast.</summary>
public class ItemTweenSpeedCondition : IItemTweenCondition
{
    public NumberComparerFloat SpeedX;
    public LogicCombination Logic;
    public NumberComparerFloat SpeedY;

    public bool Pass(UiListitem item)
    {
        var speed = item.Context!.Speed;
        return LogicCombinationHelper.Combination(Logic, SpeedX.CompareBy(speed.X), SpeedY.CompareBy(speed.Y));
    }
}

/// <summary>Holds an item's tween at its beginning until some time after its list was filled.</summary>
public abstract class ItemTweenDelay : IItemTweenTimeEvaluator
{
    /// <summary>Seconds for each step.</summary>
    public float delay = 0.1f;

    /// <summary>Seconds at most.</summary>
    public float max = 1;

    /// <summary>The earliest time given to a tween. At 0 it would not have begun, and its item would flash up.</summary>
    private const float EarliestTime = 0.001f;

    public float EvaluateItemTime(UiListitem item, float time) =>
        MathF.Max(EarliestTime, MathF.Min(time, GameTime.Time - item.Context!.SetCountTime - MathF.Min(max, Delay(item))));

    protected abstract float Delay(UiListitem item);
}

/// <summary>Delays the tweens of a list's items one after another.</summary>
public class ItemTweenTimeEvaluatorDelay : ItemTweenDelay
{
    /// <summary>Seconds before the first one.</summary>
    public float start;

    /// <summary>How many items in a row begin together.</summary>
    public int indexDivide = 1;

    /// <summary>The number of items after which the delays begin again; below 2 never.</summary>
    public int indexMod;

    protected override float Delay(UiListitem item)
    {
        var step = indexDivide >= 2 ? item.Index / indexDivide : item.Index;
        return start + delay * (indexMod >= 2 ? step % indexMod : step);
    }
}

/// <summary>Delays an item's tween by its distance from a point of the list.</summary>
public class ItemTweenTimeEvaluatorDistanceDelay : ItemTweenDelay
{
    /// <summary>Kept for authors; it changes nothing.</summary>
    public float start;

    /// <summary>The reference point, as a part of the list's area.</summary>
    public float2 reference = new(0, 1);

    /// <summary>The distance that counts as one step.</summary>
    public float2 cell = new(100);

    protected override float Delay(UiListitem item)
    {
        var content = (RectTransform)item.Transform.Parent!.Parent!;
        var way = item.Transform.Parent.LocalPosition.xy() - (reference - content.Pivot) * content.Rect.Size;
        return (way / cell).Length() * delay;
    }
}
