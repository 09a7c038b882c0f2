/*
 * Shows the combat console under the camera of a real place and compares two states of it. Open
 * brings the console into a running fight, the test changes what it is about, and Play lets the
 * animations finish before the picture is taken. The pipeline's features and the asset catalogue
 * are shared by the whole process, so Dispose takes the features out and puts the former catalogue
 * back.
 */
using Engine.Content;
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;
using Framework.Rendering;
using Framework.World;
using Game.Modes;
using Game.Screens;

namespace Gallery.Tests.Places;

/// <summary>The combat console before a fight's place, drawn as the game does it.</summary>
public sealed class ConsoleTests : IDisposable
{
    /// <summary>
    /// Costs are held against a stock of 6: the cards for 2 and 3 can be paid, the one for 7
    /// cannot.
    /// </summary>
    private static readonly (string Model, float Scale, int Cost)[] Cards =
        [("tower_bolt", 1.12f, 2), ("tower_mortar", 1.15f, 3), ("hero_mason", 1.01f, 7)];

    private readonly IAssetCatalog _catalogBefore = AssetCatalog.Current;
    private readonly CustomRendererFeature[] _features = Shelf.Find("GameEngine").GetComponent<RenderSetup>()!.Features;
    private Gallery _gallery = null!;
    private Scene _place = null!;
    private MainCombatConsole _console = null!;

    /// <summary>
    /// Relies on Open having filled the fields, so a test calls it first. The console goes before
    /// its scene, and the gallery after both.
    /// </summary>
    public void Dispose()
    {
        Lifetime.DestroyNow(_console.GameObject);
        Scenes.Unload(_place);
        Array.ForEach(_features, Pipeline.Remove);
        _gallery.Dispose();
        AssetCatalog.Current = _catalogBefore;
    }

    [Fact]
    public void Three_cards_stand_on_it_one_is_selected_and_one_is_too_dear()
    {
        Open(1280, 720);
        _console.SetLiquidPercent(0.5f);
        _console.SelectProp(1);
        Play(1);
        _gallery.ShouldLookLike("console");
    }

    [Fact]
    public void In_a_narrow_window_the_button_of_the_bastion_shines_above_it()
    {
        Open(405, 720);
        _console.SetLiquidPercent(1);
        _console.SkillReady();
        Play(1);
        _gallery.ShouldLookLike("console-narrow");
    }

    /// <summary>Opens the console as it is when the fight has begun.</summary>
    private void Open(int width, int height)
    {
        _gallery = new(width, height);
        Array.ForEach(_features, Pipeline.Add);
        _place = Shelf.Open("place/1-3");
        AssetCatalog.Current = new LocalCatalog(Shelf.CatalogFile);
        // The models are loaded to the end here, so that the cards do not wait for them while the
        // few frames below pass.
        foreach (var card in Cards)
            AssetCatalog.Current.Load<EngineObject>(card.Model).WaitForCompletion();
        _console = Shelf.Put("CombatConsole").GetComponent<MainCombatConsole>()!;
        // The console keeps its local place, which now counts from the camera that came with the
        // scene.
        _console.Transform.SetParent(Camera.Main!.Transform, keepWorldPlace: false);
        _console.DelayTime = 0;
        _gallery.Run();
        // Combat is entered from the callback of Prepare, so the frames that follow have to carry
        // the console through both.
        _console.ChangeStatus(CombatStatus.Prepare, () => _console.ChangeStatus(CombatStatus.Combat));
        Play(0.5f);
        _console.RefreshProp([.. Cards.Select((card, i) => new UsableItem
        {
            Entity = new(i + 1, 1),
            Cost = card.Cost,
            ResourceEnough = card.Cost < 6,
            Count = i == 0 ? 1 : 0,
            Upgrade = i == 0,
            Description = new() { Models = [new() { Asset = new(card.Model), Scale = card.Scale }] },
        })]);
        // The same 6 that ResourceEnough is worked out with above; the two have to be changed
        // together.
        _console.BuildResource.Text = "6";
        Play(2.5f);
    }

    /// <summary>Lets time pass in as few frames as there can be.</summary>
    private void Play(float seconds)
    {
        const float frame = 0.25f;
        // Each frame counts as a quarter of a second. Play(1) is three unseen frames and one that
        // is drawn, so the seconds should be multiples of 0.25 and at least 0.5.
        GameTime.Scale = (float)(frame / Gallery.FrameSeconds);
        Gallery.LookAway(() => _gallery.Run((int)(seconds / frame) - 1));
        _gallery.Run();
        GameTime.Scale = 1;
    }
}
