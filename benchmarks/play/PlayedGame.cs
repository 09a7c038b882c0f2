/*
 * Plays the running game by a script of iterators that yield conditions; the caller asks the
 * current one in each frame and moves on once it is true. Play waits for the title, then prepares
 * a formation, logs in, fights, and repeats PlayOn until the time is up. PlayOn begins in a fight
 * and ends after one, so its rounds can follow each other. Each call of table.Enter closes one
 * phase and names the next, so its place among the waits decides which frames count for which
 * phase. At least one frame must lie between two such calls, since the table can't sum up an empty
 * phase.
 */
using System.Diagnostics;
using System.Globalization;
using Engine.Machine;
using Engine.Maths;
using Framework.App;
using Framework.Map;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;
using Game.Tests;

namespace Benchmarks.Play;

/// <summary>
/// Plays inside the real program, from the title through a first fight, its result, the city and the screens to the next fight.
/// </summary>
internal abstract unsafe class PlayedGame : Journey
{
    /// <summary>The setting that says how many minutes to play at least. Without it the title is all that is seen.</summary>
    public const string MinutesVariable = "CITY_MINUTES";

    private const int FirstTower = 2001;
    private const double FightSeconds = 40, CitySeconds = 10;

    /// <summary>
    /// Fight tries these in order until one takes the card. Their number also sets how many cards
    /// the first formation has.
    /// </summary>
    private static readonly int2[] Tiles =
        [new(9, 4), new(8, 5), new(8, 6), new(4, 5), new(5, 6), new(6, 5), new(7, 6), new(9, 6), new(9, 8), new(7, 8)];

    private static SceneNode Scene => SceneManager.Instance!.FocusScene!;

    /// <summary>
    /// Counted from the stopwatch's own zero, so only differences mean anything.
    /// </summary>
    private static double Now => Stopwatch.GetElapsedTime(0).TotalSeconds;

    public static IEnumerable<Func<bool>> Play(PhaseTable table)
    {
        yield return () => IsOpen(UIDefines.TowerStartPanel);
        yield return After(0);
        // Counted from the start of the process, so the runtime's own start is included.
        var started = (DateTime.Now - Process.GetCurrentProcess().StartTime).TotalSeconds;
        table.Enter($"title, after {started:0.00} s");
        yield return After(3);
        if (Environment.GetEnvironmentVariable(MinutesVariable) is not { } minutes)
        {
            // Prints the title's phase. The empty name is never printed, as no other call follows.
            table.Enter("");
            yield break;
        }

        var end = Now + 60 * double.Parse(minutes, CultureInfo.InvariantCulture);
        table.Enter("loading of a fight");
        SetGuide(Device.Identifier);
        int[] cards = [.. Enumerable.Range(FirstTower, Tiles.Length)];
        // Ten tiles give the cards 2001 to 2010, stored as "l-2001-2002" and so on up to "-2010".
        Preferences.Current.SetString($"{Device.Identifier}_formationList0", "l" + string.Concat(cards.Select(card => $"-{card}")));
        ChannelLogin.Instance.Login();
        yield return IsFight;
        table.Enter("first fight");
        foreach (var wait in Fight(cards))
            yield return wait;
        // Looks at the time only after a whole round, so even zero minutes bring one round, and a
        // longer play may run over.
        do
        {
            foreach (var wait in PlayOn(table))
                yield return wait;
        }
        while (Now < end);
        table.Enter("");
    }

    private static IEnumerable<Func<bool>> PlayOn(PhaseTable table)
    {
        table.Enter("result");
        var levels = Scene.FindComponent<LevelDataManger>(true)!;
        levels.PassCurLevel([true, true, false]);
        UIHelper.Show(Scene, UIDefines.CombatComplete, new CombatCompleteView().MakeExample(Scene));
        yield return After(6);

        table.Enter("loading of the city");
        levels.OpenCity();
        // The loading panel must be gone too, or the end of the loading would count for the city.
        yield return () => IsInCity() && !IsOpen(UIDefines.CombatLoading);
        table.Enter("city");
        yield return After(CitySeconds);
        UIKey[] screens =
        [
            UIDefines.TechnologyTree, UIDefines.HeroDescription, UIDefines.NewCardFormationPanel, UIDefines.HeroFomation,
            UIDefines.CardDescriptionPanel, UIDefines.ItemWarehousePanel, UIDefines.TaskMainPanel, UIDefines.ShopPanel,
            UIDefines.PlayerInfoPanel, UIDefines.PrinterUIView,
        ];
        // The second round shows what a screen costs once it has been open before; the table keeps
        // both apart by number.
        for (var round = 1; round <= 2; round++)
        {
            foreach (var key in screens)
            {
                table.Enter($"{key.Name}, {round}");
                // Where the business is of another kind, the screen is shown with null instead of
                // an example.
                UIHelper.Show(Scene, key, (key.BusinessProvider!.Create() as AbstractUiBusiness)?.MakeExample(Scene));
                yield return () => IsOpen(key);
                yield return After(1);
                UIHelper.Hide(Scene, key);
                yield return After(0.5);
            }
        }

        table.Enter("loading of a fight");
        levels.OpenLevel(levels.FindLevel("2-3")!.Id);
        yield return IsFight;
        table.Enter("next fight");
        foreach (var wait in Fight([]))
            yield return wait;
    }

    /// <summary>Plays a card a second: first these, then what comes into the player's hand.</summary>
    private static IEnumerable<Func<bool>> Fight(int[] cards)
    {
        var level = Scene.GetComponent<MapNode>()!.GetComponent<CombatWorld>()!.GetEcsSystem<CombatMapMainSystem>()!;
        // Counts turns rather than true seconds: each waits at least 1 s, and 0.1 s more if there
        // is a hand, so 40 turns take 44 s or longer.
        for (var second = 0; second < FightSeconds; second++)
        {
            yield return After(1);
            if (level.Hand is not { } hand)
                continue;
            // Turns 0 to 9 of the first fight ask for 20010 to 20100. With no cards given, the
            // hand is played as it is.
            if (second < cards.Length)
                hand.ChangeProp(0, 10 * cards[second]);
            SetEnergy(level);
            yield return After(0.1);
            // Stops at the first tile where the card is played, so a turn plays one card at most.
            // If no tile takes it, the fight just goes on.
            _ = Array.Exists(Tiles, tile => hand.Play(second % Hand.SlotCount, tile) == CardPlay.Played);
        }
    }

    /// <summary>
    /// Called in each turn before the card is played, so that earlier cards don't use up what the
    /// next one costs. The other resources keep their values.
    /// </summary>
    private static void SetEnergy(CombatMapMainSystem level)
    {
        var entities = level.World.EntityManager;
        entities.Set(level.MainPlayer, entities.Get<EntityResources>(level.MainPlayer) with { Mp = 12 });
    }

    /// <summary>
    /// False, not an exception, while there is no manager, scene or map node yet.
    /// </summary>
    private static bool IsFight() =>
        SceneManager.Instance?.FocusScene?.GetComponent<MapNode>() is { runner.Started: true } && !IsOpen(UIDefines.CombatLoading);

    private static Func<bool> After(double seconds)
    {
        var end = Now + seconds;
        // What has just been asked for is seen in the next frame at the earliest.
        var frames = 2;
        // The count falls at each call, whatever the time: 2 and 1 give false, and the third call
        // is the first that can be true. So even After(0) lets two frames pass.
        return () => frames-- <= 0 && Now >= end;
    }
}
