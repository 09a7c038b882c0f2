using System.Globalization;

namespace Tools.Sounds;

/// <summary>A chord under way: its notes from below, and its bass.</summary>
public readonly record struct Chord(double Beat, double Dur, string Name, int[] V, int Bass);

/// <summary>Reads notes and chords by their names, and lets chords follow each other.</summary>
public static class Theory
{
    private const int Octave = 12;

    /// <summary>How many steps the white keys lie above C.</summary>
    private static readonly Dictionary<char, int> Keys = new()
    {
        ['C'] = 0,
        ['D'] = 2,
        ['E'] = 4,
        ['F'] = 5,
        ['G'] = 7,
        ['A'] = 9,
        ['B'] = 11,
    };

    /// <summary>The notes of each kind of chord, in steps above its root.</summary>
    private static readonly Dictionary<string, int[]> Kinds = new()
    {
        [""] = [0, 4, 7],
        ["m"] = [0, 3, 7],
        ["5"] = [0, 7],
        ["add9"] = [0, 4, 7, 2],
        ["madd9"] = [0, 3, 7, 2],
        ["maj7"] = [0, 4, 7, 11],
        ["maj9"] = [0, 4, 7, 11, 2],
        ["7"] = [0, 4, 7, 10],
        ["9"] = [0, 4, 7, 10, 2],
        ["m7"] = [0, 3, 7, 10],
        ["m9"] = [0, 3, 7, 10, 2],
        ["m11"] = [0, 3, 7, 10, 5],
        ["sus4"] = [0, 5, 7],
        ["sus2"] = [0, 2, 7],
        ["7sus4"] = [0, 5, 7, 10],
        ["9sus4"] = [0, 5, 7, 10, 2],
        ["6"] = [0, 4, 7, 9],
        ["m6"] = [0, 3, 7, 9],
        ["69"] = [0, 4, 7, 9, 2],
        ["dim"] = [0, 3, 6],
        ["m7b5"] = [0, 3, 6, 10],
        ["maj7#11"] = [0, 4, 7, 11, 6],
        ["7b9"] = [0, 4, 7, 10, 1],
    };

    /// <summary>The MIDI number of a note such as F#4.</summary>
    public static int Pitch(string note)
    {
        var (key, length) = ReadKey(note);
        return key + Octave * (int.Parse(note[length..], CultureInfo.InvariantCulture) + 1);
    }

    /// <summary>The notes of a chord such as Gmaj9/D, root first, and its bass, all in steps above C.</summary>
    public static (int[] pcs, int bass) Tones(string chord)
    {
        var parts = chord.Split('/');
        var (key, length) = ReadKey(parts[0]);
        var notes = Array.ConvertAll(Kinds[parts[0][length..]], step => Wrap(key + step));
        return (notes, Wrap(parts.Length > 1 ? ReadKey(parts[1]).Key : key));
    }

    /// <summary>Reads chords with their beats, such as "Dadd9:4 Gmaj9:4", and finds the notes of each.</summary>
    /// <param name="beat">When the first begins.</param>
    /// <param name="text">The chords.</param>
    /// <param name="count">How many notes each has.</param>
    /// <param name="lo">The lowest note that may be among them.</param>
    /// <param name="hi">The highest one.</param>
    /// <param name="bassLo">The lowest bass.</param>
    /// <param name="rootless">Whether the root may be left to the bass.</param>
    /// <param name="melody">What sounds with them, and must not rub against them.</param>
    public static List<Chord> Prog(
        double beat, string text, int count, int lo, int hi, int bassLo = 36, bool rootless = false, params Part[] melody)
    {
        var chords = new List<Chord>();
        var bass = bassLo + 5;
        foreach (var word in text.Split([' ', '|', '\n', '\r', '\t'], StringSplitOptions.RemoveEmptyEntries))
        {
            var colon = word.LastIndexOf(':');
            var (name, beats) = (word[..colon], double.Parse(word[(colon + 1)..], CultureInfo.InvariantCulture));
            var (notes, low) = Tones(name);
            var before = chords.Count > 0 ? chords[^1] : default;
            var voicing = new Voicing(notes, count, lo, hi, rootless, FindNotes(melody, beat, beats), before.V, before.Name == name);
            bass = FindBass(bassLo + Wrap(low - bassLo), bass, bassLo + Octave + 2);
            chords.Add(new(beat, beats, name, voicing.Find(), bass));
            beat += beats;
        }
        return chords;
    }

    /// <summary>The notes of melodies that sound with a chord, and how much each counts.</summary>
    private static List<(int Note, double Weight)> FindNotes(Part[] melody, double beat, double beats) =>
    [
        .. from note in melody.SelectMany(part => part.Notes)
           let together = Math.Min(note.Beat + note.Dur, beat + beats) - Math.Max(note.Beat, beat)
           let weight = Math.Min(together, 2) / 1.2
           where weight > .3
           select ((int)note.Midi, weight),
    ];

    /// <summary>Lets the bass go up to the next octave if that is nearer, and not too high.</summary>
    private static int FindBass(int low, int before, int highest) =>
        low + Octave - before < before - low && low + Octave <= highest ? low + Octave : low;

    private static int Wrap(int note) => (note % Octave + Octave) % Octave;

    /// <summary>Reads a key such as F# from the beginning of a text: its steps above C, and how many letters it has.</summary>
    private static (int Key, int Length) ReadKey(string text)
    {
        var key = Keys[text[0]];
        var length = 1;
        for (; length < text.Length && text[length] is '#' or 'b'; length++)
            key += text[length] == '#' ? 1 : -1;
        return (key, length);
    }
}
