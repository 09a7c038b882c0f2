using Framework.Base;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>A ruin and the price of its repair.</summary>
public unsafe class ShowDestroyedBuildListItemData
{
    public List<ItemInfo> Items = [];
    public EntityNode* Node;
    public CityMainUIView View = null!;

    /// <summary>Where its sign stands in this frame; null while that isn't shown.</summary>
    internal float3? Place;

    internal ShownBuilding Ruin;

    public int Key => Node->Id;
}

/// <summary>The signs over ruins, with the price of their repair.</summary>
internal sealed unsafe class RuinSigns(CityMainSystem city, CityMainUIView screen)
{
    private static readonly float2 Size = new(192, 80);

    private readonly List<ShowDestroyedBuildListItemData> showDestroyedBuildList = new(8);

    /// <summary>Lists all ruins anew that nobody repairs yet.</summary>
    public List<ShowDestroyedBuildListItemData> Find()
    {
        var buildings = screen.Context.Require<CityBuildingDataManager>();
        showDestroyedBuildList.Clear();
        foreach (var ruin in city.DestroyedBuilds.AsSpan())
        {
            if (!ruin.Enable || !city.Nodes.TryGet(ruin.Entity, out var node, EntityRequireLevel.NotDispose)
                || city.GetState(node) != ConstructionStateType.Normal)
                continue;
            var price = buildings.GetNeedResUpgradeData(node->Id) ?? [];
            showDestroyedBuildList.Add(new() { Items = price, Node = node, View = screen, Ruin = new(node) });
        }
        return showDestroyedBuildList;
    }

    /// <summary>Finds a place for each sign in this frame, unless it can't be seen whole there.</summary>
    public void Place()
    {
        foreach (var sign in showDestroyedBuildList)
        {
            var ruin = sign.Ruin.Node;
            sign.Place = ruin != null && sign.Ruin.State == ConstructionStateType.Normal
                ? screen.SignPlaces.Take(screen.TransformEntityDummyToUIPos(ruin->Entity.Index, DummyId.TOP, null), Size) : null;
        }
    }
}
