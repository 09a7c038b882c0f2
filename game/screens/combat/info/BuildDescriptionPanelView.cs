using System.Globalization;
using Engine.Canvas;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Ui;
using Framework.World;
using Game.Data;

namespace Game.Screens;

public enum BuildDescInfoState { Upgrade, Normal, Card }

/// <summary>The parameter for describing a tower: which one, and how the panel appears.</summary>
public class BuildDescInfo
{
    public BuildDescription BuildDesc = new();
    public BuildDescInfoState buildState;

    /// <summary>Whether the panel finds its own place beside the element to which it is attached.</summary>
    public bool NeedAdapt;

    /// <summary>The animation that is played when the panel appears.</summary>
    public UiTweenComponent? buildTween;
}

/// <summary>A description, and whether it is of the next level.</summary>
public record BuildDescriptionTmp(BuildDescInfo Description, bool IsUpgrade);

/// <summary>Describes a tower beside the element that represents it.</summary>
public class BuildDescriptionPanelView : BuildDescriptionPanelViewBase, IUpdate
{
    /// <summary>The horizontal distance between the centres of the element and the panel.</summary>
    private const float Offset = 320;

    // The panel stays above the console, which covers this area along the lower edge.
    private const float MinY = -225, MinX = -290, MaxX = 490;

    /// <summary>The number of frames until the layout has settled.</summary>
    private int delay;

    private BuildDescInfo _info = null!;
    private UiCanvas _canvas = null!;

    public override object MakeExample(RunnableNode context) => new BuildDescInfo
    {
        BuildDesc = new() { TowerKey = 2001, TaragetLevel = TaragetLevel.Lv2 },
        NeedAdapt = true,
    };

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _canvas = m_Panel.Transform!.GetComponent<UiCanvas>()!;
    }

    public override void OnStart()
    {
        base.OnStart();
        _info = Parameter as BuildDescInfo ?? throw new Exception("没有建筑信息");
        ShowTower(_info.BuildDesc);
        if (_info.NeedAdapt)
        {
            SetBuildDescPos();
            _canvas.Enabled = false;
            delay = 2;
            return;
        }
        _canvas.Enabled = true;
        m_Panel.Transform!.Parent!.LocalPosition = default;
        _info.buildTween?.Play(null);
    }

    public void Update()
    {
        if (delay > 0)
            delay--;
        if (delay > 0 || !_info.NeedAdapt || _canvas.Enabled)
            return;
        SetBuildDescPos();
        _canvas.Enabled = true;
        _info.buildTween?.Play(null);
    }

    /// <summary>
    /// The position of a panel relative to the element that it describes. All other positions are relative to the centre of the screen.
    /// </summary>
    /// <param name="anchor">The position of the element.</param>
    /// <param name="panel">The size of the panel.</param>
    /// <param name="screen">The size of the canvas.</param>
    /// <param name="overhang">The height by which the tower's picture rises above the panel.</param>
    public static float2 FindPlace(float2 anchor, float2 panel, float2 screen, float overhang)
    {
        var isRight = anchor.X < 0 ? anchor.X + Offset + panel.X / 2 < screen.X / 2 : anchor.X - Offset - panel.X / 2 <= -screen.X / 2;
        var x = isRight ? Offset : -Offset;
        var left = anchor.X + x - panel.X / 2;
        var right = anchor.X + x + panel.X / 2;
        var bottom = anchor.Y - panel.Y / 2;
        var top = anchor.Y + panel.Y / 2;
        var edge = screen.Y / 2;
        if (bottom < MinY && left < MaxX && right > MinX)
            return new(x, MinY - anchor.Y);
        if (top > edge)
            return new(x, edge - panel.Y - anchor.Y - overhang);
        return new(x, bottom < -edge ? -edge - anchor.Y : -panel.Y / 2);
    }

    private void ShowTower(BuildDescription tower)
    {
        var cards = Context.Require<CardDataManager>();
        var card = cards.GetCardInfo(tower.TowerKey)?.CardBaseInfo
            ?? throw new KeyNotFoundException($"There is no tower {tower.TowerKey}.");
        m_BuildName.Text = card.Name;
        m_BuildIcon.Asset = card.IconAssets;
        m_BuildTitleBg.Asset = CardFace.FindSmallFrame(Context, card.Quality);
        m_BuildPropertyList.Datacontext = ReadProperties(cards, tower);
        m_BuildSkillList.Datacontext = TowerSkills.Describe(cards, tower);

        var best = cards.GetSkillInfoList(tower.TowerKey).Find(skill => skill?.IsSuper == true);
        m_HighestLevelSkillName.Text = best?.Name ?? "";
        m_HighestLevelSkillDesc.Text = best == null ? "" : cards.GetSkillNumberDesc(tower.TowerKey, best.Id, false);
        m_HighestLevelSkillIcon.Asset = best?.IconAssets.AssetGuid() ?? "";
        m_HighestLevelSkillMask.Active = m_HighestLevelSkillUnlock.Active = best?.UnlockStar > (int)tower.TaragetLevel;
    }

    private static List<PropertyDescription> ReadProperties(CardDataManager cards, BuildDescription tower)
    {
        if (cards.GetCardNumber(tower.TowerKey, out _) is not { } numbers)
            return [];
        var attack = tower.TaragetLevel switch
        {
            TaragetLevel.Lv1 => numbers.Attack_1,
            TaragetLevel.Lv2 => numbers.Attack_2,
            _ => numbers.Attack_3,
        };
        return
        [
            new() { Property = PropertyDescriptionState.Attack, Desc = attack.ToString(CultureInfo.InvariantCulture) },
            new() { Property = PropertyDescriptionState.Interval, Desc = numbers.AttackTime.ToString(CultureInfo.InvariantCulture) },
        ];
    }

    private void SetBuildDescPos()
    {
        var panel = m_Panel.Transform!;
        var parent = panel.Parent!;
        var anchor = parent.LocalPosition + (parent.Parent?.LocalPosition ?? default);
        var size = panel.Rect.Size;
        var icon = GetProperty<IUiRect>("BuildIcon")!.Transform!;
        var overhang = MathF.Max(0, icon.LocalPosition.Y + icon.Parent!.LocalPosition.Y + icon.Rect.Height - size.Y);
        var place = FindPlace(new(anchor.X, anchor.Y), size, UiRoot.Instance!.RootCanvas.RectTransform.Rect.Size, overhang);
        panel.LocalPosition = new(place, 0);
    }
}

public class BuildDescSkillItemBusiness : BuildDescSkillItemBusinessBase<SkillDescription>
{
    protected override void OnRefresh()
    {
        if (List.Datacontext?[Index] is not SkillDescription)
            throw new Exception("空数据");
        base.OnRefresh();
        m_BuildSkillIcon.Asset = data!.Icon;
        m_BuildSkillDesc.Text = data.Desc;
        m_BuildSkillDescriptionBgNew.Active = data.IsNew;
        m_BuildSkillDescriptionBg.Active = !data.IsNew;
    }
}

/// <summary>One of the tower's numbers, such as its attack.</summary>
public class PropertyItemBusiness : PropertyItemBusinessBase<PropertyDescription>
{
    protected override void OnRefresh()
    {
        if (List.Datacontext?[Index] is not PropertyDescription)
            throw new Exception("空数据");
        base.OnRefresh();
        m_PropertyIcon.Asset = Context!.Require<CommonResManger>().Get("BuildDescription", $"{data!.Property}");
        m_PropertyDesc.Text = data.Desc;
    }
}
