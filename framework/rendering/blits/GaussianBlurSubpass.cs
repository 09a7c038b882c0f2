using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>
/// Blurs the picture and mixes the result into it. Who only wants to show the blurred picture elsewhere leaves the weight at 0 and takes
/// <see cref="Observer"/>.
/// </summary>
public sealed class GaussianBlurSubpass : BlitScreenSubPass
{
    /// <summary>Pixels of the shorter side, whatever the screen is. The longer one of an extreme window ends at the other.</summary>
    private const float ShorterSide = 512, LongestSide = 4096;

    /// <summary>Pixels that one group of the compute shader blurs.</summary>
    private const int GroupSize = 256;

    private static readonly int MainTexWeight = ShaderProperty.Id("_Progress");
    private static readonly int computeInput = ShaderProperty.Id("Input");
    private static readonly int computeOutput = ShaderProperty.Id("Output");
    private static readonly int ComputeSize = ShaderProperty.Id("InoutSize");

    private int blur1Id;
    private RenderTexture? blur0;
    private TargetId blur1;
    private Material blurMaterial = null!;
    private Material blendMaterial = null!;
    private ComputeShader? computeBlur;
    private bool _isQuick;

    /// <summary>How often the picture is blurred across and up.</summary>
    public int Count { get; set; } = 4;

    public int Width { get; private set; } = 256;
    public int Height { get; private set; } = 256;

    /// <summary>Where no compute shader is registered, the blur is drawn all the same.</summary>
    public bool UseCompute { get; set; } = true;

    /// <summary>The blurred picture, as long as the blur lives.</summary>
    public RenderTexture? Observer => blur0;

    public override void OnCreate()
    {
        // Without a graphics card drawing takes far less time than computing, and half the size looks the same after a quarter of the
        // rounds.
        _isQuick = Pipeline.IsQuick;
        var scale = ShorterSide / (_isQuick ? 2 : 1) / Math.Min(Display.Width, Display.Height);
        Width = Mathematics.ToInt(MathF.Round(MathF.Min(scale * Display.Width, LongestSide)));
        Height = Mathematics.ToInt(MathF.Round(MathF.Min(scale * Display.Height, LongestSide)));
        blurMaterial = new(Shader.Find("Blit/GaussianBlur")!);
        blendMaterial = new(Shader.Find("Blit/Blend")!);
        blur0 = RenderTexture.TakeTemporary(Description);
        computeBlur = ShaderRegister.FindCompute("GaussianBlur");
    }

    public override void OnCameraSetup(IScreenBlitRenderer renderer)
    {
        blur1Id = ShaderProperty.Id("tmpBlurRT1");
        renderer.System!.GetTemporary(blur1Id, Description);
        blur1 = TargetId.Temporary(blur1Id);
    }

    public override void OnExecute(IScreenBlitRenderer renderer)
    {
        renderer.Blit(renderer.Sources, blur0);
        for (var i = 0; i < (_isQuick ? (Count + 3) / 4 : Count); i++)
        {
            if (UseCompute && !_isQuick && computeBlur is { } compute)
            {
                Compute(renderer.Execution!, compute, 0, blur0, blur1, new((Width + GroupSize - 1) / GroupSize, Height));
                Compute(renderer.Execution!, compute, 1, blur1, blur0, new(Width, (Height + GroupSize - 1) / GroupSize));
                continue;
            }
            renderer.Blit(blur0, blur1, blurMaterial, 1);
            renderer.Blit(blur1, blur0, blurMaterial, 0);
        }
        if (Weight <= 0)
            return;
        blendMaterial.SetFloat(MainTexWeight, Weight);
        renderer.Blit(blur0, renderer.Sources, blendMaterial);
    }

    public override void OnCleanup(IScreenBlitRenderer renderer) => renderer.System!.ReleaseTemporary(blur1Id);

    public override void OnDestroy()
    {
        Lifetime.DestroyNow(blurMaterial);
        Lifetime.DestroyNow(blendMaterial);
        if (blur0 is not null)
            RenderTexture.ReturnTemporary(blur0);
        blur0 = null;
    }

    private TargetDescription Description => new(Width, Height, TextureFormat.RgbaHalf, RandomWrite: true);

    private void Compute(CommandList commands, ComputeShader compute, int kernel, TargetId from, TargetId to, int2 groups)
    {
        commands.SetComputeVector(compute, ComputeSize, new(Width, Height, 0, 0));
        commands.SetComputeTexture(compute, kernel, computeInput, from);
        commands.SetComputeTexture(compute, kernel, computeOutput, to);
        commands.Dispatch(compute, kernel, groups.x, groups.y, 1);
    }
}
