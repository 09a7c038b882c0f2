using Framework.Assets;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>Makes a building for screens that are shown alone, without a city that would know its kind.</summary>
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
        return new() { BuildKey = kind, TypeId = BuildingIds.TypeOf(kind) };
    }
}
