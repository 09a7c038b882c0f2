using System.Runtime.InteropServices;
using Engine.Canvas;
using Engine.Motion;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// Keeps something over its building of the city, and lets it go while the player looks at another one. Its panel lies in an object of its
/// own, which is moved. Without an animator the panel grows and fades.
/// </summary>
internal sealed class CityOverlay
{
    public static readonly int Full = Animator.Id("Full"), Idle = Animator.Id("Idle");

    private static readonly int Start = Animator.Id("Start"), End = Animator.Id("End");

    /// <summary>The value that stands for no building, or for no selection.</summary>
    private const int Nothing = -1;

    private const float GrowTime = 0.3f;
    private const float Small = 0.5f;

    /// <summary>The least distance between a time and another sign, and between any sign and the edge of the window.</summary>
    private const float Gap = 8;

    /// <summary>Signs whose distance is smaller than the least one by no more than this are far enough from each other.</summary>
    private const float Touching = 0.01f;

    /// <summary>How far above its place a sign begins: there its arrow stands.</summary>
    private const float ArrowHeight = 20;

    /// <summary>How far to the side a sign may move: where it doesn't reach the sign of a neighbour yet.</summary>
    private const float Farthest = 16;

    /// <summary>Where a sign waits that can't be seen whole beside its building.</summary>
    private static readonly float3 Away = new(0, 100_000, 0);

    private readonly RectTransform _panel, _place;
    private readonly CanvasGroup _group;
    private readonly Animator? _animator;
    private readonly CallBack<int> _onSelect;

    private readonly bool _staysAtTip;
    private readonly bool _isTime;
    private int _building;
    private int _lastTrigger;
    private bool _isShown;
    private bool _isPlaced;

    /// <param name="panel">What is shown.</param>
    /// <param name="staysAtTip">Whether it is also shown beside the open tip of its building.</param>
    /// <param name="isTime">Whether it shows a time, which covers no other sign.</param>
    public CityOverlay(IUiRect panel, bool staysAtTip, bool isTime = false)
    {
        _panel = panel.Transform!;
        _place = (RectTransform)_panel.Parent!;
        _group = _panel.GetComponent<CanvasGroup>() ?? _panel.GameObject.AddComponent<CanvasGroup>();
        _animator = _panel.GetComponent<Animator>();
        _staysAtTip = staysAtTip;
        _isTime = isTime;
        _onSelect = OnSelect;
    }

    /// <summary>Starts hidden, until the overlay has a position.</summary>
    public void Begin()
    {
        _building = Nothing;
        _lastTrigger = Start;
        _isPlaced = false;
        _group.Alpha = 0;
        UIEventSystemExtend.AddListener(CityMainUIView.CityItemsShow, _onSelect);
    }

    public void Stop()
    {
        UIEventSystemExtend.RemoveListener(CityMainUIView.CityItemsShow, _onSelect);
        TweenHelper.ResetCanvasGroup(_panel);
    }

    /// <summary>Moves the overlay to the top of its building. False while it is hidden.</summary>
    public bool Follow<T>(ShowMoutData<T, CityMainUIView> record) where T : unmanaged
    {
        var view = record.View ?? throw new Exception("UI VIEW 未赋值");
        if (_building == Nothing)
            _isShown = _staysAtTip || view.CurrentSelectIndex == Nothing;
        // An earlier record was removed from the list, so this cell now shows another building.
        else if (_building != record.UIData.Index)
        {
            _building = record.UIData.Index;
            OnSelect(view.CurrentSelectIndex);
        }
        _building = record.UIData.Index;
        if (!_isShown)
            return false;
        // A new building has no body yet.
        if (view.TransformEntityDummyToUIPos(_building, DummyId.TOP, null) is var place && place == default)
            return true;
        place = FindPlace(view, place, Size, _isTime) ?? Away;
        _place.LocalPosition = place;
        view.Taken.Add(AreaAt(place, Size));
        if (!_isPlaced)
            _group.Alpha = 1;
        _isPlaced = true;
        return true;
    }

    public void Play(int trigger)
    {
        if (trigger == _lastTrigger)
            return;
        _lastTrigger = trigger;
        _animator?.SetTrigger(trigger);
    }

