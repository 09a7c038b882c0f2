using System.Collections;
using System.Globalization;
using Engine.Canvas;
using Engine.Drawing;
using Engine.Machine;
using Engine.Motion;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// Shows the result of a fight, and where the player can go next. The awards were paid out before. The parameters are whether the level
/// was won, the bastion, the items, the cards' experience and the stars. Of a lost level they are false and the <see cref="Defeat"/>.
/// </summary>
public class CombatCompleteView : CombatCompleteViewBase
{
    // The times are in seconds.
    private const float StarTime = 0.9f;
    private const float PartTime = 0.5f;
    private const float MusicTime = 4;

    /// <summary>The time of a new card's way to the other rewards.</summary>
    private const float ReturnTime = 0.35f;

    /// <summary>The size of a new card among the rewards, as a part of the large one.</summary>
    private const float SmallCard = 0.12f;

    /// <summary>
    /// The time for which a new result, and a victory's when it is complete, ignores presses: they are still meant for the fight.
    /// </summary>
    private const float DeafTime = 1;

    private List<ItemInfo>? _awards;
    private List<CompleteAddExpItemData>? _experience;
    private List<bool>? _stars;

    /// <summary>Whether all parts of the result have appeared.</summary>
    private bool animatorOver;

    /// <summary>Whether the player has tapped the new card away.</summary>
    private bool _isCardSeen;

    /// <summary>The time from which on presses count.</summary>
    private float _hearsFrom;

    private LevelDataManger _levels = null!;
    private ItemDataManager _items = null!;

    /// <summary>Starts levels; null if the screen is shown alone.</summary>
    private CombatLauncher? _launcher;

    /// <summary>The fight's camera. It shows no bars behind the result: the units' stars would stand among those of the victory.</summary>
    private Camera? _camera;

    private BackgroundMusicManager? _music;
    private Coroutine? _display;
    private Coroutine? _musicReturn;
    private Tween? _motion;

    public bool Succeed { get; private set; }

    /// <summary>Whether the player has already chosen where to go. Further taps don't count.</summary>
    public bool IsLeaving { get; private set; }

    /// <summary>Whether the player has to see or hear something before he leaves.</summary>
    public bool IsHeld { get; set; }

    public override object MakeExample(RunnableNode context)
    {
        context.Require<LevelDataManger>().NowChapterLevelID = LevelDataManger.FirstLevel;
        context.Require<CardDataManager>().GetCardInfo(2002)!.PlayerData.CardLevel = 2;
        return new object?[]
        {
            true,
            null,
            new List<ItemInfo> { new(ItemIds.Coin, 800), new(ItemIds.Steel, 120), new(32006, 1), new(ItemIds.Diamond, 20) },
            new List<CompleteAddExpItemData>
            {
                new() { Key = 2001, Start = 0.3f, End = 0.6f, ExpCount = 60 },
                new() { Key = 2002, Start = 0.8f, End = 0.4f, ExpCount = 60, AddLevel = 1 },
                new() { Key = 2005, End = 0.3f, ExpCount = 60 },
                new() { Key = 2006, Start = 0.2f, End = 0.45f, ExpCount = 60 },
                new() { Key = 2003, Start = 0.5f, End = 0.7f, ExpCount = 60 },
                new() { Key = 2010, Start = 0.1f, End = 0.2f, ExpCount = 60 },
            },
            new List<bool> { true, true, false },
        };
    }

    public override void OnStart()
    {
        base.OnStart();
        HideParts();
        IsLeaving = IsHeld = false;
        _hearsFrom = GameTime.Time + DeafTime;
        if (Parameter is not object?[] { Length: > 0 } result)
            throw new Exception("The result of the fight is missing.");
        _camera = CameraManager.Instance?.Camera;
        if (_camera != null)
            _camera.LayerMask &= ~Layers.Mask("Hud");
        Succeed = result[0] is true;
        _awards = Find<List<ItemInfo>>(result, 2);
        _experience = Find<List<CompleteAddExpItemData>>(result, 3);
        _stars = Find<List<bool>>(result, 4);
        _levels = Context.Require<LevelDataManger>();
        _items = Context.Require<ItemDataManager>();
        _launcher = Context.FindComponent<CombatLauncher>(true);

        var level = _levels.NowChapterLevelID;
        if (_levels.GetChapterSectionLevelConfigInfo(level) is { } row)
        {
            m_LevelName.Text = $"{row.Name} · {row.Kind}";
            m_FirstAdvice.Active = row.LevelDifficulty == 1
                && row.ChapterId == _levels.GetChapterSectionLevelConfigInfo(LevelDataManger.FirstLevel)?.ChapterId;
            m_LaterAdvice.Active = !m_FirstAdvice.Active;
        }
        ShowDefeat(Find<Defeat>(result, 1) ?? new(null, null, false));
        ShowButtons(level);
        m_MissedStars.Text = NameMissedStars(level);
        var spent = _experience?.Sum(card => Context.Require<CardDataManager>().GetPaidMoney(card.Key, card.AddLevel)) ?? 0;
        m_Spent.Text = string.Format(m_Spent.Format, spent);
        m_Spent.Active = spent > 0;
        var place = FindWonPlace(level);
        m_PlaceName.Text = string.Format(m_PlaceName.Format, place);
        m_PlaceWon.Active = place.Length > 0;
        m_LevelWon.Active = !m_PlaceWon.Active;
        m_Shield.Active = _stars is not { Count: > 0 };
        m_VictoryContainer.Active = Succeed;
        m_DefeatContainer.Active = !Succeed;
        _music = Context.FindComponent<BackgroundMusicManager>(true);
        _music?.SetSilent(true);
        _display = RoutineManager.Instance.Start(Display());
        _musicReturn = RoutineManager.Instance.Start(ReturnMusic());

        PlayerDataManger.Instance.Event(
            Succeed ? GAType.SUCCESS_GAME_LEVEL : GAType.FAIL_GAME_LEVEL, [level.ToString(CultureInfo.InvariantCulture)]);
    }

