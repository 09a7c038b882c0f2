using Engine.Machine;
using Framework.Base;

namespace Game.Screens;

/// <summary>What a worker does, and how long it still takes.</summary>
public class CityWorkerStateItemBusiness : CityWorkerStateItemBusinessBase<CityWorkerStateItemData>, IUpdate
{
    private const float ProcessLimit = 224;
    private const int UnitSize = 16;

    /// <summary>Seconds until the list finds out again whether a worker has arrived.</summary>
    private const float WaitTime = 0.25f;

    private CityMainUIView _screen = null!;
    private RemainingTime _time = null!;

    /// <summary>Seconds of the city that are left, and of the whole work.</summary>
    private float _curTime, _endTime;

    private float _waited;

    /// <summary>Its time runs from the next frame on: the list is made anew within a frame, and would be so again and again.</summary>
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
        (_curTime, _endTime, _waited) = (data.Timer / rate, data.End / rate, 0);
        m_Name.Text = data.Name;
        ShowTime();
    }

    private void ShowTime()
    {
        _time.Show(Math.Max(_curTime, 0));
        var bar = m_ProcessNode.Transform!;
        bar.SizeDelta = bar.SizeDelta with { X = _endTime > 0 ? ProcessLimit * Math.Clamp((_endTime - _curTime) / _endTime, 0, 1) : ProcessLimit };
    }
}
