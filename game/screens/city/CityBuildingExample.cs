using Framework.Assets;
using Framework.World;
using Game.Modes;

namespace Game.Screens;

/// <summary>A building for where a screen is shown by itself. Its kind is known only while there is a city.</summary>
internal static class CityBuildingExample
{
    public static BuildingSelectedItem Make(int kind)
    {
        var record = new EntityData();
        record.components.Add(new CityBuildingInfoComponentWrapper
        {
            Info = new()
            {
                BuildingType = CityBuildingTypeFilter.General | CityBuildingTypeFilter.Functional,
                FunctionOperation = FunctionBuildingOperation.GoToUI,
            },
        });
        record.SetKey(kind);
        ConfigsManager.Instance.Update(record, false);
        return new() { BuildKey = kind, TypeId = kind / 100 };
    }
}
