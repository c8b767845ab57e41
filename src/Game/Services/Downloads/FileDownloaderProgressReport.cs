namespace Vantrel.Core;

/// <summary>Progress of a download. Its workers add to it while other threads read.</summary>
public sealed class FileDownloaderProgressReport
{
    private long _bytesDownloaded;

    public long TotalBytes { get; init; }
    public long BytesDownloaded => Interlocked.Read(ref _bytesDownloaded);

    /// <summary>From 0 to 1, despite its name.</summary>
    public float ProgressPercentage => TotalBytes < 1 ? 0 : (float)((double)BytesDownloaded / TotalBytes);

    /// <summary>Adds received bytes. A negative number subtracts those of a failed attempt.</summary>
    internal void Add(long bytes) => Interlocked.Add(ref _bytesDownloaded, bytes);
}
