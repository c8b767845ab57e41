namespace Vantrel.Core.AssetSystem;

/// <summary>One bundle file that is loaded or on its way, and how many need it.</summary>
internal sealed class BundleEntry(BundleLoadScheduler owner, ResolvedPackage package, IPackageFile file, Retention retention, TimeSpan idleDelay)
{
    private int _refCount;

    public ResolvedPackage Package => package;
    public IPackageFile File => file;
    public string BundleName => file.Name;
    public Retention Retention => retention;

    /// <summary>How long the bundle stays without anybody.</summary>
    public TimeSpan IdleDelay => idleDelay;
    public int RefCount => Volatile.Read(ref _refCount);

    /// <summary>The one load that all share who ask meanwhile. None after a failure, so that the next one tries again.</summary>
    public Task<Bundle?>? Loading { get; set; }
    public Bundle? Bundle { get; set; }

    /// <summary>The bundles that this one refers to, each with a reference of its own.</summary>
    public BundleEntry[] Dependencies { get; set; } = [];

    /// <summary>The real time since which nobody has needed it.</summary>
    public double IdleSince { get; set; }

    /// <summary>Cancelled when the entry is let go, so that a load which nobody waits for any more leaves the queue.</summary>
    public CancellationTokenSource Cancellation { get; } = new();

    public void Retain() => owner.Metrics.UpdateRefCount(BundleName, Interlocked.Increment(ref _refCount), isAccess: true);

    /// <summary>On any thread.</summary>
    public void Release()
    {
        int left = Interlocked.Decrement(ref _refCount);
        owner.Metrics.UpdateRefCount(BundleName, Math.Max(0, left), isAccess: false);
        if (left < 0)
            Interlocked.Exchange(ref _refCount, 0);
        else if (left == 0)
            owner.OnEntryIdle(this);
    }
}
