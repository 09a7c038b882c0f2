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

    /// <summary>Counts the letters that are wrong, missing or too many.</summary>
    private static int CountMistakes(string one, string other)
    {
        var row = Enumerable.Range(0, other.Length + 1).ToArray();
        for (var i = 1; i <= one.Length; i++)
        {
            var before = row[0];
            row[0] = i;
            for (var j = 1; j <= other.Length; j++)
            {
                var changed = before + (one[i - 1] == other[j - 1] ? 0 : 1);
                before = row[j];
                row[j] = Math.Min(changed, Math.Min(row[j], row[j - 1]) + 1);
            }
        }
        return row[other.Length];
    }
}
