/*
 * Shows the countdown, bar and icon of the work on a building, above that building. OnStart
 * forgets the last work type and begins the overlay, OnRefresh lets the overlay follow the
 * building and then redraws, and OnEnd stops the overlay, which removes its event listener. While
 * Follow returns false, the rest of the cell isn't updated.
 */
using Framework.Assets;
using Framework.World;
using Game.Modes;

namespace Game.Screens;

/// <summary>The remaining time of the work on a building.</summary>
public class ShowConstructionTimeItemBusiness : ShowConstructionTimeItemBusinessBase<ShowMoutData<ConstructionUIData, CityMainUIView>>
{
    /// <summary>The width of the bar at the beginning and at the end.</summary>
    private static readonly float2 BarWidth = new(0, 182);

    private CityOverlay _overlay = null!;
    private RemainingTime _time = null!;
    /// <summary>
    /// The work type whose icon is set. Null equals no work type, so the first visible refresh
    /// after OnStart sets the icon.
    /// </summary>
    private ConstructionWorkType? _shownWork;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _overlay = new(m_Panel, staysAtTip: true, isTime: true);
        _time = new(m_ReadyTip);
    }

    protected override void OnStart()
    {
        base.OnStart();
        _shownWork = null;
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
        var work = data!.UIData.Data;
        if (!_overlay.Follow(data))
            return;
        _time.Show(work.Time, data.View.CityMainSystem.World.Tick.Rate);
        // While Time still equals End no time has run off, and m_Coming takes the place of the
        // bar.
        m_Coming.Active = work.Time == work.End;
        m_Bar.Active = !m_Coming.Active;
        var bar = m_Process.Transform!;
        // With End 100 and Time 25, done is 0.75 and the bar 136.5 wide; an End of 0 gives the
        // full width.
        var done = work.End > 0 ? (float)(work.End - work.Time) / work.End : 1;
        bar.SizeDelta = bar.SizeDelta with { X = BarWidth.X + done * (BarWidth.Y - BarWidth.X) };
        if (work.WorkType == _shownWork)
            return;
        _shownWork = work.WorkType;
        m_Icon.Asset = Context!.Require<CommonResManger>().Get("CityMainUI", work.WorkType.ToString());
    }

    protected override void OnOverClick() => data!.View.CityMainSystem.FinishConstruction(data.UIData.Data.Entity);
}
