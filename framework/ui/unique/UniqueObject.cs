using System.Diagnostics.CodeAnalysis;
using Engine.Objects;
using Framework.Base;
using Orvek.UIControls;

namespace Framework.Ui;

/// <summary>Something that is found by a key of its own, from places that hold no reference to it.</summary>
public interface IUniqueObject
{
    string Key { get; set; }
    Transform Transform { get; }
}

/// <summary>All unique objects that are there now.</summary>
public class UniqueObjectQuery
{
    private readonly Dictionary<string, IUniqueObject> _objects = new(StringComparer.Ordinal);

    public static UniqueObjectQuery Instance => Singleton<UniqueObjectQuery>.Instance;

    public bool Register(IUniqueObject thing)
    {
        if (!HasKey(thing))
            return false;
        if (_objects.TryAdd(thing.Key, thing))
            return true;
        Log.Error("UniqueObject {0} Key Is Already Exist", thing);
        return false;
    }

    /// <summary>Removes the object that has this one's key.</summary>
    public bool UnRegister(IUniqueObject thing) => HasKey(thing) && _objects.Remove(thing.Key);

    public bool Get(string? key, [NotNullWhen(true)] out IUniqueObject? thing)
    {
        thing = null;
        return !string.IsNullOrEmpty(key) && _objects.TryGetValue(key, out thing);
    }

    /// <summary>A component of the object with this key.</summary>
    public bool GetComponent<T>(string? key, [NotNullWhen(true)] out T? component) where T : class
    {
        component = Get(key, out var thing) ? thing.Transform as T ?? thing.Transform.GetComponent<T>() : null;
        return component != null;
    }

    private static bool HasKey(IUniqueObject thing)
    {
        if (!string.IsNullOrEmpty(thing.Key))
            return true;
        Log.Error("UniqueObject {0} Key Is Null", thing);
        return false;
    }
}

public class UniqueObject : Behaviour, IUniqueObject
{
    public string Key { get; set; } = "";

    protected override void OnCreated() => UniqueObjectQuery.Instance.Register(this);

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        UniqueObjectQuery.Instance.UnRegister(this);
    }
}

/// <summary>A list item that is found by a prefix with its number behind it, or with the key of its record.</summary>
public class UniqueListItemObject : UiRunnableComponent, IUniqueObject
{
    public UiListitem? CurUiListItem;

    /// <summary>The prefix.</summary>
    public string ListItemKey = "";

    public bool UseDataKey;

    [field: NonSerialized]
    public string Key { get; set; } = "";

    public override void OnStart()
    {
        base.OnStart();
        if (CurUiListItem == null)
            throw new Exception("没有配置UiListitem，请配置");
        var number = CurUiListItem.Index;
        if (UseDataKey && CurUiListItem.Context?.Datacontext?[number] is IDataElement<int> { Key: >= 0 } record)
            number = record.Key;
        Key = ListItemKey + number;
        UniqueObjectQuery.Instance.Register(this);
    }

    public override void OnEnd()
    {
        UniqueObjectQuery.Instance.UnRegister(this);
        base.OnEnd();
    }
}
