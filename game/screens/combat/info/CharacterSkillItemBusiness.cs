using Engine.Canvas;
using Engine.Drawing;
using Engine.Entities;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>
/// The icon above a broken building, which is visible while the building's skill, such as its repair, is offered. It shows the price, and
/// is grey while the player can't pay that. A tap launches the skill.
/// </summary>
public unsafe class CharacterSkillItemBusiness : CharacterSkillItemBusinessBase<Entity>, IUpdate
{
    /// <summary>The height of the icon above the building's top, in units of the canvas.</summary>
    private const float offset = 20;

    private static readonly float4 Grey = new(0.45f, 0.45f, 0.45f, 1);

    private CombatMapMainSystem? _level;
    private ActorBodySystem? _bodies;
    private RectTransform _icon = null!;

    /// <summary>The id of the skill whose icon is shown.</summary>
    private int _shownSkill;

    protected override void OnStart()
    {
        base.OnStart();
        _level = GetExtra<MainCombatUIView>()?.m_System;
        _bodies = _level?.World.FindSystem<ActorBodySystem>();
        _icon = GetProperty<IUiRect>("Icon")!.Transform!;
        // Whoever taps a hero beside the ruin means him.
        m_Reach.Transform!.GetComponent<TouchArea>()!.IsYielding = GetExtra<MainCombatUIView>()!.IsHeroAt;
        m_Icon.Active = false;
    }

    public void Update()
    {
        if (_level is not { World.runner.Started: true })
            return;
        if (!_level.Nodes.TryGet(data, out var building, EntityRequireLevel.MustAlive))
        {
            m_Icon.Active = false;
            return;
        }
        if (FindSkill(building) is not { NotNull: true } found)
            return;
        var skill = _level.Nodes[found];
        m_Icon.Active = _level.Accessor.GetLauncher(skill->Accessor)->Active;
        if (!m_Icon.Active)
            return;
        ShowIcon(skill->Id);
        var price = ReadPrice(skill);
        m_Icon.Color = CanPay(price) ? Colour.White : Grey;
        m_Price.Text = Digits.Of(price);
        if (_bodies?.FindBody(data.Index)?.GetDummy(DummyId.TOP) is not { } top)
            return;
        _icon.LocalPosition = new(ScenePoint.ToLocal(top.Position, (RectTransform)_icon.Parent!) + new float2(0, offset), 0);
    }

    /// <summary>Requests the skill, which itself decides whether it can start.</summary>
    protected override void OnIconClick()
    {
        if (_level?.Nodes.TryGet(data, out var building, EntityRequireLevel.MustAlive) != true
            || FindSkill(building) is not { NotNull: true } found)
            return;
        var skill = _level.Nodes[found];
        if (!CanPay(ReadPrice(skill)))
            GetExtra<MainCombatUIView>()!.ShowTip(TipIds.TooLittleBuildEnergy);
        _level.Accessor.GetInput(skill->Accessor)->Launch(building, _level.Time.Frame + 1, default, EntityAbbr.Null);
    }

    private int ReadPrice(EntityNode* skill) =>
        _level!.Accessor.GetBlackboard(skill->Accessor)->GetProperty<int>(BlackboardSlots.LauncherProperty.Cost);

    private bool CanPay(int price) => _level!.Hand?.Energy >= price;

    private static EntityAbbr FindSkill(EntityNode* building) => SkillTypeHelper.Find(building, SkillType.Interact);

    private void ShowIcon(int skill)
    {
        if (skill == _shownSkill)
            return;
        _shownSkill = skill;
        m_Icon.Asset = ConfigsManager.Instance.ReadEntityDesc(skill)?.Icon.AssetGuid() ?? "";
    }
}
