using Engine.Drawing.Models;
using Engine.Entities;
using Engine.Machine;
using Engine.Memory;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

// This part shows the state of the running fight, which it reads in each frame.
public unsafe partial class MainCombatUIView : ILateUpdate
{
    /// <summary>The difference up to which the energy of the bastion's skill counts as full.</summary>
    private const float FullTolerance = 1e-6f;

    private const float LightReachOpacity = 0.7f;

    /// <summary>The time for which a notice tells what a new enemy is like.</summary>
    private const float NoticeSeconds = 8;

    private const int MostBrokenBuildings = 32;

    private int _shownHp = -1;

    /// <summary>The shown build energy; -1 before the first frame.</summary>
    private int coinNum = -1;

    private int _inventoryVersion = -1;

    /// <summary>The enemies that the player meets for the first time in this fight, until the page about them was opened.</summary>
    private readonly List<MonsterBaseInfoEntityGen> _newMonsterInfos = [];

    /// <summary>The number of entries in the level's list of enemies that were already looked up in the encyclopedia.</summary>
    private int _kindsSeen;

    /// <summary>The time at which the notice about the last of them leaves.</summary>
    private float _noticeEnd;

    private SupplySpot? _supply;

    private readonly BossLook _bossLook = new();

    /// <summary>The circle around whom the light of the bastion would strike, while it can be used.</summary>
    private ReachLine? _lightReach;

    private List<Entity>? _brokeDisplaysEntities;

    /// <summary>Keeps panels from hiding heroes and the boss; null without a fight.</summary>
    internal Uncovering? Uncovering { get; private set; }

    /// <summary>The part of the level's time that is left, from 1 to 0.</summary>
    public float TimeLeft { get; private set; } = 1;

    private MonsterWikiDataManager Wiki => Context.Require<MonsterWikiDataManager>();

    private EntitySystemBusinessHelper Entities => m_System!.World.EntitySystem;

    public void LateUpdate()
    {
        if (CombatConsole == null || m_System is not { World.runner.Started: true } level)
            return;
        FollowConsole(CombatConsole);
        var status = level.World.GetSingleton<CombatMapMainComponent>().Status;
        if (status != CombatStatus.End && level.Bastion != Entity.Null)
            ShowBase(level, status);
        if (status != CombatStatus.End && status != CombatStatus.Failed && level.Hand is { } hand
            && Entities.Nodes.TryGet(level.MainPlayer, out var player, EntityRequireLevel.NotDispose))
        {
            ShowEnergy(player, hand);
            ShowCards(player, hand);
            if (hand.CountDown())
                RefreshProps(hand);
            Uncovering!.ShowHeroes(m_BaseInfoContainer.Transform!);
        }
        if (status != CombatStatus.End)
        {
            if (CombatConsole.PropRefreshModel is { } ring && _supply!.Follow(ring) is { } isFilled)
                m_Supply.Active = isFilled;
            ShowTimeLeft(1 - MathF.Min(1, level.FightTime / chapterInfo.ChapterAllTime));
            Uncovering!.ShowBoss(m_TimePanel.Transform!);
            OnMonsterSpawn(level);
        }
        CombatStateManager.ChangeState(NameOf(status));
    }

    /// <summary>Opens the encyclopedia's page about a new enemy, whose icon then disappears.</summary>
    public void OnNewMonsterIconClick(MonsterBaseInfoEntityGen monster)
    {
        // The result would cover the page.
        if (!IsFighting || Wiki.GetMonsterWikiInfo(monster.WikiId) is not { } entry)
            return;
        PutDown();
        UIHelper.Show(Context, UIDefines.NewEnemyInfoPanel, entry);
        _newMonsterInfos.Remove(monster);
        m_NewMonsterList.Datacontext = _newMonsterInfos;
    }

