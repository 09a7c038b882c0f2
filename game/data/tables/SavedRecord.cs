using Framework.Base;
using Framework.Services;

namespace Game.Data;

/// <summary>Loads what was saved of the player's levels, tasks, technologies and the like.</summary>
internal static class SavedRecord
{
    /// <summary>
    /// The record with this id, or null if none was saved. A damaged one also counts as missing, and is logged: with an empty record in its
    /// place the player goes on.
    /// </summary>
    /// <param name="name">The name of the kind of records, before the id in the key of each.</param>
    /// <param name="id">The id.</param>
    /// <param name="read">Reads the text of a record; null for a text that is none.</param>
    public static T? Load<T>(string name, int id, Func<string, T?> read) where T : class, IDataElement<int>
    {
        var text = PlayerDataManger.Instance.GetString(name + id);
        if (text.Length == 0)
            return null;
        if (read(text) is { } saved && saved.Key == id)
            return saved;
        Log.Error("What is saved as {0} is damaged: {1}", name + id, text);
        return null;
    }
}
