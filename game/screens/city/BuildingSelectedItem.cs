using Framework.World;
using Game.Data;

namespace Game.Screens;

/// <summary>A building of the city, as screens pass it to each other.</summary>
public unsafe class BuildingSelectedItem
{
    /// <summary>The id of the building at its level; see <see cref="BuildingIds"/>.</summary>
    public int BuildKey;

    public int TypeId;

    public EntityNode* Entity;
}

public enum CityBuildTipMoutType
{
    /// <summary>The building's name, and buttons for what can be done with it.</summary>
    Selected,
    /// <summary>The buttons that place a building.</summary>
    Editor,
    /// <summary>A ring that fills while the player holds the building, until he can move it.</summary>
    Loading,
    None,
}

/// <summary>The argument of the tip over a building, and of screens that a tap on a building opens.</summary>
public class CityBuildTipData
{
    public BuildingSelectedItem buildEntity = null!;
    public CityMainUIView view = null!;
    public CityBuildingSettings settings;
    public CityBuildTipMoutType type;
}
