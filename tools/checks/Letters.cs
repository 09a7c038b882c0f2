/*
 * Goes through the .csv, .json and .xml assets rune by rune and reports each letter that
 * ChineseFace lacks, with its line, asking the face once for each different rune.
 */
using System.Text;
using Engine.Text;

namespace Tools;

/// <summary>Texts are written with letters that the game's typeface has. Others would look foreign, or be empty boxes.</summary>
public sealed class Letters : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var known = new Dictionary<Rune, bool>();
        var problems = new List<string>();
        foreach (var source in content.Assets.FindAll(source => source.Kind.Extension is ".csv" or ".json" or ".xml"))
        {
            var line = 1;
            // A byte order mark is no control character, so the test below would take it for a
            // letter if it weren't cut off here.
            foreach (var letter in Encoding.UTF8.GetString(source.Bytes).TrimStart('\uFEFF').EnumerateRunes())
            {
                if (letter.Value == '\n')
                    line++;
                // Line breaks and tabs are control characters and need no glyph.
                if (!Rune.IsControl(letter) && !Has(letter))
                    problems.Add($"{source}:{line}: the game's typeface has no letter {letter} (U+{letter.Value:X4})");
            }
        }
        return problems;

        bool Has(Rune letter)
        {
            if (!known.TryGetValue(letter, out var has))
                known.Add(letter, has = ChineseFace.Has(letter));
            return has;
        }
    }
}
