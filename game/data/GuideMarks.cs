using Framework.App;
using Framework.Base;
using Framework.Ui;
using Framework.World;

namespace Game.Data;

/// <summary>The side guides that screens know, and what they open.</summary>
public static class GuideMarks
{
    /// <summary>The way out of fights: pause, restart, the next level and the map are there from step 2 on.</summary>
    public const int Buttons = 12;

    /// <summary>What can be done after a victory; told at step 2.</summary>
    public const int Victory = 13;

    /// <summary>The second storey of the research institute; told at step 1, until the player has seen what it costs.</summary>
    public const int Institute = 14;

    /// <summary>Where gears are won; told at step 1, when the player first lacks them for a skill.</summary>
    private const int Gears = 16;

    /// <summary>What people say before and after some levels. It stands at 0 as long as the game lasts.</summary>
    public const int Talks = 15;

    /// <summary>The light of the bastion; shown at step 0, until the player has used it.</summary>
    public const int Light = 17;

    /// <summary>A hero's great skill; shown at step 0, until the player has used it.</summary>
    public const int Fury = 18;

    /// <summary>The ring in which supplies fall; shown at step 0, until the player has taken one.</summary>
    public const int Supply = 19;

    /// <summary>The last level of a chapter whose end the player has still to see; 0 for none.</summary>
    public const int ChapterEnd = 20;

    /// <summary>
    /// What opens in the city with the first victories, and what batteries are for. Both stand at 0 as long as the game lasts.
    /// </summary>
    private const int Ways = 21, Boost = 22;

    /// <summary>The goods that works have made; shown at step 0, until the player has collected some.</summary>
    public const int Goods = 23;

    /// <summary>The step at which the buttons are there, and at which the player knows of the second storey.</summary>
    public const int Open = 2;

    /// <summary>The step of the main guide at which the city is the player's own.</summary>
    private const int City = 12;

    /// <summary>The step of the main guide at which the institute stands, and the player begins his first study.</summary>
    private const int FirstStudy = 10;

    private static readonly GuideWish _institute = new() { Build = (int)BuildTypeId.Institute };
    private static readonly GuideWish _firstStudy = new() { Study = 1001 };
    private static readonly GuideWish _secondStorey = new() { Raise = BuildingIds.At((int)BuildTypeId.Institute, 1) };

    /// <summary>The steps of a player whom the guide has told everything, by the keys under which they are stored.</summary>
    public static readonly IReadOnlyDictionary<string, int> Told = new Dictionary<string, int>
    {
        [NoviceGuideBehaviorManager.GuideStepKey] = 99,
        [NoviceGuideBehaviorManager.GuideStepCursor(Buttons)] = Open,
        [NoviceGuideBehaviorManager.GuideStepCursor(Victory)] = 99,
        [NoviceGuideBehaviorManager.GuideStepCursor(Institute)] = 99,
        [NoviceGuideBehaviorManager.GuideStepCursor(Talks)] = 99,
        [NoviceGuideBehaviorManager.GuideStepCursor(Light)] = 99,
        [NoviceGuideBehaviorManager.GuideStepCursor(Fury)] = 99,
        [NoviceGuideBehaviorManager.GuideStepCursor(Supply)] = 99,
        [NoviceGuideBehaviorManager.GuideStepCursor(Ways)] = 99,
        [NoviceGuideBehaviorManager.GuideStepCursor(Boost)] = 99,
        [NoviceGuideBehaviorManager.GuideStepCursor(Goods)] = 99,
    };

    /// <summary>Whether the player can pause and leave fights. Where there is no guide, nothing is kept from him.</summary>
    public static bool HasButtons(RunnableNode screen) => Find(screen) is not { } guide || guide.GetGuideStep(Buttons) == Open;

    /// <summary>Lets the guide tell what can be done after a victory, once.</summary>
    public static void TellOfVictory(RunnableNode screen)
    {
        if (Find(screen) is { } guide && guide.GetGuideStep(Victory) < Open)
            guide.RecordStep(Victory, Open);
    }

    /// <inheritdoc cref="ChapterEnd"/>
    public static int GetEndedLevel(RunnableNode screen) => Find(screen)?.GetGuideStep(ChapterEnd) ?? 0;

    /// <summary>Whether the player knows his city and his formation, whose heroes stroll there from then on.</summary>
    public static bool KnowsCity(RunnableNode screen) => Find(screen) is not { } guide || guide.GetGuide() >= City;

    /// <summary>The coins that the next steps of the guide cost: the institute and its first study, or its second storey.</summary>
    public static int CountNeededCoins(RunnableNode screen)
    {
        if (Find(screen) is not { } guide)
            return 0;
        var wishes = new List<GuideWish>();
        if (guide.GetGuide() < FirstStudy && screen.Require<CityBuildingDataManager>()[_institute.Build] is { BuildNum: 0 })
            wishes.Add(_institute);
        if (guide.GetGuide() <= FirstStudy && !screen.Require<TechnologyDataManager>().GetTechnologyPassInfo(_firstStudy.Study))
            wishes.Add(_firstStudy);
        var isStoreyWanted = guide.GetGuideStep(Institute) is 1 or Open
            || screen.Require<TaskDataManager>().Asks(TaskType.BuildUpgradeLevel, (int)BuildTypeId.Institute, 2);
        if (isStoreyWanted && IsInstituteLow(screen))
            wishes.Add(_secondStorey);
        return wishes.SelectMany(wish => wish.GetPrice(screen)).Where(item => item.Key == ItemIds.Coin).Sum(item => item.Num);
    }

    /// <summary>Lets the guide tell of the next storey of the institute, until the player has found it.</summary>
    public static void TellOfInstitute()
    {
        if (SceneManager.Instance?.FocusScene is { } scene && Find(scene) is { } guide && guide.GetGuideStep(Institute) < 1)
            guide.RecordStep(Institute, 1);
    }

    /// <summary>Who has found the next storey isn't told of it any more.</summary>
    public static void SeeInstitute(RunnableNode screen)
    {
        if (Find(screen) is { } guide && guide.GetGuideStep(Institute) < Open)
            guide.RecordStep(Institute, Open);
    }

    /// <summary>Who has collected goods isn't led to them any more.</summary>
    public static void SeeGoods(RunnableNode city)
    {
        if (Find(city) is { } guide && guide.GetGuideStep(Goods) < 1)
            guide.RecordStep(Goods, 1);
    }

    /// <summary>Lets the guide show where gears are won, once. False if the player knows it already.</summary>
    public static bool TellOfGears(RunnableNode screen)
    {
        if (Find(screen) is not { } guide || guide.GetGuideStep(Gears) > 0)
            return false;
        guide.RecordStep(Gears, 1);
        return true;
    }

    /// <summary>Whether nobody has begun to build the second storey of the institute.</summary>
    private static bool IsInstituteLow(RunnableNode screen) =>
        !screen.Require<PlayerCityDataManager>().GetActiveList().Exists(building => building.TypeId == (int)BuildTypeId.Institute
            && (BuildingIds.LevelOf(building.EntityId) > 1 || building.State != ConstructionStateType.Normal));

    private static NoviceGuideBehaviorManager? Find(RunnableNode screen) =>
        NoviceGuideBehaviorManagerWrapper.DisableNoviceGuide ? null : screen.FindComponent<NoviceGuideBehaviorManager>(true);
}
