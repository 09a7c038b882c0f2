/*
 * Holds the engine's static state for one rendering test and takes it down again. The constructor
 * makes the stage the clock, listens to the console, starts the pipeline on a recording device and
 * runs one frame with a bare camera, whose draws are kept as the finishing. Tests then add
 * features and objects, run frames and read the recorded draws. Since that state is static,
 * Dispose has to come before the next stage is made.
 */
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;

namespace Framework.Tests.Rendering;

/// <summary>Frames of one camera that looks along z, drawn on a recorder. Features go with the stage.</summary>
public sealed class RenderingStage : IClock, IDisposable
{
    /// <summary>
    /// Read before the constructor's body replaces the clock, since field initializers run first.
    /// </summary>
    private readonly IClock _clockBefore = GameTime.Clock;
    private readonly List<RendererFeature> _features = [];

    /// <summary>What the pipeline draws of itself, to turn light into a picture for the screen.</summary>
    private readonly List<string> _finishing;

    public RenderingStage()
    {
        GameTime.Clock = this;
        ConsoleLog.Written += Logged;
        Pipeline.Start(Device);
        Camera = new GameObject("Camera").AddComponent<Camera>();
        // Nothing but the camera exists yet, so what this frame draws is the pipeline's own.
        _finishing = Run();
    }

    public double Seconds { get; private set; }
    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(Seconds);
    public RecordingDevice Device { get; } = new();
    public Camera Camera { get; }
    public List<string> Errors { get; } = [];

    public T Add<T>(T feature) where T : RendererFeature
    {
        _features.Add(feature);
        Pipeline.Add(feature);
        return feature;
    }

    /// <summary>Runs a frame and tells what was drawn: "material[pass]" of each draw, in order.</summary>
    public List<string> Run(double seconds = 0.02)
    {
        Device.Forget();
        Seconds += seconds;
        FrameLoop.Run();
        return [.. Device.Draws.Select(draw => $"{draw.Call.Material.Name}[{draw.Call.Pass}]")];
    }

    /// <summary>The same without the finishing of the picture.</summary>
    public string Draw(double seconds = 0.02)
    {
        var drawn = Run(seconds);
        // Finds the finishing as an unbroken run: in [a, b, f, g] with the finishing [f, g] it
        // starts at 2, which leaves "a b". First throws if a frame lacks it.
        var at = Enumerable.Range(0, drawn.Count).First(i => drawn.Skip(i).Take(_finishing.Count).SequenceEqual(_finishing));
        drawn.RemoveRange(at, _finishing.Count);
        return string.Join(" ", drawn);
    }

    public MeshRenderer Put(float3 place, string layer = "Default", string shader = "Lit")
    {
        var thing = new GameObject(layer).AddComponent<MeshRenderer>();
        thing.GameObject.Layer = Layers.Find(layer);
        thing.Mesh = new() { Name = layer, Positions = [new(0, 0, 0), new(0, 1, 0), new(1, 0, 0)] };
        thing.SharedMaterial = new(Shader.Find(shader)!);
        thing.Transform.Position = place;
        return thing;
    }

    public T Place<T>(Action<T>? set = null) where T : Behaviour, new()
    {
        var thing = new GameObject(typeof(T).Name);
        // Inactive while it is set up, so that the behaviour has its values before it first
        // becomes active.
        thing.SetActive(false);
        var behaviour = thing.AddComponent<T>();
        set?.Invoke(behaviour);
        thing.SetActive(true);
        return behaviour;
    }

    public void Dispose()
    {
        _features.ForEach(Pipeline.Remove);
        // The loop ends because a destroyed root leaves Roots. It runs while the pipeline and the
        // clock still stand.
        while (Scenes.Base.Roots.Count > 0)
            Lifetime.DestroyNow(Scenes.Base.Roots[^1]);
        Pipeline.Stop();
        ConsoleLog.Written -= Logged;
        GameTime.Clock = _clockBefore;
    }

    /// <summary>
    /// Keeps the first line only, whatever the level, so that tests can compare whole messages.
    /// </summary>
    private void Logged(LogLevel level, string text) => Errors.Add(text.Split('\n')[0]);
}
