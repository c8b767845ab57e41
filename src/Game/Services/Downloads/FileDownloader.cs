namespace Vantrel.Core;

/// <summary>Downloads one large file from one or more mirrors, in the background. Its properties may be read at any time.</summary>
public sealed class FileDownloader(HttpMessageHandler handler, TimeProvider? time = null) : IDisposable
{
    /// <summary>As a piece size, lets the transfer choose the size itself.</summary>
    public const int AutoPieceSize = 0;
    public const int DefaultMaxParallel = DownloadThrottle.PerFileConnections;

    /// <summary>Extension of the resume file, appended to the download's name.</summary>
    public const string SidecarExtension = ".parts";

    private readonly HttpClient _httpClient = new(handler) { Timeout = TimeSpan.FromSeconds(60) };
    private readonly CancellationTokenSource _cts = new();
    private volatile SegmentedTransfer? _current;
    private bool _disposed;

    public long DownloadedBytes => _current?.DownloadedBytes ?? 0;

    /// <summary>0 until the size is known.</summary>
    public long TotalBytes => _current?.TotalBytes ?? 0;

    /// <summary>From 0 to 1.</summary>
    public float Progress => _current is { TotalBytes: > 0 and var total } transfer ? (float)((double)transfer.DownloadedBytes / total) : 0;

    /// <summary>Downloads a file in pieces. A failure is returned as the result, not thrown.</summary>
    public async Task<DownloadResult> DownloadSegmentedAsync(IReadOnlyList<string> urls, string outputPath, HashVerify hashVerify, uint[]? pieceHashes = null,
        int pieceSize = AutoPieceSize, int maxParallel = DefaultMaxParallel, CancellationToken externalToken = default)
    {
        if (urls is null or [])
            throw new ArgumentException("At least one url is required", nameof(urls));

        using var either = CancellationTokenSource.CreateLinkedTokenSource(_cts.Token, externalToken);
        return await Work.RunIO(async token =>
        {
            DownloadResult result = await RunAsync(urls, token).ConfigureAwait(false);
            if (result != DownloadResult.HashMismatch || urls.Count < 2)
                return result;

            GameLog.Error(LogModule.Network, $"Whole-file hash mismatch for {outputPath}; retrying from {urls[0]} alone");
            return await RunAsync([urls[0]], token).ConfigureAwait(false);
        }, either.Token);

        async Task<DownloadResult> RunAsync(IReadOnlyList<string> mirrors, CancellationToken token)
        {
            try
            {
                token.ThrowIfCancellationRequested();
                _current = new SegmentedTransfer(_httpClient, mirrors, outputPath, hashVerify, pieceHashes, pieceSize, maxParallel, time ?? TimeProvider.System, token);
                return await _current.RunAsync().ConfigureAwait(false);
            }
            catch (OperationCanceledException)
            {
                return DownloadResult.Canceled;
            }
            catch (Exception e)
            {
                GameLog.ErrorWithCause(LogModule.Network, $"Segmented download of {outputPath} failed: {e.Message}", e);
                return DownloadResult.Failed;
            }
        }
    }

    /// <summary>Cancels the download for good: later downloads of this object end at once.</summary>
    public void Cancel()
    {
        if (!_disposed)
            _cts.Cancel();
    }

    public void Dispose()
    {
        if (_disposed)
            return;

        _disposed = true;
        _cts.Cancel();
        _cts.Dispose();
        _httpClient.Dispose();
    }
}
