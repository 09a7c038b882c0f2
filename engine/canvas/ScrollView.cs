using Engine.Machine;
using Engine.Motion;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>
/// Shows a part of contents that are larger than itself. A finger drags them, they glide on, and spring back where they have an end.
/// </summary>
public sealed class ScrollView : UiBehaviour, IPrepareDragHandler, IBeginDragHandler, IDragHandler, IEndDragHandler, IScrollHandler
{
    /// <summary>The part of its speed that a glide still has after a second.</summary>
    private const float Slide = 0.13f;

    /// <summary>The speed, in units a second, below which a glide ends.</summary>
    private const float Standstill = 4;

    /// <summary>How fast the contents follow the wheel and spring back: this many times their distance in a second.</summary>
    private const float Spring = 14;

    private const float UnitsPerNotch = 144;

    /// <summary>Seconds that the bars stay after the last movement.</summary>
    private const float BarSeconds = 0.8f;

    private const float BarFadeSeconds = 0.2f;

    /// <summary>The least length of a scroll bar's mark in units.</summary>
    private const float ShortestMark = 32;

    [NonSerialized]
    private float2 _grip, _start, _wheel, _lastPosition;

    [NonSerialized]
    private (float2 Position, float2 Content, float2 Viewport) _told;

    [NonSerialized]
    private double _lastSeconds, _lastMovement = double.NegativeInfinity;

    /// <summary>The touch that moves the contents. Others change nothing until it is over.</summary>
    [NonSerialized]
    private int? _finger;

    /// <summary>The scroll view around this one, which follows the finger when this one can't move that way.</summary>
    [NonSerialized]
    private ScrollView? _outer;

    [NonSerialized]
    private Tween? _scrolling;

    /// <summary>The visible part. Without one it is the object itself.</summary>
    public RectTransform? Viewport { get; set; }

    /// <summary>What moves, a child of the viewport.</summary>
    public RectTransform? Content { get; set; }

    public bool IsHorizontal { get; set; }
    public bool IsVertical { get; set; } = true;

    /// <summary>The mark of the horizontal scroll bar, in its track. It is shown while the contents move.</summary>
    public RectTransform? HorizontalBar { get; set; }
    public RectTransform? VerticalBar { get; set; }

    /// <summary>Units a second. Setting it to 0 ends a glide.</summary>
    public float2 Velocity { get; set; }

    /// <summary>Whether the contents are on their way to a part that <see cref="ScrollTo"/> shows.</summary>
    public bool IsScrolling => _scrolling is { IsAlive: true };

    /// <summary>Raised whenever the contents or the viewport have moved or changed their size, by whatever cause.</summary>
    public UiEvent<float2> ValueChanged { get; } = new();

    /// <summary>The place of the viewport over the contents, from (0, 0) at the lower left to (1, 1). (0, 1) is the upper left.</summary>
    public float2 NormalizedPosition
    {
        get
        {
            var (free, gap) = (View.Size - ContentArea.Size, ContentArea.Min - View.Min);
            return new(free.X < 0 ? Math.Clamp(gap.X / free.X, 0, 1) : 0, free.Y < 0 ? Math.Clamp(gap.Y / free.Y, 0, 1) : 1);
        }
        set
        {
            if (Content == null)
                return;
            Rest();
            Show(value);
        }
    }

    /// <summary>The normalized position that shows a part of the contents in the middle, as far as their ends allow.</summary>
    public float2 FindPosition(RectTransform part)
    {
        var middle = Window.ToLocal(part.ToWorld(new(part.Rect.Center, 0)));
        var free = ContentArea.Size - View.Size;
        var before = new float2(middle.X, middle.Y) - ContentArea.Min - View.Size / 2;
        return new(free.X > 0 ? Math.Clamp(before.X / free.X, 0, 1) : 0, free.Y > 0 ? Math.Clamp(before.Y / free.Y, 0, 1) : 1);
    }

    /// <summary>
    /// Scrolls a part of the contents into the middle, at once or in some seconds, unless a finger or the wheel comes between.
    /// </summary>
    public void ScrollTo(RectTransform part, float seconds = 0)
    {
        var (from, to) = (NormalizedPosition, FindPosition(part));
        NormalizedPosition = seconds > 0 ? from : to;
        if (seconds > 0)
            _scrolling = Tween.Run(0, 1, seconds, way => Show(float2.Lerp(from, to, way)));
    }

