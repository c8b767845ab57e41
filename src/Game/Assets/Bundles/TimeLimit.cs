namespace Vantrel.Core.AssetSystem;

/// <summary>Keeps a file that never finishes loading from holding up everything behind it.</summary>
internal static class TimeLimit
{
    private const double Seconds = 30;

    /// <summary>A computer that was asleep, or the game while it was busy, has not waited for the file.</summary>
    private const double LongestFrame = 1;

    /// <summary>What the load brings. If that takes too long, it fails; the load runs on, and nobody gets what it brings.</summary>
    public static async Task<T> InTimeAsync<T>(this Task<T> load)
    {
        SceneHost host = SceneHost.Current;
        double left = Seconds;
        if (!load.IsCompleted)
            await Frame.Until(() => load.IsCompleted || (left -= Math.Min(host.RealDelta, LongestFrame)) <= 0);
        if (load.IsCompleted)
            return await load;

        load.Forget("A load that came too late");
        throw new IOException("Load timed out (corrupt bundle?)");
    }
}
