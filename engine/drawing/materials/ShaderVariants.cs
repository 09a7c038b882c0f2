using System.Diagnostics;
using Engine.Content;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>What is drawn: one thing, many with values of their own, or many whose parts move as well.</summary>
public enum ShaderUse { Single, Instanced, Moving }

/// <summary>One way to draw with a shader and some of its keywords.</summary>
public sealed record ShaderVariant(Shader Shader, IReadOnlyList<string> Keywords, ShaderUse Use);

/// <summary>
/// The ways in which the game draws. Drivers finish a program when it first draws something, and the picture stands still meanwhile;
/// those of a collection can be finished before anybody needs them.
/// </summary>
public sealed class ShaderVariantCollection(IReadOnlyList<ShaderVariant> variants) : EngineObject
{
    public IReadOnlyList<ShaderVariant> Variants { get; } = variants;

    /// <summary>Finishes the programs in the frames to come, a few in each.</summary>
    public void WarmUp() => ShaderWarmer.Add(Variants);
}

/// <summary>Files with a list of variants. The packer writes it from the rest of the content.</summary>
internal sealed class ShaderVariantsKind : AuthoredAssetKind
{
    public override string Extension => ".shadervariants";
    public override Type AssetType => typeof(ShaderVariantCollection);

    public override EngineObject Create(object prepared, IAssetResolver assets) =>
        new ShaderVariantCollection(((AuthoredValue)prepared)["Variants"]!.AsList().ConvertAll(ReadVariant));

    private static ShaderVariant ReadVariant(AuthoredValue value)
    {
        var name = value[nameof(ShaderVariant.Shader)]!;
        return new(
            Shader.Find(name.AsText()) ?? throw name.Error($"there is no shader {name.Text}"),
            value[nameof(ShaderVariant.Keywords)]!.AsList().ConvertAll(keyword => keyword.AsText()),
            Enum.Parse<ShaderUse>(value[nameof(ShaderVariant.Use)]!.AsText()));
    }
}

/// <summary>
/// Draws a triangle without size in every way that is waited for, so that the driver has all programs ready. Without a graphics card it
/// draws nothing, which only reads them: there the first draw with a material takes up to a tenth of a second more. Only those that are
/// expected are drawn, as they will be, while the world is covered.
/// </summary>
internal static class ShaderWarmer
{
    /// <summary>Seconds of a frame after which the variants that are left wait for the next.</summary>
    private const double Longest = 0.004, LongestCovered = 0.05;

    /// <summary>The sub-meshes: one with the triangle, and an empty one.</summary>
    private const int Triangle = 0, Nothing = 1;

    private static readonly Queue<(ShaderVariant Variant, int Pass)> Waiting = [];
    private static readonly Queue<(Material Material, ShaderUse Use, bool InWorld, int Pass)> Expected = [];
    private static readonly HashSet<ProgramKey> Known = [];
    private static readonly CommandList Commands = new("Warm up");
    private static readonly PropertyBlock Block = new();
    private static readonly Mesh Still = MakeMesh();
    private static readonly Mesh Moving = MakeMesh();

    private static bool _hasDrawnExpected;

    /// <summary>The seconds that the last frame took before it came to what is expected.</summary>
    private static double _lastOwn;

    /// <summary>What drivers make one program for. The picture is the kind of the main texture.</summary>
    private readonly record struct ProgramKey(
        int Shader, uint Keywords, RenderState State, object? Picture, ShaderUse Use, bool InWorld, int Pass)
    {
        public static ProgramKey Of(Material material, ShaderUse use, bool inWorld, int pass) => new(
            material.Shader.InstanceId, material.KeywordMask, material.State, material.MainTexture?.Kind, use, inWorld, pass);
    }

    static ShaderWarmer()
    {
        Moving.Motions = new(3, 3, TextureFormat.RgbaFloat) { Filter = TextureFilter.Point };
        Block.SetFloats(ShaderProperty.Id("_frame"), [0]);
    }

    /// <summary>Whether the last frame took longer because programs were finished in it.</summary>
    public static bool IsBusy { get; private set; }

    public static bool IsExpecting => Expected.Count > 0;

    public static void Add(IEnumerable<ShaderVariant> variants)
    {
        foreach (var variant in variants)
        {
            for (var pass = 0; pass < variant.Shader.Passes.Count; pass++)
                Waiting.Enqueue((variant, pass));
        }
    }

