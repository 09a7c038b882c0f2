namespace Engine.Drawing;

/// <summary>Turns a picture in linear light into one for the screen, with a halo round what glows.</summary>
internal sealed class Finisher
{
    private static readonly int Sigma = ShaderProperty.Id("_Sigma");
    private static readonly int Between = ShaderProperty.Id("_GlowBetween");

    // How wide each halo is, in heights of the picture, and how much smaller than the picture it can be computed.
    private static readonly (int Name, float Width, int Smaller)[] Halos = [
        (ShaderProperty.Id("_GlowNear"), 0.0025f, 2),
        (ShaderProperty.Id("_GlowMiddle"), 0.009f, 4),
        (ShaderProperty.Id("_GlowFar"), 0.032f, 16),
    ];

    private readonly CommandList _commands = new("Finish");
    private readonly Material _finish = new(Shader.Get("Finish"));
    private readonly Material[] _blurs = [.. Halos.Select(_ => new Material(Shader.Get("Blur")))];

    public void Finish(CommandRunner runner, RenderTexture picture, RenderTexture target)
    {
        _commands.Clear();
        TargetId source = picture.Glow;
        for (var i = 0; i < Halos.Length; i++)
        {
            var (name, width, smaller) = Halos[i];
            _blurs[i].SetFloat(Sigma, MathF.Max(0.3f, width * picture.Height / smaller));
            var size = new TargetDescription(
                Math.Max(1, picture.Width / smaller), Math.Max(1, picture.Height / smaller), TextureFormat.RgbaHalf);
            _commands.GetTemporary(name, size);
            _commands.GetTemporary(Between, size);
            _commands.Blit(source, TargetId.Temporary(name));
            _commands.Blit(TargetId.Temporary(name), TargetId.Temporary(Between), _blurs[i], 0);
            _commands.Blit(TargetId.Temporary(Between), TargetId.Temporary(name), _blurs[i], 1);
            source = TargetId.Temporary(name);
        }
        _commands.Blit(picture, target, _finish, 0);
        _commands.ReleaseTemporary(Between);
        foreach (var halo in Halos)
            _commands.ReleaseTemporary(halo.Name);
        runner.Run(_commands);
    }
}
