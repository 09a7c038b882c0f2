/*
 * Shows one building on switchable pages: its description, its next upgrade, its function, or the
 * price of its repair. OnStart resolves the services and the building from the passed data, fills
 * in what stays the same on each page, and then lets SetMode show the page asked for; the tab
 * buttons come back to SetMode later. SetMode leaves the mode in a field, which decides what the
 * price button starts and whether LateUpdate follows the production. Changed items reach
 * OnItemChange, which refreshes the price and the production count. OnEnd undoes the listener, the
 * nested upgrade screen and the moved icon.
 */
using Framework.Assets;
using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// Upgrade and Repair show a price and a button to pay it. Repair has no tab of its own and lights
/// the one of Info.
/// </summary>
public enum CityBuildInfoMountMode { Info, Upgrade, Function, Repair }

/// <summary>
/// Must be passed as the screen's parameter: OnStart throws without it.
/// </summary>
public class CityBuildInfoMountViewData
{
    public CityBuildInfoMountMode Mode;
    public BuildingSelectedItem Build = null!;
}

/// <summary>The effect of the button that starts a production by hand.</summary>
public enum ProduceButtonOperation { Produce, Producing, Receive, None }

/// <summary>Describes a building. The player can repair or upgrade it here, or open its function.</summary>
public unsafe class CityBuildInfoMountView : CityBuildInfoMountViewBase, IGetRawImage, ILateUpdate
{
    private ItemDataManager _items = null!;
    private CityBuildingDataManager _buildings = null!;
    private CommonTipManger _tips = null!;

    private BuildingSelectedItem _build = null!;
    /// <summary>
    /// Looks the building up anew, so its Node can become null while the entity in _build is still
    /// set. LateUpdate compares the two to notice that the building is gone.
    /// </summary>
    private ShownBuilding _building;
    private CityBuildingInfoComponent _kind = null!;
    private CityBuildingConfigEntityGen info = null!;
    private CityBuildInfoMountMode _mode;
    /// <summary>
    /// Set by ShowNeeds along with the grey look of the button, and read when that button is
    /// clicked.
    /// </summary>
    private bool upgradeResEnough;

    /// <summary>
    /// What one production costs. Stays empty for buildings without the second production, so
    /// OnItemChange then finds no match in it.
    /// </summary>
    private List<ItemInfo> _synthesis = [];
    private int produceCount;

    /// <summary>The item that the building produces by hand; -1 if there is none.</summary>
    private int produceId;
    /// <summary>
    /// The state that the production button last showed. FollowProduction compares against it to
    /// change the texts only on a transition; None matches no state it can find and so forces a
    /// redraw.
    /// </summary>
    private ProduceButtonOperation _operation;
    private RemainingTime _productionTime = null!;

    /// <summary>The open screen that this type of building shows on the page of upgrades; null if there is none.</summary>
    private UIKey? _upgradeScreen;

    /// <summary>
    /// Where the icon was before ShowBuilding moved it by the type's offset.
    /// </summary>
    private float3 _iconPlace;

    public TextureImage RawImage => m_BuildingIcon.Transform!.GetComponent<TextureImage>()!;

    private static CityMainSystem? City => CityMainSystem.Instance;

    private bool IsBuilding => _building.State == ConstructionStateType.UnderConstruction;

    /// <summary>What the button offers while nothing is made or lies ready.</summary>
    private string Offer => produceCount < 1 ? "Produce" : $"Produce {produceCount}";

    /// <summary>The upgrade of a works, for which the player lacks a little.</summary>
    public override object MakeExample(RunnableNode context)
    {
        var items = context.Require<ItemDataManager>();
        items.Update(new(ItemIds.Steel, 400), true);
        items.Update(new(ItemIds.Coin, 1240), true);
        return new CityBuildInfoMountViewData { Mode = CityBuildInfoMountMode.Upgrade, Build = CityBuildingExample.Make(1001001) };
    }

