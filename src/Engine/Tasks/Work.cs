#pragma warning disable RS0030 // Background work runs on the thread pool.
using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>
/// Work in the background: files, decoding, hashing. It must not touch the scene. If the scene's thread started it, its result
/// arrives there at the start of a frame.
/// </summary>
public static class Work
{
    public static Task Run(Action work, [CallerMemberName] string name = "") =>
        Run(() => { work(); return Task.FromResult(true); }, name);

    public static Task<T> Run<T>(Func<T> work, [CallerMemberName] string name = "") =>
        Run(() => Task.FromResult(work()), name);

    public static Task Run(Func<Task> work, [CallerMemberName] string name = "") =>
        Run(async () => { await work().ConfigureAwait(false); return true; }, name);

    public static Task<T> Run<T>(Func<Task<T>> work, [CallerMemberName] string name = "")
    {
        // Work started by other work has no scene to report to: its result simply arrives on the worker.
        return SceneHost.OnThisThread is { } host ? host.Begin(work, name) : Task.Run(work);
    }

    /// <summary>
    /// Runs work that may take any time: transfers, sockets, timers of its own. Unlike <see cref="Run(Action, string)"/>, no
    /// frame ever waits for it, not even a stepped one. Its result arrives like that of other work.
    /// </summary>
    /// <param name="work">
    /// Its token is also cancelled when the game ends, unless other work started it. Work that ignores it holds up the player who closes the
    /// window.
    /// </param>
    public static async Task<T> RunIO<T>(Func<CancellationToken, Task<T>> work, CancellationToken token = default, [CallerMemberName] string name = "")
    {
        if (SceneHost.OnThisThread is not { } host)
            return await Task.Run(() => work(token)).ConfigureAwait(false);

        using var either = CancellationTokenSource.CreateLinkedTokenSource(token, host.Ending);
        return await host.Begin(() => work(either.Token), name, isIO: true);
    }

    /// <inheritdoc cref="RunIO{T}(Func{CancellationToken, Task{T}}, CancellationToken, string)"/>
    public static Task RunIO(Func<CancellationToken, Task> work, CancellationToken token = default, [CallerMemberName] string name = "") =>
        RunIO(async either => { await work(either).ConfigureAwait(false); return true; }, token, name);

    /// <summary>Handles the end of a task that no code awaits: a failure is logged with this label, a cancellation ends quietly.</summary>
    public static void Forget(this Task task, string what)
    {
        if (task.IsCompleted)
        {
            Report(task, what);
            return;
        }

        task.ContinueWith(static (t, w) => Report(t, (string)w!), what, CancellationToken.None,
            TaskContinuationOptions.ExecuteSynchronously, TaskScheduler.Default);
    }

    private static void Report(Task task, string what)
    {
        if (task.Exception?.GetBaseException() is { } failure and not OperationCanceledException)
            EngineLog.Error($"{what} failed: {failure.Message}", failure);
    }
}
