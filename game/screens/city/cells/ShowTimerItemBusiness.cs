/*
 * Shows above a building how far a timed study or search has come, and lets the player finish it
 * once Scale reaches 1. OnRefresh follows the building, then shows the remaining time or the word
 * for finished, and switches on the click area. A click goes to AnnounceStudy first and finishes
 * the study directly only if that returns false.
 */
using Engine.Drawing;
using Engine.Objects;
using Game.Modes;

namespace Game.Screens;

/// <summary>The remaining time of a study or a search.</summary>
public unsafe class ShowTimerItemBusiness : ShowTimerItemBusinessBase<ShowMoutData<TimerUIData, CityMainUIView>>
{
    private CityOverlay _overlay = null!;
    private RemainingTime _time = null!;

    /// <summary>
    /// Only the centre counts: a panel that is partly on the display with its centre outside is
    /// taken as unseen.
    /// </summary>
    private bool IsSeen => new Rect(0, 0, Display.Width, Display.Height).Contains(m_Panel.ScreenRect.Center);

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _overlay = new(m_Panel, staysAtTip: true, isTime: true);
        _time = new(m_ReadyTip);
    }

    protected override void OnStart()
    {
        base.OnStart();
        _overlay.Begin();
    }

    protected override void OnEnd()
    {
        _overlay.Stop();
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        var timer = data!.UIData.Data;
        if (!_overlay.Follow(data))
            return;
        m_Process.Progress = Math.Min(timer.Scale, 1);
        // Until it is finished, touches pass through to the city.
        m_Over.Active = timer.Scale >= 1;
        if (timer.Scale < 1)
            _time.Show(timer.Frame, data.View.CityMainSystem.World.Tick.Rate);
        else
            _time.Show("完成");
        // Asked after Follow has moved the panel, so IsSeen judges the new position. The call
        // repeats with each such refresh while the finished study stays out of view.
        if (timer is { Scale: >= 1, AssetId: >= 0 } && !IsSeen)
            data.View.News.TellOfStudy(timer.AssetId);
    }

    protected override void OnOverClick()
    {
        var building = data!.UIData.Data.Entity;
        if (!data.View.AnnounceStudy(building))
            data.View.CityMainSystem.FinishStudy(building->Entity);
    }
}
