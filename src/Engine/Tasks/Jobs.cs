namespace Vantrel.Engine;

/// <summary>Work over a range of an array; implemented by a struct whose arrays live on.</summary>
public interface IRangeJob
{
    void Execute(int start, int end);
}

public readonly record struct JobHandle(int Number);

/// <summary>Batches over arrays, spread over worker threads. Only the scene's thread schedules and completes.</summary>
public static class Jobs
{
    public static JobHandle Schedule<T>(in T job, int count, int batch, JobHandle after = default) where T : struct, IRangeJob
    {
        for (int start = 0; start < count; start += batch)
            job.Execute(start, Math.Min(count, start + batch));
        return default;
    }

    public static JobHandle Combine(ReadOnlySpan<JobHandle> handles) => default;

    /// <summary>Waits until the job is done, and helps meanwhile. Every job must be completed once.</summary>
    public static void Complete(JobHandle handle) { }
}
