using Engine.Machine;
using Framework.Base;

namespace Framework.Tests.Base;

/// <summary>What happened, in order: the hooks of the actors below, and every entry of the log.</summary>
public sealed class Journal : IDisposable
{
    private readonly List<string> _lines = [];

    public Journal() => ConsoleLog.Written += Logged;

    /// <summary>What was written to the log since the last look.</summary>
    public List<string> Errors { get; } = [];

    public void Write(string line) => _lines.Add(line);

    /// <summary>The lines since the last look, in one.</summary>
    public string Read()
    {
        var text = string.Join(" ", _lines);
        _lines.Clear();
        return text;
    }

    /// <summary>The one error since the last look.</summary>
    public string ReadError()
    {
        var error = Assert.Single(Errors);
        Errors.Clear();
        return error;
    }

    public void Dispose() => ConsoleLog.Written -= Logged;

    private void Logged(LogLevel level, string text) => Errors.Add(text);
}

/// <summary>A component that writes down its hooks and loads or unloads for as long as a test lets it.</summary>
public class Actor(Journal journal, string name) : FullyComponent, IInitializable, IDestroyable, IUpdate
{
    public Async? Loading { get; set; }
    public Async? Unloading { get; set; }
    public Action? Initializing { get; set; }
    public Action? Starting { get; set; }

    public override string ToString() => name;

    public void Initialize()
    {
        journal.Write($"init-{name}");
        Initializing?.Invoke();
    }

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        journal.Write($"load-{name}");
        Loading.Join(group);
    }

    public override void OnLoaded() => journal.Write($"loaded-{name}");

    public override void OnStart()
    {
        journal.Write($"start-{name}");
        Starting?.Invoke();
    }

    public override void OnEnd() => journal.Write($"end-{name}");

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        journal.Write($"unload-{name}");
        Unloading.Join(group);
    }

    public override void OnUnloaded() => journal.Write($"unloaded-{name}");

    public void Destroy() => journal.Write($"destroy-{name}");

    public void Update() => journal.Write($"tick-{name}");
}

public class StageNode(Journal journal, string name) : RunnableNode, IUpdate
{
    public override string ToString() => name;

    protected override void OnInitialized() => journal.Write($"init-{name}");

    protected override void OnAfterInitialized() => journal.Write($"after-init-{name}");

    public override void OnLoaded() => journal.Write($"loaded-{name}");

    public override void OnStart()
    {
        journal.Write($"start-{name}");
        base.OnStart();
    }

    public override void OnEnd()
    {
        journal.Write($"end-{name}");
        base.OnEnd();
    }

    protected override void OnBeforeUnload() => journal.Write($"before-unload-{name}");

    public override void OnUnloaded() => journal.Write($"unloaded-{name}");

    protected override void OnDestroy() => journal.Write($"destroy-{name}");

    public void Update() => journal.Write($"tick-{name}");
}

public sealed class RootStage(Journal journal) : StageNode(journal, "root"), IRootNode;
