using Engine.Content;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Ui;

public interface IUiWindow
{
    int Priority { get; set; }
    bool Visiable { get; }
}

public interface IPageManager
{
    void Push(IUiHandle handle);
    IUiHandle? Pop(IUiHandle handle);
    IUiHandle? Pop();
    void ToRoot();
}

public class UiWindowWrapper : ConfigurableComponentWrapper
{
    public string Name = "";

    /// <summary>The window's own view, which holds the mounts of its layers.</summary>
    public AssetReference<GameObject>? View;

    public IUiBusinessProvider? Business;

    /// <summary>The screen that opens with the window.</summary>
    public string StartUI = "";

    public override IConfigurableComponent Create()
    {
        var window = new UiWindow(Name) { StartUI = StartUI };
        window.Initialize(new UiView_Canvas(View.AssetGuid()), Business?.Create());
        return window;
    }
}

/// <summary>
/// The root of a scene's screens, and one for the whole application. Pages lie one over the other, and only the top one runs; popups
/// are shown one at a time.
/// </summary>
public class UiWindow : UiNode, IUiWindow, IPageManager, IUiReuseProvider, IConfigurableComponent
{
    private const string EmptyPage = "EmptyPage";

    /// <summary>The open pages. The last one is on top.</summary>
    private readonly List<Page> _pages = new(8);

    /// <summary>The popups. The first one is shown, the others wait.</summary>
    private readonly Queue<OpenUIData> _popups = new(4);

    private readonly UiReuse _reuse = new();

    /// <summary>How many pages are about to cover the others, which then need not come back.</summary>
    private int _covering;

    public UiWindow(string name) : base(name) => PushNullPage(EmptyPage);

    public string StartUI { get; set; } = "";

    /// <summary>A priority for the window's users; the window itself ignores it.</summary>
    public virtual int Priority { get; set; }

    public virtual bool Visiable => runner.Started;

    UiReuse IUiReuseProvider.Reuse => _reuse;

    protected override UiReuse Reuse => _reuse;

    public override IUiHandle? OpenUi(string uiName, EnumUiType type, string? layer, bool bMulti, object? arg)
    {
        if (!bMulti)
            EndFade(uiName);
        switch (type)
        {
            case EnumUiType.Normal:
                return OpenOnPage(uiName, layer, bMulti, arg);
            case EnumUiType.Newpage:
                return OpenPage(uiName, layer, bMulti, arg);
            case EnumUiType.Popup:
                _popups.Enqueue(new(uiName, type, layer, bMulti, arg));
                return _popups.Count > 1 ? null : ShowNextPopup();
            case EnumUiType.Subui or EnumUiType.Independent:
                var screen = base.OpenUi(uiName, type, layer, bMulti, arg);
                // It has to be there before what it covers changes.
                if (layer == UiLayers.Loading.Mount)
                    (screen as UiNode)?.View?.FinishLoading();
                return screen;
            default:
                throw new NotSupportedException($"{type} is not supported");
        }
    }

    public override void CloseUi(IUiHandle? handle)
    {
        if (handle == null)
            throw new NullReferenceException("Close Null UI");
        if (handle is not UiNode { IsOpen: true } node || node.Context != this)
            return;
        switch (handle.UiType)
        {
            case EnumUiType.Normal:
                CloseOnPage(node);
                break;
            case EnumUiType.Newpage:
                Pop(handle);
                break;
            case EnumUiType.Popup:
                RemoveUI(handle, false);
                _popups.TryDequeue(out _);
                ShowNextPopup();
                break;
            case EnumUiType.Subui or EnumUiType.Independent:
                base.CloseUi(handle);
                break;
            default:
                throw new NotSupportedException($"{handle.UiType} is not supported");
        }
    }

    public virtual void Push(IUiHandle handle)
    {
        // A page may open others while it is covered.
        _covering++;
        for (Page? covered = null; _pages is [.., var top] && top != covered; covered = top)
            top.SetActive(false);
        _covering--;
        var page = new Page(handle.Name, handle);
        _pages.Add(page);
        if (handle is UiNode node)
            node.Page = page;
    }

    public virtual IUiHandle? Pop(IUiHandle handle)
    {
        if (_pages.Count == 0)
            throw new Exception("PageStack Is Empty");
        if (_pages[^1].MainHandle != handle)
            throw new Exception($"page {handle} is not the top page current top page is {_pages[^1].Name}");
        return GoBack(1);
    }

    public virtual IUiHandle? Pop() => GoBack(1);

    /// <summary>Closes all pages but the first real one and the empty one below it.</summary>
    public virtual void ToRoot() => GoBack(_pages.Count - 2);

    public void PushNullPage(string name) => _pages.Add(new(name));

