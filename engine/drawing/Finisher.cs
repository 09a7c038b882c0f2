namespace Engine.Drawing;

/// <summary>Turns a picture in linear light into one for the screen.</summary>
internal static class Finisher
{
    private static readonly CommandList Commands = new("Finish");
    private static Material? _finish;

    public static void Finish(CommandRunner runner, RenderTexture picture, RenderTexture target)
    {
        _finish ??= new(Shader.Get("Finish"));
        Commands.Clear();
        Commands.Blit(picture, target, _finish, 0);
        runner.Run(Commands);
    }
}
