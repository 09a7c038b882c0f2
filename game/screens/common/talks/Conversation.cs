using System.Collections;
using Engine.Objects;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Leads through the lines of a talk. Some of them have to be read for a moment before a tap leads on.</summary>
public sealed class Conversation(RunnableNode screen, Action<TalkEntityGen> show, Action<bool> setReady, Action end)
{
    private TalkEntityGen _line = null!;
    private Routine? _waiting;

    public void Begin(TalkEntityGen line)
    {
        Stop();
        _line = line;
        show(line);
        setReady(line.NextDelay == 0);
        if (line.NextDelay > 0)
            _waiting = RoutineManager.Instance.Start(Wait(line.NextDelay));
    }

    /// <summary>Leads to the next line, or at first only ends the wait.</summary>
    public void Advance()
    {
        if (_waiting != null)
        {
            Stop();
            setReady(true);
            return;
        }
        if (_line.NextTalkId >= 0 && screen.FindComponent<TalkDBModelGen>(true)!.GetData(_line.NextTalkId) is { } next)
            Begin(next);
        else
            end();
    }

    public void Stop()
    {
        if (_waiting != null)
            RoutineManager.Instance.Stop(_waiting);
        _waiting = null;
    }

    private IEnumerator Wait(int seconds)
    {
        yield return new WaitForSeconds(seconds);
        _waiting = null;
        setReady(true);
    }
}
