namespace Engine.Content;

/// <summary>Finds out which name a mistyped one was meant to be.</summary>
public static class Spelling
{
    /// <summary>The letters of a name for each of which one may be wrong.</summary>
    private const int LettersForMistake = 4;

    /// <summary>Ends a message about an unknown name: asks for the known one that is nearly the same, if there is one.</summary>
    public static string Suggest(string name, IEnumerable<string> known)
    {
        var nearest = known.Where(other => Math.Abs(other.Length - name.Length) <= name.Length / LettersForMistake)
            .Select(other => (Name: other, Mistakes: CountMistakes(name, other))).OrderBy(other => other.Mistakes).FirstOrDefault();
        return nearest.Name != null && nearest.Mistakes <= name.Length / LettersForMistake ? $"; is it {nearest.Name}?" : "";
    }

    /// <summary>Like <see cref="Suggest"/>, but lists all known names if none is nearly the same.</summary>
    public static string SuggestOrList(string name, IReadOnlyCollection<string> known) =>
        Suggest(name, known) is { Length: > 0 } meant ? meant : $"; there are {string.Join(", ", known)}";

    /// <summary>Counts the letters that are wrong, missing or too many, and the neighbours that have changed places.</summary>
    private static int CountMistakes(string one, string other)
    {
        var counts = new int[one.Length + 1, other.Length + 1];
        for (var i = 0; i <= one.Length; i++)
        {
            for (var j = 0; j <= other.Length; j++)
            {
                if (i == 0 || j == 0)
                {
                    counts[i, j] = i + j;
                    continue;
                }
                var changed = counts[i - 1, j - 1] + (one[i - 1] == other[j - 1] ? 0 : 1);
                counts[i, j] = Math.Min(changed, Math.Min(counts[i - 1, j], counts[i, j - 1]) + 1);
                if (i > 1 && j > 1 && one[i - 1] == other[j - 2] && one[i - 2] == other[j - 1])
                    counts[i, j] = Math.Min(counts[i, j], counts[i - 2, j - 2] + 1);
            }
        }
        return counts[one.Length, other.Length];
    }
}
