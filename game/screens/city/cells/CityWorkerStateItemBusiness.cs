using Engine.Machine;
using Framework.Base;

namespace Game.Screens;

/// <summary>A line in the list of workers: the work and its remaining time.</summary>
public class CityWorkerStateItemBusiness : CityWorkerStateItemBusinessBase<CityWorkerStateItemData>, IUpdate
{
    private const float ProcessLimit = 224;
    private const int UnitSize = 16;

    /// <summary>The seconds after which the list checks again whether a worker has arrived.</summary>
    private const float WaitTime = 0.25f;

    private CityMainUIView _screen = null!;
    private RemainingTime _time = null!;

    /// <summary>The remaining seconds of the work, and its whole duration, at the city's normal speed.</summary>
    private float _curTime, _endTime;

    private float _waited;

    /// <summary>The frame of the last refresh. The time only runs from the next one on, or the list would be rebuilt endlessly.</summary>
    private int _shownFrame;

    public void Update()
    {
        if (data == null || _shownFrame == GameTime.Frame)
            return;
        if (data.IsStarted)
            _curTime -= GameTime.Delta * _screen.CityMainSystem.World.PlaySpeed;
        else
            _waited += GameTime.Delta;
        ShowTime();
        if (_curTime <= 0 || _waited >= WaitTime)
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
        _shownFrame = GameTime.Frame;
        _screen = GetExtra<CityMainUIView>() ?? throw new Exception("工作列表未设置Extra");
        if (data == null)
            return;
        float rate = _screen.CityMainSystem.World.Tick.Rate;
        _curTime = data.Timer / rate;
        _endTime = data.End / rate;
        _waited = 0;
        m_Name.Text = data.Name;
        ShowTime();
    }

    private void ShowTime()
    {
        _time.Show(Math.Max(_curTime, 0));
        var bar = m_ProcessNode.Transform!;
        var progress = _endTime > 0 ? Math.Clamp((_endTime - _curTime) / _endTime, 0, 1) : 1;
        bar.SizeDelta = bar.SizeDelta with { X = ProcessLimit * progress };
    }
}
