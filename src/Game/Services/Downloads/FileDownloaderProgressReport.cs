namespace Vantrel.Core;

/// <summary>How far a download is. Its workers add to it while others read.</summary>
public sealed class FileDownloaderProgressReport
{
    private long _bytesDownloaded;

    public long TotalBytes { get; init; }
    public long BytesDownloaded => Interlocked.Read(ref _bytesDownloaded);

    /// <summary>From 0 to 1, whatever its name says.</summary>
    public float ProgressPercentage => TotalBytes < 1 ? 0 : (float)((double)BytesDownloaded / TotalBytes);

    /// <summary>Negative when a failed attempt is taken back.</summary>
    internal void Add(long bytes) => Interlocked.Add(ref _bytesDownloaded, bytes);
}
