/*
 * Links the stars of the shown difficulty to the award boxes, and starts the selected level.
 * CountStars must run before RefreshStarBox, which compares the totals it stores with the boxes.
 * Once _isLeaving is set, the handlers for the box, the formation and the battle do nothing.
 */
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

// This part handles the boxes that the stars of a place earn, and starts levels.
public partial class ChapterLevelMapPanelView
{
    /// <summary>Opens the next earned box. If there is none, shows what the next box will contain.</summary>
    protected override void OnStarAwardBoxClick()
    {
        if (_isLeaving)
            return;
        // The refresh must follow the award and precede the branches, since it fills the list that
        // the second branch tests.
        var won = _boxes.ReceiveAward(_section.Id, _stars, (int)CurDifficulty);
        RefreshStarBox();
        if (won.Count > 0)
            UIHelper.Show(Context, UIDefines.TaskComplete, won);
        else if (m_StarAwardsList.Datacontext is { Count: > 0 })
            m_StarAwardsCloseMask.Active = true;
        else
            _tips.ShowTip("奖励已领取");
    }

    protected override void OnStarAwardsCloseMaskClick() => m_StarAwardsCloseMask.Active = false;

    protected override void OnEditorGroupBtnClick()
    {
        if (_isLeaving || !FormationQuestion.CanEdit)
            return;
        // FindFirstChoice reads both values when the screen starts again, and so returns to this
        // level.
        _levels.CombatExit = true;
        _levels.NowChapterLevelID = CurLevelId;
        UIHelper.Show(Context, UIDefines.NewCardFormationPanel);
    }

    protected override void OnBattleBtnClick()
    {
        if (_isLeaving || CurLevelId == 0)
            return;
        // The level starts only through the callback given to the question; the other callback
        // opens the formation editor.
        if (_levels.CheckEntry(CurLevelId) is { IsDone: false } refusal)
            _tips.ShowTip(refusal);
        else
            FormationQuestion.Ask(Context, StartLevel, OnEditorGroupBtnClick);
    }

    private void StartLevel()
    {
        // This runs as a callback, so the player may have begun to leave since the tap.
        if (_isLeaving)
            return;
        _isLeaving = true;
        _levels.OpenLevel(CurLevelId);
    }

    private void CountStars()
    {
        _allStars = ShownLevels.Sum(level => level.Conditions.Count);
        _stars = ShownLevels.Sum(level => level.Stars);
        m_ChapterStarNum.Text = $"{_stars}/{_allStars}";
        // The cast keeps the fraction: 3 of 12 stars give 0.25, not 0. A place without levels
        // shows 0.
        m_StarProgress.Progress = _allStars > 0 ? (float)_stars / _allStars : 0;
    }

    private void RefreshStarBox()
    {
        var isEarned = _boxes.GetAward(_section.Id, _stars, (int)CurDifficulty).x > 0;
        m_StarAwardBoxRedDot.Active = isEarned;
        // Having all stars isn't enough; the last earned box must have been opened too.
        m_AwardGetOver.Active = _stars >= _allStars && !isEarned;
        m_WorldDot.Active = FindBoxElsewhere() != null;
        var next = _boxes.GetNextAward(_section.Id, _stars, (int)CurDifficulty);
        // The x of the next award is the number shown on the label, and 0 if there is nothing to
        // preview; y is the id of the award whose items are listed. While an earned box waits, the
        // list stays empty, so a tap doesn't open the preview.
        m_StarAwardsList.Datacontext = !isEarned && !m_AwardGetOver.Active && next.x > 0
            ? _awards.GetAwardItemList(next.y, isFirstTime: false)
            : [];
        m_NextStarBox.Text = string.Format(m_NextStarBox.Format, next.x);
    }

    /// <summary>Whether the stars of a difficulty have earned a box that the player hasn't opened.</summary>
    public bool HasBox(LevelDifficulty difficulty) => HasBox(_section, difficulty, _levelsByDifficulty[(int)difficulty]);

    private bool HasBox(ChapterSectionEntityGen place, LevelDifficulty difficulty, List<LevelInfo> levels) =>
        _boxes.GetAward(place.Id, levels.Sum(level => level.Stars), (int)difficulty).x > 0;

    /// <summary>An earned box of another place, whose dot the player never sees if he goes on from there.</summary>
    private (ChapterSectionEntityGen Place, LevelDifficulty Difficulty)? FindBoxElsewhere()
    {
        foreach (var place in Context.Require<ChapterSectionDBModelGen>().Values)
        {
            // The first match ends the search. The shown place is skipped in all its difficulties,
            // not just the current one.
            foreach (var (difficulty, levels) in _levels.SelectChapterSectionLevel(place.Id, null))
            {
                if (place.Id != _section.Id && HasBox(place, (LevelDifficulty)difficulty, levels))
                    return (place, (LevelDifficulty)difficulty);
            }
        }
        return null;
    }
}
