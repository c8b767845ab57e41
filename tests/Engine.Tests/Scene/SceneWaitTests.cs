/*
 * Checks when the waits of `Frame` and `Work` end, in which order, on which thread, and what
 * becomes of them when their object or the whole host goes. The tests start async methods without
 * awaiting them and then drive the host by hand with `StepFrame`, so frames advance only there.
 * Several write to `_log`, and the order of its entries is the result. xUnit makes a new instance
 * for each test, so host and log start fresh; where a test disposes the host itself, `Dispose`
 * runs a second time.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SceneWaitTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());
    private readonly List<string> _log = [];

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Each_wait_ends_in_its_frame_and_those_who_began_first_go_first()
    {
        // The wait comes as a function, so it begins only when `Note` is called, and the order of
        // the calls is the order of beginning.
        async Task Note(string what, Func<FrameWait> wait)
        {
            await wait();
            _log.Add($"{what}@{GameTime.Frame}");
        }

        Scene.Create("starter").Add<Starter>(s => s.First = () =>
        {
            _ = Note("until", () => Frame.Until(() => GameTime.Frame == 2));
            _ = Note("next", () => Frame.Next());
            _ = Note("delay", () => Frame.Delay(0.1f));
            _ = Note("real", () => Frame.DelayReal(0.1f));
            _ = Note("drawn", () => Frame.Drawn());
        });
        GameTime.Scale = 0.5f;
        // All waits begin in frame 1, and a frame takes 0.02 s of real time: 0.1 s real end five
        // frames later, in frame 6. The delay in game time is the last to end, in frame 11, so
        // twelve steps cover everything.
        for (int i = 0; i < 12; i++)
            _host.StepFrame(0.02f);

        // Half speed: 0.1 s of game time take ten frames.
        Assert.Equal(["drawn@1", "until@2", "next@2", "real@6", "delay@11"], _log);
    }

    [Fact]
    public void In_a_hurry_a_frame_has_a_picture_only_if_it_is_time_or_somebody_waits_for_it()
    {
        using var host = new SceneHost(new WallClock()) { IsUncapped = true };
        Assert.Contains(false, Enumerable.Range(0, 100).Select(_ => Step()));
        for (int i = 0; i < 10; i++)
        {
            // Runs up to its await before the step, so the request for a picture is already there
            // when the frame begins.
            Task drawn = Wait();
            Assert.True(Step());
            Assert.True(drawn.IsCompletedSuccessfully);
        }

        host.IsUncapped = false;
        Assert.DoesNotContain(false, Enumerable.Range(0, 10).Select(_ => Step()));

        bool Step()
        {
            host.StepFrame(0.001f);
            return host.IsFrameRendered;
        }

        static async Task Wait() => await Frame.Drawn();
    }

    [Fact]
    public void Waits_end_quietly_when_their_object_goes()
    {
        SceneObject owner = Scene.Create("owner");
        Task task = Wait();
        _host.StepFrame(0.02f);
        owner.Destroy();
        _host.StepFrame(0.02f);
        _host.StepFrame(0.02f);
        Assert.True(task.IsCanceled);

        async Task Wait()
        {
            await Frame.Delay(1000, owner.Token);
        }
    }

    [Fact]
    public void A_condition_that_fails_fails_the_one_who_waits_for_it()
    {
        Task task = Wait();
        _host.StepFrame(0.02f);
        Assert.Equal("no such gun", task.Exception?.InnerException?.Message);

        static async Task Wait() => await Frame.Until(() => throw new InvalidOperationException("no such gun"));
    }

    [Fact]
    public void Loads_that_wait_in_line_at_the_end_are_over_before_any_object_goes()
    {
        SceneObject manager = Scene.Create("manager");
        Task line = Task.CompletedTask;
        for (int i = 0; i < 4; i++)
            line = Load(line);
        _host.Dispose();
        Assert.Equal(["there", "there", "there", "there"], _log);

        async Task Load(Task before)
        {
            // Each load waits for the one before, whatever its outcome: SuppressThrowing keeps a
            // cancelled one from ending the rest. Passing options drops the captured context
            // unless ContinueOnCapturedContext is named as well.
            await before.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
            // Makes even the first load, whose predecessor is already complete, return before it
            // starts its work, so the line is still waiting when the host is disposed.
            await Task.Yield();
            try
            {
                await Work.Run(static () => { });
            }
            finally
            {
                _log.Add(manager.IsGone ? "gone" : "there");
            }
        }
    }

    [Fact]
    public void No_stepped_frame_waits_for_the_world_outside()
    {
        var answer = new TaskCompletionSource<string>();
        int thread = Environment.CurrentManagedThreadId;
        Ask().Forget("asking");
        for (int i = 0; i < 5; i++)
            _host.StepFrame(0.02f);
        Assert.Empty(_log);

        answer.SetResult("answer");
        // The answer gets back to `Ask` through later frames, so this keeps stepping until the
        // entry appears, for ten seconds at most. The thread id in the entry shows that `Ask` went
        // on on the stepping thread.
        Assert.True(SpinWait.SpinUntil(() => { _host.StepFrame(0.02f); return _log.Count > 0; }, 10_000));
        Assert.Equal([$"answer on {thread}"], _log);

        async Task Ask()
        {
            string text = await Work.RunIO(_ => answer.Task);
            _log.Add($"{text} on {Environment.CurrentManagedThreadId}");
        }
    }

    [Fact]
    public void At_the_end_everybody_who_still_waits_may_clean_up()
    {
        using var gate = new ManualResetEventSlim();
        SceneObject owner = Scene.Create("owner");
        _ = Hold("wait", async () => await Frame.Next(owner.Token));
        _ = Hold("picture", async () => await Frame.Drawn(owner.Token));
        _ = Hold("work", () => Work.Run(gate.Wait));
        // The worker blocks in `gate.Wait` until Quitting is raised on the way through `Dispose`.
        // Although that work then returns normally, its await has to throw, or "not reached" would
        // be in the log.
        _host.Quitting += gate.Set;
        _host.Dispose();
        Assert.Equal(["wait", "picture", "work"], _log);

        async Task Hold(string what, Func<Task> work)
        {
            try
            {
                await work();
                _log.Add("not reached");
            }
            finally
            {
                _log.Add(what);
            }
        }
    }

    [Fact]
    public void Two_runs_with_jobs_of_random_length_are_equal()
    {
        string first = Run();
        Assert.Equal(first, Run());
        // Rules out two runs that are equal only because neither logged anything.
        Assert.Contains("radar", first);

        static string Run()
        {
            using var host = new SceneHost(new StepClock()) { Rand = new Rand(7) };
            var log = new List<string>();
            foreach (string name in (string[])["map", "radar", "sound"])
                Scene.Create(name).Add<Loader>(l => l.Log = log);
            for (int i = 0; i < 60; i++)
                host.StepFrame(0.02f);
            return string.Join('\n', log);
        }
    }

    [Fact]
    public void What_waits_on_the_world_outside_ends_with_the_game()
    {
        var silence = new TaskCompletionSource<string>();
        // The default token is never cancelled, so the last assertion also fails if the function
        // has not run and stored its own token here.
        CancellationToken ending = default;
        Task<string> answer = Work.RunIO(token => { ending = token; return silence.Task.WaitAsync(token); }, TestContext.Current.CancellationToken);
        _host.StepFrame(0.02f);
        Assert.False(answer.IsCompleted);

        _host.Dispose();
        Assert.True(ending.IsCancellationRequested && answer.IsCanceled);
    }

    [Fact]
    public void Waiting_on_frames_costs_no_memory_of_its_own()
    {
        _ = Loop(_host);
        for (int i = 0; i < 100; i++)
            _host.StepFrame(0.02f);

        // The hundred frames before this take the one-time allocations, such as the state of the
        // async method. The loop runs until frame 1000, so it is still waiting throughout the
        // count.
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++)
            _host.StepFrame(0.02f);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);

        static async Task Loop(SceneHost host)
        {
            while (host.FrameNumber < 1000)
            {
                await Frame.Next();
                await Frame.Delay(0.05f);
            }
        }
    }

    private sealed class Starter : SceneComponent
    {
        public Action? First;

        protected override void OnFirstFrame() => First?.Invoke();
    }

    /// <summary>A component whose jobs take varying times, which must not affect its log.</summary>
    private sealed class Loader : SceneComponent
    {
        public List<string> Log = [];

        protected override void OnFirstFrame() => Load().Forget("loading");

        private async Task Load()
        {
            for (int i = 0; i < 5; i++)
            {
                // This generator has no fixed seed, so the lengths differ from run to run, while
                // `Rand.Game` repeats with the host's seed. An entry holds the frame and a number
                // drawn from the shared sequence, so a job that came back in another frame or
                // order would change the log.
                int spins = new Random().Next(1, 500_000);
                int result = await Work.Run(() => { Thread.SpinWait(spins); return i; });
                Log.Add($"{Name} {result}@{GameTime.Frame} {Rand.Game.Next()}");
                await Frame.Delay(Rand.Game.Range(0f, 0.1f), Object.Token);
            }
        }
    }
}
