using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

public class CommonTipMangerWrapper : ConfigurableComponentWrapper<CommonTipManger>
{
    /// <summary>The screen that shows the tips.</summary>
    public string UIName = "";
}

/// <summary>Shows short notices. A new one takes the place of the last.</summary>
public class CommonTipManger : ConfigurableComponent<CommonTipMangerWrapper>
{
    /// <summary>The player can't have more of something.</summary>
    public const int IsFull = 3005;

    /// <summary>The player doesn't have the card that he wants to raise.</summary>
    public const int CardIsMissing = 3007;

    private UIKey? UIKey;
    private CommonTipDBModelGen _commonTipDBModelGen = null!;

    public override void OnStart()
    {
        base.OnStart();
        UIKey = Framework.Ui.UIKey.GetKey(data.UIName);
        _commonTipDBModelGen = Context.FindComponent<CommonTipDBModelGen>(true)!;
    }

    /// <summary>The text of the table. A missing one shows its number, so that it is noticed.</summary>
    public string Get(int id)
    {
        if (_commonTipDBModelGen.GetData(id) is { } tip)
            return tip.Content;
        Log.Error("There is no tip {0}", id);
        return id.ToString();
    }

    public void ShowTip(int type, object[]? pargmas = null) => Show(new(type, pargmas));

    public void ShowTip(string tip) => Show(new(CommonTipObject.ReadyText, [tip]));

    private void Show(CommonTipObject tip)
    {
        if (UIKey == null)
            return;
        UIHelper.Hide(Context, UIKey);
        UIHelper.Show(Context, UIKey, tip);
    }
}

/// <summary>A tip's number with its arguments, or a text that is ready to be shown.</summary>
public record CommonTipObject(int Type, object[]? Objects)
{
    public const int ReadyText = -1;
}
