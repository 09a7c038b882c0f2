/*
 * Shows one technology with its price, progress and a button to start its study. OnStart stores
 * the data object, registers as an observer and draws once; each later change of that technology
 * comes through NofityDATA and is drawn by the same Draw. A tap on the button goes through a check
 * and a confirmation panel before BeginStudy asks CityMainSystem to start. The price list fills
 * its cells with TechnologyUsedItemBusiness, which compares each amount with what the player owns.
 */
using Framework.Assets;
using Framework.Base;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The technology to show. Without a tree and an institute, it is a preview that can't be studied.</summary>
public unsafe class TechnologyInfoViewData
{
    public TechnologyInfo Info = null!;
    public TechnologyTreePanelView? View;

    /// <summary>The institute that would study the technology.</summary>
    public EntityNode* Node;

    /// <summary>
    /// Both are needed for a study. The upgrade page of the institute sets only Info, so what it
    /// opens is a preview.
    /// </summary>
    public bool IsPreview => View == null || Node == null;
}

/// <summary>Describes a technology and its price. The player starts its study here.</summary>
public unsafe class TechnologyInfoView : TechnologyInfoViewBase, IDataObserver<TechnologyInfo>
{
    /// <summary>The font size of the units behind numbers.</summary>
    private const int UnitSize = 26;

    /// <summary>The indexes of the sounds in the view's list.</summary>
    private const int RefusedSound = 0, ConfirmedSound = 1;

    private TechnologyInfoViewData _shown = null!;
    private TechnologyTreeEntityGen _row = null!;
    private TechnologyDataManager _technologies = null!;
    private CommonTipManger _tips = null!;

    public override object MakeExample(RunnableNode context)
    {
        TechnologyExample.Make(context);
        return new TechnologyInfoViewData { Info = context.Require<TechnologyDataManager>()[1007]! };
    }

    public override void OnStart()
    {
        base.OnStart();
        _shown = Parameter as TechnologyInfoViewData ?? throw new Exception("未传参数");
        _technologies = Context.Require<TechnologyDataManager>();
        _tips = Context.Require<CommonTipManger>();
        _technologies.AddElementObserver(this);
        _row = _technologies.GetTechnologyTreeEntityGen(_shown.Info.Key)!;
        m_TechnologyIcon.Asset = _row.Icon.AssetGuid();
        m_TechnologyName.Text = _row.Name;
        m_TechnonlogyDesc.Text = m_TechnologyDescStudied.Text = _row.Desc;
        m_TechnologyUsedItemList.Datacontext = _row.StudyUsedItem;
        Draw(_shown.Info);
    }

    public override void OnEnd()
    {
        _technologies.RemoveElementObserver(this);
        base.OnEnd();
    }

    public bool CanNotify(TechnologyInfo data) => data.Key == _shown.Info.Key;

    /// <summary>
    /// The new record is stored before drawing, because CanNotify compares later changes with the
    /// key of the stored one.
    /// </summary>
    public void NofityDATA(TechnologyInfo data) => Draw(_shown.Info = data);

    protected override void OnBackClick() => Handle!.Close();

    protected override void OnCloseClick() => Handle!.Close();

    protected override void OnStartStudyBtnClick()
    {
        // An open technology keeps its button in a preview, only greyed, so the tap has to be
        // ignored here.
        if (_shown.IsPreview)
            return;
        // This only asks whether the study may start. The tip reports either outcome, but the
        // confirmation follows only when the check is done.
        var check = CityMainSystem.Instance!.CheckStudy(_shown.Node, _row.Id);
        Play(check.IsDone ? ConfirmedSound : RefusedSound);
        _tips.ShowTip(check);
        if (check.IsDone)
            CommonConfirmPanelView.OpenConfirmPanelView(Context, $"你确认开始<color=amber>{_row.Name}</color>的研发吗？", BeginStudy, null);
    }

    private void BeginStudy()
    {
        // The state can change while the confirmation is open, so the result of Study decides; if
        // it isn't done, the view stays open.
        if (CityMainSystem.Instance!.Study(_shown.Node, _row.Id).IsDone)
            Handle!.Close();
    }

    private void Draw(TechnologyInfo technology)
    {
        var isStudied = technology.IsStudied;
        // This relies on the order of the enum: each state below Studying still shows the price
        // and the button.
        var isOpen = technology.State < TechnologyState.Studying;
        m_StudyProgressContainer.Active = m_Line.Active = m_TechnonlogyDesc.Active = !isStudied;
        m_TechnologyDescStudied.Active = isStudied;
        // The cast makes this a floating division: 50 of 200 gives 0.25, where whole numbers would
        // give 0.
        m_StudyProgress.Progress = (float)technology.Progress / _row.StudyTime;
        m_ItemCount.Text = TimerTool.GetTimeDesc((float)(_row.StudyTime - technology.Progress), UnitSize);
        m_TechnologyUsedItemList.Active = m_StartStudyBtn.Active = isOpen;
        m_TechnologyStudied.Active = isStudied && !_shown.IsPreview;
        // A preview ends the test at its first half, so CheckStudy isn't called without an
        // institute.
        GrayEffect.Set(m_StartStudyBtn, _shown.IsPreview || !CityMainSystem.Instance!.CheckStudy(_shown.Node, _row.Id).IsDone);
    }

    private void Play(int sound) => m_Panel.Transform!.GetComponent<UiAudioUseList>()?.PlayAudio(sound);
}

/// <summary>An item of the price. A tap opens its description.</summary>
public class TechnologyUsedItemBusiness : TechnologyUsedItemBusinessBase<ItemInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        var items = Context!.Require<ItemDataManager>();
        var item = items.GetItemInfo(data.Key)!;
        m_Icon.Asset = item.Icon.AssetGuid();
        m_Name.Text = item.Name;
        // Exactly enough isn't a lack: with 50 needed, 50 owned passes and 49 doesn't. The next
        // line reads this mark back for the colour, so it must be set first.
        m_Lack.Active = items.GetItemNum(data.Key) < data.Num;
        m_Num.Text = $"<color={(m_Lack.Active ? "red" : "#2E2E2E")}>{data.Num}</color>";
    }

    protected override void OnEventClick() => CommonIntroducePanelView.ShowItem(Context!, m_Event, data.Key);
}
