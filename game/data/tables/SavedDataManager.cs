using Framework.Base;
using Framework.Services;

namespace Game.Data;

/// <summary>A record that is saved as the text that its <see cref="object.ToString"/> writes.</summary>
public interface ISavedRecord<out TSelf> : IDataElement<int>
{
    /// <summary>Reads such a text; null for any other text.</summary>
    static abstract TSelf? Read(string text);
}

/// <summary>Keeps records of the player's progress, and saves each at once when it changes, under a name that ends with its id.</summary>
public abstract class SavedDataManager<Tdata, TMgr>(string saveName) : ObservableDataManager<int, Tdata, TMgr>, IConfigurableComponent
    where Tdata : class, ISavedRecord<Tdata> where TMgr : class
{
    /// <summary>Whether changes are saved. If not, updates are ignored.</summary>
    public bool IsLocal { get; set; } = true;

    public override void OnEnd()
    {
        base.OnEnd();
        if (IsLocal)
            SaveToLocal();
    }

    public override void Update(Tdata data, bool notify)
    {
        if (!IsLocal)
            return;
        UpdateUnsaved(data, notify);
        SaveToLocal(data);
    }

    public virtual void SaveToLocal() => GetAll().ForEach(SaveToLocal);

    public void SaveToLocal(Tdata? data)
    {
        if (data != null)
            PlayerDataManger.Instance.SetString(saveName + data.Key, data.ToString()!);
    }

    protected void UpdateUnsaved(Tdata data, bool notify) => base.Update(data, notify);

    /// <summary>
    /// The saved record with this id, or null if none was saved. A damaged one also counts as missing, and is logged: with an empty record
    /// in its place the player goes on.
    /// </summary>
    protected Tdata? Load(int id) => Load(id, out _);

    /// <inheritdoc cref="Load(int)"/>
    protected Tdata? Load(int id, out bool isDamaged)
    {
        var text = PlayerDataManger.Instance.GetString(saveName + id);
        var saved = Tdata.Read(text);
        isDamaged = text.Length > 0 && saved?.Key != id;
        if (isDamaged)
            Log.Error("What is saved as {0} is damaged: {1}", saveName + id, text);
        return saved?.Key == id ? saved : null;
    }
}
