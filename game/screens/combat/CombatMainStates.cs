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

    /// <summary>Stops all units, while animations and effects go on.</summary>
    protected void EndFight()
    {
        _system.World.SetSingleton(new CombatMapMainComponent(CombatStatus.End));
        _system.World.SetSingleton(new SpeedNumberComponent(EntityNumberTypes.Speed, 0));
        _system.World.SetSystemsEnabled(SystemTagMask.AiSystem | SystemTagMask.SkillPassiveProcessor, false);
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
        var levels = _uiView.m_LevelDataManger;
        var level = _uiView.chapterInfo;
        var items = Find<ItemDataManager>();
        var stars = GetStars();
        var awards = Find<AwardDBModelGen>().GetAwardItemList(level.AwardId, isFirstTime: !levels.GetCurLevelPassInfo());
        foreach (var award in awards)
            items.AddItem(award.Key, award.Num, alwaysAdd: true);
        var price = levels.GetEnterResourceNeed(level.Id);
        if (price.Num > 0)
            items.RemoveItem(price.Key, price.Num);
        var experience = Find<CardDataManager>().GetSelectedFormationIds().ConvertAll(card => AddExperience(card, level.RewardExp));
        Find<CardDataManager>().UnlockHero(level.GetUnlockHeroIds());
        levels.PassCurLevel(stars);
        if (level.IsRogue)
            SaveRun();
        _uiView.ShowResult("Victory", () => Show(awards, experience, stars));
        EndFight();
    }

    private T Find<T>() where T : class => _uiView.Context.FindComponent<T>(true)!;

    /// <summary>Whether each condition for a star is met.</summary>
    private unsafe List<bool> GetStars()
    {
        var stars = new List<bool>();
        if (!_system.IsBastionStanding)
            return stars;
        var world = _system.World.EntitySystem;
        var bastion = world.Nodes[_system.Bastion];
        var hp = world.Accessor.GetResources(bastion)->Hp;
        var most = world.Accessor.GetNumber(bastion)->Value.MAX_HP;
        foreach (var condition in _uiView.m_ChapterSectionLevelDBModelGen.GetChapterConditions(_uiView.chapterInfo.Id))
        {
            var kind = ConditionDBModelGen.GetConditionType(condition.Type);
            if (kind == ConditionDBModelGen.ConditionType.BaseHpGreaterOrEqual)
                stars.Add(hp >= condition.Value);
            else if (kind == ConditionDBModelGen.ConditionType.BaseHpPercentageGreater)
                stars.Add(hp / most * 100 > condition.Value);
        }
        return stars;
    }

    private CompleteAddExpItemData AddExperience(int card, int experience)
    {
        Find<CardDataManager>().UpgradeCardToMax(card, experience, out var start, out var end, out var levels, out var isMax);
        return new() { Key = card, Start = start, End = end, AddLevel = levels, ExpCount = experience, isMax = isMax };
    }

    /// <summary>Saves what the run through the breach carries over into its next level.</summary>
    private void SaveRun()
    {
        var run = Find<RogueDataManager>();
        var entities = _system.World.EntityManager;
        if (entities.Exists(_system.MainPlayer))
            run.CurResource = entities.Get<EntityResources>(_system.MainPlayer).Mp;
        if (_system.IsBastionStanding)
        {
            var numbers = entities.Get<EntityNumber>(_system.Bastion).Value;
            run.BaseHp = entities.Get<EntityResources>(_system.Bastion).Hp;
            run.BaseHpMax = (int)numbers.MAX_HP;
            run.BaseAttack = (int)numbers.Attack;
        }
        run.PassLevel();
    }

    private void Show(List<ItemInfo> awards, List<CompleteAddExpItemData> experience, List<bool> stars)
    {
        if (!_uiView.chapterInfo.IsRogue)
        {
            ShowComplete(true, _system.Bastion, awards, experience, stars);
            return;
        }
        var showResult = () => ShowComplete(true, _system.Bastion, awards, experience);
        UIHelper.Show(_uiView.Context, UIDefines.RogueBuffChoose, showResult);
    }

    private void ShowComplete(params object[] result) => UIHelper.Show(_uiView.Context, UIDefines.CombatComplete, result);
}

public sealed class CombatMainFailedState(FSMStateManagerBase context, string name) : CombatMainState(context, name)
{
    public override void Start()
    {
        _uiView.ShowResult("Fail", () => UIHelper.Show(_uiView.Context, UIDefines.CombatComplete, new object[] { false }));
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