    /// <summary>
    /// The order matters: ShowBuilding and ShowProduction use the fields set above them, SetMode
    /// uses the level data, and the listener comes last, so that a change of items finds the price
    /// and the production already set up.
    /// </summary>
    public override void OnStart()
    {
        base.OnStart();
        var asked = Parameter as CityBuildInfoMountViewData ?? throw new Exception("CityBuildInfoMountViewData is null");
        _items = Context.Require<ItemDataManager>();
        _buildings = Context.Require<CityBuildingDataManager>();
        _tips = Context.Require<CommonTipManger>();
        _build = asked.Build;
        _building = new(_build.Entity);
        _kind = CityBuildingInfoComponentWrapper.Find(_build.BuildKey);
        info = _buildings.GetLevelData(_build.BuildKey)!;
        // Runs only if the screen is opened on the upgrade page, not when the player switches to
        // that page by its tab.
        if (asked.Mode == CityBuildInfoMountMode.Upgrade && _build.TypeId == (int)BuildTypeId.Institute)
            GuideMarks.SeeInstitute(Context);
        _productionTime = new(m_ProductionTimer);
        // With -1, LateUpdate leaves the production alone until ShowProduction has found an item.
        produceId = -1;
        produceCount = 0;
        _operation = ProduceButtonOperation.None;
        ShowBuilding(Context.Require<CityBuildBaseInfoDBModelGen>().GetData(_build.TypeId)!);
        ShowProduction();
        SetMode(asked.Mode);
        _items.AddChangedListen(OnItemChange);
    }

    public override void OnEnd()
    {
        _items.RemoveChangedListen(OnItemChange);
        CloseUpgradeScreen();
        // The offset is added to the current position, so without this it would add up if the same
        // icon were shown again.
        m_BuildIconRect.Transform!.LocalPosition = _iconPlace;
        base.OnEnd();
    }

    public void LateUpdate()
    {
        // A building that was passed without an entity, as an example may be, has nothing to lose
        // and keeps the screen open.
        if (_build.Entity != null && _building.Node == null)
            Handle!.Close();
        else if (_mode == CityBuildInfoMountMode.Function && produceId >= 0)
            FollowProduction(_building.Get<CityTimer>(), _building.Get<WarehouseEntity>());
    }

    protected override void OnCloseButtonClick() => Handle!.Close(true);

    protected override void OnCloseButton2Click() => Handle!.Close(true);

    protected override void OnInfoPanelButtonClick() => SetMode(CityBuildInfoMountMode.Info);

    protected override void OnUpgradePanelButtonClick()
    {
        if (TakeOver())
            return;
        if (IsBuilding)
            _tips.ShowTip(TipIds.UnderConstruction);
        else if (_building.IsWorking)
            _tips.ShowTip(TipIds.AtWork);
        else
            SetMode(CityBuildInfoMountMode.Upgrade);
    }

    /// <summary>
    /// Finished work is taken over first, and a building under construction is refused. Then a
    /// screen of the function's own is tried, and a search only if none opened; either one replaces
    /// this screen. The function page here is the last resort.
    /// </summary>
    protected override void OnFunctionPanelButtonClick()
    {
        if (TakeOver())
            return;
        if (IsBuilding)
            _tips.ShowTip(TipIds.UnderConstruction);
        else if (CityBuildingFunctions.OpenScreen(((UiNode)Context).Parent!, _build, _kind)
            || CityBuildingFunctions.Search(Context, _build, _kind))
            Handle!.Close();
        else
            SetMode(CityBuildInfoMountMode.Function);
    }

    protected override void OnUpgradeButtonClick()
    {
        // The grey button still takes clicks, so a lack of materials is answered here with a sound
        // and a tip.
        if (!upgradeResEnough)
        {
            AudioManager.Instance?.PlayUIByEvent(SoundEvents.Refused, 1);
            _tips.ShowTip(TipIds.MaterialsMissing);
            return;
        }
        var isBegun = _building.Node != null && Begin(_building.Node, _buildings.GetNeedResUpgradeData(_build.BuildKey)!);
        AudioManager.Instance?.PlayUIByEvent(isBegun ? SoundEvents.BuildingUpgraded : SoundEvents.Refused, 1);
        if (isBegun)
            Handle!.Close();
        else
            _tips.ShowTip(TipIds.NoWorker);
    }

