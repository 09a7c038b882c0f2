using Framework.Base;

namespace Framework.Ui;

/// <summary>A page of a window, with the screens that were opened on it.</summary>
public class Page(string name, IUiHandle? mainHandle = null)
{
    private bool _isActive = true;

    public string Name { get; } = name;

    /// <summary>The screen that opened the page.</summary>
    public IUiHandle? MainHandle { get; } = mainHandle;

    /// <summary>The page's screens in the order in which they were opened.</summary>
    public List<IUiHandle> Handles { get; } = mainHandle == null ? [] : [mainHandle];

    public void Add(IUiHandle handle) => Handles.Add(handle);

    public bool Remove(IUiHandle handle)
    {
        if (handle == MainHandle)
            throw new NotSupportedException("The main screen of a page goes only with its page.");
        return Handles.Remove(handle);
    }

    public IUiHandle? Find(string name) => Handles.Find(handle => handle.Name == name);

    public int Find(IUiHandle handle) => Handles.IndexOf(handle);

    public void SetActive(bool active)
    {
        _isActive = active;
        foreach (var handle in Handles.ToArray())
        {
            // What starts or ends may cover the page, or uncover it again.
            if (_isActive == active && Handles.Contains(handle))
                RunnableHelper.SetActive(handle as UiNode, active);
        }
    }

    public override string ToString() => Name;
}

/// <summary>A popup that waits for its turn.</summary>
public record OpenUIData(string uiName, EnumUiType type, string? layer, bool bMulti, object? arg);
