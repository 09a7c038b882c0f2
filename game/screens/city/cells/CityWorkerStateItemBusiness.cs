/*
 * Counts down one job in the city's list of works. Each Update has the screen's Works read the
 * bound job again and redraws time and bar; once Read returns false, the line asks the screen to
 * set the whole list anew instead of removing itself.
 */
using Framework.Base;
using Game.Modes;

namespace Game.Screens;

/// <summary>A line in the list of workers: the work and its remaining time.</summary>
public class CityWorkerStateItemBusiness : CityWorkerStateItemBusinessBase<CityWorkerStateItemData>, IUpdate
{
    private const float ProcessLimit = 224;
    private const int UnitSize = 16;

    private CityMainUIView _screen = null!;
    private RemainingTime _time = null!;

    public void Update()
    {
        if (data == null)
            return;
        if (_screen.Works!.Read(data))
            ShowTime(data);
        else
            _screen.SetWorkerStateList();
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _time = new(m_Timer, UnitSize);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        _screen = GetExtra<CityMainUIView>() ?? throw new Exception("工作列表未设置Extra");
        if (data == null)
            return;
        m_Name.Text = data.Name;
        ShowTime(data);
    }

    private void ShowTime(CityWorkerStateItemData work)
    {
        _time.Show(work.Timer, _screen.CityMainSystem.World.Tick.Rate);
        var bar = m_ProcessNode.Transform!;
        // With End 200 and Timer 50 the share is 0.75 and the bar 168 wide. An End of 0 counts as
        // finished, which avoids a division by zero.
        var progress = work.End > 0 ? (float)(work.End - work.Timer) / work.End : 1;
        bar.SizeDelta = bar.SizeDelta with { X = ProcessLimit * progress };
    }
}
