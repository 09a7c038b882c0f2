using System.Collections;
using Engine.Entities;
using Engine.Machine;
using Engine.Motion;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>
/// The screen of a fight. It shows the state of the level, offers its settings, and leads from the opening of the console to the result.
/// </summary>
public partial class MainCombatUIView : MainCombatUIViewBase, IUpdate
{
    /// <summary>The animation of the player's units after a victory.</summary>
    public const string VictoryTrigger = "Victory";

    private readonly List<FettersInfo> _currentFettersInfos = new(8);

    private ResAsync<AppearanceAsset>? _consoleRequest;
    private AppearanceAsset? _model;

    /// <summary>The routine that shows the result after the units' last animation.</summary>
    private Coroutine? _result;

    private bool isPmShow;

    /// <summary>Whether the player has left the fight or begun it anew. Then the screen's other buttons do nothing.</summary>
    private bool _isLeaving;

    /// <summary>The running level; null if the screen is shown alone.</summary>
    public CombatMapMainSystem? m_System { get; private set; }

    /// <summary>The console with the cards, the tank and the button of the bastion's skill; null until it is loaded.</summary>
    public MainCombatConsole? CombatConsole { get; private set; }

    /// <summary>The states that the screen goes through with the level, such as the preparation and the end.</summary>
    public FSMStateManagerBase CombatStateManager { get; private set; } = null!;

    public LevelDataManger m_LevelDataManger { get; private set; } = null!;
    public ChapterSectionLevelDBModelGen m_ChapterSectionLevelDBModelGen { get; private set; } = null!;
    public MapCameraConfigWrapper _cameraConfig { get; private set; } = null!;

    /// <summary>The level's row in its table.</summary>
    public ChapterSectionLevelEntityGen chapterInfo { get; private set; } = null!;

    public Entity BaseTower => m_System?.Bastion ?? Entity.Null;

    /// <summary>Whether a boss comes in, and the screen tells his name.</summary>
    public bool IsBossComing => m_BossBanner.Active;

    public bool ResourceUIContainerActive { get => m_ResourceUIContainer.Active; set => m_ResourceUIContainer.Active = value; }

    /// <summary>Whether the fight still goes on. The level itself learns of its end a tick later, unless it is stopped.</summary>
    private bool IsFighting => m_System?.World.GetSingleton<CombatMapMainComponent>().Status == CombatStatus.Combat;

    private CommonTipManger Tips => Context.Require<CommonTipManger>();

    public override object MakeExample(RunnableNode context) => context.Require<LevelDataManger>().FindLevel("1-6")!;

    public override void OnStart()
    {
        base.OnStart();
        m_System = Parameter as CombatMapMainSystem;
        _isLeaving = IsWon = IsResultDue = IsResultHeld = false;
        m_LevelDataManger = Context.Require<LevelDataManger>();
        m_ChapterSectionLevelDBModelGen = Context.Require<ChapterSectionLevelDBModelGen>();
        chapterInfo = Parameter as ChapterSectionLevelEntityGen ?? m_LevelDataManger.CurrentLevel!;
        m_SettingBtn.Active = GuideMarks.HasButtons(Context);
        ShowPause(false);
        m_Fetters.Active = m_PropRefreshOverTip.Active = m_SmallFettersList.Active = false;
        m_BossBanner.Active = false;
        m_BaseInfoContainer.Active = m_BaseSkillEnergyProgressEffect.Active = ResourceUIContainerActive = false;
        m_ConsoleExpendArea.Active = true;
        ShowLevel();
        if (m_System != null)
            Begin(m_System);
    }

    public override void OnEnd()
    {
        if (m_System != null)
            End();
        base.OnEnd();
    }

    public void Update()
    {
        if (m_System == null)
            return;
        BackgroundMusicManager.SetPaused(!m_System.World.IsRunning);
        UpdatePointer();
        if (IsBusy)
            _bossLook.Cut();
        _bossLook.Update(GameTime.Delta);
        if (IsBossComing && m_BossBanner.Transform!.GetComponent<Animator>()!.Now is { NormalisedTime: >= 1 })
            m_BossBanner.Active = false;
    }

    /// <summary>Lets the enemies come, after a guide has held them back.</summary>
    public void StartCombat() => m_System!.AutoStartCombat = true;

    /// <summary>Closes the panels about bonds and cards.</summary>
    public void CloseExtraUi()
    {
        CloseBonds();
        UIHelper.Hide(Context, UIDefines.PropUpgradeSkillInfo);
    }

    /// <summary>Whether the level was won, and whether its result would be shown by now.</summary>
    public bool IsWon { get; private set; }

    /// <inheritdoc cref="IsWon"/>
    public bool IsResultDue { get; private set; }

    /// <summary>Whether somebody has to say something before the result.</summary>
    public bool IsResultHeld { get; set; }

    /// <summary>Plays an animation on the player's units, and then shows the result.</summary>
    public void ShowResult(string trigger, Action show)
    {
        IsWon = trigger == VictoryTrigger;
        _result = RoutineManager.Instance.Start(WaitForResult(trigger, show));
    }

    public void ShowTip(int tipId) => Tips.ShowTip(tipId);

    protected override void OnRestartBtnClick()
    {
        if (_isLeaving)
            return;
        if (m_LevelDataManger.CheckEntry(chapterInfo.Id) is { IsDone: false } refusal)
        {
            Tips.ShowTip(refusal);
            return;
        }
        _isLeaving = true;
        var launcher = Context.Require<CombatLauncher>();
        var window = UIHelper.GetWindow(Context, false)!;
        launcher.LaunchTop();
        window.Pop();
        UIHelper.Show(window, UIDefines.CombatLoading);
    }

