namespace Engine.Jobs;

/// <summary>A scheduled job together with everything that it waits for. The empty handle is complete.</summary>
public readonly record struct JobHandle
{
    internal readonly int Id;
    internal readonly int Version;

    internal JobHandle(int id, int version)
    {
        Id = id;
        Version = version;
    }

    /// <summary>Whether the job has ended. Asking lets the workers begin, so that one may ask until it is true.</summary>
    public bool IsCompleted => JobSystem.IsCompletedOrStart(this);

    /// <summary>Waits for the job and helps with the work. It never throws what a job threw: that is in the log.</summary>
    public void Complete() => JobSystem.Complete(this);

    /// <summary>A handle that is complete when all of these are.</summary>
    public static JobHandle Combine(params ReadOnlySpan<JobHandle> handles) => JobSystem.Combine(handles);
}
