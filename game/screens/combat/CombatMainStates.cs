using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>A state of the combat screen, which starts in the frame in which the screen notices the new status of the level.</summary>
public abstract class CombatMainState(FSMStateManagerBase context, string name) : FSMStateBase(context, name)
{
    protected MainCombatUIView _uiView { get; } = context.Context as MainCombatUIView ?? throw new Exception("状态机的上下文错误");

    protected CombatMapMainSystem _system => _uiView.m_System!;

    protected MainCombatConsole _combatConsole => _uiView.CombatConsole!;

    /// <summary>Stops the level and the music.</summary>
    protected void EndFight()
    {
        // Between two stages of an expedition the player chooses first.
        if (!_uiView.chapterInfo.IsRogue)
            _uiView.Context.FindComponent<BackgroundMusicManager>(true)?.SetSilent(true);
        _system.End();
    }
}

/// <summary>Opens the console, and with it starts the fight.</summary>
public sealed class CombatMainPrepareState(FSMStateManagerBase context, string name) : CombatMainState(context, name)
{
    public override void Start() => _combatConsole.ChangeStatus(CombatStatus.Prepare, _system.BeginCombat);
}

public sealed class CombatMainCombatState(FSMStateManagerBase context, string name) : CombatMainState(context, name)
{
    public override void Start()
    {
        _combatConsole.ChangeStatus(CombatStatus.Combat);
        _uiView.ResourceUIContainerActive = true;
    }
}

/// <summary>Pays out everything that the won level brings, and then shows it.</summary>
public sealed class CombatMainSucceedState(FSMStateManagerBase context, string name) : CombatMainState(context, name)
{
    public override void Start()
    {
        var victory = _system.PayOut();
        _uiView.ShowResult(MainCombatUIView.VictoryTrigger, () => Show(victory));
        EndFight();
    }

    private void Show(Victory victory)
    {
        if (!_uiView.chapterInfo.IsRogue)
        {
            ShowComplete(true, _system.Bastion, victory.Got, victory.Experience, victory.Stars);
            return;
        }
        var showResult = () => ShowComplete(true, _system.Bastion, victory.Got, victory.Experience);
        UIHelper.Show(_uiView.Context, UIDefines.RogueBuffChoose, showResult);
    }

    private void ShowComplete(params object[] result) => UIHelper.Show(_uiView.Context, UIDefines.CombatComplete, result);
}

public sealed class CombatMainFailedState(FSMStateManagerBase context, string name) : CombatMainState(context, name)
{
    public override void Start()
    {
        var defeat = _system.Defeat;
        _uiView.ShowResult("Fail", () => UIHelper.Show(_uiView.Context, UIDefines.CombatComplete, new object[] { false, defeat }));
        EndFight();
    }
}

public sealed class CombatMainEndState(FSMStateManagerBase context, string name) : CombatMainState(context, name)
{
    public override void Start()
    {
        _combatConsole.ChangeStatus(CombatStatus.End);
        _uiView.CloseExtraUi();
    }
}