    protected override void OnContinueBtnClick() => Continue();

    protected override void OnCloseSettingBtnClick() => Continue();

    protected override void OnExitBtnClick()
    {
        if (_isLeaving)
            return;
        _isLeaving = true;
        m_LevelDataManger.CombatExit = true;
        m_LevelDataManger.OpenLevelMap();
    }

    protected override void OnSettingBtnClick()
    {
        if (!IsFighting)
            return;
        PutDown();
        ShowPause(true);
        m_System!.World.Stop(m_SettingPanel);
    }

    protected override void OnPMClick()
    {
        isPmShow = !isPmShow;
        m_System?.World.GetEcsSystem<PMSystem>()?.ShowPMUI(isPmShow);
    }

    protected override void OnBaseSkillClick()
    {
        if (IsFighting && m_System!.StartInteractSkill(BaseTower))
            CombatConsole?.SkillUse();
    }

    protected override void OnFettersClickClick() => CloseBonds();

    private void CloseBonds()
    {
        m_Fetters.Active = false;
        m_System?.World.Resume(m_Fetters);
    }

    private void Continue()
    {
        ShowPause(false);
        m_System?.World.Resume(m_SettingPanel);
    }

    /// <summary>The console is blurred like the world, so its gauges go: they would stay sharp above it.</summary>
    private void ShowPause(bool isPaused)
    {
        m_SettingPanel.Active = isPaused;
        m_SkillFrame.Active = ResourceUIContainerActive = !isPaused;
    }

    private void ShowLevel()
    {
        var bosses = new List<float>();
        m_ChapterSectionLevelDBModelGen.GetBossProgress(chapterInfo.Id, bosses);
        m_BossInfoList.Extra = this;
        m_BossInfoList.Datacontext = bosses;
        m_LevelName.Text = chapterInfo.Name;
        m_LevelDifficulty.Text = chapterInfo.Kind;
    }

    private void Begin(CombatMapMainSystem level)
    {
        _cameraConfig = level.World.Require<MapCameraConfig>().data;
        isPmShow = false;
        m_PM.Active = level.World.GetEcsSystem<PMSystem>() != null;
        m_CharacterInfoMount.Transform!.LocalPosition = new(0, InfoRise, 0);
        m_CharacterSkillList.Extra = m_NewMonsterList.Extra = m_WaveTipsList.Extra = this;
        m_WaveTipsList.Datacontext = level.Configs.MonsterWaveInfos;
        LoadConsole(level.Configs.data.UI_3D);
        UiRoot.Instance!.SetBackgroundVisible(false);
        CombatLoading.Finish();
        CombatStateManager = new(this, 4);
        CombatStateManager.AddState(new CombatMainPrepareState(CombatStateManager, nameof(CombatStatus.Prepare)));
        CombatStateManager.AddState(new CombatMainCombatState(CombatStateManager, nameof(CombatStatus.Combat)));
        CombatStateManager.AddState(new CombatMainSucceedState(CombatStateManager, nameof(CombatStatus.Succeed)));
        CombatStateManager.AddState(new CombatMainFailedState(CombatStateManager, nameof(CombatStatus.Failed)));
        CombatStateManager.AddState(new CombatMainEndState(CombatStateManager, nameof(CombatStatus.End)));
        CameraManager.Instance!.AllowChange = true;
        CameraManager.Instance.SetCameraAnim(
            _cameraConfig.startAnimTime, _cameraConfig.easeType, _cameraConfig.startFarDistance, float.NaN);
        level.World.FindComponent<MapScene>(true)?.Root?.HideAllObjects();
        PlayerDataManger.Instance.Event(GAType.START_GAME_LEVEL, [chapterInfo.Id.ToString()]);
        _supply = new(level);
        Uncovering = new(level);
    }

    private void End()
    {
        BackgroundMusicManager.SetPaused(false);
        EndPointer();
        CloseCharacterSimpleInfo();
        _characterSimpleInfoTween?.Complete();
        _bossLook.End();
        RoutineManager.Stop(ref _result);
        CameraManager.Instance!.AllowChange = false;
        if (_model != null)
            Lifetime.DestroyNow(_model.GameObject);
        if (_consoleRequest != null)
            ResManager.Instance.StopAsync(_consoleRequest);
        _model = null;
        _consoleRequest = null;
        CombatConsole = null;
        m_System = null;
        ResetShownState();
    }

    /// <summary>
    /// Loads the console and attaches it to the camera. The level can't be played without it, so a missing one is reported as damaged
    /// content.
    /// </summary>
    private void LoadConsole(AppearanceAssetReference? asset)
    {
        var request = _consoleRequest = ResManager.Instance.GetResAsync<AppearanceAsset>(asset!);
        request.On(_ =>
        {
            if (request != _consoleRequest)
                return;
            _model = request.GetResult()?.Clone();
            CombatConsole = _model?.GetComponent<MainCombatConsole>();
            if (CombatConsole == null)
            {
                StartFailure.ReportDamage(request.Exception);
                return;
            }
            _model!.Transform.SetParent(CameraManager.Instance!.Transform, keepWorldPlace: false);
            _model.GetComponent<ConsolePlace>()!.FitView();
        });
    }

    private IEnumerator WaitForResult(string trigger, Action show)
    {
        m_System!.SetSummerAnimatorTrigger(trigger);
        yield return new WaitForSeconds(_cameraConfig.VictoryAnimTime);
        // The buttons of the result stand where the console was.
        _model?.GameObject.SetActive(false);
        m_ConsoleExpendArea.Active = false;
        IsResultDue = true;
        while (IsResultHeld)
            yield return null;
        show();
    }
}