    /// <summary>Adds enemies that the player meets for the first time to the encyclopedia, and tells of them.</summary>
    private void OnMonsterSpawn(CombatMapMainSystem level)
    {
        m_NewMonsterNotice.Active &= GameTime.Time < _noticeEnd;
        for (; _kindsSeen < level.EnemyKinds.Count; _kindsSeen++)
        {
            if (Wiki.GetMonsterBaseInfo(level.EnemyKinds[_kindsSeen]) is not { WikiId: > 0 } monster
                || Wiki.GetMonsterWikiInfo(monster.WikiId) is not { } entry)
                continue;
            if (entry.IsBoss)
                Announce(entry, level);
            if (Wiki.IsWikiUnlock(monster.WikiId))
                continue;
            // The notice stands beside the first icon.
            _newMonsterInfos.Insert(0, monster);
            m_NewMonsterList.Datacontext = _newMonsterInfos;
            Wiki.UnlockMonsterByMonsterID(monster.Id);
            m_NewMonsterNotice.Active = !entry.IsBoss;
            m_NewMonsterTip.Text = $"{entry.Name}：{string.Join('、', entry.Advantages)}";
            _noticeEnd = GameTime.Time + NoticeSeconds;
        }
    }

    /// <summary>
    /// Shows the name of a boss and what to know about him. The view turns to him only if the player's hands are still, and once: whoever
    /// tries the level again knows him.
    /// </summary>
    private void Announce(MonsterWikiEntityGen boss, CombatMapMainSystem level)
    {
        m_BossPicture.Asset = boss.IconAsset.AssetGuid();
        m_BossName.Text = boss.Name;
        m_BossWords.Text = string.Join('，', boss.Advantages.Skip(1));
        m_BossBanner.Active = false;
        m_BossBanner.Active = true;
        if (m_LevelDataManger.BossesSeen.Add((chapterInfo.Id, boss.Id)) && !IsBusy
            && Entities.Nodes.TryGet(level.Boss, out var node, EntityRequireLevel.NotDispose))
            _bossLook.Begin(Entities.Accessor.GetTranslation(node)->Value);
    }

    private static string NameOf(CombatStatus status) => status switch
    {
        CombatStatus.Prepare => nameof(CombatStatus.Prepare),
        CombatStatus.Combat => nameof(CombatStatus.Combat),
        CombatStatus.Succeed => nameof(CombatStatus.Succeed),
        CombatStatus.Failed => nameof(CombatStatus.Failed),
        _ => nameof(CombatStatus.End),
    };

    /// <summary>
    /// Lays the frames of the interface over the console, its ring and its skill button, whose places depend on the window's shape.
    /// </summary>
    private void FollowConsole(MainCombatConsole console)
    {
        var frame = m_ConsoleFrame.Transform!;
        var room = (RectTransform)frame.Parent!;
        var foot = ScenePoint.ToLocal(console.Transform.Position, room);
        var size = float2.Distance(foot, ScenePoint.ToLocal(console.Transform.ToWorld(float3.UnitX), room)) / ConsolePlace.Unit;
        var skill = m_SkillFrame.Transform!;
        frame.LocalPosition = new(foot, 0);
        frame.LocalScale = new(size);
        if (console.PropRefreshModel is { } ring)
        {
            var supply = m_SupplyFrame.Transform!;
            supply.LocalPosition = new(ScenePoint.ToLocal(ring.Position, room), 0);
            supply.LocalScale = new(size);
        }
        skill.LocalPosition = new(ScenePoint.ToLocal(console.BaseSkillObject.Transform.Position, room), 0);
        skill.LocalScale = new(size * console.BaseSkillObject.Transform.LocalScale.X);
    }

    private void ShowBase(CombatMapMainSystem level, CombatStatus status)
    {
        m_BaseInfoContainer.Active = level.IsBastionStanding;
        if (!level.IsBastionStanding)
        {
            ShowLightReach(false);
            return;
        }
        var node = Entities.Nodes[level.Bastion];
        var resources = Entities.Accessor.GetResources(node);
        var most = Entities.Accessor.GetNumber(node)->Value;
        if (resources->Hp != _shownHp)
        {
            _shownHp = resources->Hp;
            m_BaseHpText.Text = Digits.Of(_shownHp);
            m_BaseHp.Progress = m_BaseHpLow.Progress = _shownHp / most.MAX_HP;
            m_BaseHpLow.Active = _shownHp < BastionAlarm.Danger * most.MAX_HP;
        }
        var energy = most.MAX_MP > 0 ? resources->Mp / most.MAX_MP : 0;
        m_EnergyProgress.Progress = m_BaseEnergyProgress_2.Progress = energy;
        var isReady = energy >= 1 - FullTolerance;
        if (isReady)
            CombatConsole!.SkillReady();
        else if (status == CombatStatus.Combat)
            CombatConsole!.SkillCancelReady();
        if (isReady || status == CombatStatus.Combat)
            m_BaseSkillEnergyProgressEffect.Active = isReady;
        ShowLightReach(isReady && status == CombatStatus.Combat);
        var info = m_BaseInfoContainer.Transform!;
        info.LocalPosition = new(ScenePoint.ToLocal(Entities.Accessor.GetTranslation(node)->Value, (RectTransform)info.Parent!), 0);
    }