    public override void OnEnd()
    {
        RoutineManager.Stop(ref _display);
        RoutineManager.Stop(ref _musicReturn);
        _motion?.Kill();
        _music?.SetTheme(null);
        _music?.SetSilent(false);
        _music = null;
        if (_camera != null)
            _camera.LayerMask |= Layers.Mask("Hud");
        _camera = null;
        HideParts();
        base.OnEnd();
    }

    protected override void OnTapMaskClick()
    {
        if (IsDeaf)
            return;
        if (animatorOver)
            OfferWays();
        else
            _isCardSeen = true;
    }

    protected override void OnRestartClick()
    {
        if (CanEnter(_levels.NowChapterLevelID))
            Leave(Launch);
    }

    protected override void OnTryAgainClick() => OnRestartClick();

    protected override void OnNextClick()
    {
        var next = _levels.GetNextChapterSection(_levels.NowChapterLevelID);
        if (next < 1)
        {
            OnToTownClick();
            return;
        }
        if (!CanEnter(next))
            return;
        Leave(() =>
        {
            Context.Require<SnapshotManager>().Push(_levels.GenerateCombatSnapshot(next));
            Launch();
            UiRoot.Instance!.SetBackgroundVisible(true);
        });
    }

    protected override void OnToTownClick()
    {
        if (!IsLeaving && !IsDeaf)
            Leave(_levels.OpenCity);
    }

    protected override void OnExitClick()
    {
        if (!IsLeaving && !IsDeaf)
            Leave(OpenMap);
    }

    private void OpenMap()
    {
        _levels.CombatExit = true;
        if (FindOpenedLevel() is { } next)
            _levels.NowChapterLevelID = next.Key;
        _levels.OpenLevelMap();
    }

    /// <summary>The next level if the player has yet to win it. The map then opens with its enemies, and the team can be changed.</summary>
    private LevelInfo? FindOpenedLevel() =>
        Succeed && _levels.GetLevelInfo(_levels.GetNextChapterSection(_levels.NowChapterLevelID)) is { IsUnlock: true, IsPass: false } next
            ? next : null;

    private bool IsDeaf => GameTime.Time < _hearsFrom;

    private void OfferWays()
    {
        m_TapMask.Active = false;
        m_Buttom.Active = true;
        // A second tap is still meant for what stood there before the buttons.
        _hearsFrom = GameTime.Time + PartTime;
    }

    /// <summary>Goes where the player wants, as soon as nobody holds him any more.</summary>
    private void Leave(Action go)
    {
        IsLeaving = true;
        if (!IsHeld)
        {
            go();
            return;
        }
        // Nothing is left to be read beside the story, and nothing dims the place that was saved.
        HideParts();
        _motion = View!.Root!.GetComponent<CanvasGroup>()!.TweenOpacity(0, ReturnTime);
        _display = RoutineManager.Instance.Start(LeaveWhenFree(go));
    }

    private IEnumerator LeaveWhenFree(Action go)
    {
        while (IsHeld)
            yield return null;
        go();
    }

    private static T? Find<T>(object?[] result, int index) where T : class => index < result.Length ? result[index] as T : null;

    /// <summary>The name of the place whose last level this is, or nothing.</summary>
    private string FindWonPlace(int level)
    {
        if (_levels.GetChapterSectionLevelConfigInfo(level) is not { } row
            || _levels.GetChapterSectionLevelConfigInfo(_levels.GetNextChapterSection(level)) is { } next
            && (next.ChapterId, next.LevelDifficulty) == (row.ChapterId, row.LevelDifficulty))
            return "";
        // "第一章 旧港"
        return Context.Require<ChapterSectionDBModelGen>().GetData(row.ChapterId)?.Name.Split(' ')[^1] ?? "";
    }

