/*
 * Starts coroutines on one shared host object, which is created at first use and kept across
 * scenes; once it is destroyed, the next start creates another.
 */
using System.Collections;
using Engine.Objects;

namespace Framework.Base;

/// <summary>Runs routines for code that has no object of its own.</summary>
public static class StaticRoutine
{
    private static RoutineHolder? _runner;

    public static Coroutine StartRoutine(IEnumerator routine)
    {
        if (Lifetime.IsMissing(_runner))
        {
            var host = new GameObject(nameof(StaticRoutine));
            _runner = host.AddComponent<RoutineHolder>();
            Lifetime.KeepAcrossScenes(host);
        }
        return _runner.StartCoroutine(routine);
    }

    internal static void Leave(RoutineHolder host)
    {
        // Compares first, so that a host destroyed late can't clear the field when it already
        // holds a successor.
        if (_runner == host)
            _runner = null;
    }
}

public class RoutineHolder : Behaviour
{
    protected override void OnDestroyed() => StaticRoutine.Leave(this);
}
