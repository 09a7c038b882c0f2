/*
 * Keeps a pool of message items that grows only when each one is in use. A text goes to a free
 * item, or to a fresh copy of the template, which stores it and has its business object write it
 * to the text element and play the tween. An item that is disabled clears its used flag through
 * the queue, and that flag alone decides whether a later message may take it.
 */
using Engine.Objects;
using Framework.Base;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Shows short messages that rise and fade. Each gets an item of its own, which is used again once it has vanished.</summary>
public class UiSuspendedPromptTextQueue : UiRunnableComponent
{
    private const float StartHeight = 35;

    /// <summary>The item that all others are copied from.</summary>
    public UiSuspendedPromptTextItem? Template;

    [NonSerialized]
    private readonly List<UiSuspendedPromptTextItem> m_List = [];

    /// <summary>The item that was used last.</summary>
    [NonSerialized]
    private int _findIndex;

    public void SetMessage(string text)
    {
        if (Template == null)
            return;
        var item = FindFree() ?? Make(Template);
        item.Used = true;
        item.GameObject.SetActive(true);
        item.SetMessage(text);
    }

    /// <summary>
    /// Clears only the flag: the item stays in the list, so the list never shrinks.
    /// </summary>
    public void Recycle(UiSuspendedPromptTextItem item) => item.Used = false;

    protected override void OnCreated() => Template?.GameObject.SetActive(false);

    private UiSuspendedPromptTextItem? FindFree()
    {
        // Begins one past the last index and ends with that index itself: with 3 items and
        // _findIndex 1 it tries 2, 0, 1. An empty list skips the loop, so the remainder is never
        // taken by zero.
        for (var i = 1; i <= m_List.Count; i++)
        {
            var index = (_findIndex + i) % m_List.Count;
            if (m_List[index].Used)
                continue;
            _findIndex = index;
            return m_List[index];
        }
        return null;
    }

    private UiSuspendedPromptTextItem Make(UiSuspendedPromptTextItem template)
    {
        var item = Lifetime.Instantiate(template, Transform);
        item.Transform.LocalPosition = default;
        item.Transform.LocalRotation = Quaternion.Identity;
        item.Transform.LocalScale = new(1);
        item.RectTransform.AnchoredPosition = new(0, StartHeight);
        // Has to come before the first SetMessage, since an item without its business object only
        // stores the text.
        item.Init(this, new SuspendedPromptTextItemBusiness());
        m_List.Add(item);
        // The new item stands at the end, yet the next search begins at index 1, or at 0 if it is
        // the only one.
        _findIndex = 0;
        return item;
    }
}

/// <summary>One floating message.</summary>
public class UiSuspendedPromptTextItem : UiViewComponent
{
    private ISuspendedPromptTextItemBusiness? _business;

    /// <summary>Whether it shows a message.</summary>
    [field: NonSerialized]
    public bool Used { get; internal set; }

    [field: NonSerialized]
    public UiSuspendedPromptTextQueue? Queue { get; private set; }

    [field: NonSerialized]
    public string Message { get; private set; } = "";

    public void Init(UiSuspendedPromptTextQueue queue, ISuspendedPromptTextItemBusiness business)
    {
        Queue = queue;
        _business = business;
        business.Initialize(this);
    }

    public void SetMessage(string text)
    {
        Message = text;
        _business?.Refresh();
    }

    /// <summary>Gives a message that has vanished back for reuse. One whose screen has closed doesn't come back with it.</summary>
    protected override void OnDisabled()
    {
        GameObject.SetActive(false);
        Queue?.Recycle(this);
    }
}

public interface ISuspendedPromptTextItemBusiness
{
    void Initialize(UiSuspendedPromptTextItem item);
    void Refresh();
}

/// <summary>Writes the message into the item's element "message" and lets it rise.</summary>
public class SuspendedPromptTextItemBusiness : ISuspendedPromptTextItemBusiness, IUieleProvider, IComponent
{
    private readonly UiPropertyManger _properties = new();
    private IUiText? message;
    private CanvasGroupAlphaChangeTween? tween;

    public UiSuspendedPromptTextItem? Item { get; private set; }
    public RunnableNode? Context => Item?.Queue?.Context;

    /// <summary>
    /// Does nothing, because Context is always read from the item's queue.
    /// </summary>
    public void SetContext(RunnableNode? context) { }

    public object? FindUiele(string key) => Item?.elements.Find(key);

    public void Initialize(UiSuspendedPromptTextItem item)
    {
        // Set first, because FindUiele looks in this item's elements and finds nothing while it is
        // null.
        Item = item;
        _properties.Initialize(this, this);
        message = _properties.GetProperty<IUiText>("message");
        var tweens = new List<CanvasGroupAlphaChangeTween>();
        // The item is activated only after this, so inactive objects are searched too; just the
        // first tween found is played.
        item.GameObject.GetComponentsInChildren(tweens, includeInactive: true);
        tween = tweens.FirstOrDefault();
    }

    public void Refresh()
    {
        if (message != null)
            message.Text = Item!.Message;
        tween?.Play(0);
    }
}
