using Engine.Machine;
using Engine.Objects;

namespace Engine.Tests.Objects;

/// <summary>A clock that a test winds on, and a list of what happened.</summary>
public class Stage : IClock, IDisposable
{
    private readonly IClock _clockBefore = GameTime.Clock;
    private readonly List<string> _happened = [];

    public Stage()
    {
        Actor.Stage = this;
        GameTime.Clock = this;
        ConsoleLog.Written += Logged;
        FrameLoop.Run();
    }

    public double Seconds { get; private set; }
    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(Seconds);

    /// <summary>The first lines of what was logged since the test began.</summary>
    public List<string> Errors { get; } = [];

    public void Note(string what) => _happened.Add(what);

    /// <summary>What has happened since the last look.</summary>
    public string Read()
    {
        var text = string.Join(" ", _happened);
        _happened.Clear();
        return text;
    }

    /// <summary>A frame as long as one fixed step.</summary>
    public void RunFrame(double seconds = 0.021)
    {
        Seconds += seconds;
        FrameLoop.Run();
    }

    public virtual void Dispose()
    {
        while (Scenes.Base.Roots.Count > 0)
            Lifetime.DestroyNow(Scenes.Base.Roots[^1]);
        ConsoleLog.Written -= Logged;
        GameTime.Clock = _clockBefore;
        GC.SuppressFinalize(this);
    }

    private void Logged(LogLevel level, string text) => Errors.Add(text.Split('\n')[0]);
}

/// <summary>Notes its moments, and does in one of them what the test asks for.</summary>
public class Actor : Behaviour
{
    /// <summary>A copy notes its moments on the same stage.</summary>
    public static Stage? Stage { get; set; }

    public Dictionary<string, Action<Actor>> Deeds { get; } = [];

    private void Note(string moment)
    {
        Stage?.Note($"{Name}.{moment}");
        if (Deeds.TryGetValue(moment, out var deed))
            deed(this);
    }

    protected override void OnCreated() => Note("created");
    protected override void OnEnabled() => Note("enabled");
    protected override void OnStarted() => Note("started");
    protected override void OnFrame() => Note("frame");
    protected override void OnFixedStep() => Note("fixed");
    protected override void OnLateFrame() => Note("late");
    protected override void OnDisabled() => Note("disabled");
    protected override void OnPaused(bool paused) => Note("paused=" + paused);
    protected override void OnQuit() => Note("quit");
    protected override void OnChildrenChanged() => Note("children");
    protected internal override void OnDestroyed() => Note("destroyed");
}
