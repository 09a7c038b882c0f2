using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>The functions of buildings, such as their own screens and the search of heaps.</summary>
internal static unsafe class CityBuildingFunctions
{
    /// <summary>Opens the building's own screen. False if it has none.</summary>
    public static bool OpenScreen(RunnableNode context, BuildingSelectedItem building, CityBuildingInfoComponent kind)
    {
        var name = context.Require<CityBuildingDataManager>().GetFunctionalUIName(building.TypeId);
        if (!Has(kind, FunctionBuildingOperation.GoToUI) || name.Length == 0)
            return false;
        if (UIKey.GetKey(name) is { } screen && UIDefines.HasView(screen))
            UIHelper.Show(context, screen, building);
        return true;
    }

    /// <summary>Sends a free worker to search a heap of debris. False if the building isn't one.</summary>
    public static bool Search(RunnableNode context, BuildingSelectedItem building, CityBuildingInfoComponent kind)
    {
        if (!Has(kind, FunctionBuildingOperation.DebrisPiles))
            return false;
        context.Require<CommonTipManger>().ShowTip(CityMainSystem.Instance!.SearchDebrisPiles(building.Entity));
        return true;
    }

    public static bool Has(CityBuildingInfoComponent kind, FunctionBuildingOperation operation) =>
        kind.BuildingType.HasFlag(CityBuildingTypeFilter.Functional) && kind.FunctionOperation == operation;
}
