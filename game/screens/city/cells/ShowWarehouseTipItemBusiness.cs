using Game.Modes;

namespace Game.Screens;

/// <summary>The sign over a full warehouse.</summary>
public class ShowWarehouseTipItemBusiness : ShowWarehouseTipItemBusinessBase<ShowMoutData<WarehouseTipUIData, CityMainUIView>>
{
    private CityOverlay _overlay = null!;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _overlay = new(m_Panel, staysAtTip: false);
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
        // Goods fill one warehouse after the other, and only the last one leaves no room.
        m_Panel.Active = data!.View.IsOutOfRoom(data.UIData.Index);
        if (m_Panel.Active)
            _overlay.Follow(data);
    }
}
