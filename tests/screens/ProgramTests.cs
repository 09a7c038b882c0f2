using Engine.Drawing;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.App;
using Framework.Map;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;

namespace Game.Tests;

/// <summary>
/// Without a graphics card the picture stands still for a tenth of a second whenever something is drawn in a way that the driver doesn't
/// know yet. So everything has to be drawn in that way before, while a loading screen covers the world.
/// </summary>
public sealed class ProgramTests : Journey
{
    private static readonly int[] Cards = [.. Enumerable.Range(2001, 16)];
    private static readonly int2[] Tiles = [new(9, 4), new(8, 5), new(8, 6), new(4, 5), new(5, 6), new(6, 5), new(7, 6), new(9, 6)];

    private readonly ProgramWatch _programs = new();

    [Fact]
    public void Whatever_a_first_fight_and_the_first_screens_draw_was_warmed_up_behind_the_loading_screens()
    {
        Pipeline.Start(_programs);
        Pipeline.IsQuick = true;
        Clock.IsSteady = true;
        Start();
        WaitFor("the title", () => IsOpen(UIDefines.TowerStartPanel));
        Run(30);
        Preferences.Current.SetString($"{Device.Identifier}_formationList0", "l" + string.Concat(Cards.Select(card => $"-{card}")));
        ChannelLogin.Instance.Login();
        WaitFor("the fight", () => Scene?.GetComponent<MapNode>() is { runner.Started: true } && !IsOpen(UIDefines.CombatLoading));
        _programs.Begin();
        var level = Scene!.GetComponent<MapNode>()!.GetComponent<CombatWorld>()!.GetEcsSystem<CombatMapMainSystem>()!;
        for (var second = 0; second < 30; second++)
        {
            Wait(60);
            // The machine may turn out to be too slow for this size.
            Pipeline.WorldScale = second < 5 ? 1 : 0.75f;
            if (level.Hand is not { } hand)
                continue;
            hand.ChangeProp(0, 10 * Cards[second % Cards.Length]);
            var entities = level.World.EntityManager;
            entities.Set(level.MainPlayer, entities.Get<EntityResources>(level.MainPlayer) with { Mp = 12 });
            Wait(6);
            _ = Array.Exists(Tiles, tile => hand.Play(second % Hand.SlotCount, tile) == CardPlay.Played);
        }
        Assert.Equal("", _programs.TakeNew());

        var levels = Scene.Require<LevelDataManger>();
        levels.OpenCity();
        WaitFor("the city", () => IsInCity() && !IsOpen(UIDefines.CombatLoading));
        _programs.Begin();
        UIKey[] screens = [UIDefines.TechnologyTree, UIDefines.HeroDescription, UIDefines.CardDescriptionPanel, UIDefines.ShopPanel];
        foreach (var key in screens)
        {
            UIHelper.Show(Scene, key, (key.BusinessProvider!.Create() as AbstractUiBusiness)?.MakeExample(Scene));
            WaitFor(key.Name, () => IsOpen(key));
            Run(30);
            UIHelper.Hide(Scene, key);
        }
        Assert.Equal("", _programs.TakeNew());
        Assert.Empty(Errors);
    }

    public override void Dispose()
    {
        base.Dispose();
        Pipeline.Stop();
        Pipeline.IsQuick = false;
        Pipeline.WorldScale = 1;
    }

    private static SceneNode? Scene => SceneManager.Instance?.FocusScene;

    private static void Wait(int frames)
    {
        for (; frames > 0; frames--)
            FrameLoop.Run();
    }

    /// <summary>Notes each way of drawing for which drivers make a program of its own.</summary>
    private sealed class ProgramWatch : IDrawingDevice
    {
        private static readonly int ShadowMap = ShaderProperty.Id("_MyShadowMap");

        private readonly HashSet<string> _known = [];
        private readonly List<string> _new = [];
        private RenderTexture? _target;

        /// <summary>The display keeps it, and the other tests press where things are on one of this size.</summary>
        public (int Width, int Height) WindowSize => (1920, 1080);

        /// <summary>From now on the player sees what is drawn.</summary>
        public void Begin() => _new.Clear();

        public string TakeNew() => string.Join('\n', _new);

        public bool CanDrawInto(TextureFormat format) => true;

        public void SetTarget(RenderTexture colour, RenderTexture? depth) => _target = colour;

        public void Draw(in DrawCall call)
        {
            var (shader, material, state, source) = (call.Material.Shader, call.Material, call.State, call.Source);
            var pass = shader.Passes[call.Pass];
            var pictures = shader.Properties.Where(property => property.Kind == ShaderPropertyKind.Texture)
                .Select(property => property.Id == shader.MainTexture && source != null ? source : material.GetTexture(property.Id))
                .Select(picture => picture?.Kind.ToString() ?? "white");
            if ((pass.Vertex + pass.Fragment).Contains("_MyShadowMap", StringComparison.Ordinal))
                pictures = pictures.Append(ShaderGlobals.GetTexture(ShadowMap)?.Kind.ToString() ?? "nothing");
            var keywords = material.KeywordMask | shader.MaskOf(ShaderGlobals.Keywords);
            // Neither the side that is left out nor the number in the stencil is a part of programs.
            var program = $"{shader.Name} {call.Pass} {keywords:x} {call.Arrays > 0} {call.Mesh.Motions != null} "
                + $"{state with { Cull = default, Stencil = state.Stencil with { Reference = 0 } }} "
                + $"{_target!.Format} {_target.Samples} {_target.DepthBits > 0} {string.Join(' ', pictures)}";
            if (_known.Add(program))
                _new.Add($"{call.Mesh.Name} in {material.Name}: {program}");
        }

        public void Clear(ClearFlags what, float4 colour) { }
        public void SetView(in ViewValues view) { }
        public void SetInstances(ReadOnlySpan<float4> data, ReadOnlySpan<InstanceArray> arrays) { }
        public void Compute(ComputeShader shader, int kernel, int3 groups) { }
        public void Copy(RenderTexture source, RenderTexture target) { }
        public void Read(RenderTexture source, Span<byte> pixels) { }
        public void Present(RenderTexture picture) { }
        public void Free(EngineObject resource) { }
        public void Dispose() { }
    }
}
