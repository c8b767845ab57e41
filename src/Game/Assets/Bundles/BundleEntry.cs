namespace Vantrel.Core.AssetSystem;

/// <summary>One bundle file that is loaded or loading, with its reference count.</summary>
internal sealed class BundleEntry(BundleLoadScheduler owner, ResolvedPackage package, IPackageFile file, Retention retention, TimeSpan idleDelay)
{
    private int _refCount;

    public ResolvedPackage Package => package;
    public IPackageFile File => file;
    public string BundleName => file.Name;
    public Retention Retention => retention;

    /// <summary>After this time without references, the bundle is unloaded, if its retention is <see cref="Retention.Idle"/>.</summary>
    public TimeSpan IdleDelay => idleDelay;
    public int RefCount => Volatile.Read(ref _refCount);

    /// <summary>The load that all callers share. Null after a failure, so that the next caller tries again.</summary>
    public Task<Bundle?>? Loading { get; set; }
    public Bundle? Bundle { get; set; }

    /// <summary>The bundles that this one depends on. It holds a reference to each.</summary>
    public BundleEntry[] Dependencies { get; set; } = [];

    /// <summary>The real time at which the last reference was released.</summary>
    public double IdleSince { get; set; }

    /// <summary>Cancelled when the bundle is unloaded, or when a load loses its last caller, so that it leaves the queue.</summary>
    public CancellationTokenSource Cancellation { get; } = new();

    public void Retain() => owner.Metrics.UpdateRefCount(BundleName, Interlocked.Increment(ref _refCount), isAccess: true);

    /// <summary>Releases a reference. Any thread.</summary>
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
