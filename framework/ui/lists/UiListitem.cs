using Engine.Canvas;
using Engine.Content;
using Engine.Objects;
using Framework.Actions;
using Framework.Services;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>What happens to an item. So far only OnShown, OnRefresh, OnSelected and UnSelected are told.</summary>
[Flags]
public enum ItemEvent
{
    OnShown = 1,
    OnHide = 2,
    OnRefresh = 4,
    OnHovered = 8,
    UnHovered = 16,
    OnSelected = 32,
    UnSelected = 64,
    OnAdded = 128,
    OnRemoved = 256,
}

[Authored]
public interface IItemTweenCondition
{
    bool Pass(UiListitem item);
}

/// <summary>Gives an item's tween another time than the one that has passed, so that a list can appear item by item.</summary>
[Authored]
public interface IItemTweenTimeEvaluator
{
    float EvaluateItemTime(UiListitem item, float time);
}

/// <summary>A tween that an item plays when something happens to it.</summary>
[Authored]
public class TweenItem
{
    public UiTweenAsset? Asset;
    public ItemEvent Event = ItemEvent.OnShown;
    public float Speed = 1;

    /// <summary>The transforms that the tween moves.</summary>
    public Transform[] Items = [];

    public IItemTweenCondition? Condition;
    public IItemTweenTimeEvaluator? Evaluator;
}

/// <summary>Shows one record of a list, until its cell is out of sight; then it waits for another one.</summary>
public class UiListitem : UiViewComponent, IUiTweenTimeEvaluator
{
    private bool m_Interactable = true;

    [NonSerialized]
    private UiTweenContext?[]? _tweenPlayers;

    [NonSerialized]
    private UiTweenContext? _player;

    [NonSerialized]
    private TweenItem? _current;

    private LocalizationChangeHandler? _localize;

    public GameObject? NormalState { get; set; }
    public GameObject? DisabledState { get; set; }
    public GameObject? SelectedState { get; set; }

    /// <summary>The item's tweens. For each event, only the first that fits plays.</summary>
    public TweenItem[] tweens { get; set; } = [];

    public bool Interactable
    {
        get => m_Interactable;
        set
        {
            m_Interactable = value;
            RefreshState();
        }
    }

    [field: NonSerialized]
    public UiListcell? Cell { get; internal set; }

    [field: NonSerialized]
    public UiList? Context { get; private set; }

    public IUiListitemBusiness? business { get; private set; }

    /// <summary>The item's own sizes, if the template doesn't give all the same.</summary>
    public ILayoutElement? itemLayout { get; private set; }

    [field: NonSerialized]
    public bool Initialized { get; private set; }

    public int Index => Cell?.Index ?? -1;

    /// <summary>Sets the business, once.</summary>
    public void Initialize(UiList list, IUiListitemBusiness? business)
    {
        if (Initialized)
            return;
        Initialized = true;
        itemLayout = LayoutHelper.GetMaxpriority(Transform);
        Context = list;
        this.business = business;
        this.Tell(static item => item.business?.Initialize(item));
    }

    public void Show()
    {
        if (LocalizationManager.Instance != null)
        {
            // The language may have changed while it waited.
            Localize();
            LocalizationManager.AddChanEvent(_localize ??= Localize);
        }
        this.Tell(static item => item.business?.Show());
        OnEvent(ItemEvent.OnShown);
    }

    public void Hide()
    {
        if (_localize != null)
            LocalizationManager.RemoveChanEvent(_localize);
        this.Tell(static item => item.business?.Hide());
        _player?.OverPlay();
        _player = null;
    }

    public void Refresh()
    {
        this.Tell(static item => item.business?.Refresh());
        RefreshState();
        OnEvent(ItemEvent.OnRefresh);
    }

    public void Selected(bool selected)
    {
        this.Tell(selected ? static item => item.business?.Selected(true) : static item => item.business?.Selected(false));
        RefreshState();
    }

    public void OnClick() => this.Tell(static item => item.business?.Click());

    public void Reset() => this.Tell(static item => item.business?.Reset());

    public void RefreshState()
    {
        if (Cell == null)
            return;
        NormalState?.SetActive(!Cell.Selected && Cell.Interactable);
        DisabledState?.SetActive(!Cell.Interactable);
        SelectedState?.SetActive(Cell.Selected);
    }

    public void OnEvent(ItemEvent happened)
    {
        for (var i = 0; i < tweens.Length; i++)
        {
            var tween = tweens[i];
            if ((tween.Event & happened) == 0 || tween.Asset?.data?.Action is not { } root || tween.Condition?.Pass(this) == false)
                continue;
            _current = tween;
            _player?.OverPlay();
            _tweenPlayers ??= new UiTweenContext?[tweens.Length];
            _player = _tweenPlayers[i] ??= new(tween.Items, root, this, null);
            _player.Play(tween.Speed, false, null);
            return;
        }
    }

    public ActionTime Evaluate(ActionTime time) =>
        _current?.Evaluator is { } evaluator ? time with { time = evaluator.EvaluateItemTime(this, time.time) } : time;

    protected override void OnLateFrame() => _player?.Tick();

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        foreach (var player in _tweenPlayers ?? [])
            player?.Destroy();
    }

    private void Localize() => LocalizationManager.Instance!.LocalizationChanged(LocalizationComponentItems);
}

/// <summary>Marks the part of an item that its tweens move.</summary>
public class UiListItemTween : UiBehaviour;
