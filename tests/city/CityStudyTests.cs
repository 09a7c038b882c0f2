/*
 * Checks studies from the tap in the technology tree to their end: price, progress, announcements,
 * refusals and what they bring. The constructor gives each test a city with a finished institute,
 * which the tree needs as the building it was opened from. Ask goes through the tree to the start
 * button and Agree confirms the question that follows, while Study and PassTechnology are the
 * short ways to a running and a finished study. ComeBack is used for absence, and managers are
 * looked up again after it.
 */
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>Studies as the player begins them: in the tree of technologies, over a city with an institute.</summary>
public sealed unsafe class CityStudyTests : IDisposable
{
    private const int Coin = 4001, Steel = 30003, Stone = 30004;
    /// <summary>
    /// The building's type 10140 with the level 01 behind it. While it is being built it is listed
    /// with level 00, as Institute - 1.
    /// </summary>
    private const int Institute = 1014001;
    private const int First = 1001, SecondSteelWorks = 1002, SecondStoneWorks = 1003, Grid = 1004;
    private const int SecondSteelStore = 1005, Printing = 1007, HotRolling = 1011;

    private readonly City _city = new();

    /// <summary>
    /// Runs before each test, since xUnit makes a new instance for each one; Dispose ends that city
    /// again.
    /// </summary>
    public CityStudyTests()
    {
        _city.Give(Steel, 1000);
        _city.Give(Stone, 1000);
        _city.Give(Coin, 1000);
        Assert.True(_city.Build(10140, new(19, 13)));
        // The building must be listed before its state can be read, so the order of the two
        // conditions matters. TakeOver then turns the waiting building into the institute that
        // tests find as _city[Institute].
        _city.PlayUntil(() => _city.Buildings.Contains(Institute - 1)
            && _city.Get<ConstructionState>(_city[Institute - 1]).StateType == ConstructionStateType.ToBeConfirmed, 60);
        _city.TakeOver();
    }

    /// <summary>
    /// Looked up at each use, so that after ComeBack a test does not hold on to a manager from
    /// before.
    /// </summary>
    private TechnologyDataManager Technologies => _city.Find<TechnologyDataManager>();

    public void Dispose() => _city.Dispose();

