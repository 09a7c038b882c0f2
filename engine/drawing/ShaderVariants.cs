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
/// draws nothing, which compiles them: there each kind of texture costs a tenth of a second more, and most would never be needed.
/// </summary>
internal static class ShaderWarmer
{
    /// <summary>Seconds of a frame after which the variants that are left wait for the next.</summary>
    private const double Longest = 0.004;

    /// <summary>The sub-meshes: one with the triangle, and an empty one.</summary>
    private const int Triangle = 0, Nothing = 1;

    private static readonly Queue<(ShaderVariant Variant, int Pass)> Waiting = [];
    private static readonly CommandList Commands = new("Warm up");
    private static readonly PropertyBlock Block = new();
    private static readonly Mesh Still = MakeMesh();
    private static readonly Mesh Moving = MakeMesh();

    static ShaderWarmer()
    {
        Moving.Motions = new(3, 1, TextureFormat.RgbaFloat) { Filter = TextureFilter.Point };
        Block.SetFloats(ShaderProperty.Id("_frame"), [0]);
    }

    /// <summary>Whether the last frame took longer because programs were finished in it.</summary>
    public static bool IsBusy { get; private set; }

    public static void Add(IEnumerable<ShaderVariant> variants)
    {
        foreach (var variant in variants)
        {
            for (var pass = 0; pass < variant.Shader.Passes.Count; pass++)
                Waiting.Enqueue((variant, pass));
        }
    }

    public static void Forget()
    {
        Waiting.Clear();
        IsBusy = false;
    }

    /// <summary>
    /// Draws into the picture of the world, since programs depend on its kind too. Before there is one the player waits for the title, and
    /// nothing may hold that up.
    /// </summary>
    public static void Continue(CommandRunner runner, RenderTexture? world)
    {
        IsBusy = world is not null && Waiting.Count > 0;
        if (world is null)
            return;
        var start = Stopwatch.GetTimestamp();
        while (Stopwatch.GetElapsedTime(start).TotalSeconds < Longest && Waiting.TryDequeue(out var next))
        {
            if (!next.Variant.Shader.IsDestroyed)
                Draw(runner, world, next.Variant, next.Pass);
        }
    }

    private static void Draw(CommandRunner runner, RenderTexture target, ShaderVariant variant, int pass)
    {
        var material = new Material(variant.Shader);
        foreach (var keyword in variant.Keywords)
            material.SetKeyword(keyword, true);
        var mesh = variant.Use == ShaderUse.Moving ? Moving : Still;
        Commands.Clear();
        var part = Pipeline.IsQuick ? Nothing : Triangle;
        Commands.DrawMesh(mesh, float4x4.Identity, material, part, pass, variant.Use == ShaderUse.Single ? null : Block);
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
