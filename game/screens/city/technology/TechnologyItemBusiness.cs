/*
 * Draws one place of the technology tree, which is a technology, a piece of the connecting lines
 * or nothing. OnRefresh picks the case from the node: it first sets which plain lines are visible,
 * then fills the technology or lights the lines. Between refreshes the cell observes
 * TechnologyDataManager, where a technology follows its own record and a line cell follows its
 * parent's. The tree screen, received as the list's extra, supplies the institute's level, the
 * wanted technology and the building passed on to the description.
 */
using Engine.Canvas;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>A cell of the tree: a technology with its price and marks, or lines that are lit once their parent is studied.</summary>
public unsafe class TechnologyItemBusiness : TechnologyItemBusinessBase<TechnologyItemNode>, IDataObserver<TechnologyInfo>
{
    /// <summary>The font size of the units behind numbers.</summary>
    private const int UnitSize = 26;

    /// <summary>The items whose icons the view gives to the text of the price, in the same order.</summary>
    private static readonly int[] _priced = [ItemIds.Steel, ItemIds.Stone, ItemIds.Coin, ItemIds.GoldEnergy];

    /// <summary>
    /// Each plain line is paired with its lit twin. The order must match the values that ShowLines
    /// computes, since both are joined by index.
    /// </summary>
    private (IUiRect Plain, IUiRect Lit)[] _lines = [];
    private UiTweenComponent _glow = null!;
    private TechnologyDataManager _technologies = null!;
    private TechnologyTreePanelView _screen = null!;
    private ClickFilter _clicks;

    /// <summary>
    /// An empty place has no data and ignores all changes. A technology reacts to its own key only;
    /// a line cell, whose own key is -1, reacts to its parent's.
    /// </summary>
    public bool CanNotify(TechnologyInfo record) =>
        data != null && (data.Key == record.Key || data.TechnologyInfo == null && data.ParentInfo!.Key == record.Key);

    public void NofityDATA(TechnologyInfo record)
    {
        if (data!.TechnologyInfo != null)
            ShowTechnology(data.TechnologyInfo = record);
        else
            Light(record.IsStudied);
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _glow = m_IconFrameItem.Transform!.GetComponent<UiTweenComponent>()!;
        _lines =
        [
            (m_Left, m_LeftUnLock), (m_Right, m_RightUnlock), (m_Up, m_UpUnlock), (m_Down, m_DownUnlock),
            (m_LeftUpInner, m_LeftUpInnerUnlock), (m_LeftDownInner, m_LeftDownInnerUnlock),
            (m_RightUpInner, m_RightUpInnerUnlock), (m_RightDownInner, m_RightDownInnerUnlock),
            (m_LeftUpOut, m_LeftUpOutUnlock), (m_LeftDownOut, m_LeftDownOutUnlock),
            (m_RightUpOut, m_RightUpOutUnlock), (m_RightDownOut, m_RightDownOutUnlock),
        ];
    }

    protected override void OnStart()
    {
        base.OnStart();
        _technologies = Context!.Require<TechnologyDataManager>();
        _technologies.AddElementObserver(this);
        _screen = GetExtra<TechnologyTreePanelView>()!;
    }

    protected override void OnEnd()
    {
        _technologies.RemoveElementObserver(this);
        // The glow is stopped with the cell, so it doesn't run on after the cell has ended.
        _glow.Stop();
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        // Lines come first because Light copies the visibility of the plain ones. An empty place
        // gets a blank node, which hides them all.
        ShowLines(data ?? new());
        var technology = data?.TechnologyInfo;
        m_Technology.Active = technology != null;
        if (technology != null)
            ShowTechnology(technology);
        else
            Light(data?.ParentInfo is { IsStudied: true });
    }

    protected override void OnMaskPointer(UiPointerEventType type, PointerEventData? pointer)
    {
        if (!_clicks.IsClick(type))
            return;
        UIHelper.Show(Context!, UIDefines.TechnologyInfo, new TechnologyInfoViewData
        {
            Info = data!.TechnologyInfo!,
            View = _screen,
            Node = _screen.Building == null ? null : _screen.Building.Entity,
        });
    }

