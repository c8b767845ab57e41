namespace Vantrel.Core.AssetSystem;

/// <summary>Keeps a file that never finishes loading from holding up everything behind it.</summary>
internal static class LoadTimeout
{
    private const double Seconds = 30;

    /// <summary>A computer that was asleep, or the game while it was busy, has not waited for the file.</summary>
    private const double MaxFrameTime = 1;

    /// <summary>Whether the work has ended in so many seconds, well or badly.</summary>
    public static async Task<bool> CompletesWithinAsync(this Task work, double seconds)
    {
        SceneHost host = SceneHost.Current;
        if (!work.IsCompleted)
            await Frame.Until(() => work.IsCompleted || (seconds -= Math.Min(host.RealDelta, MaxFrameTime)) <= 0);
        return work.IsCompleted;
    }

    /// <summary>What the load brings. If that takes too long, it fails; the load runs on, and nobody gets what it brings.</summary>
    public static async Task<T> WithTimeoutAsync<T>(this Task<T> load)
    {
        if (await load.CompletesWithinAsync(Seconds))
            return await load;

        load.Forget("A load that came too late");
        throw new IOException("Load timed out (corrupt bundle?)");
    }
}
