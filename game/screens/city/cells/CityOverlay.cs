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
        _place.LocalPosition = view.SignPlaces.Take(place, Size, _isTime) ?? Away;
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

    /// <summary>A panel without a size is as large as what lies on it.</summary>
    private float2 Size =>
        _panel.Rect.Width > 0 || _panel.ChildCount == 0 ? _panel.Rect.Size : ((RectTransform)_panel.GetChild(0)).Rect.Size;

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
