using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>
/// Tells how a chapter ends: that of the current level, or the one that the player has still to see. The first tap shows at once what is
/// still to come.
/// </summary>
public class ChapterEndView : ChapterEndViewBase
{
    private readonly List<UiTweenComponent> _told = [];

    public override object MakeExample(RunnableNode context)
    {
        context.Require<LevelDataManger>().NowChapterLevelID = LevelDataManger.FirstLevel;
        return "";
    }

    public override void OnStart()
    {
        base.OnStart();
        var levels = Context.Require<LevelDataManger>();
        var level = GuideMarks.GetEndedLevel(Context) is > 0 and var ended ? ended : levels.NowChapterLevelID;
        var place = levels.GetChapterSectionLevelConfigInfo(level)!.ChapterId;
        var chapter = Context.Require<ChapterSectionDBModelGen>().GetData(place)!.ChapterId;
        IUiRect[] endings = [m_Harbour, m_Quarry, m_FurnaceFields];
        for (var i = 0; i < endings.Length; i++)
            endings[i].Active = i == chapter - 1;
        endings[chapter - 1].Transform!.GameObject.GetComponentsInChildren(_told);
        // The picture may go on moving.
        _told.RemoveAll(part => part.targets.Length == 0);
    }

    protected override void OnTapClick()
    {
        if (_told.Exists(part => part.IsPlaying))
        {
            _told.ForEach(part => part.OverPlay());
            return;
        }
        // Behind a result the player leaves the level now, which needn't flash up once more.
        if (OpenScreens.Find(Context, UIDefines.CombatComplete.Name) != null)
            UIHelper.Show(Context, UIDefines.CombatLoading);
        Handle!.Close();
    }
}
