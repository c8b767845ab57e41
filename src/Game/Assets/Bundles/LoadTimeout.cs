namespace Vantrel.Core.AssetSystem;

/// <summary>Timeout for loading, so that a file that never finishes does not block the queue.</summary>
internal static class LoadTimeout
{
    public const double Seconds = 30;

    /// <summary>
    /// Maximum time, in seconds, that one frame adds to the waiting time: during a longer frame the computer was asleep or the game busy,
    /// not waiting for the file.
    /// </summary>
    private const double MaxFrameTime = 1;

    /// <summary>Whether the task has completed within the time, successfully or not.</summary>
    public static async Task<bool> CompletesWithinAsync(this Task work, double seconds)
    {
        SceneHost host = SceneHost.Current;
        if (!work.IsCompleted)
            await Frame.Until(() => work.IsCompleted || (seconds -= Math.Min(host.RealDelta, MaxFrameTime)) <= 0);
        return work.IsCompleted;
    }

    /// <summary>The result of the load. Throws after the timeout; the load then continues, but its result is dropped.</summary>
    public static async Task<T> WithTimeoutAsync<T>(this Task<T> load)
    {
        if (await load.CompletesWithinAsync(Seconds))
            return await load;

        load.Forget("A load that came too late");
        throw new IOException("Load timed out (corrupt bundle?)");
    }
}
