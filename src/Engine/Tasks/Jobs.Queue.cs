namespace Vantrel.Engine;

public static partial class Jobs
{
    /// <summary>How often an idle worker looks for work before it goes to sleep, since waking it takes time.</summary>
    private const int SpinsBeforeSleep = 30;

    private static readonly Lock Gate = new();
    private static readonly SemaphoreSlim WorkIsThere = new(0);

    /// <summary>Jobs that may run now and have batches left to hand out.</summary>
    private static readonly List<JobNode> ReadyJobs = new(64);

    private static readonly int WorkerCount = StartWorkers();

    private static int StartWorkers()
    {
        int count = Math.Clamp(Environment.ProcessorCount - 1, 1, 15);
        for (int i = 0; i < count; i++)
            new Thread(Work) { IsBackground = true, Name = $"Jobs {i + 1}" }.Start();
        return count;
    }

    private static JobHandle Start(JobNode node, JobHandle after)
    {
        var handle = new JobHandle(node);
        int wanted = 0;
        lock (Gate)
        {
            if (after.IsDone)
                wanted = Begin(node);
            else
                after.Node!.Dependents.Add(node);
        }

        Wake(wanted);
        return handle;
    }

    /// <summary>Makes a job ready; called under the lock. Returns how many threads could work on the batches that are open now.</summary>
    private static int Begin(JobNode node)
    {
        if (node.Batches == 0)
            return MarkDone(node);

        ReadyJobs.Add(node);
        return node.Batches;
    }

    private static int MarkDone(JobNode node)
    {
        int wanted = 0;
        foreach (JobNode follower in node.Dependents)
            wanted += Begin(follower);

        node.Dependents.Clear();
        node.IsDone = true;
        return wanted;
    }

    private static void Wake(int batches)
    {
        int missing = Math.Min(WorkerCount, batches) - WorkIsThere.CurrentCount;
        if (missing > 0)
            WorkIsThere.Release(missing);
    }

    private static void Work()
    {
        while (true)
        {
            WorkIsThere.Wait();
            for (int looks = 0; looks < SpinsBeforeSleep; looks++)
            {
                if (TryRunJob())
                    looks = 0;
                else
                    Thread.SpinWait(40);
            }
        }
    }

    private static void HelpUntilDone(JobNode node)
    {
        var spin = new SpinWait();
        while (!node.IsDone)
        {
            if (!TryRunJob())
                spin.SpinOnce(sleep1Threshold: -1);
        }

        // Wait for workers that still hold the node, about to find that no batch is left.
        while (Volatile.Read(ref node.RefCount) != 0)
            spin.SpinOnce(sleep1Threshold: -1);
    }

    /// <summary>Works on the oldest open job until its batches are given out. False if there was none.</summary>
    private static bool TryRunJob()
    {
        JobNode node;
        lock (Gate)
        {
            if (ReadyJobs.Count == 0)
                return false;

            // Count this thread under the lock: once the job has left the list, no other thread can take hold of it.
            node = ReadyJobs[0];
            Interlocked.Increment(ref node.RefCount);
        }

        while (true)
        {
            int batch = Interlocked.Increment(ref node.NextBatch) - 1;
            if (batch >= node.Batches)
                break;

            if (batch == node.Batches - 1)
            {
                lock (Gate)
                    ReadyJobs.Remove(node);
            }

            try
            {
                node.RunBatch(batch);
            }
            catch (Exception e)
            {
                lock (Gate)
                    node.Fail(batch, e);
            }

            if (Interlocked.Decrement(ref node.BatchesLeft) == 0)
            {
                int wanted;
                lock (Gate)
                    wanted = MarkDone(node);
                Wake(wanted);
            }
        }

        Interlocked.Decrement(ref node.RefCount);
        return true;
    }
}
