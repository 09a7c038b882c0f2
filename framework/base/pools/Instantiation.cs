namespace Framework.Base;

/// <summary>Makes and deletes objects, and knows which of them can free memory on demand.</summary>
public static class Instantiation
{
    public static T New<T>() where T : new()
    {
        var made = new T();
        if (made is IRelease release)
            ReleaseRegestry.Instance.Register(release);
        return made;
    }

    public static void Delete(object? thing)
    {
        try { (thing as IDestroyable)?.Destroy(); }
        finally { ReleaseRegestry.Instance.UnRegister(thing as IRelease); }
    }
}

/// <summary>Frees cached memory on demand.</summary>
public interface IRelease
{
    void Release();
}

/// <summary>All that can free memory when it runs low.</summary>
public class ReleaseRegestry
{
    private readonly HashSet<IRelease> _releases = [];

    public static ReleaseRegestry Instance { get; } = new();

    public void Register(IRelease? release)
    {
        if (release != null)
            _releases.Add(release);
    }

    public void UnRegister(IRelease? release)
    {
        if (release != null)
            _releases.Remove(release);
    }

    /// <summary>A release may delete others that are registered: those are left out.</summary>
    public void Release()
    {
        foreach (var release in _releases.ToArray())
        {
            if (!_releases.Contains(release))
                continue;
            try { release.Release(); }
            catch (Exception exception) { Log.Exception(exception); }
        }
    }
}
