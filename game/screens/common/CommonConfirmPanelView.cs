using Framework.Base;
using Framework.Ui;

namespace Game.Screens;

/// <summary>Asks the player to confirm something. The parameters are the question and the actions for both answers.</summary>
public class CommonConfirmPanelView : CommonConfirmPanelViewBase
{
    private ConfirmDialog _dialog = null!;

    public static void OpenConfirmPanelView(RunnableNode context, string tips, Action? ok, Action? cancel) =>
        UIHelper.Show(context, UIDefines.CommonConfirmPanel, new object?[] { tips, ok, cancel });

    public override object MakeExample(RunnableNode context) => new object?[] { "正在进行的研究会暂停，放好以后自动继续。要现在移动吗？", null, null };

    public override void OnStart()
    {
        base.OnStart();
        _dialog = new(this);
        m_Tips.Text = _dialog.Text(0);
    }

    public override void OnClicked(string key) => _dialog.OnClicked(key);

    /// <summary>Closes the question without an answer, after a tap beside the box.</summary>
    protected override void OnBlackBgClick() => Handle!.Close();
}

/// <summary>Asks the player to confirm something, and offers a third choice.</summary>
public class CommonConfirmWithFunctionPanelView : CommonConfirmWithFunctionPanelViewBase
{
    private ConfirmDialog _dialog = null!;

    public static void OpenConfirmPanelView(
        RunnableNode context, string tips, Action? ok, Action? cancel, string functionName, Action? function) =>
        UIHelper.Show(context, UIDefines.CommonConfirmWithFunctionPanel, new object?[] { tips, ok, cancel, functionName, function });

    public override object MakeExample(RunnableNode context) => new object?[] { "建造还要 12 分钟。要等，还是现在完成？", null, null, "加速", null };

    public override void OnStart()
    {
        base.OnStart();
        _dialog = new(this);
        m_Tips.Text = _dialog.Text(0);
        m_FunctionName.Text = _dialog.Text(3);
        m_Function.Active = _dialog.Text(3).Length > 0;
    }

    public override void OnClicked(string key) => _dialog.OnClicked(key);

    /// <summary>Closes the question without an answer, after a tap beside the box.</summary>
    protected override void OnBlackBgClick() => Handle!.Close();
}

/// <summary>The common part of both questions. It reads their parameters: the text, and the action for each answer.</summary>
internal sealed class ConfirmDialog(IUiBusiness screen)
{
    private readonly object?[] _parameter = screen.Parameter as object?[] ?? throw new Exception("参数错误");
    private bool _isAnswered;

    public string Text(int index) => _parameter[index] as string ?? "";

    public void OnClicked(string key)
    {
        switch (key)
        {
            case "OK":
                Answer(1);
                break;
            case "CloseBtn" or "Cancel":
                Answer(2);
                break;
            case "Function":
                Answer(4);
                break;
        }
    }

    /// <summary>
    /// Closes the question before the action runs, so that the action can ask another one. Only the first answer counts.
    /// </summary>
    private void Answer(int index)
    {
        if (_isAnswered)
            return;
        _isAnswered = true;
        screen.Handle!.Close();
        (_parameter[index] as Action)?.Invoke();
    }
}
