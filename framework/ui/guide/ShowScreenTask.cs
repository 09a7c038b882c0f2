using Framework.Ai;
using Framework.Base;

namespace Framework.Ui;

/// <summary>Opens a screen, and goes on once the player has closed it. One that has to wait for its turn is waited for.</summary>
public abstract class ShowScreenTask : MonoBehaviorNode
{
    private UIKey? _key;
    private object? _argument;
    private RunnableNode? _scene;
    [NonSerialized] private bool _isOpened;

    /// <summary>Whether the screen has been seen.</summary>
    [NonSerialized] private bool isShow;

    /// <summary>Whether the task has opened a screen, also one that is still to come.</summary>
    protected bool IsAsked => _key != null;

    /// <summary>The task's own screen while it is shown. Its node may be in others' hands before and after that.</summary>
    protected UiNode? Screen => Newest is { Visible: true } node && ReferenceEquals(node.VM?.Parameter, _argument) ? node : null;

    /// <summary>The newest screen of this name, which may still be loading.</summary>
    private UiNode? Newest =>
        _key != null && _scene != null && UIHelper.GetWindow(_scene, _key.IsGlobal)?.HasName(_key.Name, out var node) == true ? node : null;

    /// <summary>An interrupted task takes its screen along.</summary>
    public override void OnEnd()
    {
        Screen?.Close();
        _key = null;
        _argument = _scene = null;
    }

    /// <param name="scene">The node from which it opens.</param>
    /// <param name="key">The screen.</param>
    /// <param name="argument">An object that no other opening has.</param>
    protected void Show(RunnableNode scene, UIKey key, object argument)
    {
        isShow = _isOpened = false;
        _scene = scene;
        _key = key;
        _argument = argument;
        Open();
    }

    /// <summary>Running until the screen has come and gone. One that can't be shown is gone at once: nobody waits for it.</summary>
    protected TaskReturn WaitForEnd()
    {
        if (!_isOpened)
            Open();
        if (Screen != null)
        {
            isShow = true;
            return TaskReturn.Running;
        }
        var isLost = _isOpened && _key!.Type != EnumUiType.Popup && Newest == null;
        return isShow || isLost ? TaskReturn.Success : TaskReturn.Running;
    }

    /// <summary>Lets the screen stay when the task ends.</summary>
    protected void LetStay() => _key = null;

    /// <summary>
    /// Opens the screen when no other one of this name is open or about to open, which would lose what it is to show. Popups wait by
    /// themselves.
    /// </summary>
    private void Open()
    {
        if (_key!.Type != EnumUiType.Popup && Newest != null)
            return;
        _isOpened = true;
        UIHelper.Show(_scene!, _key, _argument);
    }
}
