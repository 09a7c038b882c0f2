using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Shows, for the chosen tab, the sub-screen of the tab's key.</summary>
public class UiTabSubuiManager : UiRunnableComponent
{
    /// <summary>The mount for the sub-screens.</summary>
    public UiMount? content;

    public UiTab? tab;

    /// <summary>The number of the story that plays at each change; 0 for none.</summary>
    public int transitionKey;

    [NonSerialized]
    private IUiHandle? _current;

    /// <summary>Whether the sub-screen is still open here. One that closed itself may be open elsewhere by now.</summary>
    private bool HasCurrent => _current is UiNode node && node.Parent == Ui;

    public override void OnStart()
    {
        base.OnStart();
        tab?.OnValueChanged.Add(Show);
        // Whoever comes back to a tab finds its sub-screen, too.
        if (_current != null && !HasCurrent && tab != null)
            Open(tab.SelectedKey);
    }

    public override void OnEnd()
    {
        tab?.OnValueChanged.Remove(Show);
        base.OnEnd();
    }

    private void Show((int Index, string Key) chosen)
    {
        if (transitionKey != 0)
            UIHelper.Transitions!.DoTransition(transitionKey, 1);
        if (HasCurrent)
        {
            if (_current!.Name == chosen.Key)
                return;
            _current.Close();
        }
        Open(chosen.Key);
    }

    private void Open(string key) => _current = key.Length > 0 ? Ui?.OpenUi(key, EnumUiType.Subui, content?.Key, true, null) : null;
}
