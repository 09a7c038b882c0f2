using Framework.World;

namespace Game.Screens;

/// <summary>A building of the city, as screens hand it on.</summary>
public unsafe class BuildingSelectedItem
{
    /// <summary>Its type × 100 + its level.</summary>
    public int BuildKey;

    public int TypeId;

    public EntityNode* Entity;
}

public enum CityBuildTipMoutType
{
    /// <summary>Its name, and what can be done with it.</summary>
    Selected,
    /// <summary>It is being placed.</summary>
    Editor,
    /// <summary>The player presses it, and will soon be able to move it.</summary>
    Loading,
    None,
}

/// <summary>What the tip over a building needs to know, and the screen that a building opens by a tap.</summary>
public class CityBuildTipData
{
    public BuildingSelectedItem buildEntity = null!;
    public CityMainUIView view = null!;
    public CityBuildingSettings settings;
    public CityBuildTipMoutType type;
}