    /// <summary>Takes over work that has ended while the page was open, as a tap on the building does. False if there is none.</summary>
    private bool TakeOver()
    {
        if (_building.State != ConstructionStateType.ToBeConfirmed)
            return false;
        // Closes the screen too, so callers must stop when this returns true.
        City!.BuildConstructionOver(_building.Node);
        Handle!.Close();
        return true;
    }

    /// <summary>
    /// The page decides which work begins; on the Info and Function pages the result is false. The
    /// list of ruins is told only after a repair has really begun.
    /// </summary>
    private bool Begin(EntityNode* building, List<ItemInfo> needs)
    {
        if (_mode == CityBuildInfoMountMode.Upgrade)
            return City!.UpgradeBuilding(building, needs, ConstructionWorkType.Upgrade);
        if (_mode != CityBuildInfoMountMode.Repair || !City!.RepairDestroyedBuild(building, needs))
            return false;
        UIEventSystemExtend.Broadcast(ShowDestroyedBuildListItemBusiness.Name, _build.BuildKey);
        return true;
    }

    private void ShowBuilding(CityBuildBaseInfoEntityGen type)
    {
        var isGeneral = _kind.BuildingType.HasFlag(CityBuildingTypeFilter.General);
        m_BuildingName2.Text = info.Name;
        m_Level.Text = isGeneral ? $"{info.Level}级" : "";
        m_InfoPanelButton.Active = isGeneral;
        m_UpgradePanelButton.Active = _buildings.CanRaise(_build.BuildKey);
        m_FunctionPanelButton.Active = _kind.BuildingType.HasFlag(CityBuildingTypeFilter.Functional);
        if (m_FunctionPanelButton.Active)
            m_FunctionImage.Asset = type.FunctionalIcon.AssetGuid();
        m_Tabs.Active = m_InfoPanelButton.Active || m_UpgradePanelButton.Active || m_FunctionPanelButton.Active;
        // Without any tab, this title takes the place of the row of tabs.
        m_BuildingName.Active = !m_Tabs.Active;
        m_BuildIcon2D.Asset = info.IconAsset.AssetGuid();
        // Must be read before the next line moves the icon. With a place of y 100 and an offset of
        // 30 the icon stands at 130, and OnEnd puts it back to 100.
        _iconPlace = m_BuildIconRect.Transform!.LocalPosition;
        m_BuildIconRect.Transform.LocalPosition = _iconPlace + new float3(0, type.IconOffsetY, 0);
    }

    /// <summary>Buildings produce by themselves: the button only tells how far they are.</summary>
    protected override void OnProduceClick() { }

    private void SetMode(CityBuildInfoMountMode mode)
    {
        // Comes before the new page is set up, so that a second tap on the upgrade tab doesn't
        // leave the earlier nested screen behind.
        CloseUpgradeScreen();
        _mode = mode;
        var hasPrice = mode is CityBuildInfoMountMode.Upgrade or CityBuildInfoMountMode.Repair;
        m_InfoSelect.Active = mode is CityBuildInfoMountMode.Info or CityBuildInfoMountMode.Repair;
        m_UpgradeSelect.Active = mode == CityBuildInfoMountMode.Upgrade;
        m_FunctionSelect.Active = m_FunctionPanel.Active = mode == CityBuildInfoMountMode.Function;
        m_BuildInfoPanel.Active = mode != CityBuildInfoMountMode.Function;
        m_UpgradeNeed.Active = hasPrice;
        m_BuildingName.Text = mode switch
        {
            CityBuildInfoMountMode.Repair => "修复",
            CityBuildInfoMountMode.Upgrade => "升级",
            _ => "信息",
        };
        m_BuildingDesc.Text = mode == CityBuildInfoMountMode.Info ? info.Desc + TellOfStudy() : "";
        m_BuildingDesc.Active = mode == CityBuildInfoMountMode.Info;
        if (mode == CityBuildInfoMountMode.Upgrade)
            OpenUpgradeScreen();
        // Depends on OpenUpgradeScreen having run: a nested screen takes the place of the list,
        // which then stays empty and hidden.
        var functions = _upgradeScreen == null ? DescribeFunctions(mode == CityBuildInfoMountMode.Upgrade) : [];
        m_FunctionListRect.Active = m_Line.Active = functions.Count > 0;
        m_FunctionList.Datacontext = functions;
        // The rest needs the data of an upgrade or repair, which the other pages don't ask for.
        if (!hasPrice)
            return;
        m_UpgradeTip.Text = mode == CityBuildInfoMountMode.Repair ? "修复" : "升级";
        m_UpgradeSign.Asset = Context.Require<CommonResManger>().Get("CityMainUI", mode.ToString());
        // The rate is 1 here, while the production timer passes the world's tick rate: the build
        // time isn't counted in ticks.
        new RemainingTime(m_Time).Show(info.BuildTime, 1);
        ShowNeeds();
    }

