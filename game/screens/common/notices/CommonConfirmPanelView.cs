using Framework.Base;
using Framework.Ui;

namespace Game.Screens;

/// <summary>Asks the player to confirm something. The parameters are the question and the actions for both answers.</summary>
public class CommonConfirmPanelView : CommonConfirmPanelViewBase, IVMLater
{
    private readonly ConfirmDialog _dialog;

    public CommonConfirmPanelView() => _dialog = new(this, UIDefines.CommonConfirmPanel);

    public static void OpenConfirmPanelView(RunnableNode context, string tips, Action? ok, Action? cancel) =>
        UIHelper.Show(context, UIDefines.CommonConfirmPanel, new object?[] { tips, ok, cancel });

    public override object MakeExample(RunnableNode context) => new object?[] { "正在进行的研究会暂停，放好以后自动继续。要现在移动吗？", null, null };

    public override void OnStart()
    {
        base.OnStart();
        _dialog.Begin();
        m_Tips.Text = _dialog.Text(0);
    }

    public void TakeLater(object question) => _dialog.TakeLater(question);

    public override void OnClicked(string key) => _dialog.OnClicked(key);

    /// <summary>Closes the question without an answer, after a tap beside the box.</summary>
    protected override void OnBlackBgClick() => _dialog.Answer(null);
}

/// <summary>Asks the player to confirm something, and offers a third choice.</summary>
public class CommonConfirmWithFunctionPanelView : CommonConfirmWithFunctionPanelViewBase, IVMLater
{
    private readonly ConfirmDialog _dialog;

    public CommonConfirmWithFunctionPanelView() => _dialog = new(this, UIDefines.CommonConfirmWithFunctionPanel);

    public static void OpenConfirmPanelView(
        RunnableNode context, string tips, Action? ok, Action? cancel, string functionName, Action? function) =>
        UIHelper.Show(context, UIDefines.CommonConfirmWithFunctionPanel, new object?[] { tips, ok, cancel, functionName, function });

    public override object MakeExample(RunnableNode context) => new object?[] { "建造还要 12 分钟。要等，还是现在完成？", null, null, "加速", null };

    public override void OnStart()
    {
        base.OnStart();
        _dialog.Begin();
        m_Tips.Text = _dialog.Text(0);
        m_FunctionName.Text = _dialog.Text(3);
        m_Function.Active = _dialog.Text(3).Length > 0;
    }

    public void TakeLater(object question) => _dialog.TakeLater(question);

    public override void OnClicked(string key) => _dialog.OnClicked(key);

    /// <summary>Closes the question without an answer, after a tap beside the box.</summary>
    protected override void OnBlackBgClick() => _dialog.Answer(null);
}

/// <summary>
/// The common part of both questions. It reads their parameters: the text, and the action for each answer. Questions that come meanwhile
/// wait for the answer.
/// </summary>
internal sealed class ConfirmDialog(IUiBusiness screen, UIKey key)
{
    /// <summary>The waiting questions, each with the one that was open when it came.</summary>
    private readonly List<(object? Open, object Next)> _waiting = [];

    private object?[] _question = [];
    private bool _isAnswered;

    public void Begin()
    {
        _question = screen.Parameter as object?[] ?? throw new Exception("参数错误");
        _isAnswered = false;
    }

    public string Text(int index) => _question[index] as string ?? "";

    /// <summary>Keeps a question for later, unless it is the open one again: who sees nothing yet taps twice.</summary>
    public void TakeLater(object question)
    {
        if (!Equals((screen.Parameter as object?[])?[0], (question as object?[])?[0]))
            _waiting.Add((screen.Parameter, question));
    }

    public void OnClicked(string button)
    {
        switch (button)
        {
            case "OK":
                Answer(_question[1]);
                break;
            case "CloseBtn" or "Cancel":
                Answer(_question[2]);
                break;
            case "Function":
                Answer(_question[4]);
                break;
        }
    }

    /// <summary>
    /// Closes the question before the action runs, so that the action can ask another one. Only the first answer counts.
    /// </summary>
    public void Answer(object? action)
    {
        if (_isAnswered)
            return;
        _isAnswered = true;
        // Those that waited for a question whose page has closed are as stale as that.
        var next = _waiting.FindAll(waiting => waiting.Open == screen.Parameter);
        _waiting.Clear();
        var window = ((UiNode)screen.Handle!).Parent!;
        screen.Handle.Close();
        (action as Action)?.Invoke();
        foreach (var (_, question) in next)
            UIHelper.Show(window, key, question);
    }
}
