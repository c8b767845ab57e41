using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

public enum WorkshopDownloadState { Downloading = 0, Paused = 1, Completed = 2 }

/// <summary>The transfer of one package, as the list of downloads shows it.</summary>
public sealed class WorkshopDownloadEntry
{
    private long _downloadedBytes, _totalBytes;

    public required ModPackageFileMeta FileMeta { get; init; }
    public required string Url { get; init; }

    /// <summary>The xxHash32 of the whole archive.</summary>
    public required uint Hash { get; init; }
    public required string OutputPath { get; init; }
    public WorkshopDownloadState State { get; set; }

    /// <summary>The archive is whole and is being installed: there is nothing left to pause.</summary>
    public bool HasArrived { get; set; }

    /// <summary>Transfers that have failed since the last one that brought something. Pausing does not forget them.</summary>
    public int Attempts { get; set; }

    /// <summary>What there is of the file goes when the transfer has ended.</summary>
    public bool DeleteOnStop { get; set; }

    /// <summary>Null while nothing is transferred.</summary>
    public FileDownloader? Downloader { get; set; }
    public CancellationTokenSource? Cts { get; set; }
    public Task Run { get; set; } = Task.CompletedTask;

    public long DownloadedBytes => Downloader?.DownloadedBytes ?? _downloadedBytes;
    public long TotalBytes => Downloader?.TotalBytes ?? _totalBytes;

    /// <summary>From 0 to 1.</summary>
    public float Progress => TotalBytes < 1 ? 0 : (float)((double)DownloadedBytes / TotalBytes);

    /// <summary>Keeps the numbers of a transfer that ends.</summary>
    public void Snapshot() => (_downloadedBytes, _totalBytes) = (DownloadedBytes, TotalBytes);
}