    /// <summary>What must be studied before the building can rise further: until then there is no button for it.</summary>
    private string TellOfStudy() => _buildings.NameStudyToRaise(_build.BuildKey) is { Length: > 0 } study
        ? "\n" + string.Format(Context.Require<CommonTipManger>().Get(TipIds.RaisingLimit), study)
        : "";

    /// <summary>
    /// Runs when a page with a price opens and again when one of its items changes, so the list,
    /// the flag and the button's look stay in step.
    /// </summary>
    private void ShowNeeds()
    {
        var needs = _buildings.GetNeedResUpgradeData(_build.BuildKey)!;
        m_NeedTitle.Active = needs.Count > 0;
        m_NeedResList.Datacontext = NeedResItemBusinessData.List(needs, _items, showCurrent: false);
        upgradeResEnough = _items.CheckItems(needs, true);
        GrayEffect.Set(m_UpgradeButton, !upgradeResEnough);
        m_UI_FX_3.Active = upgradeResEnough;
    }

    /// <summary>Lists the capacity and production of the building; with gains, only the values that the next level raises.</summary>
    private List<FunctionInfoItem> DescribeFunctions(bool withGains)
    {
        var lines = new List<FunctionInfoItem>();
        // A ruin has no values of its own: those of the repaired building are shown.
        var level = BuildingIds.IsRuin(_build.BuildKey) ? _buildings.GetUpgradeData(_build.BuildKey)! : info;
        var next = withGains ? _buildings.GetUpgradeData(_build.BuildKey) : null;
        foreach (var capacity in level.GetCapacityDataList())
        {
            // A capacity of 500 that becomes 800 gives "+300". Without a next level the gain is 0,
            // which matters only when gains are asked for.
            var gain = next == null ? 0 : _buildings.GetCapacityData(next.Id).Num - capacity.Num;
            Add(capacity.Key, "容量：", Digits.Of(capacity.Num), gain, $"+{gain}");
        }
        if (level.GetSpawnData() is { } made)
        {
            var more = next?.GetSpawnData();
            // Compares the amounts only. From 10 in 60s to 15 in 50s the line reads "10/60s" and
            // "+5/50s": the amount is a difference, the time is the new one. If the next level
            // makes nothing, the gain is negative and Add drops the line.
            var gain = (more?.SpawnUnitCount ?? 0) - made.SpawnUnitCount;
            Add(made.ItemKey, "产量：", $"{made.SpawnUnitCount}/{made.SpawnUnitTime}s", gain, $"+{gain}/{more?.SpawnUnitTime}s");
        }
        return lines;

        void Add(int item, string title, string value, int gain, string gainText)
        {
            if (withGains && gain < 1)
                return;
            lines.Add(new()
            {
                Icon = _items.GetItemInfo(item)?.Icon.AssetGuid() ?? "",
                Desc = title,
                NormalTip = value,
                IsUpgrade = withGains,
                UpgradeTip = withGains ? gainText : "",
            });
        }
    }

