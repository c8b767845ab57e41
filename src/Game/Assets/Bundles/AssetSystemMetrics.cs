namespace Vantrel.Core.AssetSystem;

/// <summary>What the asset system holds and does at the moment.</summary>
public sealed class AssetSystemMetrics
{
    private int _activeAssetHandles;

    /// <summary>Handles that nobody has given back. Back to the same number after a battle, or somebody forgot one.</summary>
    public int ActiveAssetHandles => Volatile.Read(ref _activeAssetHandles);

    /// <summary>Bundle files that are being read.</summary>
    public int InFlightLoads { get; internal set; }

    /// <summary>Bundle files that wait for their turn.</summary>
    public int QueuedLoads { get; internal set; }

    internal void IncHandles() => Interlocked.Increment(ref _activeAssetHandles);
    internal void DecHandles() => Interlocked.Decrement(ref _activeAssetHandles);
}
