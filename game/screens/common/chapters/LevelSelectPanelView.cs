/*
 * Has two modes, chosen by the type of the parameter. Without a text, OnStart only loads the world
 * map scene. With one, the screen observes the level data and rebuilds its sorted row of levels at
 * each notification. A tap on a LevelItemBusiness checks the entry first and then calls StartLoad,
 * which lets a single level through per start of the screen.
 */
using Framework.Assets;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Opens the world map. If the parameter is a text, it shows all levels in a row instead.</summary>
public class LevelSelectPanelView : LevelSelectPanelViewBase, IDataObserver<LevelInfo>
{
    private const float ScrollSeconds = 0.8f;

    private readonly List<LevelInfo> _shown = [];

    private LevelDataManger _levels = null!;

    /// <summary>The level that the player has started; 0 before that.</summary>
    public int CurSelectLevelID { get; private set; }

    /// <summary>
    /// Even an empty text is a string, so the example shows the row of levels and loads no scene.
    /// </summary>
    public override object MakeExample(RunnableNode context) => "";

    public override void OnStart()
    {
        base.OnStart();
        _levels = Context.Require<LevelDataManger>();
        CurSelectLevelID = 0;
        m_Panel.Active = Parameter is string;
        if (Parameter is not string)
        {
            _levels.LoadScene("WorldMap", _levels.GenerateLevelMapSnapshot(), useLoadingPanel: false);
            return;
        }
        _levels.AddElementObserver(this);
        ShowLevels();
    }

    public override void OnEnd()
    {
        _levels.RemoveElementObserver(this);
        base.OnEnd();
    }

    /// <summary>
    /// Every level is of interest, because ShowLevels rebuilds the whole row whichever one has
    /// changed.
    /// </summary>
    public bool CanNotify(LevelInfo data) => true;

    public void NofityDATA(LevelInfo data) => ShowLevels();

    /// <summary>Starts a level. Further taps don't count.</summary>
    public void StartLoad(int levelId)
    {
        if (CurSelectLevelID != 0)
            return;
        CurSelectLevelID = levelId;
        _levels.OpenLevel(levelId);
    }

    protected override void OnCloseClick() => Handle!.Close(false);

    protected override void OnHomeClick() => Handle!.Close(false);

    private void ShowLevels()
    {
        _levels.Select(null, null, _shown);
        _shown.RemoveAll(level => !_levels.UseInAndroid(level.Key));
        _shown.Sort((a, b) => a.Key.CompareTo(b.Key));
        m_LevelItem.Extra = this;
        // The row scrolls to the first locked level: if the first three are unlocked, that is
        // index 3. The callback and the extra are set before the data, so that they are in place
        // when the items are filled.
        m_LevelItem.SetInitCallBack(() => m_LevelItem.ScrollTo(_shown.FindIndex(level => !level.IsUnlock), ScrollSeconds));
        m_LevelItem.Datacontext = _shown;
    }
}

/// <summary>A level in the row.</summary>
public class LevelItemBusiness : LevelItemBusinessBase<LevelInfo>
{
    private const float Faint = 0.45f;

    protected override void OnRefresh()
    {
        base.OnRefresh();
        var row = Context!.Require<ChapterSectionLevelDBModelGen>().GetData(data!.Key)!;
        m_Icon.Asset = row.IconAsset.AssetGuid();
        m_Icon.Color = float4.One with { W = data.IsUnlock ? 1 : Faint };
        m_LevelName.Text = row.Name;
    }

    protected override void OnMaskClick()
    {
        var entry = Context!.Require<LevelDataManger>().CheckEntry(data!.Key);
        // The tip gets the result in both cases, but only a successful check starts the level.
        Context.Require<CommonTipManger>().ShowTip(entry);
        if (entry.IsDone)
            GetExtra<LevelSelectPanelView>()?.StartLoad(data.Key);
    }
}
