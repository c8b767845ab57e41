namespace Vantrel.Core.AssetSystem;

/// <summary>Short ways to the parts of the running asset system. All are null before the game has started it.</summary>
public static class AssetSys
{
    public static AssetSystemEntry? Entry => AssetSystemEntry.Instance;
    public static BundleLoadScheduler? Scheduler => Entry?.Scheduler;
    public static PackageRegistry? Packages => Entry?.Packages;
    public static AssetSystemMetrics? Metrics => Scheduler?.Metrics;

    /// <inheritdoc cref="BundleLoadScheduler.FlushIdle"/>
    public static void FlushIdle() => Scheduler?.FlushIdle();
}