    [Fact]
    public void A_study_takes_its_price_once_goes_on_while_nobody_plays_and_is_announced()
    {
        // Printing can be studied only after these two.
        Technologies.PassTechnology(First);
        Technologies.PassTechnology(Grid);
        var steel = _city.Items.GetItemNum(Steel);
        Ask(Printing);
        // Asking costs nothing; the price is taken on agreement. Agree clicks twice, yet only 300
        // steel may go.
        Assert.Equal(steel, _city.Items.GetItemNum(Steel));
        Agree();
        Assert.Equal(steel - 300, _city.Items.GetItemNum(Steel));
        Assert.Equal(Printing, Technologies.NowTechnologyID);
        Assert.False(City.Shows(UIDefines.TechnologyInfo));

        _city.Play(5);
        var progress = Technologies[Printing]!.Progress;
        _city.ComeBack(TimeSpan.FromMinutes(3));
        // Progress counts in seconds: 3 minutes away add 180, and up to 20 more are allowed for
        // the time that coming back takes.
        Assert.InRange(Technologies[Printing]!.Progress, progress + 180, progress + 200);
        // Its own condition, First, is met, so it is refused because another study is running.
        Assert.False(Technologies.StartStudyTechnology(SecondSteelWorks));
        // The tree is open when the study ends, and the announcement must appear over it.
        OpenTree();
        _city.PlayUntil(() => Technologies[Printing]!.IsStudied, 120);
        City.WaitForScreen(UIDefines.UnlockTechnologyTip);
        Assert.Equal(Printing, _city.Opened<UnlockTechnologyTipView>(UIDefines.UnlockTechnologyTip).Parameter);
        Assert.Equal(steel - 300, _city.Items.GetItemNum(Steel));
        Assert.Empty(_city.Errors);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_study_that_ends_out_of_sight_is_told_of(bool isSeen)
    {
        Assert.True(_city.Study(First));
        // Moves the view far from the institute, so that the end of the study happens out of
        // sight.
        if (!isSeen)
            CameraManager.Instance!.MoveView(new(-5000, 0), rangeLimit: false);
        _city.PlayUntil(() => Technologies[First]!.IsStudied, 60);
        City.Wait(10);
        // The tip is only for those who could not see it: with the institute in view there must be
        // none.
        Assert.Equal(!isSeen, City.Shows(UIDefines.CombatTipInfoPanel));
        if (!isSeen)
            Assert.Contains("重新点灯", _city.TakeTip(), StringComparison.Ordinal);
        // TakeTip has removed the tip, so one that shows after this wait would be a second
        // telling.
        City.Wait(10);
        Assert.False(City.Shows(UIDefines.CombatTipInfoPanel));
        Assert.Empty(_city.Errors);
    }

    [Fact]
    public void What_is_studied_can_not_be_studied_again()
    {
        Technologies.PassTechnology(First);
        Assert.False(City.Part(Look(First), "StartStudyBtn").GameObject.IsActiveInHierarchy);
        // Grid follows First, so its button proves that the button is missing above because First
        // is done and not for all technologies.
        Assert.True(City.Part(Look(Grid), "StartStudyBtn").GameObject.IsActiveInHierarchy);
    }

    /// <summary>Its sheet says so, since there is no button to raise it.</summary>
    [Fact]
    public void A_building_that_waits_for_a_study_names_it()
    {
        var buildings = _city.Find<CityBuildingDataManager>();
        // The highest level that may be built at present. One level below, nothing is in the way
        // and the name is empty; at the highest, a study has to be named.
        var highest = BuildingIds.At(10010, buildings.GetBuildLevelLimit(10010));
        Assert.Equal("", buildings.NameStudyToRaise(highest - 1));
        Assert.Equal("热轧工艺", buildings.NameStudyToRaise(highest));
        Technologies.PassTechnology(HotRolling);
        Assert.Equal("", buildings.NameStudyToRaise(highest));
    }

    [Fact]
    public void Each_study_brings_what_it_promises_once()
    {
        _city.ComeBack(TimeSpan.Zero);
        var buildings = _city.Find<CityBuildingDataManager>();
        foreach (var study in _city.Find<TechnologyTreeDBModelGen>().Values)
        {
            var awards = ItemDBModelGen.ReadResItemByString(study.StudiedAward);
            // The expected stock is worked out before the study is passed: what is there now plus
            // the award.
            var before = awards.ConvertAll(award => _city.Items.GetItemNum(award.Key) + award.Num);
            // Null if the study names no building that the manager knows; it is compared only
            // where the study brings a new house.
            var limit = buildings[study.NewHouseId]?.CurBuildLimit + 1;
            Technologies.PassTechnology(study.Id);
            // The second pass must add nothing, or awards and building limit would both come out
            // too high.
            Technologies.PassTechnology(study.Id);
            Assert.Equal(before, awards.ConvertAll(award => _city.Items.GetItemNum(award.Key)));
            if (study.NewHouse)
            {
                Assert.Equal(study.Id, study.Id);
                Assert.Equal(limit, buildings[study.NewHouseId]!.CurBuildLimit);
            }
            if (study.Upgrade)
            {
                Assert.Equal(study.Id, study.Id);
                Assert.Equal(study.UnlockLevel, buildings.GetBuildLevelLimit(study.UpgradeHouseID));
            }
        }
        Assert.Empty(_city.Errors);
    }

    /// <param name="technology">What the player wants to study.</param>
    /// <param name="other">What is studied already, or 0.</param>
    /// <param name="steel">What he has.</param>
    /// <param name="tip">What he is told.</param>
    [Theory]
    [InlineData(HotRolling, 0, 1000, 4002)]
    [InlineData(SecondSteelStore, 0, 1000, 4003)]
    [InlineData(SecondSteelWorks, 0, 79, 4004)]
    [InlineData(SecondSteelWorks, SecondStoneWorks, 1000, 4001)]
    public void A_study_that_can_not_begin_says_why_and_takes_nothing(int technology, int other, int steel, int tip)
    {
        Technologies.PassTechnology(First);
        // A study that is already running is what makes the last row fail; the other rows have
        // none.
        if (other != 0)
            Assert.True(_city.Study(other));
        // Set after the other study has begun, so that its price does not lessen the amount that
        // is compared below.
        _city.Items.Update(new(Steel, steel), true);
        Ask(technology);
        City.WaitForScreen(UIDefines.CombatTipInfoPanel);
        var told = _city.Opened<CombatTipInfoPanelView>(UIDefines.CombatTipInfoPanel).Parameter;
        // The tip's type tells the reasons apart, so a refusal for the wrong reason fails too.
        Assert.Equal(tip, Assert.IsType<CommonTipObject>(told).Type);
        // The refusal comes before the question, so the player is never asked to confirm it.
        Assert.False(City.Shows(UIDefines.CommonConfirmPanel));
        Assert.Equal(steel, _city.Items.GetItemNum(Steel));
        // The running study stays the current one; -1 means that none is running.
        Assert.Equal(other == 0 ? -1 : other, Technologies.NowTechnologyID);
        Assert.Empty(_city.Errors);
    }

    [Fact]
    public void A_study_that_its_institute_has_lost_goes_on_where_it_was()
    {
        Technologies.PassTechnology(First);
        Assert.True(_city.Study(SecondSteelWorks));
        _city.Play(20);
        // Remembered before the institute's record of the study is emptied in the next line. The
        // study must then go on from this number and not from 0.
        var progress = Technologies[SecondSteelWorks]!.Progress;
        *_city.World.Values->Accessor.Get<TechnologyTreeEntity>(_city[Institute]) = TechnologyTreeEntity.Null;
        _city.Play(1);
        Assert.InRange(Technologies[SecondSteelWorks]!.Progress, progress, progress + 1);
        // The study has had 20 + 1 + 17 = 38 seconds and must still be running; 5 more must end
        // it. If the loss had cost or won it time, one of the two checks would fail.
        _city.Play(17);
        Assert.False(Technologies[SecondSteelWorks]!.IsStudied);
        _city.Play(5);
        Assert.True(Technologies[SecondSteelWorks]!.IsStudied);
        Assert.Empty(_city.Errors);
    }

    [Fact]
    public void What_studies_take_and_bring_now_holds_also_for_those_of_an_older_game()
    {
        const int steelWorks = 10010;
        foreach (var technology in new[] { First, SecondSteelWorks, HotRolling })
            Technologies.PassTechnology(technology);
        var buildings = _city.Find<CityBuildingDataManager>();
        // The right limit with these studies done. It is then lowered by one, to stand for a game
        // saved under other rules.
        var highest = buildings.GetBuildLevelLimit(steelWorks);
        buildings.SetBuildLevelLimit(steelWorks, highest - 1);
        Assert.True(_city.Study(SecondStoneWorks));
        // Makes the running study end far too late. Coming back must correct both this and the
        // lowered limit.
        _city.World.Values->Accessor.Get<CityTimer>(_city[Institute])->End *= 5;
        _city.ComeBack(TimeSpan.Zero);
        Assert.Equal(highest, _city.Find<CityBuildingDataManager>().GetBuildLevelLimit(steelWorks));
        // The study has to end within 120 seconds, and the institute must then stop working, so
        // the lengthened timer may not live on there.
        _city.PlayUntil(() => Technologies[SecondStoneWorks]!.IsStudied, 120);
        _city.Play(2);
        Assert.NotEqual(CityWorkState.Working, _city.Get<TechnologyTreeEntity>(_city[Institute]).State);
        Assert.Empty(_city.Errors);
    }

    /// <summary>
    /// The tree is opened as if from the institute, so this needs the institute to exist in the
    /// city.
    /// </summary>
    private TechnologyTreePanelView OpenTree() => _city.Open<TechnologyTreePanelView>(
        UIDefines.TechnologyTree, new BuildingSelectedItem { BuildKey = Institute, TypeId = 10140, Entity = _city[Institute] });

    /// <summary>Taps a technology in the tree, and the button that begins its study.</summary>
    private void Ask(int technology) => City.Touch(City.Part(Look(technology), "StartStudyBtn"));

    /// <summary>
    /// Opens the tree, taps the technology and gives back its sheet.
    /// </summary>
    private TechnologyInfoView Look(int technology)
    {
        var tree = OpenTree();
        const string list = "TechnologyItemList";
        var places = tree.GetProperty<IUiList>(list)!.Datacontext!.Cast<TechnologyItemNode?>().ToList();
        // The list also holds empty places, so the position is searched among all of them; it is
        // the same number that a cell carries as its Index.
        var place = places.FindIndex(node => node?.Key == technology);
        City.Touch(City.Part(City.Cells(tree, list).Find(item => item.Index == place)!, "Mask"));
        City.WaitForScreen(UIDefines.TechnologyInfo);
        return _city.Opened<TechnologyInfoView>(UIDefines.TechnologyInfo);
    }

    /// <summary>Twice in one frame, as two fingers can.</summary>
    private void Agree()
    {
        // The question must be on the screen before it can be answered. The second OK must have no
        // effect, which the test of the price relies on.
        City.WaitForScreen(UIDefines.CommonConfirmPanel);
        var question = _city.Opened<CommonConfirmPanelView>(UIDefines.CommonConfirmPanel);
        question.OnClicked("OK");
        question.OnClicked("OK");
    }
}
