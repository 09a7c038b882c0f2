using Engine.Content;
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Objects;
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
    /// <summary>The heights above the ground of the held unit, and of the line around its reach.</summary>
    private const float HoldHeight = 0.3f, LineHeight = 0.14f;

    private const int LinePoints = 97;
    private const float LineWidth = 0.12f, LineOpacity = 0.8f;

    /// <summary>The strength with which the unit glows where it can stand, and where it can't.</summary>
    private const float ValidGlow = 0.25f, InvalidGlow = 0.3f;

    /// <summary>The effect for the area that the unit reaches. Its radius is 1.</summary>
    public AppearanceAssetReference Area = new();

    private readonly StaticDummy _place = new(DummyId.MAX, default, Quaternion.Identity, float3.One);
    private readonly StaticDummy _ground = new(DummyId.MAX, default, Quaternion.Identity, float3.One);
    private FXBody? _unit, _area;
    private LineRenderer? _line;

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
            _line = MakeLine();
        }
        SetVisible(false);
    }

    public override void SetVisible(bool visible)
    {
        _unit?.Visible = visible;
        _area?.Visible = visible;
        _line?.Enabled = visible;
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
        for (var i = 0; i < _line?.PointCount; i++)
        {
            var (sine, cosine) = MathF.SinCos(MathF.Tau * i / (LinePoints - 1));
            _line[i] = position + new float3(sine * _ground.Scale.X, LineHeight, cosine * _ground.Scale.X);
        }
    }

    public override void End()
    {
        SetGlow(default);
        System?.Stop(_unit?.InstanceId ?? 0);
        System?.Stop(_area?.InstanceId ?? 0);
        if (_line != null)
        {
            Lifetime.Destroy(_line.SharedMaterial);
            Lifetime.Destroy(_line.GameObject);
        }
        _unit = null;
        _area = null;
        _line = null;
    }

    public override void CollectAssets(List<AssetReference> assets) => assets.Add(Area);

    private static EntityData? Read(int kind) => ConfigsManager.Instance.Read<EntityData>(kind);

    private static LineRenderer MakeLine()
    {
        var line = new GameObject("Reach").AddComponent<LineRenderer>();
        line.SharedMaterial = GroundPaint.Make("Reach", Colour.FromHex("#F4F1E8") with { W = LineOpacity });
        line.ShadowCasting = ShadowCasting.Off;
        line.PointCount = LinePoints;
        line.StartWidth = LineWidth;
        line.EndWidth = LineWidth;
        return line;
    }

    private void SetGlow(float4 colour)
    {
        foreach (var part in (_unit?.Appearance as InstancingAppearance)?.Renderers ?? [])
        {
            if (part is InstancingEntityStandard lit)
                lit.EmissionColor = colour;
        }
    }
}
