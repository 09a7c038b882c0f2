namespace Engine.Objects;

/// <summary>The base of everything that content loads and code destroys: game objects, their components and all assets.</summary>
public abstract class EngineObject
{
    private static int _lastId = -1;

    /// <summary>Unique in the process and below -1, so that it never meets the id of a stored record.</summary>
    public int InstanceId { get; } = Interlocked.Decrement(ref _lastId);

    public virtual string Name { get; set; } = "";

    public bool IsDestroyed { get; internal set; }

    /// <summary>While this object is being copied: its copy.</summary>
    internal EngineObject? CopyInProgress { get; set; }

    /// <summary>
    /// Frees what the object holds outside managed memory. Runs once, at the end of the frame that destroyed it; never for a
    /// behaviour that had not been created.
    /// </summary>
    protected internal virtual void OnDestroyed() { }

    public override string ToString() => Name.Length == 0 ? GetType().Name : $"{Name} ({GetType().Name})";
}

/// <summary>A data asset. A copy has records of its own.</summary>
public abstract class ScriptableAsset : EngineObject;

/// <summary>A text or any other bytes.</summary>
public sealed class TextAsset(byte[] bytes) : EngineObject
{
    public byte[] Bytes { get; } = bytes;
    public string Text => System.Text.Encoding.UTF8.GetString(Bytes);
}
