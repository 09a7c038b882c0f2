namespace Tools.Sounds;

/// <summary>Finds the best notes for a chord: little movement from the one before, no mud below, no cluster on top.</summary>
/// <param name="tones">The notes of the chord in steps above C, root first.</param>
/// <param name="count">How many notes sound.</param>
/// <param name="low">The lowest that may be among them.</param>
/// <param name="high">The highest one.</param>
/// <param name="rootless">Whether the root may be missing.</param>
/// <param name="melody">What sounds with them, and how much each note counts.</param>
/// <param name="before">The notes of the chord before; null for the first.</param>
/// <param name="isSame">Whether that was the same chord, which may stay as it was.</param>
internal sealed class Voicing(
    int[] tones, int count, int low, int high, bool rootless, List<(int Note, double Weight)> melody, int[]? before, bool isSame)
{
    private readonly int[] _notes = new int[count];
    private int[] _best = [];
    private double _leastFaults = 1e9;

    /// <summary>What is wrong with the notes that are being tried.</summary>
    private double _faults;

    public int[] Find()
    {
        Try(0, low);
        return _best;
    }

    /// <summary>Tries all notes from this one on for the remaining places.</summary>
    private void Try(int place, int lowest)
    {
        if (place == count)
        {
            Judge();
            return;
        }
        for (var note = lowest; note <= high; note++)
        {
            if (!tones.Contains(note % 12))
                continue;
            _notes[place] = note;
            Try(place + 1, note + 1);
        }
    }

    private void Judge()
    {
        _faults = 0;
        CountMissingTones();
        CountGaps();
        foreach (var (note, weight) in melody)
            CountRubs(note, weight);
        if (before != null)
            CountMovement(before);
        _faults += Math.Abs(_notes.Average() - (low + high) / 2.0) * .35;
        if (_faults >= _leastFaults)
            return;
        _leastFaults = _faults;
        _best = [.. _notes];
    }

    /// <summary>The third matters most, then the root and what colours the chord. The fifth is hardly missed.</summary>
    private void CountMissingTones()
    {
        var heard = _notes.Select(note => note % 12).ToHashSet();
        for (var tone = 0; tone < tones.Length; tone++)
        {
            if (!heard.Contains(tones[tone]))
                _faults += tone switch { 0 => rootless ? 0 : 5, 1 => 9, 2 => 2, _ => 5 };
        }
        _faults += (count - heard.Count) * 1.5;
    }

    /// <summary>Neighbours may be closer the higher they are, and the lowest two further apart.</summary>
    private void CountGaps()
    {
        for (var i = 1; i < count; i++)
        {
            var gap = _notes[i] - _notes[i - 1];
            if (gap == 1)
                _faults += _notes[i] < 66 ? 9 : 4;
            if (gap == 2)
                _faults += _notes[i] < 60 ? 5 : .7;
            if (gap == 3 && _notes[i] < 52)
                _faults += 3;
            if (gap == 4 && _notes[i] < 50)
                _faults += 2;
            if (gap > 9)
                _faults += (gap - 9) * (i == 1 ? .6 : 1.5);
        }
        if (_notes[^1] - _notes[^2] == 1)
            _faults += 5;
        for (var i = 0; i < count; i++)
        {
            for (var k = i + 1; k < count; k++)
                _faults += _notes[k] - _notes[i] == 13 ? 9 : 0;
        }
    }

    /// <summary>The melody stands above the chord, and no half step from any of its notes.</summary>
    private void CountRubs(int note, double weight)
    {
        foreach (var own in _notes)
        {
            var gap = Math.Abs(note - own);
            if (gap is 1 or 13)
                _faults += 13 * weight;
            if (gap == 0)
                _faults += .6 * weight;
            if (own > note + 2)
                _faults += .5 * weight;
        }
    }

    /// <summary>All move little, the highest least of all, but another chord doesn't stand still.</summary>
    private void CountMovement(int[] from)
    {
        for (var i = 0; i < count; i++)
            _faults += Math.Abs(_notes[i] - from[Math.Min(i, from.Length - 1)]) * .65;
        _faults += Math.Abs(_notes[^1] - from[^1]) * .4;
        if (isSame)
            return;
        if (_notes[0] == from[0])
            _faults += 1.8;
        if (_notes.SequenceEqual(from))
            _faults += 7;
        else if (_notes.Count(note => !from.Contains(note)) == 1)
            _faults += 2;
    }
}
