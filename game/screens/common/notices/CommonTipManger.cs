using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

public class CommonTipMangerWrapper : ConfigurableComponentWrapper<CommonTipManger>
{
    /// <summary>The name of the screen that shows the notices.</summary>
    public string UIName = "";
}

/// <summary>Shows short notices. A new notice replaces the last one.</summary>
public class CommonTipManger : ConfigurableComponent<CommonTipMangerWrapper>
{
    /// <summary>The type of notices in the table that tell of something that went well.</summary>
    private const int SuccessType = 1;

    private UIKey? UIKey;
    private CommonTipDBModelGen _commonTipDBModelGen = null!;

    public override void OnStart()
    {
        base.OnStart();
        UIKey = Framework.Ui.UIKey.GetKey(data.UIName);
        _commonTipDBModelGen = Context.Require<CommonTipDBModelGen>();
    }

    /// <summary>The text of a notice. For a missing one this is its number, so that the fault is noticed.</summary>
    public string Get(int id)
    {
        if (_commonTipDBModelGen.GetData(id) is { } tip)
            return tip.Content;
        Log.Error("There is no tip {0}", id);
        return id.ToString();
    }

    /// <summary>Whether a notice tells of something that went well. The others refuse something.</summary>
    public bool IsSuccess(int id) => _commonTipDBModelGen.GetData(id) is { Type: SuccessType };

    public void ShowTip(int type, object[]? pargmas = null) => Show(new(type, pargmas));

    public void ShowTip(string tip) => Show(new(CommonTipObject.ReadyText, [tip]));

    /// <summary>Shows why a rule has refused something, if that needs words.</summary>
    public void ShowTip(Outcome outcome)
    {
        if (outcome.Notice != null)
            Show(outcome.Notice);
    }

    private void Show(CommonTipObject tip)
    {
        if (UIKey == null)
            return;
        UIHelper.Hide(Context, UIKey);
        UIHelper.Show(Context, UIKey, tip);
    }
}
