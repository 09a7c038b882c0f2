using Engine.Entities;
using Engine.Maths;
using Engine.Motion;
using Framework.Assets;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

// This part shows the health and the numbers of the player's unit that was tapped last, in games with debug commands.
public unsafe partial class MainCombatUIView
{
    /// <summary>How far above its place the panel comes and goes.</summary>
    private const float InfoRise = 100;

    private IUiHandle? _characterSimpleInfo;
    private Tween? _characterSimpleInfoTween;

    /// <summary>The unit that is shown; null if there is none.</summary>
    public HeroSkillInfo? CurShowInfo { get; private set; }

    private bool _showSimpleInfo => m_System?.World.GetEcsSystem<PMSystem>() != null;

    /// <summary>Describes a unit and its fury skill. Both can be missing.</summary>
    public HeroSkillInfo CreateHeroSkillInfo(EntityNode* master, EntityNode* skill) => new()
    {
        World = m_System!.World,
        Master = master == null ? default : new(master->Entity),
        HeroInfo = master == null ? null : Describe(master->Id),
        FurySkill = skill == null ? default : new(skill->Entity),
        SkillInfo = skill == null ? null : Describe(skill->Id),
    };

    public void ShowCharacterSimpleInfo(HeroSkillInfo info)
    {
        if (!_showSimpleInfo)
            return;
        _characterSimpleInfoTween?.Complete();
        CurShowInfo = info;
        _characterSimpleInfo = UIHelper.Show(Context, UIDefines.CharacterSimpleInfo, info);
        _characterSimpleInfoTween = SlideInfo(0, EaseAlgorithm.Cubic_EaseOut);
    }

    public void CloseCharacterSimpleInfo()
    {
        if (_characterSimpleInfo is not { } panel)
            return;
        _characterSimpleInfoTween?.Complete();
        _characterSimpleInfo = null;
        CurShowInfo = null;
        _characterSimpleInfoTween = SlideInfo(InfoRise, EaseAlgorithm.Cubic_EaseIn).OnComplete(() => panel.Close());
    }

    private Tween SlideInfo(float height, EaseAlgorithm ease) =>
        m_CharacterInfoMount.Transform!.TweenLocalY(height, _cameraConfig.characterInfoShowTime).SetEase(ease);

    private void ShowNumbers(Entity unit)
    {
        if (!_showSimpleInfo)
            return;
        var node = m_System!.Nodes[unit];
        var info = CreateHeroSkillInfo(node, m_System.Nodes[EntityNode.GetFirstFilterChild(node, CommonFilterUtil.FurySkillFilter)]);
        if (info.HeroInfo != null)
            ShowCharacterSimpleInfo(info);
    }

    /// <summary>What screens show about a kind. That of a unit stands on its card.</summary>
    private EntityDescription? Describe(int kind) =>
        Context.Require<CardBaseInfoDBModelGen>().GetData(kind) is { } card
            ? new() { Name = card.Name, Quality = card.Quality, Icon = card.IconAssets }
            : ConfigsManager.Instance.ReadEntityDesc(kind);
}
