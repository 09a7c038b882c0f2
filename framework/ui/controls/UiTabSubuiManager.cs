using Framework.App;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Shows, for the chosen tab, the sub-screen of the tab's key.</summary>
public class UiTabSubuiManager : UiRunnableComponent
{
    /// <summary>Where the sub-screens are hung.</summary>
    public UiMount? content;

    public UiTab? tab;

    /// <summary>The number of the story that plays at each change; 0 for none.</summary>
    public int transitionKey;

    [NonSerialized]
    private IUiHandle? _current;

    public override void OnStart()
    {
        base.OnStart();
        tab?.OnValueChanged.Add(Show);
    }

    public override void OnEnd()
    {
        tab?.OnValueChanged.Remove(Show);
        base.OnEnd();
    }

    private void Show((int Index, string Key) chosen)
    {
        if (transitionKey != 0)
            TransitionManager.Instance.DoTransition(transitionKey, 1);
        // One that closed itself may be open elsewhere by now.
        if ((_current as UiNode)?.Parent == Ui && _current != null)
        {
            if (_current.Name == chosen.Key)
                return;
            _current.Close();
        }
        _current = chosen.Key.Length > 0 ? Ui?.OpenUi(chosen.Key, EnumUiType.Subui, content?.Key, true, null) : null;
    }
}
