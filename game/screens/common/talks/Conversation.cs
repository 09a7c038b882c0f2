using System.Collections;
using Engine.Objects;
using Framework.Base;
using Framework.Services;
using Game.Data;

namespace Game.Screens;

/// <summary>Leads through the lines of a talk. Some of them have to be read for a moment before a tap leads on.</summary>
public sealed class Conversation(RunnableNode screen, Action<TalkEntityGen> show, Action<bool> setReady, Action end)
{
    /// <summary>The letters of a line for which its speaker utters one syllable, and the largest number of syllables.</summary>
    private const int LettersPerSyllable = 3, MostSyllables = 6;

    /// <summary>The seconds from one syllable to the next.</summary>
    private const float SyllableSeconds = 0.1f;

    private TalkEntityGen _line = null!;
    private Coroutine? _waiting, _voice;

    public void Begin(TalkEntityGen line)
    {
        Stop();
        _line = line;
        show(line);
        setReady(line.NextDelay == 0);
        _voice = RoutineManager.Instance.Start(Speak(line));
        if (line.NextDelay > 0)
            _waiting = RoutineManager.Instance.Start(Wait(line.NextDelay));
    }

    /// <summary>Leads to the next line, or at first only ends the wait.</summary>
    public void Advance()
    {
        if (_waiting != null)
        {
            RoutineManager.Stop(ref _waiting);
            setReady(true);
            return;
        }
        if (_line.NextTalkId >= 0 && screen.Require<TalkDBModelGen>().GetData(_line.NextTalkId) is { } next)
            Begin(next);
        else
            end();
    }

    public void Stop()
    {
        RoutineManager.Stop(ref _waiting);
        RoutineManager.Stop(ref _voice);
    }

    /// <summary>Lets the speaker be heard. The sounds of voices are registered under the speakers' names.</summary>
    private static IEnumerator Speak(TalkEntityGen line)
    {
        var name = line.IsLeft ? line.LeftSpeakerName : line.RightSpeakerName;
        var syllables = Math.Min(line.TalkText.Count(char.IsLetter) / LettersPerSyllable, MostSyllables);
        for (var i = 0; i < syllables && AudioManager.Instance is { } audio; i++)
        {
            if (audio.PlayUIByEvent(name, 1) == 0)
                audio.PlayUIByEvent(SoundEvents.Syllable, 1);
            yield return new WaitForSeconds(SyllableSeconds);
        }
    }

    private IEnumerator Wait(int seconds)
    {
        yield return new WaitForSeconds(seconds);
        _waiting = null;
        setReady(true);
    }
}
