using System.Globalization;
using System.Runtime.CompilerServices;
using Framework.Base;
using Framework.Services;
using Framework.World;

namespace Game.Data;

/// <summary>Reads the values of a run from the player's data, or saves them there: each under the name of its field.</summary>
/// <param name="isSaving">Whether the values are saved, and not read.</param>
internal sealed class RunValues(bool isSaving)
{
    /// <summary>A switch or number. One that is missing or damaged keeps its value.</summary>
    public void ReadOrSave<T>(ref T value, [CallerArgumentExpression(nameof(value))] string name = "") where T : IParsable<T>
    {
        if (isSaving)
        {
            Save(name, string.Create(CultureInfo.InvariantCulture, $"{value}"));
            return;
        }
        var text = Read(name);
        if (text.Length == 0)
            return;
        if (T.TryParse(text, CultureInfo.InvariantCulture, out var saved))
            value = saved;
        else
            Log.Error("The saved value {0} of the run is damaged: {1}", name, text);
    }

    public void ReadOrSave(ref List<int> ids, [CallerArgumentExpression(nameof(ids))] string name = "")
    {
        if (isSaving)
            Save(name, string.Join('|', ids));
        else
            ids = Cells.ReadNumbers(Read(name));
    }

    public void ReadOrSave(ref Dictionary<int, int> counts, [CallerArgumentExpression(nameof(counts))] string name = "")
    {
        if (isSaving)
        {
            Save(name, string.Concat(counts.Select(count => $"{count.Key}-{count.Value}|")));
            return;
        }
        counts = [];
        foreach (var entry in Read(name).Split('|'))
        {
            if (Cells.ReadPair(entry) is { } count)
                counts[count.x] = count.y;
        }
    }

    /// <summary>The units of a level. Before they are read, the old ones must be gone.</summary>
    public void ReadOrSave(ref Snapshot world, [CallerArgumentExpression(nameof(world))] string name = "")
    {
        if (isSaving)
            Save(name, world.ToString());
        else
            world = ReadWorld(Read(name));
    }

    private static string Read(string name) => PlayerDataManger.Instance.GetString(RogueDataManager.LocalSaveName + name);

    private static void Save(string name, string text) =>
        PlayerDataManger.Instance.SetString(RogueDataManager.LocalSaveName + name, text);

    private static Snapshot ReadWorld(string text)
    {
        if (text.Length == 0)
            return default;
        using var builder = new SnapshotBuilder();
        try
        {
            foreach (var entity in text.Split('|', StringSplitOptions.RemoveEmptyEntries))
            {
                builder.Writer.SpawnPersistent(entity);
                builder.Add(builder.Writer.Snap.Type);
            }
            return builder.Finish();
        }
        catch (Exception exception)
        {
            Log.Exception(new InvalidDataException("The saved world of the run is damaged.", exception));
            return default;
        }
    }
}
