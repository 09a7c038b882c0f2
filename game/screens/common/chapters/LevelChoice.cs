/*
 * Fills three kinds of list items: the levels on a map with their connecting lines, the difficulty
 * tabs and the cards of the formation. Level items and tabs keep no selection of their own. They
 * compare their data with the current level and difficulty of the ChapterLevelMapPanelView, which
 * they get as the list's extra, and pass taps back to it. The card items only display and need no
 * screen.
 */
using Engine.Maths;
using Framework.Assets;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>A level on the map of its place, with the line to the next level.</summary>
public class ChapterSectionItemBusiness : ChapterSectionItemBusinessBase<LevelInfo>
{
    /// <summary>The horizontal position on the map that the table's positions are relative to.</summary>
    public const float FirstPlace = 688;

    private IUiRect[] _stars = [];

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _stars = [m_Star_1, m_Star_2, m_Star_3];
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        var row = data == null ? null : Rows.GetData(data.Key);
        // An item without data, table row or screen is hidden as a whole. The steps below rely on
        // this check when they use the row, the data and the screen without testing them again.
        m_Container.Active = row != null && GetExtra<ChapterLevelMapPanelView>() != null;
        if (!m_Container.Active)
            return;
        m_Container.Transform!.LocalPosition = new(row!.UIPos, 0);
        m_DotLock.Active = !data!.IsUnlock;
        m_DotDone.Active = data.IsPass;
        m_DotNext.Active = data.IsUnlock && !data.IsPass;
        m_Arrow.Active = data.Key == GetExtra<ChapterLevelMapPanelView>()!.CurLevelId;
        m_LevelName.Text = row.Name;
        m_StarContainer.Active = data.IsPass;
        // The list of conditions may be shorter than the row of stars. With [true, false], the
        // first star is lit and the second and third are not.
        for (var i = 0; i < _stars.Length; i++)
            _stars[i].Active = i < data.Conditions.Count && data.Conditions[i];
        ShowConnection(row);
    }

    protected override void OnMaskClick() => GetExtra<ChapterLevelMapPanelView>()?.SelectLevel(data!.Key);

    private ChapterSectionLevelDBModelGen Rows => Context!.Require<ChapterSectionLevelDBModelGen>();

    private void ShowConnection(ChapterSectionLevelEntityGen row)
    {
        // An id without a row becomes null here and is skipped. The first follower in the same
        // chapter and difficulty gets the line; a follower elsewhere gets none.
        var next = row.GetNextChapterIds().ConvertAll(Rows.GetData)
            .Find(next => next?.ChapterId == row.ChapterId && next.LevelDifficulty == row.LevelDifficulty);
        m_Way.Active = next != null;
        if (next == null)
            return;
        var way = next.UIPos - row.UIPos;
        var area = m_Way.Transform!;
        // Only the length is stretched; the thickness stays as it is. For a way of (300, 300) the
        // line becomes about 424 long and is turned by 45 degrees.
        area.SizeDelta = new(way.Length(), area.SizeDelta.Y);
        area.LocalRotation = Mathematics.FromEuler(new(0, 0, MathF.Atan2(way.Y, way.X) * Mathematics.RadiansToDegrees));
    }
}

/// <summary>The tab of a difficulty.</summary>
public class LevelDifficultyTabItemBusiness : LevelDifficultyTabItemBusinessBase<LevelDifficulty>
{
    private ChapterLevelMapPanelView _screen = null!;

    protected override void OnStart()
    {
        base.OnStart();
        _screen = GetExtra<ChapterLevelMapPanelView>() ?? throw new Exception("None Extra");
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Bg.Active = data != _screen.CurDifficulty;
        m_BgSelect.Active = !m_Bg.Active;
        m_BoxDot.Active = m_Bg.Active && _screen.HasBox(data);
        // With a single tab there is nothing to switch, so the click animation is turned off.
        m_Mask.Transform!.GetComponent<UiButtonClickAnimatorEvent>()!.Enabled = List.Datacontext!.Count > 1;
        m_DifficultyName.Text = ChapterSectionLevelEntityGen.GetDifficulty((int)data);
    }

    protected override void OnMaskClick()
    {
        if (data != _screen.CurDifficulty)
            _screen.SetCurDifficulty(data);
    }
}

/// <summary>A card of the current formation.</summary>
public class SelectionCardFormationItemBusiness : SelectionCardFormationItemBusinessBase<PlayerCardInfo>
{
    private PlayerCardInfo? _playerCardInfo;
    private CommonResManger m_CommonResManger = null!;

    protected override void OnStart()
    {
        base.OnStart();
        m_CommonResManger = Context!.Require<CommonResManger>();
    }

    protected override void OnRefresh()
    {
        // The slot is read from the list itself, so an entry that is no card gives null and is
        // shown as an empty slot with blank pictures.
        _playerCardInfo = List.Datacontext?[Index] as PlayerCardInfo;
        m_LevelBg.Active = m_Image_Cost.Active = _playerCardInfo != null;
        m_Image_Icon.Asset = _playerCardInfo?.CardBaseInfo.SmallIconAssets ?? "";
        m_Image_Quality.Asset = _playerCardInfo == null
            ? "" : m_CommonResManger.Get("TowerFormationPanel", $"small_bg_quality{_playerCardInfo.CardBaseInfo.Quality}");
        // An empty slot leaves both texts unchanged.
        if (_playerCardInfo == null)
            return;
        m_Txt_Cost.Text = $"{_playerCardInfo.CardBaseInfo.Cost}";
        m_Level.Text = string.Format(m_Level.Format, _playerCardInfo.PlayerData.CardLevel);
    }
}