    /// <summary>Names the main reason of a defeat and what helps against it: cards in the hand, then a bare side, then the enemy.</summary>
    private void ShowDefeat(Defeat defeat)
    {
        var side = defeat.Side switch
        {
            BastionSide.Left => "左边",
            BastionSide.Right => "右边",
            BastionSide.Far => "上边",
            BastionSide.Near => "下边",
            _ => "",
        };
        m_MainFoeRow.Active = defeat.Foe != null;
        m_MainFoe.Text = side.Length > 0 ? $"{side}的{defeat.Foe?.Name}" : defeat.Foe?.Name ?? "";
        m_IdleAdvice.Active = defeat.IsEnergyIdle;
        m_SideAdvice.Active = !defeat.IsEnergyIdle && side.Length > 0;
        m_SideAdvice.Text = string.Format(m_SideAdvice.Format, side);
        var isFoe = !defeat.IsEnergyIdle && side.Length == 0;
        m_FoeAdvice.Active = isFoe && defeat.Answer == null;
        var cards = Context.Require<CardDataManager>();
        m_FoeAdvice.Text = defeat.Foe?.GetCounter(
            Context.Require<CardBaseInfoDBModelGen>(), card => cards.GetCardInfo(card)?.PlayerData.HaveCard == true) ?? "";
        m_StarAdvice.Active = isFoe && defeat.Answer is { IsFull: false };
        m_StarAdvice.Text = string.Format(m_StarAdvice.Format, defeat.Answer?.Card);
        m_CityAdvice.Active = isFoe && defeat.Answer is { IsFull: true };
        m_CityAdvice.Text = string.Format(m_CityAdvice.Format, defeat.Answer?.Card);
    }

    /// <summary>Shows the buttons that lead on from here, with the prices of the levels.</summary>
    private void ShowButtons(int level)
    {
        var next = _levels.GetNextChapterSection(level);
        var isFree = GuideMarks.HasButtons(Context);
        m_Restart.Active = Succeed && isFree;
        m_TryAgain.Active = !Succeed;
        m_Next.Active = Succeed && next >= 1 && isFree;
        m_Exit.Active = _levels.HasLevelMap && isFree;
        m_ExitName.Text = FindOpenedLevel() == null ? "地图" : "备战";
        // The city opens with the first victory.
        m_ToTown.Active = Succeed || isFree;
        if (m_Next.Active)
            GuideMarks.TellOfVictory(Context);

        var cost = _levels.GetEnterResourceNeed(level);
        var icon = _items.GetItemInfo(cost.Key)?.Icon.AssetGuid() ?? "";
        m_ResourceNumNode.Active = m_ResourceIconNode.Active = Succeed && cost.Num >= 1;
        m_ResourceNum.Text = $"{cost.Num}";
        m_ResourceIcon.Asset = icon;
        GrayEffect.Set(m_Restart, !_levels.CheckEntry(level).IsDone);
        if (!m_Next.Active)
            return;
        var nextCost = _levels.GetEnterResourceNeed(next);
        m_NextResourceNumNode.Active = m_NextResourceIconNode.Active = nextCost.Num > 0;
        m_NextResourceNum.Text = $"{nextCost.Num}";
        m_NextResourceIcon.Asset = icon;
        GrayEffect.Set(m_Next, !_levels.CheckEntry(next).IsDone);
    }

    /// <summary>Says what each star that the player didn't get asks for.</summary>
    private string NameMissedStars(int level)
    {
        var tips = Context.Require<CommonTipManger>();
        var conditions = Context.Require<ChapterSectionLevelDBModelGen>().GetChapterConditions(level);
        var missed = new List<string>();
        for (var star = 0; star < _stars?.Count; star++)
        {
            if (_stars[star])
                continue;
            var isShare = ConditionDBModelGen.GetConditionType(conditions[star].Type)
                == ConditionDBModelGen.ConditionType.BaseHpPercentageGreater;
            var text = tips.Get(isShare ? TipIds.StarForHealthShare : TipIds.StarForHealth);
            missed.Add(string.Format(text, star + 1, conditions[star].Value));
        }
        return string.Join("　　", missed);
    }

