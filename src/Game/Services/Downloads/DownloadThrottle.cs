namespace Vantrel.Core;

/// <summary>Limits that all segmented downloads of the process share: bytes a second, and connections at a time. Any thread.</summary>
public static class DownloadThrottle
{
    public const int PerFileConnections = 8, DefaultMaxConnections = 12, PerServerConnections = 16;
    private const int ConnRecheckMs = 250;

    private static readonly Lock ConnGate = new();
    private static readonly SemaphoreSlim ConnReleased = new(0);
    private static volatile int _maxConnections = DefaultMaxConnections;
    private static volatile bool _capBinding;
    private static int _activeConnections;
    private static int _waiters;
    private static long _transferredBytes;

    /// <summary>Rate limits: one for bytes from the network, and one for bytes that are read back from the disk to check them.</summary>
    public static ByteRateLimiter Transfer { get; } = new();
    public static ByteRateLimiter Verify { get; } = new();

    public static int MaxConnections
    {
        get => _maxConnections;
        set => _maxConnections = Math.Max(1, value);
    }

    public static int ActiveConnections => Volatile.Read(ref _activeConnections);
    public static long TransferredBytes => Interlocked.Read(ref _transferredBytes);

    /// <summary>Whether the rate limit, not the network, decides the speed at present.</summary>
    public static bool CapBinding
    {
        get => _capBinding;
        set => _capBinding = value;
    }

    /// <summary>Completes when the caller has a connection. The caller gives it back with <see cref="ReleaseConnection"/>.</summary>
    public static async Task AcquireConnectionAsync(CancellationToken token)
    {
        while (true)
        {
            lock (ConnGate)
            {
                if (_activeConnections < _maxConnections)
                {
                    _activeConnections++;
                    return;
                }

                _waiters++;
            }

            try
            {
                // Poll, too: the limit may have been raised without any release.
                await ConnReleased.WaitAsync(ConnRecheckMs, token).ConfigureAwait(false);
            }
            finally
            {
                lock (ConnGate)
                    _waiters--;
            }
        }
    }

    public static void ReleaseConnection()
    {
        bool isAwaited;
        lock (ConnGate)
        {
            isAwaited = _waiters > 0;
            _activeConnections--;
        }

        if (isAwaited)
            ConnReleased.Release();
    }

    public static void ReportTransferred(int bytes) => Interlocked.Add(ref _transferredBytes, bytes);
}