    private void ShowTechnology(TechnologyInfo technology)
    {
        var row = _technologies.GetTechnologyTreeEntityGen(technology.Key)!;
        // Two locks must be open: the technology's own and the level of the institute. Opened
        // without an institute, the screen reports the highest int, so only the first one counts.
        var isEnabled = technology.IsUnlock && _screen.InstituteLevel >= row.InstituteLv;
        var isStudying = technology.State.HasFlag(TechnologyState.Studying);
        var isOpen = isEnabled && !technology.IsStudied;
        m_Icon.Asset = m_UnabledIcon.Asset = row.Icon.AssetGuid();
        m_IconFrame.Asset = Context!.Require<CommonResManger>()
            .Get("TechnologyTreePanel", technology.IsStudied ? "NodeBgNormal" : "NodeBgStudying");
        m_Unabled.Active = !isEnabled;
        m_Upgrade.Active = isEnabled && row.Upgrade;
        m_AddBuild.Active = isEnabled && row.NewHouse;
        m_AddPeople.Active = isEnabled && row.NewMember;
        m_Complete.Active = technology.IsStudied;
        m_StudyProgressContainer.Active = isStudying;
        m_StudyProgress.Progress = (float)technology.Progress / row.StudyTime;
        m_ResearchProgressCount.Text = TimerTool.GetTimeDesc((float)(row.StudyTime - technology.Progress), UnitSize);
        m_Name.Text = isEnabled ? row.Name : $"<color=quiet>{row.Name}</color>";
        m_Cost.Active = isOpen && !isStudying;
        m_Cost.Text = DescribeCost(row.StudyUsedItem);
        Light(technology.IsStudied);
        // A technology that brings an upgrade and neither a house nor a member glows while it is
        // enabled and unstudied. The one a task asks for glows even when locked, until it is
        // studied.
        var isMarked = isEnabled && row is { Upgrade: true, NewHouse: false, NewMember: false };
        Glow(!technology.IsStudied && (isMarked || technology.Key == _screen.Wanted));
    }

    /// <summary>The price as text; items of which the player has too few are red.</summary>
    private string DescribeCost(List<ItemInfo> cost)
    {
        var items = Context!.Require<ItemDataManager>();
        // The position in _priced is the number of the sprite: steel is 0 and gold energy 3. With
        // 30 steel owned and 50 needed, the text is sprite 0 and a red 50. An item outside the
        // list adds an empty piece.
        return string.Join("  ", cost.ConvertAll(need => Array.IndexOf(_priced, need.Key) is >= 0 and var picture
            ? $"<sprite={picture}>{(items.GetItemNum(need.Key) < need.Num ? $"<color=red>{need.Num}</color>" : need.Num)}" : ""));
    }

    private void Glow(bool isGlowing)
    {
        // Refreshes come often, so a glow that already has the right state is left alone instead
        // of being started again.
        if (isGlowing == _glow.IsPlaying)
            return;
        if (isGlowing)
            _glow.Play(null);
        else
            _glow.Stop();
    }

    private void ShowLines(TechnologyItemNode node)
    {
        var left = node.Left;
        var right = node.Right;
        var up = node.Up;
        var down = node.Down;
        // Order as in _lines: four sides, four inner corners, four outer corners. An inner corner
        // needs its two sides; an outer one also needs the other two to be absent. Left and up
        // alone show both left-up corners. With right added, the left-up and right-up inner
        // corners show and no outer one does.
        ReadOnlySpan<bool> shown =
        [
            left, right, up, down,
            left && up, left && down, right && up, right && down,
            left && up && !right && !down, left && down && !right && !up, right && up && !left && !down, right && down && !left && !up,
        ];
        for (var i = 0; i < _lines.Length; i++)
            _lines[i].Plain.Active = shown[i];
    }

    private void Light(bool isLit)
    {
        // A lit line appears only over a visible plain one, so this must run after ShowLines.
        foreach (var (plain, lit) in _lines)
            lit.Active = isLit && plain.Active;
    }
}
