/*
 * Opens the level map on the first tap; _isLeaving makes further taps do nothing until OnStart
 * clears it for the next visit.
 */
using Game.Data;

namespace Game.Screens;

/// <summary>Leads from the city to the world map.</summary>
public class CityGateView : CityGateViewBase
{
    private bool _isLeaving;

    public override void OnStart()
    {
        base.OnStart();
        _isLeaving = false;
    }

    protected override void OnLevelClick()
    {
        if (_isLeaving)
            return;
        _isLeaving = true;
        Context.FindComponent<LevelDataManger>(true)!.OpenLevelMap();
    }
}
