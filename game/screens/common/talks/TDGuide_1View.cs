using System.Text.Json;
using Engine.Machine;
using Framework.Base;
using Framework.Ui;

namespace Game.Screens;

/// <summary>Which of the pages are shown. Who has seen some of them goes on with the next one.</summary>
public class TdGuide_Parameter
{
    /// <summary>The page that is shown first.</summary>
    public int Step;

    /// <summary>The last one.</summary>
    public int Max;

    /// <summary>Where the page that was read last is stored, anew for each version of the game.</summary>
    public static string Key { get; } = "guide_steps_" + typeof(TdGuide_Parameter).Assembly.GetName().Version;

    public static int GetStep() => Preferences.Current.GetInt(Key);

    public static void SaveStep(int step) => Preferences.Current.SetInt(Key, step);
}

/// <summary>Pages that tell what a fight is about. A tap turns them. Stories open it with a text.</summary>
public class TDGuide_1View : TDGuide_1ViewBase
{
    private static readonly JsonSerializerOptions Fields = new() { IncludeFields = true };

    private IUiRect[] _pages = [];
    private int _step;
    private int _last;

    public override object MakeExample(RunnableNode context) => new TdGuide_Parameter { Max = 2 };

    public override void OnStart()
    {
        base.OnStart();
        var wanted = Parameter as TdGuide_Parameter ?? JsonSerializer.Deserialize<TdGuide_Parameter>(Parameter as string ?? "{}", Fields)!;
        _pages = [m_step0, m_step1, m_step2, m_step3, m_step4];
        _last = Math.Min(wanted.Max, _pages.Length - 1);
        _step = Math.Clamp(wanted.Step, 0, _pages.Length - 1);
        ShowPage();
    }

    protected override void OnMaskClick()
    {
        TdGuide_Parameter.SaveStep(_step);
        if (++_step > _last)
            Handle!.Close();
        else
            ShowPage();
    }

    private void ShowPage()
    {
        for (var i = 0; i < _pages.Length; i++)
            _pages[i].Active = i == _step;
    }
}
