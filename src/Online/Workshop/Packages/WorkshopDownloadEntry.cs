using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

public enum WorkshopDownloadState { Downloading = 0, Paused = 1, Completed = 2 }

/// <summary>The download of one package, as shown in the list.</summary>
public sealed class WorkshopDownloadEntry
{
    private long _downloadedBytes, _totalBytes;

    public required ModPackageFileMeta FileMeta { get; init; }
    public required string Url { get; init; }

    /// <summary>The xxHash32 of the whole archive.</summary>
    public required uint Hash { get; init; }
    public required string OutputPath { get; init; }
    public WorkshopDownloadState State { get; set; }

    /// <summary>True when the archive is complete, so that the download can no longer be paused.</summary>
    public bool HasArrived { get; set; }

    /// <summary>Failed attempts since data was last received. Pausing does not reset it.</summary>
    public int Attempts { get; set; }

    /// <summary>Whether to delete the file when the download has stopped.</summary>
    public bool DeleteOnStop { get; set; }

    /// <summary>Null while no download is running.</summary>
    public FileDownloader? Downloader { get; set; }
    public CancellationTokenSource? Cts { get; set; }
    public Task Run { get; set; } = Task.CompletedTask;

    public long DownloadedBytes => Downloader?.DownloadedBytes ?? _downloadedBytes;
    public long TotalBytes => Downloader?.TotalBytes ?? _totalBytes;

    /// <summary>From 0 to 1.</summary>
    public float Progress => TotalBytes < 1 ? 0 : (float)((double)DownloadedBytes / TotalBytes);

    /// <summary>Stores the progress of a download that ends.</summary>
    public void Snapshot() => (_downloadedBytes, _totalBytes) = (DownloadedBytes, TotalBytes);
}
