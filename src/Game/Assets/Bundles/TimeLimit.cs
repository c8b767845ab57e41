namespace Vantrel.Core.AssetSystem;

/// <summary>Keeps a file that never finishes loading from holding up everything behind it.</summary>
internal static class TimeLimit
{
    private const float Seconds = 30;

    /// <summary>Whether the load has ended in time, well or badly. If not, it runs on, and what it brings is disposed of.</summary>
    public static async Task<bool> EndsInTimeAsync<T>(this Task<T> load)
    {
        SceneHost host = SceneHost.Current;
        double end = host.RealNow + Seconds;
        if (!load.IsCompleted)
            await Frame.Until(() => load.IsCompleted || host.RealNow >= end);
        if (load.IsCompleted)
            return true;

        DisposeOnArrival().Forget("A load that came too late");
        return false;

        async Task DisposeOnArrival() => (await load as IDisposable)?.Dispose();
    }
}
