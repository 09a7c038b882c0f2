using System.Collections;
using Engine.Objects;

namespace Framework.Base;

/// <summary>Runs routines that belong to no object of their own, on the application's.</summary>
public class RoutineManager
{
    private readonly Behaviour _host;

    private RoutineManager(Behaviour host) => _host = host;

    /// <summary>The manager, from the application's first moment to its last.</summary>
    public static RoutineManager Instance { get; private set; } = null!;

    public static void Create(Behaviour host) => Instance = new(host);

    public static void Dispose() => Instance = null!;

    public Coroutine Start(IEnumerator routine) => _host.StartCoroutine(routine);

    public void Stop(IEnumerator routine) => _host.StopCoroutine(routine);

    public void Stop(Coroutine routine) => _host.StopCoroutine(routine);

    /// <summary>Stops the routine that a field holds, if there is one, and clears the field.</summary>
    public static void Stop(ref Coroutine? running)
    {
        if (running != null)
            Instance.Stop(running);
        running = null;
    }
}