    private RectTransform Window => Viewport ?? RectTransform;
    private ScrollView? Around => Transform.Parent?.GameObject.GetComponentInParent<ScrollView>();
    private Rect View => Window.Rect;

    private Rect ContentArea
    {
        get
        {
            if (Content == null)
                return View;
            var (rect, place, scale) = (Content.Rect, Content.LocalPosition, Content.LocalScale);
            return new(place.X + rect.X * scale.X, place.Y + rect.Y * scale.Y, rect.Width * scale.X, rect.Height * scale.Y);
        }
    }

    public void OnPrepareDrag(PointerEventData data)
    {
        Rest();
        Around?.OnPrepareDrag(data);
    }

    public void OnBeginDrag(PointerEventData data)
    {
        if (_finger != null || Content == null)
            return;
        _finger = data.PointerId;
        var goesAcross = GoesAcross(data);
        _outer = MovesWith(goesAcross) ? null : Around;
        while (_outer?.MovesWith(goesAcross) == false)
            _outer = _outer.Around;
        _outer?.OnBeginDrag(data);
        _grip = ScreenSpace.ToLocal(Window, data.Position - data.Delta, data.PressCamera);
        // A hand that catches the contents beyond their end takes them as they stand.
        _start = Content.AnchoredPosition;
    }

    public void OnDrag(PointerEventData data)
    {
        if (data.PointerId != _finger || Content == null)
            return;
        if (_outer != null)
        {
            _outer.OnDrag(data);
            return;
        }
        var wanted = _start + ScreenSpace.ToLocal(Window, data.Position, data.PressCamera) - _grip;
        Move(wanted - Content.AnchoredPosition);
        var beyond = Beyond();
        Move(new float2(Give(beyond.X, View.Width), Give(beyond.Y, View.Height)) - beyond);

        // The further beyond the end, the harder it pulls.
        static float Give(float beyond, float size) => size <= 0 ? 0 : beyond / (MathF.Abs(beyond) * 1.8f / size + 1);
    }

    public void OnEndDrag(PointerEventData data)
    {
        if (data.PointerId != _finger)
            return;
        _outer?.OnEndDrag(data);
        _outer = null;
        _finger = null;
    }

    public void OnScroll(float2 notches)
    {
        // An ordinary wheel also moves what only goes across.
        var across = IsHorizontal && !IsVertical && notches.X == 0 ? -notches.Y : notches.X;
        _scrolling?.Kill();
        Velocity = default;
        _wheel += new float2(-across, -notches.Y) * UnitsPerNotch;
    }

    protected override void OnEnabled() => _lastSeconds = GameTime.Clock.Seconds;

    protected override void OnDisabled()
    {
        _outer = null;
        _finger = null;
        Rest();
    }

    protected override void OnLateFrame()
    {
        // The interface moves on while the game's time stands.
        var seconds = (float)Math.Min(GameTime.Clock.Seconds - _lastSeconds, 0.1);
        _lastSeconds = GameTime.Clock.Seconds;
        if (Content == null || seconds <= 0)
            return;
        if (_finger != null && _outer == null)
            Velocity = float2.Lerp(Velocity, (Content.AnchoredPosition - _lastPosition) / seconds, 0.4f);
        else
            Glide(seconds);
        _lastPosition = Content.AnchoredPosition;
        Tell();
    }

    /// <summary>Whether a drag that begins so would move the contents.</summary>
    public bool Follows(PointerEventData data)
    {
        var axis = GoesAcross(data) ? 0 : 1;
        return IsActiveAndEnabled && MovesWith(GoesAcross(data)) && ContentArea.Size[axis] > View.Size[axis];
    }

    private static bool GoesAcross(PointerEventData data)
    {
        var way = data.Position - data.PressPosition;
        return MathF.Abs(way.X) > MathF.Abs(way.Y);
    }

    private void Rest()
    {
        _scrolling?.Kill();
        Velocity = _wheel = default;
    }