    /// <summary>
    /// Where a sign is seen whole: over its building, or a little beside where the window ends or a panel lies. Null if it would be too far.
    /// </summary>
    /// <param name="view">The city's screen.</param>
    /// <param name="top">The place over the building.</param>
    /// <param name="size">The size of the sign.</param>
    /// <param name="isTime">Whether it also leaves other signs free, however far it has to go for that.</param>
    public static float3? FindPlace(CityMainUIView view, float3 top, float2 size, bool isTime = false)
    {
        var window = view.OverCity.Rect;
        if (!window.Contains(new(top.X, top.Y)) || view.OpenSheet.Contains(new(top.X, top.Y)))
            return null;
        window = new(window.X + Gap, window.Y + Gap, window.Width - 2 * Gap, window.Height - 2 * Gap);
        var place = top;
        place.X = Math.Clamp(place.X, window.Min.X + size.X / 2, window.Max.X - size.X / 2);
        place.Y = Math.Min(place.Y, window.Max.Y - size.Y - ArrowHeight);
        var taken = CollectionsMarshal.AsSpan(view.Taken)[..(isTime ? view.Taken.Count : view.PanelCount)];
        var found = FindRoom(taken, window, place, size, 1);
        if (isTime && AreaAt(found, size).Max.Y > window.Max.Y)
            found = FindRoom(taken, window, place, size, -1);
        var isNear = isTime || Math.Abs(found.X - top.X) <= Farthest && Math.Abs(found.Y - top.Y) <= size.Y;
        var area = AreaAt(found, size);
        return isNear && area.Min.Y >= window.Min.Y && area.Max.Y <= window.Max.Y ? found : null;
    }

    /// <summary>The area of a sign that stands over a place.</summary>
    public static Rect AreaAt(float3 place, float2 size) => new(place.X - size.X / 2, place.Y + ArrowHeight, size.X, size.Y);

    /// <summary>A panel without a size is as large as what lies on it.</summary>
    private float2 Size =>
        _panel.Rect.Width > 0 || _panel.ChildCount == 0 ? _panel.Rect.Size : ((RectTransform)_panel.GetChild(0)).Rect.Size;

    /// <summary>Moves a sign as little as needed to leave these areas free; among many, upwards or downwards.</summary>
    /// <param name="taken">The areas that are taken.</param>
    /// <param name="window">The window, whose sides the sign doesn't leave.</param>
    /// <param name="place">The place over the building.</param>
    /// <param name="size">The size of the sign.</param>
    /// <param name="way">1 for upwards, and -1 for downwards, which then is the only way.</param>
    private static float3 FindRoom(ReadOnlySpan<Rect> taken, Rect window, float3 place, float2 size, int way)
    {
        var isMoved = way < 0;
        for (var i = 0; i < taken.Length; i++)
        {
            var (own, other) = (AreaAt(place, size), taken[i]);
            var (away, room) = (own.Center - other.Center, (own.Size + other.Size) / 2 + new float2(Gap));
            var (x, y) = (room.X - Math.Abs(away.X), room.Y - Math.Abs(away.Y));
            if (!(x > Touching && y > Touching))
                continue;
            var beside = place.X + MathF.CopySign(x, away.X);
            // One that has been moved before could go to and fro between two others.
            if (isMoved)
                place.Y += way * room.Y - away.Y;
            else if (x < y && beside >= window.Min.X + size.X / 2 && beside <= window.Max.X - size.X / 2)
                place.X = beside;
            else
                place.Y += MathF.CopySign(y, away.Y);
            isMoved = true;
            i = -1;
        }
        return place;
    }

    private void OnSelect(int chosen)
    {
        if (_isShown == (chosen == Nothing || chosen == _building && _staysAtTip))
            return;
        _isShown = !_isShown;
        if (_animator == null)
        {
            if (_isShown)
                TweenHelper.OpenCityUIBubbleTips(_panel, new(Small), float3.One, Small, 1, GrowTime, null);
            else
                TweenHelper.CloseCityUIBubbleTips(_panel, GrowTime, null);
            return;
        }
        foreach (var trigger in (ReadOnlySpan<int>)[Start, End, Full, Idle])
            _animator.ResetTrigger(trigger);
        Play(_isShown ? Start : End);
    }
}