    private void OpenUpgradeScreen()
    {
        // Types without a screen name or a known view leave _upgradeScreen null, and SetMode then
        // lists the gains itself.
        if (UIKey.GetKey(_buildings.GetUpgradeUIName(_build.TypeId)) is not { } screen || !UIDefines.HasView(screen))
            return;
        _upgradeScreen = screen;
        UIHelper.Show(Context, screen, _build);
    }

    private void CloseUpgradeScreen()
    {
        if (_upgradeScreen != null)
            UIHelper.Hide(Context, _upgradeScreen);
        // Makes a repeated call harmless: SetMode and OnEnd both call this whether or not a screen
        // is open.
        _upgradeScreen = null;
    }

    /// <summary>Shows the price anew when one of its items has changed.</summary>
    private void OnItemChange(int item)
    {
        // The price is visible only on the Upgrade and Repair pages, so the needs are looked up
        // only where SetMode has already used them.
        if (m_UpgradeNeed.Active && _buildings.GetNeedResUpgradeData(_build.BuildKey)!.Exists(need => need.Key == item))
            ShowNeeds();
        if (_synthesis.Exists(need => need.Key == item))
            CountProduction();
    }

    private void ShowProduction()
    {
        _synthesis = [];
        if (!CityBuildingFunctions.Has(_kind, FunctionBuildingOperation.SecondProduction))
            return;
        var production = _building.Get<ProductionEntity>();
        // FollowProduction reads the timer and the store, so produceId is set only if all three
        // components are there; otherwise it stays -1.
        if (production == null || _building.Get<WarehouseEntity>() == null || _building.Get<CityTimer>() == null)
        {
            Log.Error("建筑缺少组件");
            return;
        }
        produceId = production->ItemKey;
        var item = _items.GetItemInfo(produceId)!;
        m_ProduceResIcon.Asset = item.Icon.AssetGuid();
        _synthesis = item.GetSynthesisList() ?? [];
        CountProduction();
    }

    /// <summary>Counts how many times the player could pay for the production.</summary>
    private void CountProduction()
    {
        var store = _building.Get<WarehouseEntity>();
        // The store caps the count: items for 7 productions and a capacity of 5 give 5. Without a
        // store it is 0, and the offer names no number.
        produceCount = Math.Min(_items.CountPayable(_synthesis), store == null ? 0 : store->MaxStorageCapacity);
        m_NeedResList_FunctionPanel.Datacontext = NeedResItemBusinessData.List(_synthesis, _items, showCurrent: true);
        // The text below may be wrong while something is being made or lies ready; this makes
        // FollowProduction correct it the next time it runs.
        _operation = ProduceButtonOperation.None;
        m_ProduceButtonTip.Text = Offer;
    }

    private void FollowProduction(CityTimer* timer, WarehouseEntity* store)
    {
        if (timer == null || store == null)
            return;
        if (timer->Started)
        {
            var left = timer->End - timer->Birth;
            _productionTime.Show(left, City!.World.Tick.Rate);
            // The cast keeps the fraction: with End at 600 and Birth at 150, 450 are left and the
            // fill is 0.75, where whole numbers would give 0.
            m_ProductionFill.Progress = (float)left / timer->End;
            // Time and fill are renewed in each call, the text only when the production has just
            // begun.
            if (_operation != ProduceButtonOperation.Producing)
                m_ProduceButtonTip.Text = "Producing";
            _operation = ProduceButtonOperation.Producing;
            return;
        }
        var next = store->CurrentStorage < 1 ? ProduceButtonOperation.Produce : ProduceButtonOperation.Receive;
        // While nothing has changed, the texts stay as they are. After a production this is passed
        // once, which clears the timer and the fill and offers either the stored amount or a new
        // production.
        if (next == _operation)
            return;
        _operation = next;
        _productionTime.Show("");
        m_ProductionFill.Progress = 0;
        m_ProduceButtonTip.Text = next == ProduceButtonOperation.Receive ? $"Receive {store->CurrentStorage}" : Offer;
    }
}
