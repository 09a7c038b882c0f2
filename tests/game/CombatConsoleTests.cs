/*
 * Instantiates the packed CombatConsole prefab on its own, drives it through status changes, card
 * selection, energy and skill calls, and reads back its state machines, animators, transforms and
 * materials. The constructor wires the error log, registers the assemblies and creates the
 * console; Dispose destroys it and then asserts that no model is held, no root object remains and
 * no error was logged, so these checks belong to every test. Tests let game time pass through Run.
 * Those that need an idle console in combat call Open first, and card models come from _models,
 * where a test decides when a load is answered.
 */
using Engine.Content;
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;
using Engine.Tests;
using Framework.Assets;
using Framework.World;
using Game.Modes;
using Game.Screens;

namespace Game.Tests;

/// <summary>The console of fights as it is packed, without a fight.</summary>
public sealed class CombatConsoleTests : IDisposable
{
    private readonly FastClock _clock = new() { IsSteady = true };
    private readonly LocalCatalog _packed = Journey.OpenCatalog();
    /// <summary>
    /// Models of cards are loaded from here and not from the packed content. Provide makes a name
    /// available beforehand, while a name without it waits until the test calls Answer.
    /// </summary>
    private readonly TestCatalog _models = new();
    private readonly List<string> _errors = [];
    private readonly MainCombatConsole _console;

    public CombatConsoleTests()
    {
        // Subscribed before anything is loaded, so that errors from loading and creating the
        // console also reach the check in Dispose.
        ConsoleLog.Written += Write;
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        ContentAssembly.Register(typeof(MainCombatConsole).Assembly);
        var template = _packed.Load<GameObject>("CombatConsole");
        template.WaitForCompletion();
        _console = Lifetime.Instantiate(template.Result!).GetComponent<MainCombatConsole>()!;
        // Zero seconds still turns one frame, because Run looks at the time only after a frame.
        // The console has thus lived through a frame before a test touches it.
        Run(0);
    }

    private string? Platforms => _console.PlatformConsoleFsmStateManager.GetCurState();

    private string? Energy => _console.BuildEnergyFsmStateManager.GetCurState();

    private string? Skill => _console.BaseSkillFsmStateManager.GetCurState();

    public void Dispose()
    {
        // The console goes first, since the checks below ask what it leaves behind: models it did
        // not give back, objects in the base scene, and errors logged up to its destruction.
        Lifetime.DestroyNow(_console.GameObject);
        Assert.Empty(_models.Held);
        Assert.Empty(Scenes.Base.Roots);
        Assert.Empty(_errors);
        ConsoleLog.Written -= Write;
        _models.Dispose();
        _clock.Dispose();
    }

    [Fact]
    public void The_fight_begins_once_as_soon_as_the_platforms_open()
    {
        var begun = new List<string>();
        _console.ChangeStatus(CombatStatus.Prepare, Begin);
        // The status is already Prepare, so this call must change nothing and its callback must
        // never run.
        _console.ChangeStatus(CombatStatus.Prepare, () => Assert.Fail("It was told so already."));
        // Together with the 0.3 seconds below this brackets the callback: not yet called after 1.9
        // seconds, called once by 2.2.
        Run(1.9f);
        Assert.Empty(begun);
        Assert.False(_console.BuildEnergyObject.IsActive);

        Run(0.3f);
        Assert.Equal(["Place"], begun);
        Assert.Equal("Place", Platforms);
        Assert.False(_console.CanOperation());
        Assert.True(_console.BuildEnergyObject.IsActive && _console.BaseSkillObject.IsActive && _console.DisplayBoardObject.IsActive);
        // The Place animation has begun but has not yet reached the moment that shows the first
        // platform, so the fight starts before the platforms are visible.
        Assert.False(_console.Platforms[0].GameObject.IsActive);

        Run(2);
        Assert.Equal(["Place"], begun);
        Assert.All(_console.Platforms, platform => Assert.Equal((true, float3.One), (platform.GameObject.IsActive, platform.LocalScale)));
        Assert.Equal("Idle", Platforms);
        Assert.Equal("Idle", Energy);
        Assert.Equal("Idle", Skill);
        Assert.True(_console.CanOperation());

        // Changes the status again from inside the callback, which the console has to bear. The
        // recorded clip name proves that Place was already playing when the callback came.
        void Begin()
        {
            begun.Add(_console.PlatformConsoleAnimator.Now.Name);
            _console.ChangeStatus(CombatStatus.Combat);
        }
    }