    public static void Expect(Material material, ShaderUse use, bool inWorld)
    {
        for (var pass = 0; pass < material.Shader.Passes.Count; pass++)
        {
            var key = ProgramKey.Of(material, use, inWorld, pass);
            // Without a window nobody ever draws them, and each fight has new materials of the same kinds.
            if (!Known.Contains(key) && !Expected.Any(other => !other.Material.IsDestroyed
                && ProgramKey.Of(other.Material, other.Use, other.InWorld, other.Pass) == key))
                Expected.Enqueue((material, use, inWorld, pass));
        }
    }

    public static void Forget()
    {
        Waiting.Clear();
        Expected.Clear();
        Known.Clear();
        IsBusy = false;
    }

    /// <summary>
    /// Draws into the picture of the world, since programs depend on its kind too. Before one was seen the player waits for the title, and
    /// nothing may hold that up.
    /// </summary>
    public static void Continue(CommandRunner runner, RenderTexture? world)
    {
        IsBusy = _hasDrawnExpected || (world is not null && Waiting.Count > 0);
        _hasDrawnExpected = false;
        if (world is null)
            return;
        var start = Stopwatch.GetTimestamp();
        while (Stopwatch.GetElapsedTime(start).TotalSeconds < Longest && Waiting.TryDequeue(out var next))
        {
            if (!next.Variant.Shader.IsDestroyed)
                Draw(runner, world, MakeMaterial(next.Variant), next.Variant.Use, next.Pass, Pipeline.IsQuick ? Nothing : Triangle);
        }
    }

    /// <summary>Has to be called while the world is drawn: programs depend on its shadows and other global textures as well.</summary>
    /// <param name="runner">Draws them.</param>
    /// <param name="world">The picture of the world.</param>
    /// <param name="frameStart">When the frame's drawing began.</param>
    public static void DrawExpected(CommandRunner runner, RenderTexture world, long frameStart)
    {
        // A frame that had to wait for programs of its own leaves these to the next.
        var own = Stopwatch.GetElapsedTime(frameStart).TotalSeconds;
        var hadToWait = own > _lastOwn + LongestCovered;
        _lastOwn = own;
        if (hadToWait)
            return;
        var start = Stopwatch.GetTimestamp();
        Span<byte> pixels = stackalloc byte[4 * 3 * 3];
        while (Stopwatch.GetElapsedTime(start).TotalSeconds < LongestCovered && Expected.TryDequeue(out var next))
        {
            if (next.Material.IsDestroyed || !Known.Add(ProgramKey.Of(next.Material, next.Use, next.InWorld, next.Pass)))
                continue;
            _hasDrawnExpected = true;
            // As those of screens, its size is no power of two: drivers make other programs for these.
            var target = next.InWorld ? world : RenderTexture.TakeTemporary(new(3, 3, DepthBits: 24, Samples: Pipeline.Samples));
            Draw(runner, target, next.Material, next.Use, next.Pass, Triangle);
            if (target == world)
                continue;
            // Drivers need a program to merge the samples, too.
            runner.Read(target, pixels);
            RenderTexture.ReturnTemporary(target);
        }
    }

    private static Material MakeMaterial(ShaderVariant variant)
    {
        var material = new Material(variant.Shader);
        foreach (var keyword in variant.Keywords)
            material.SetKeyword(keyword, true);
        return material;
    }

    private static void Draw(CommandRunner runner, RenderTexture target, Material material, ShaderUse use, int pass, int part)
    {
        Commands.Clear();
        var mesh = use == ShaderUse.Moving ? Moving : Still;
        Commands.DrawMesh(mesh, float4x4.Identity, material, part, pass, use == ShaderUse.Single ? null : Block);
        runner.SetTarget(target, default);
        runner.Run(Commands);
    }

    private static Mesh MakeMesh()
    {
        var mesh = new Mesh
        {
            Name = "Warm up",
            Positions = new float3[3],
            Normals = new float3[3],
            Colours = new float4[3],
            Uv = new float2[3],
            Uv2 = new float2[3],
        };
        mesh.SetIndices([0, 1, 2], new(0, 3), new(3, 0));
        return mesh;
    }
}