    private IEnumerator Display()
    {
        var sounds = m_Self.Transform!.GetComponent<UiAudioUseList>();
        sounds?.PlayAudio(Succeed ? 0 : 1);
        if (!Succeed)
        {
            yield return new WaitForSeconds(PartTime);
            m_Buttom.Active = animatorOver = true;
            yield break;
        }
        m_StarList.Datacontext = _stars;
        yield return new WaitForSeconds(StarTime);
        m_MissedStars.Active = true;
        m_CompleteAddExpList.Datacontext = _experience;
        m_CompleteAddExpNode.Active = true;
        yield return new WaitForSeconds(PartTime);
        if (_awards is { Count: > 0 })
        {
            m_CombatAwardItem.Datacontext = _awards;
            m_CombatAwardListContainer.Active = true;
            AudioManager.Instance?.PlayUIByEvent(SoundEvents.Reward, 1);
            yield return new WaitForSeconds(PartTime);
            if (ShowNewCard(_awards))
            {
                // A tap that was meant for the rewards doesn't take it away.
                m_TapMask.Active = true;
                _hearsFrom = GameTime.Time + PartTime;
                while (!_isCardSeen)
                    yield return null;
                ReturnNewCard(_awards.FindIndex(IsCard));
                yield return new WaitForSeconds(ReturnTime);
                m_NewCard.Active = false;
            }
        }
        m_TapMask.Active = animatorOver = true;
        _hearsFrom = GameTime.Time + DeafTime;
        // One tap is enough.
        if (_isCardSeen)
            OfferWays();
    }

    /// <summary>Lets the city's music begin when the sting is nearly over.</summary>
    private IEnumerator ReturnMusic()
    {
        yield return new WaitForSeconds(MusicTime);
        if (AudioManager.Instance?.GetAudioInfo(SoundEvents.CityMusic, out var city) != true)
            yield break;
        _music?.SetTheme(city.Asset);
        _music?.SetSilent(false);
    }

    /// <summary>Lets the card that the level has given fill the screen. False if the player had it before.</summary>
    private bool ShowNewCard(List<ItemInfo> awards)
    {
        if (!awards.Exists(IsCard) || _levels.GetUnlockkHeroIds(_levels.NowChapterLevelID) is not [var id, ..]
            || Context.Require<CardDataManager>().GetCardInfo(id)?.CardBaseInfo is not { } card)
            return false;
        m_NewCardFrame.Asset = CardFace.FindSmallFrame(Context, card.Quality);
        m_NewCardPicture.Asset = card.IconAssets;
        m_NewCardName.Text = card.Name;
        m_NewCardUse.Text = card.Desc;
        m_NewCardFace.Transform!.LocalPosition = default;
        m_NewCard.Transform!.GetComponent<CanvasGroup>()!.Alpha = 1;
        m_NewCard.Active = true;
        AudioManager.Instance?.PlayUIByEvent(SoundEvents.LevelUp, 1);
        return true;
    }

    /// <summary>Lets the new card go to its place among the rewards, and the rest come back behind it.</summary>
    private void ReturnNewCard(int index)
    {
        var face = m_NewCardFace.Transform!;
        var cells = new List<UiListcell>();
        m_CombatAwardListContainer.Transform!.GameObject.GetComponentsInChildren(cells);
        var place = cells.Find(cell => cell.Index == index)?.Transform ?? m_CombatAwardListContainer.Transform;
        _motion = new TweenSequence()
            .Insert(0, face.TweenPosition(place.Position, ReturnTime))
            .Insert(0, face.TweenScale(SmallCard, ReturnTime))
            .Insert(0, m_NewCard.Transform!.GetComponent<CanvasGroup>()!.TweenOpacity(0, ReturnTime));
    }

    private bool IsCard(ItemInfo award) => _items.GetItemInfo(award.Key)?.ItemType == (int)ItemType.HeroUnlock;

    private void HideParts()
    {
        animatorOver = _isCardSeen = false;
        m_NewCard.Active = false;
        m_CombatAwardListContainer.Active = false;
        m_TapMask.Active = false;
        m_Buttom.Active = false;
        m_VictoryContainer.Active = false;
        m_DefeatContainer.Active = false;
        m_CompleteAddExpNode.Active = false;
        m_MissedStars.Active = false;
    }

    /// <summary>Whether the player may begin a level now. If not, a tip says why.</summary>
    private bool CanEnter(int level)
    {
        if (IsLeaving || IsDeaf || _launcher == null)
            return false;
        var entry = _levels.CheckEntry(level);
        Context.Require<CommonTipManger>().ShowTip(entry);
        return entry.IsDone;
    }

    /// <summary>Starts the level whose snapshot lies on top, behind the loading screen.</summary>
    private void Launch()
    {
        Context.FindComponent<CombatGroupResourceLoadManager>(true)?.Renew();
        _launcher!.LaunchTop();
        UIHelper.Show(Context, UIDefines.CombatLoading);
        var window = UIHelper.GetWindow(Context, global: false)!;
        if (window.IsFocusPage(UIDefines.MainCombatUI.Name))
            window.Pop();
        else
            Handle!.Close();
    }
}
