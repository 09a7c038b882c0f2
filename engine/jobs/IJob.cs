namespace Engine.Jobs;

/// <summary>
/// Work for a worker thread. The job system copies the value when it is scheduled, so a job leaves its results behind pointers and
/// in native containers. What it allocates as temporary goes when its batch ends, freed or not, also when it throws. A job neither
/// schedules jobs nor waits for them.
/// </summary>
public interface IJob
{
    void Execute();
}

/// <summary>Work that is done once for every index from 0 up.</summary>
public interface IJobFor
{
    void Execute(int index);
}