    public bool IsFocusPage(string name) => _pages.Count > 0 && _pages[^1].Name == name;

    /// <summary>How deep the nearest page of this name lies; the top one is 1. -1 where there is none.</summary>
    public int FindExistPage(string name)
    {
        var index = _pages.FindLastIndex(page => page.Name == name);
        return index < 0 ? -1 : _pages.Count - index;
    }

    public override void OnStart()
    {
        base.OnStart();
        if (StartUI.Length == 0)
            return;
        if (UIKey.GetKey(StartUI) is { } key)
            OpenUi(key.Name, key.Type, key.Layer, key.IsMultinstance, null);
        else
            Log.Error("The window {0} starts with the screen {1}, which is not registered", Name, StartUI);
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        _reuse.Destroy();
    }

    protected override void MountTo()
    {
        if (View != null)
            UiRoot.Instance!.RootMount.Mount(View);
    }

    /// <summary>Keeps what was opened later above it, since that may have been loaded earlier.</summary>
    protected override void OnMounted(UiNode node)
    {
        if (node.Page is { } page)
        {
            for (var i = page.Find(node) + 1; i < page.Handles.Count; i++)
                Raise(page.Handles[i] as UiNode);
        }
        if (node.UiType == EnumUiType.Newpage)
            RaisePopup();
    }

    /// <summary>Opens the page before its screen starts, since what that screen opens belongs to it.</summary>
    protected override void OnOpening(UiNode node)
    {
        if (node.UiType == EnumUiType.Newpage)
            Push(node);
        else if (node.UiType == EnumUiType.Normal)
        {
            node.Page = _pages[^1];
            node.Page.Add(node);
        }
    }

    private IUiHandle? OpenOnPage(string uiName, string? layer, bool bMulti, object? arg)
    {
        if (_pages.Count == 0)
            throw new Exception("There is No Page while opening " + uiName);
        var page = _pages[^1];
        if (!bMulti && page.Find(uiName) is { } open)
        {
            open.Refresh(arg);
            return open;
        }
        return AddUI(uiName, EnumUiType.Normal, layer, bMulti, arg);
    }

    private IUiHandle? OpenPage(string uiName, string? layer, bool bMulti, object? arg)
    {
        if (!bMulti && FindExistPage(uiName) is > 0 and var depth)
            return depth == 1 ? _pages[^1].MainHandle : GoBack(depth - 1);
        var hidesAnother = _pages is [.., { Handles.Count: > 0 }];
        var page = AddUI(uiName, EnumUiType.Newpage, layer, bMulti, arg);
        // Until this one is there, the scene behind them would flash up.
        if (hidesAnother)
            (page as UiNode)?.View?.FinishLoading();
        return page;
    }

    private void CloseOnPage(UiNode node)
    {
        if (_pages.Count == 0)
            throw new Exception("There is No Page");
        if (node.Page != _pages[^1])
            Log.Error("{0} is not exist in top page {1}", node, _pages[^1]);
        node.Page?.Remove(node);
        RemoveUI(node, false);
    }

    /// <summary>Closes so many pages, and gives the one below its turn again.</summary>
    private IUiHandle? GoBack(int count)
    {
        if (count <= 0 || _pages.Count == 0)
            return null;
        for (; count > 0 && _pages.Count > 0; count--)
        {
            var page = _pages[^1];
            _pages.RemoveAt(_pages.Count - 1);
            while (page.Handles is [.., var last])
            {
                page.Handles.RemoveAt(page.Handles.Count - 1);
                // One that ended may have closed others, and opened them elsewhere.
                if (last is UiNode node && node.Page == page)
                    RemoveUI(node, false);
            }
        }
        if (_pages.Count == 0)
            return null;
        var top = _pages[^1];
        if (_covering == 0)
            top.SetActive(true);
        RaisePopup();
        return top.MainHandle;
    }

    /// <summary>Brings the shown popup to the front, since a page on the same mount would cover it.</summary>
    private void RaisePopup()
    {
        if (_popups.TryPeek(out var open) && HasName(open.uiName, out var popup))
            Raise(popup);
    }

    private static void Raise(UiNode? node) => node?.View?.Mounted?.Mount(node.View);

    /// <summary>Shows the next popup that can be opened. If the last one fails, the caller gets its error.</summary>
    private IUiHandle? ShowNextPopup()
    {
        while (_popups.TryPeek(out var next))
        {
            try
            {
                if (base.OpenUi(next.uiName, next.type, next.layer, next.bMulti, next.arg) is { } handle)
                    return handle;
                _popups.Dequeue();
            }
            catch (Exception exception) when (_popups.Count > 1)
            {
                Log.Exception(exception);
                _popups.Dequeue();
            }
            catch
            {
                _popups.Clear();
                throw;
            }
        }
        return null;
    }
}