    [Fact]
    public void The_windows_of_an_animation_open_in_every_play_even_if_a_frame_leaps_over_them()
    {
        // The second play at normal speed shows that the windows open again on a repeat. At speed
        // 100 a frame of 0.01 seconds would cover a whole second of animation, so a window can
        // begin and end between two frames.
        foreach (var speed in new[] { 1f, 1f, 100f })
        {
            _console.PlatformConsoleAnimator.Speed = speed;
            _console.PlatformConsoleFsmStateManager.ChangeState("Place");
            Run(2.2f);
            Assert.Equal("Idle", Platforms);
            Assert.All(_console.Platforms, platform => Assert.True(platform.GameObject.IsActive));
            // Hidden again so that the next play has to show the platforms itself; otherwise the
            // check would pass on what the last play left.
            Array.ForEach(_console.Platforms, platform => platform.GameObject.SetActive(false));
        }
    }

    [Fact]
    public void The_selected_card_floats_over_its_platform_until_another_is_selected()
    {
        Open(Item(1), Item(2));
        _console.SelectProp(0);
        // The move has to be finished, since the sizes and heights below are compared exactly.
        Run(1);
        Assert.Equal(1.2f, Size(0));
        Assert.Equal(1f, Height(0));
        Assert.Equal(1f, Size(1));
        Assert.Equal(0f, Height(1));
        Assert.Equal("Change_1", _console.PlatformConsoleAnimator.Now.Name);

        _console.SelectProp(1);
        Run(1);
        Assert.Equal(1f, Size(0));
        Assert.Equal(0f, Height(0));
        Assert.Equal(1.2f, Size(1));
        Assert.Equal(1f, Height(1));
        Assert.Equal(1, _console.SelectPropIndex);
        // State and clip have different names here: choosing platform 1 leaves the state machine
        // in Change_1 while the animator plays Change_2. For platform 0 the clip was Change_1, one
        // more than the index.
        Assert.Equal("Change_1", Platforms);
        Assert.Equal("Change_2", _console.PlatformConsoleAnimator.Now.Name);

        // The player takes it along, and it goes back when he lets it go.
        _console.SelectProp(0);
        // The model takes its height from the vector, so Y is 3 and no longer the 1 of a selected
        // card that floats.
        _console.SetPropStatus(0, true, new(1, 3, 2));
        Run(0.1f);
        Assert.Equal(3, Height(0));
        // The zero vector ends the dragging, and only then does index -1 clear the selection,
        // which brings the card back to height 0 and the console to Idle.
        _console.SetPropStatus(0, true, default);
        _console.SelectProp(-1);
        Run(1);
        Assert.Equal(-1, _console.SelectPropIndex);
        Assert.Equal("Idle", Platforms);
        Assert.Equal(1f, Size(0));
        Assert.Equal(0f, Height(0));

        float Size(int index) => _console.Platforms[index].LocalScale.X;
        float Height(int index) => Model(index)!.Transform.LocalPosition.Y;
    }

    [Fact]
    public void The_model_that_was_wanted_last_stays_in_whatever_order_they_come()
    {
        Open();
        // Neither name was provided, so both loads stay open. The second refresh replaces the
        // first for the same slot, and the early load has to be dropped, not merely ignored when
        // it arrives.
        _console.RefreshProp([Item(1, "early")]);
        _console.RefreshProp([Item(2, "late")]);
        _models.Answer("late", GameObject.CreateTemplate("late"));
        Assert.False(_models.IsAwaited("early"));
        Assert.Equal("late", ((GameObject)_models.Held.Single().UntypedResult!).Name);
        Assert.True(Model(0)!.IsActive);

        // The same card only has another price.
        _console.RefreshProp([Item(2, "late", cost: 7)]);
        Assert.Equal("7", _console.PropsInfo[0].Find("ResourceNum")!.GetComponent<TextMesh>()!.Text);
        // A null item empties the slot: its model is given back to the catalog and its price
        // display is hidden.
        _console.RefreshProp([null]);
        Assert.Null(Model(0));
        Assert.False(_console.PropsInfo[0].GameObject.IsActive);
        Assert.Empty(_models.Held);
    }

    [Theory]
    [InlineData(0, "first")]
    [InlineData(5, "last")]
    public void A_card_shows_its_building_as_far_as_it_has_been_raised(int count, string model)
    {
        // Count chooses the model: 0 takes the first of three, and 5, which is beyond the end,
        // takes the last. Loads must hold that single name, so the other stages are not loaded
        // along with it.
        _console.RefreshProp([Item(1, ["first", "middle", "last"], count)]);
        Assert.Equal([model], _models.Loads);
        _models.Answer(model, GameObject.CreateTemplate(model));
        // A model that arrives before the fight stays hidden; the change to Combat shows it.
        Assert.False(Model(0)!.IsActive);
        _console.ChangeStatus(CombatStatus.Combat);
        Assert.True(Model(0)!.IsActive);
    }