    private void Show(float2 position)
    {
        var wanted = View.Min + float2.Min(float2.Zero, View.Size - ContentArea.Size) * position;
        Move(wanted - ContentArea.Min);
        // What is smaller than the view has only one place.
        Move(-Beyond());
    }

    private bool MovesWith(bool goesAcross) => goesAcross ? IsHorizontal : IsVertical;

    private void Glide(float seconds)
    {
        var follow = 1 - MathF.Exp(-Spring * seconds);
        if (_wheel != default)
        {
            Move(_wheel * follow);
            _wheel = (_wheel * (1 - follow)) is var rest && rest.Length() > 0.5f ? rest : default;
        }
        if (Velocity != default)
        {
            Move(Velocity * seconds);
            Velocity *= MathF.Pow(Slide, seconds);
            if (Velocity.Length() < Standstill)
                Velocity = default;
        }
        var beyond = Beyond();
        if (beyond == default)
            return;
        for (var axis = 0; axis < 2; axis++)
        {
            if (beyond[axis] == 0)
                continue;
            Velocity = axis == 0 ? Velocity with { X = 0 } : Velocity with { Y = 0 };
            _wheel = axis == 0 ? _wheel with { X = 0 } : _wheel with { Y = 0 };
        }
        // No hand pulls contents out of sight: they have shrunk, and nothing would be seen until they were back.
        var isOutOfSight = MathF.Abs(beyond.X) >= View.Width || MathF.Abs(beyond.Y) >= View.Height;
        Move(isOutOfSight || beyond.Length() < 0.5f ? -beyond : beyond * -follow);
    }

    /// <summary>How far the contents have been pulled away from the end where they should rest.</summary>
    private float2 Beyond()
    {
        var (view, area) = (View, ContentArea);
        var (low, high) = (area.Min - view.Min, area.Max - view.Max);
        // What is smaller than the view rests at its upper edge, and across it as the contents' pivot says.
        var x = area.Width <= view.Width ? low.X - (view.Width - area.Width) * Content!.Pivot.X : low.X > 0 ? low.X : MathF.Min(0, high.X);
        var y = area.Height <= view.Height ? high.Y : high.Y < 0 ? high.Y : MathF.Max(0, low.Y);
        return new(IsHorizontal ? x : 0, IsVertical ? y : 0);
    }

    private void Move(float2 way)
    {
        if (way != default)
            Content!.AnchoredPosition += new float2(IsHorizontal ? way.X : 0, IsVertical ? way.Y : 0);
    }

    private void Tell()
    {
        var now = (ContentArea.Min, ContentArea.Size, View.Size);
        if (now != _told)
        {
            _told = now;
            _lastMovement = _lastSeconds;
            ShowBar(HorizontalBar, 0);
            ShowBar(VerticalBar, 1);
            ValueChanged.Invoke(NormalizedPosition);
        }
        var alpha = (float)Math.Clamp(1 - (_lastSeconds - _lastMovement - BarSeconds) / BarFadeSeconds, 0, 1);
        Fade(HorizontalBar, alpha);
        Fade(VerticalBar, alpha);
    }

    private void ShowBar(RectTransform? bar, int axis)
    {
        if (bar == null)
            return;
        var (view, area) = (View, ContentArea);
        var length = MathF.Max(area.Size[axis], 1);
        var from = Math.Clamp((view.Min[axis] - area.Min[axis]) / length, 0, 1);
        var to = Math.Clamp((view.Max[axis] - area.Min[axis]) / length, from, 1);
        var shortest = MathF.Min(1, ShortestMark / MathF.Max(((RectTransform)bar.Parent!).Rect.Size[axis], 1));
        if (to - from < shortest)
        {
            from *= (1 - shortest) / (1 - (to - from));
            to = from + shortest;
        }
        var (min, max) = (bar.AnchorMin, bar.AnchorMax);
        (min[axis], max[axis]) = (from, to);
        bar.AnchorMin = min;
        bar.AnchorMax = max;
        bar.Parent.GameObject.SetActive(length > view.Size[axis] + 1);
    }

    private static void Fade(RectTransform? bar, float alpha)
    {
        if (bar?.GameObject.GetComponentInParent<CanvasGroup>() is { } group && group.Alpha != alpha)
            group.Alpha = alpha;
    }
}
