/*
 * Shows the technology tree as a grid that scrolls together with a list of level bands behind it.
 * OnStart finds the institute and any technology a task points to, then ShowTree sets up both
 * lists, whose cells read this screen as their extra. While open, the screen observes every
 * technology: a fresh study redraws the cells, and a finished one may open the announcement. The
 * first scroll goes to a locked technology, and a task's target is reached later by a coroutine
 * that OnEnd stops.
 */
using System.Collections;
using Engine.Canvas;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>Shows the tree of technologies, with a band for each level of the institute.</summary>
public unsafe class TechnologyTreePanelView : TechnologyTreePanelViewBase, IDataObserver<TechnologyInfo>
{
    // Seconds.
    private const float JumpDelay = 0.5f, JumpTime = 0.25f;

    private TechnologyDataManager _technologies = null!;
    private List<TechnologyItemNode?> _places = [];
    private Coroutine? _jumping;

    /// <summary>The institute; null if the screen was opened without one.</summary>
    public BuildingSelectedItem? Building { get; private set; }

    /// <summary>The level of the institute. Without one, no technology is locked by it.</summary>
    public int InstituteLevel => Building == null ? int.MaxValue : BuildingIds.LevelOf(Building.BuildKey);

    /// <summary>The technology to which a task has led the player; null if none has.</summary>
    public int? Wanted { get; private set; }

    public ScrollView ScrollView => m_TechnologyItemList.ScrollView!;

    public override object MakeExample(RunnableNode context)
    {
        TechnologyExample.Make(context);
        return new BuildingSelectedItem { BuildKey = 1014002 };
    }

    public override void OnStart()
    {
        base.OnStart();
        // The institute comes either directly or inside the data of a building tip. With any other
        // parameter it stays null and the screen works without one.
        Building = Parameter as BuildingSelectedItem ?? (Parameter as CityBuildTipData)?.buildEntity;
        _technologies = Context.Require<TechnologyDataManager>();
        _technologies.AddElementObserver(this);
        var jump = new List<object>();
        // The target is asked for with removal, so that it serves one opening of the screen. An
        // empty list leaves Wanted null.
        Context.Require<TaskDataManager>().GetGoto(TaskType.StudyTechnologyWithId, jump, isRemove: true);
        Wanted = (int?)jump.FirstOrDefault();
        ShowTree(Context.Require<TechnologyTreeDBModelGen>());
        if (Wanted != null)
            _jumping = RoutineManager.Instance.Start(Jump(_places.FindIndex(place => place?.Key == Wanted)));
    }

    public override void OnEnd()
    {
        _technologies.RemoveElementObserver(this);
        RoutineManager.Stop(ref _jumping);
        base.OnEnd();
    }

    /// <summary>
    /// No change is filtered out, since a study of any technology can affect the prices and the
    /// announcement.
    /// </summary>
    public bool CanNotify(TechnologyInfo data) => true;

    public void NofityDATA(TechnologyInfo data)
    {
        // The new study has been paid, so the prices of the others may turn red.
        if (data is { State: TechnologyState.Studying, Progress: 0 })
            m_TechnologyItemList.SetDirty();
        if (!data.IsStudied || Building == null || CityMainSystem.Instance is not { } city)
            return;
        // The result is the id of a technology to announce, or -1 for none. The description is
        // closed before the announcement opens.
        var studied = city.CheckTechnologyTree(Building.Entity, setNormal: true);
        if (studied == -1)
            return;
        UIHelper.Hide(Context, UIDefines.TechnologyInfo);
        UIHelper.Show(Context, UIDefines.UnlockTechnologyTip, studied);
    }

    protected override void OnBackClick() => Handle!.Close();

    private void ShowTree(TechnologyTreeDBModelGen table)
    {
        // The extra is set before the data, because the cells take this screen from it when they
        // start.
        m_TechnologyItemList.Extra = m_TechnologyLevelList.Extra = this;
        // Arrange returns the places column by column, so the grid's fixed count must equal the
        // column height used there.
        ScrollView.Content!.GetComponent<GridLayout>()!.FixedCount = table.MaxHierarchyNodeCount;
        _places = TechnologyItemNode.Arrange(table, _technologies.GetOrCreateInfo);
        m_TechnologyItemList.SetInitCallBack(ScrollToFirstLocked);
        m_TechnologyItemList.Datacontext = _places;
        var ends = table.TechnologyTreeLevelHierarchyDic;
        // Each band gets its level, the end of the level before it and its own end. Ends of 3 for
        // level 1 and 5 for level 2 give (1, 0, 3) and (2, 3, 5); a level with no predecessor
        // begins at 0.
        m_TechnologyLevelList.Datacontext = ends.Select(end => new int3(end.Key, ends.GetValueOrDefault(end.Key - 1), end.Value)).ToList();
    }

    /// <summary>
    /// Places are ordered by column, so the match lies in the first column that holds a technology
    /// in state None.
    /// </summary>
    private void ScrollToFirstLocked() =>
        m_TechnologyItemList.ScrollTo(_places.FindIndex(place => place?.TechnologyInfo is { State: TechnologyState.None }));

    private IEnumerator Jump(int place)
    {
        // FindIndex gives -1 when the wanted technology has no place in the tree.
        if (place < 0)
            yield break;
        ScrollView.NormalizedPosition = new(0, 1);
        yield return new WaitForSeconds(JumpDelay);
        m_TechnologyItemList.ScrollTo(place, JumpTime);
    }
}

/// <summary>The band behind the technologies of a level of the institute: the level, the depth where it begins, and its end.</summary>
public class TechnologyLevelItemBusiness : TechnologyLevelItemBusinessBase<int3>
{
    private const float Gap = 20;

    protected override void OnRefresh()
    {
        base.OnRefresh();
        var tree = List.GameObject.GetComponentInParent<GridLayout>()!;
        var cell = tree.CellSize.X;
        var height = tree.RectTransform.Rect.Height;
        var band = m_TechnologyLevelBg.Transform!;
        var isLast = Index + 1 == List.Count;
        // A depth takes two columns, one of technologies and one of lines. With cells 150 wide, a
        // band from 0 to 3 is 130 + 150 * 5 = 880, six columns less the gap. The last band has no
        // lines after it, so it ends a third of a cell past its technologies: 50 + 750 = 800.
        band.SizeDelta = new((isLast ? cell / 3 : cell - Gap) + cell * (2 * data.z - 1 - 2 * data.y), height);
        band.LocalPosition = new(cell * 2 * data.y, -height / 2, 0);
        m_TechnologyLevelText.Text = string.Format(m_TechnologyLevelText.Format, data.x);
        m_LockBg.Active = GetExtra<TechnologyTreePanelView>()!.InstituteLevel < data.x;
    }
}