    private void ShowLightReach(bool isReady)
    {
        if (isReady == (_lightReach != null))
            return;
        _lightReach?.Destroy();
        _lightReach = null;
        if (!isReady)
            return;
        _lightReach = new("LightReach", Palette.Shared["amber"] with { W = LightReachOpacity });
        _lightReach.Place(Entities.Accessor.GetTranslation(Entities.Nodes[m_System!.Bastion])->Value, m_System.LightReach);
    }

    private void ShowEnergy(EntityNode* player, Hand hand)
    {
        // The full bar slides into its frame from the left.
        var bar = m_ResourceProgress.Transform!;
        bar.LocalPosition = bar.LocalPosition with { X = (hand.EnergyProgress - 1.5f) * bar.Rect.Width };
        var energy = Entities.Accessor.GetResources(player)->Mp;
        if (energy == coinNum)
            return;
        coinNum = energy;
        var filled = MathF.Min(energy / Entities.Accessor.GetNumber(player)->Value.MAX_MP, 1);
        CombatConsole!.SetLiquidPercent(filled);
        CombatConsole.BuildResource.Text = Digits.Of(energy);
        RefreshProps(hand);
    }

    private void ShowCards(EntityNode* player, Hand hand)
    {
        if (hand.Version == _inventoryVersion)
            return;
        _inventoryVersion = hand.Version;
        CombatConsole!.PropNum.Text = Digits.Of(hand.UsesLeft);
        RefreshProps(hand);
        m_PropRefreshOverTip.Active = hand.IsUsedUp;
        ShowBonds(player);
        ShowBroken();
    }

    /// <summary>Updates the cards' price plates to the shown energy, so that both always agree.</summary>
    private void RefreshProps(Hand hand)
    {
        foreach (var card in hand.Slots)
        {
            if (card != null)
                card.ResourceEnough = coinNum >= card.Cost;
        }
        CombatConsole!.RefreshProp(hand.Slots);
    }

    private void ShowBonds(EntityNode* player)
    {
        var units = EntityNode.GetChildrenByFilter(player, CommonFilterUtil.SelfCharacterFilter);
        var ids = units.ConvertAll(unit => Entities.Nodes[unit]->Id);
        Context.Require<CardDataManager>().GetListFettersInfos(ids, _currentFettersInfos);
        m_SmallFettersList.Active = _currentFettersInfos.Count > 0;
        m_SmallFettersList.Datacontext = _currentFettersInfos;
    }

    /// <summary>
    /// Shows icons above broken buildings. They all exist from the start, so they are only searched until some are found.
    /// </summary>
    private void ShowBroken()
    {
        if (_brokeDisplaysEntities is { Count: > 0 })
            return;
        var broken = new UnmanagedBuffer<Entity>(MostBrokenBuildings, AllocatorKind.Temporary);
        m_System!.GetBrokenBuildEntity(broken);
        _brokeDisplaysEntities = [.. broken.AsSpan()];
        broken.Dispose();
        m_CharacterSkillList.Datacontext = _brokeDisplaysEntities;
    }

    private void ShowTimeLeft(float share)
    {
        TimeLeft = share;
        m_WaveProgress.Progress = share;
        var icon = m_WaveProgressIcon.Transform!;
        icon.LocalPosition = new(share * ((RectTransform)icon.Parent!).Rect.Width, 0, 0);
    }

    private void ResetShownState()
    {
        _shownHp = coinNum = _inventoryVersion = -1;
        ShowLightReach(false);
        TimeLeft = 1;
        _kindsSeen = 0;
        _newMonsterInfos.Clear();
        m_NewMonsterList.Datacontext = null;
        m_NewMonsterNotice.Active = false;
        _supply = null;
        Uncovering = null;
        _brokeDisplaysEntities = null;
    }
}
