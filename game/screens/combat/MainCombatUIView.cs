using Engine.Entities;
using Framework.Base;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>The screen of a fight: what the player sees of the level, its settings, and the cards on the console.</summary>
public partial class MainCombatUIView : MainCombatUIViewBase, IUpdate
{
    /// <summary>The running level; null where the screen is shown by itself.</summary>
    public CombatMapMainSystem? m_System { get; private set; }

    public LevelDataManger m_LevelDataManger { get; private set; } = null!;

    /// <summary>The level's row.</summary>
    public ChapterSectionLevelEntityGen chapterInfo { get; private set; } = null!;

    /// <summary>The bastion; null until it was found.</summary>
    public Entity BaseTower { get; private set; }

    public override object MakeExample(RunnableNode context) => context.FindComponent<LevelDataManger>(true)!.FindLevel("1-3")!;

    public override void OnStart()
    {
        base.OnStart();
        m_System = Parameter as CombatMapMainSystem;
        m_LevelDataManger = Context.FindComponent<LevelDataManger>(true)!;
        chapterInfo = Parameter as ChapterSectionLevelEntityGen
            ?? m_LevelDataManger.GetChapterSectionLevelConfigInfo(m_LevelDataManger.NowChapterLevelID)!;
        ShowLevel();
        StartPointer();
    }

    public override void OnEnd()
    {
        EndPointer();
        m_System = null;
        BaseTower = Entity.Null;
        base.OnEnd();
    }

    public void Update() => UpdatePointer();

    private void ShowLevel()
    {
        var bosses = new List<float>();
        Context.FindComponent<ChapterSectionLevelDBModelGen>(true)!.GetBossProgress(chapterInfo.Id, bosses);
        m_BossInfoList.Datacontext = bosses;
        m_LevelName.Text = chapterInfo.Name;
        m_LevelDifficulty.Text = ChapterSectionLevelEntityGen.GetDifficulty(chapterInfo.LevelDifficulty);
    }
}
