using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.World;

namespace Game.Modes;

/// <summary>Shows whether a building fits where the player holds it, tile by tile, and a new one as it will stand there.</summary>
public unsafe class BuildingIndicator : IndicatorBase
{
    /// <summary>Units above the ground at which the player holds a building, so that he sees its tiles.</summary>
    public const float HoldHeight = 1.5f;

    /// <summary>Lies on each of its tiles where it fits.</summary>
    public AppearanceAssetReference Fits = new();

    /// <summary>Lies there where it doesn't.</summary>
    public AppearanceAssetReference Refuses = new();

    private readonly List<StaticDummy> _tiles = [];
    private readonly StaticDummy _building = new(DummyId.MAX, default, Quaternion.Identity, float3.One);
    private readonly List<FXBody?> _fits = [], _refusals = [];
    private FXBody? _model;
    private int2 _size;
    private float2 _tileSize;

    public override void Start(FXSystem? system, OperationInputRequest request)
    {
        End();
        base.Start(system, request);
        if (system?.World.GetEcsSystem<CityMainSystem>() is not { } city)
            return;
        _size = request.Operation.FitRequire.TileSize;
        _tileSize = city.Map.TiledSize;
        for (var i = 0; i < _size.x * _size.y; i++)
        {
            if (_tiles.Count == i)
                _tiles.Add(new(DummyId.MAX, default, Quaternion.Identity, float3.One));
            _fits.Add(system.Play(Fits, null, _tiles[i], float.MaxValue, 1));
            _refusals.Add(system.Play(Refuses, null, _tiles[i], float.MaxValue, 1));
        }
        _model = ShowModel(system, request.Target);
    }

    public override void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale)
    {
        State = newState;
        var first = position - new float3((_size.x - 1) * _tileSize.X, 0, (_size.y - 1) * _tileSize.Y) / 2;
        for (var i = 0; i < _fits.Count; i++)
        {
            _tiles[i].Position = first + new float3(i % _size.x * _tileSize.X, 0, i / _size.x * _tileSize.Y);
            _fits[i]?.Visible = newState == IndicatorState.Correct;
            _refusals[i]?.Visible = newState == IndicatorState.Error;
        }
        _building.Position = position + new float3(0, HoldHeight, 0);
        _building.Rotation = GetRotationByType(IndicatorPointType.Target, rotation);
    }

    public override void End()
    {
        foreach (var shown in (ReadOnlySpan<FXBody?>)[.. _fits, .. _refusals, _model])
            System?.Stop(shown?.InstanceId ?? 0);
        _fits.Clear();
        _refusals.Clear();
        _model = null;
    }

    public override void CollectAssets(List<AssetReference> assets) => assets.AddRange([Fits, Refuses]);

    /// <summary>Shows the first level of a card's building, since cards have no bodies. A moved building is visible itself.</summary>
    private FXBody? ShowModel(FXSystem system, Entity target)
    {
        if (!EntitySystem!.Nodes.TryGet(target, out var node, EntityRequireLevel.NotDispose)
            || Read(node->Id)?.Read<CityBuildingCardComponentWrapper>() is not { } card
            || Read(card.Key + 1)?.Read<CommonBodyWrapper>()?.data.GetComponent<BodyAppearanceWrapper>() is not { } body)
            return null;
        _building.Scale = body.Scale;
        return system.Play(body.Asset, null, _building, float.MaxValue, 1);
    }

    private static EntityData? Read(int kind) => ConfigsManager.Instance.Read<EntityData>(kind);
}