    [Fact]
    public void The_tank_rocks_when_energy_is_taken_and_shines_when_it_is_full()
    {
        Open();
        // A rise to 0.5 leaves the tank in Idle; only the drop to 0.4 starts Consume, which is
        // over within 0.7 seconds.
        _console.SetLiquidPercent(0.5f);
        Assert.Equal("Idle", Energy);
        _console.SetLiquidPercent(0.4f);
        Run(0.1f);
        Assert.Equal("Consume", Energy);
        Assert.Equal("Consume", _console.BuildEnergyAnimator.Now.Name);
        Run(0.6f);
        Assert.Equal("Idle", Energy);
        _console.SetLiquidPercent(1);
        Run(1);
        Assert.Equal("Full", Energy);
        Assert.Equal(1.9f, _console.Liquid.Materials[0].GetFloat(ShaderProperty.Id("_LiquidH")), 0.001f);
        // An empty tank switches its renderer off at once, without a frame in between.
        _console.SetLiquidPercent(0);
        Assert.False(_console.Liquid.Enabled);
    }

    [Fact]
    public void The_button_of_the_bastion_is_pressed_to_the_end()
    {
        Open();
        _console.SkillReady();
        Run(0.2f);
        Assert.Equal("SkillReady", Skill);
        Assert.Equal(5f, Glow());
        // Once the skill is in use, the two calls after it must not disturb the Skill state. The
        // glow falls from 5 to 0 immediately, and UseSkill holds until the state is back at Idle.
        _console.SkillUse();
        _console.SkillReady();
        _console.SkillCancelReady();
        Assert.Equal("Skill", Skill);
        Assert.Equal(0f, Glow());
        Assert.True(_console.UseSkill);
        Run(1);
        Assert.Equal("Idle", Skill);
        Assert.False(_console.UseSkill);

        float Glow() => _console.BaseSkillMeshRenderer.Materials[0].GetFloat(ShaderProperty.Id("_Float0"));
    }

    [Fact]
    public void Every_card_has_a_model_for_it() => Assert.All(_packed.Locators.SelectMany(keys => keys).Where(IsCard), key =>
    {
        var card = _packed.Load<EntityDataAsset>(key);
        card.WaitForCompletion();
        Assert.NotEmpty(card.Result!.data.components.OfType<EntityDescription>().Single().Models);
    });

    private static bool IsCard(string key) => key.StartsWith("card/", StringComparison.Ordinal);

    private static UsableItem Item(int entity, string model = "tower", int cost = 1) => Item(entity, [model], cost: cost);

    private static UsableItem Item(int entity, string[] models, int count = 0, int cost = 1) => new()
    {
        Entity = new(entity, 1),
        Count = count,
        Cost = cost,
        ResourceEnough = true,
        Description = new() { Models = [.. models.Select(model => new IndicatorStateAssetInfo { Asset = new(model) })] },
    };

    /// <summary>Opens the console as in the middle of a fight, with these cards.</summary>
    private void Open(params UsableItem?[] items)
    {
        // Provided before the cards are set, so their models are there without an Answer. With no
        // delay, 2.2 seconds bring the console through its opening, and the change to Combat comes
        // before the refresh so that models show.
        _models.Provide("tower", () => GameObject.CreateTemplate("tower"));
        _console.DelayTime = 0;
        _console.ChangeStatus(CombatStatus.Prepare);
        Run(2.2f);
        _console.ChangeStatus(CombatStatus.Combat);
        _console.RefreshProp(items);
    }

    /// <summary>What stands on a platform besides its own parts.</summary>
    private GameObject? Model(int index)
    {
        var platform = _console.Platforms[index];
        // A model is added behind the platform's own parts, so only the last child can be one. The
        // AppearanceAsset component tells it from a part; without it the slot counts as empty.
        var last = platform.GetChild(platform.ChildCount - 1).GameObject;
        return last.GetComponent<AppearanceAsset>() == null ? null : last;
    }

    private void Write(LogLevel level, string text)
    {
        if (level >= LogLevel.Error)
            _errors.Add(text);
    }

    private static void Run(float seconds)
    {
        // Runs at least one frame and may go past the end by part of a frame.
        var end = GameTime.Time + seconds;
        do
            FrameLoop.Run();
        while (GameTime.Time < end);
    }
}
