/*
 * Checks that scheduled jobs respect their dependencies, allocate nothing and report failures to
 * whoever completes them. `AddJob` does real arithmetic, so a job that runs too early or skips a
 * range shows up as a wrong sum; `FailJob` throws from a known index on. Each test needs a
 * `SceneHost` on the thread that schedules, which is why every thread of the first test makes its
 * own.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class JobsTests
{
    [Fact]
    public void Random_chains_of_jobs_give_the_right_sums_on_several_threads_at_once()
    {
        // Three scene hosts in one process, as in tests: each schedules its own jobs, and all share the workers.
        var failures = new List<string>();
        var threads = new List<Thread>();
        for (int i = 0; i < 3; i++)
        {
            // A copy for each thread, since all the lambdas would otherwise share the loop
            // variable, which goes on changing.
            ulong seed = (ulong)i;
            var thread = new Thread(() =>
            {
                using var host = new SceneHost(new StepClock());
                int wrong = RunChains(new Rand(seed), 3000);
                if (wrong > 0)
                {
                    lock (failures)
                        failures.Add($"{wrong} wrong numbers with seed {seed}");
                }
            });
            thread.Start();
            threads.Add(thread);
        }

        threads.ForEach(t => t.Join());
        Assert.Empty(failures);
    }

    private static int RunChains(Rand rand, int rounds)
    {
        const int size = 2000;
        int[][] arrays = [new int[size], new int[size], new int[size], new int[size]];
        int wrong = 0;
        for (int round = 0; round < rounds; round++)
        {
            int count = rand.Range(0, size);
            for (int i = 0; i < count; i++)
                arrays[0][i] = round + i;

            // Each job reads some arrays and writes another: 0 -> 1, then 0 + 1 -> 2 and 1 -> 3 side by side, then 2 + 3 -> 0.
            JobHandle first = Jobs.Schedule(new AddJob(arrays[0], arrays[0], arrays[1]), count, rand.Range(1, 300));
            JobHandle left = Jobs.Schedule(new AddJob(arrays[1], arrays[0], arrays[2]), count, rand.Range(1, 300), first);
            JobHandle right = Jobs.Schedule(new AddJob(arrays[1], arrays[1], arrays[3]), count, rand.Range(1, 300), first);
            // `last` reads arrays 2 and 3 but is scheduled with `left` as its only dependency, so
            // `right` has to be finished before it is scheduled.
            Jobs.Complete(right);
            JobHandle last = Jobs.Schedule(new AddJob(arrays[2], arrays[3], arrays[0]), count, rand.Range(1, 300), left);
            // Handles may be completed in either direction: starting with `last` also finishes the
            // jobs it depends on, and completing those afterwards must still work.
            JobHandle[] order = rand.Chance(0.5f) ? [last, left, first] : [first, left, last];
            foreach (JobHandle handle in order)
                Jobs.Complete(handle);

            // With x = round + i, the arrays hold 2x, 3x and 4x in turn, and 3x + 4x = 7x comes
            // back to array 0. For round 2 and i = 3 that is 5, then 10, 15, 20 and 35. Elements
            // from `count` on are left over from earlier rounds and are not compared.
            for (int i = 0; i < count; i++)
            {
                if (arrays[0][i] != 7 * (round + i))
                    wrong++;
            }
        }

        return wrong;
    }

    [Fact]
    public void Scheduling_costs_no_memory()
    {
        using var host = new SceneHost(new StepClock());
        var numbers = new int[1000];
        // One array can serve as both inputs and the output, because each index reads and writes
        // only itself, so the ten ranges do not touch each other.
        void Round() => Jobs.Complete(Jobs.Schedule(new AddJob(numbers, numbers, numbers), numbers.Length, 100));

        // The runtime allocates a lock's wait handle at the first contention, which may fall into any of the runs.
        Assert.Equal(0, Enumerable.Range(0, 5).Min(_ =>
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i < 1000; i++)
                Round();
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }));
    }

    [Fact]
    public void A_failure_comes_out_where_the_job_is_completed_and_harms_no_other()
    {
        using var host = new SceneHost(new StepClock());
        int[] ones = [.. Enumerable.Repeat(1, 100)], done = new int[100];
        JobHandle bad = Jobs.Schedule(new FailJob(), 50, 10);
        // Depends on the failing job and must run all the same: completing it throws nothing, and
        // each sum is 1 + 1 = 2.
        JobHandle good = Jobs.Schedule(new AddJob(ones, ones, done), done.Length, 10, bad);
        Jobs.Complete(good);

        var failure = Assert.Throws<FormatException>(() => Jobs.Complete(bad));

        // Ranges of ten start at 0, 10, 20, 30 and 40. The last three would each throw, and the
        // failure expected here is that of the lowest.
        Assert.Equal("at 20", failure.Message);
        Assert.All(done, static sum => Assert.Equal(2, sum));
        Jobs.Complete(Jobs.Schedule(new FailJob { Allowed = true }, 50, 10));
    }

    private readonly struct AddJob(int[] a, int[] b, int[] sum) : IRangeJob
    {
        public void Execute(int start, int end)
        {
            for (int i = start; i < end; i++)
                sum[i] = a[i] + b[i];
        }
    }

    private struct FailJob : IRangeJob
    {
        public bool Allowed;

        public readonly void Execute(int start, int end)
        {
            if (start >= 20 && !Allowed)
                throw new FormatException($"at {start}");
        }
    }
}
