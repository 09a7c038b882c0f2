using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Presentation;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>Shows the unit of the card that the player holds, where it would stand, and how far it would reach.</summary>
public unsafe class CardIndicator : IndicatorBase
{
    /// <summary>The height of the held unit above the ground.</summary>
    private const float HoldHeight = 0.3f;

    private const float LineOpacity = 0.8f;

    /// <summary>The strength with which the unit glows where it can stand, and where it can't.</summary>
    private const float ValidGlow = 0.25f, InvalidGlow = 0.3f;

    /// <summary>The effect for the area that the unit reaches. Its radius is 1.</summary>
    public AppearanceAssetReference Area = new();

    private readonly StaticDummy _place = new(DummyId.MAX, default, Quaternion.Identity, float3.One);
    private readonly StaticDummy _ground = new(DummyId.MAX, default, Quaternion.Identity, float3.One);
    private FXBody? _unit, _area;
    private ReachLine? _line;

    public override void Start(FXSystem? system, OperationInputRequest request)
    {
        End();
        base.Start(system, request);
        if (system == null || !EntitySystem!.Nodes.TryGet(request.Accessory, out var card, EntityRequireLevel.NotDispose)
            || Read(card->Id)?.Read<EntityStaticWrapper>() is not { } identity || Read(identity.TypeId) is not { } unit
            || EntityDataUtility.TryGetAppearance(unit) is not { } model)
            return;
        _place.Scale = model.Scale;
        _unit = system.Play(model.Asset, null, _place, float.MaxValue, 1);
        if (unit.Read<PhysicsTriggerCylinderWrapper>() is { } trigger)
        {
            // Who strikes reaches as far as the player's level of his card says.
            var numbers = system.World.Require<CardDataManager>().GetCardNumber(identity.TypeId, out _);
            _ground.Scale = new(numbers is { Attackmode: > 0 }
                ? system.World.FindSystem<CombatMapMainSystem>()?.GetRange(numbers) ?? numbers.Range : trigger.Diameter / 2);
            _area = system.Play(Area, null, _ground, float.MaxValue, 1);
            _line = new("Reach", Colour.FromHex("#F4F1E8") with { W = LineOpacity });
        }
        SetVisible(false);
    }

    public override void SetVisible(bool visible)
    {
        _unit?.Visible = visible;
        _area?.Visible = visible;
        _line?.Visible = visible;
    }

    public override void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale)
    {
        if (newState is not (IndicatorState.Correct or IndicatorState.Error))
            return;
        if (State == IndicatorState.None)
            SetVisible(true);
        State = newState;
        _place.Position = position + new float3(0, HoldHeight, 0);
        _ground.Position = position;
        SetGlow(newState == IndicatorState.Correct ? Palette.Shared["energy"] * ValidGlow : Palette.Shared["danger"] * InvalidGlow);
        _line?.Place(position, _ground.Scale.X);
    }

    public override void End()
    {
        SetGlow(default);
        System?.Stop(_unit?.InstanceId ?? 0);
        System?.Stop(_area?.InstanceId ?? 0);
        _line?.Destroy();
        _unit = null;
        _area = null;
        _line = null;
    }

    public override void CollectAssets(List<AssetReference> assets) => assets.Add(Area);

    private static EntityData? Read(int kind) => ConfigsManager.Instance.Read<EntityData>(kind);

    private void SetGlow(float4 colour)
    {
        foreach (var part in (_unit?.Appearance as InstancingAppearance)?.Renderers ?? [])
        {
            if (part is InstancingEntityStandard lit)
                lit.EmissionColor = colour;
        }
    }
}
