/*
 * Keeps one download per package GUID and carries it from the address to the installer. Start
 * chains each run behind the previous run of the same package; RunAsync then transfers the archive
 * with retries and completes, cancels or fails the entry. Pausing and stopping only cancel the
 * token, and the run ends itself afterwards. A result counts only while its entry is still the one
 * in _entries. Nothing is locked, so this state relies on the calls coming from one thread.
 */
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>Downloads the archives of packages, and passes them to the installer. Main thread only.</summary>
public sealed class WorkshopHttpDownloadManager : IDisposable
{
    /// <summary>Maximum number of attempts in a row without any data. With exponential backoff they take well over an hour.</summary>
    private const int MaxAttempts = 25;
    /// <summary>
    /// The wait doubles from 5 s to 160 s after the sixth failure, and is 300 s from the seventh
    /// on, where doubling would give 320 s. The 24 waits before the 25th failure add up to 315 s +
    /// 18 * 300 s = 5715 s, about 95 minutes.
    /// </summary>
    private const int RetryDelayMs = 5000, MaxRetryDelayMs = 300_000;

    /// <summary>
    /// By package GUID. Paused and completed entries stay here; failed and stopped ones are
    /// removed.
    /// </summary>
    private readonly Dictionary<string, WorkshopDownloadEntry> _entries = [];

    /// <summary>The latest download task for each package. The next one waits until the previous one has closed its files.</summary>
    private readonly Dictionary<string, Task> _lastRun = [];

    public IReadOnlyCollection<WorkshopDownloadEntry> Entries => _entries.Values;

    public int Count(WorkshopDownloadState state) => _entries.Values.Count(entry => entry.State == state);

    /// <summary>The total progress of all running downloads.</summary>
    public void GetDownloadProgress(out long downloaded, out long total)
    {
        downloaded = total = 0;
        foreach (WorkshopDownloadEntry entry in _entries.Values)
        {
            if (entry.State != WorkshopDownloadState.Downloading)
                continue;

            downloaded += entry.DownloadedBytes;
            total += entry.TotalBytes;
        }
    }

    public void DownloadUrl(string url, uint hash, ModPackageFileMeta fileMeta)
    {
        // A paused download also blocks a new one: it must be resumed or stopped first. A
        // completed entry is replaced, so that the package can be downloaded again.
        if (_entries.TryGetValue(fileMeta.Guid, out WorkshopDownloadEntry? known) && known.State != WorkshopDownloadState.Completed)
        {
            GameLog.Info(LogModule.Network, $"{fileMeta.Guid} is already {known.State}");
            return;
        }

        // The player can open this address in his browser, so it must lead to the server or one of its mirrors.
        url = BuildEdgeUrls(url, DownloadSourceConfig.GetWorkshopHosts(0)).FirstOrDefault("");
        // The address is empty if the given one has no files path or there is no mirror.
        // TransferAsync then finds no address to load from, and the download fails without
        // retries.
        var entry = new WorkshopDownloadEntry { FileMeta = fileMeta, Url = url, Hash = hash, OutputPath = WorkshopDownloadCache.FilePath(fileMeta.Guid, fileMeta.Version) };
        _entries[fileMeta.Guid] = entry;
        Start(entry);
    }

    public void PauseDownloadUrl(string guid)
    {
        // Once the archive has arrived, the installation is running and the token no longer has
        // any effect.
        if (!_entries.TryGetValue(guid, out WorkshopDownloadEntry? entry) || entry.State != WorkshopDownloadState.Downloading || entry.HasArrived)
            return;

        entry.State = WorkshopDownloadState.Paused;
        entry.Cts?.Cancel();
    }

    /// <summary>Resumes a paused download.</summary>
    public void ResumeDownloadUrl(string guid)
    {
        // This also works while the paused run is still ending, because Start queues the new run
        // behind it.
        if (_entries.TryGetValue(guid, out WorkshopDownloadEntry? entry) && entry.State == WorkshopDownloadState.Paused)
            Start(entry);
    }

    /// <param name="isAborted">Whether to delete the downloaded files, too.</param>
    public void StopDownloadUrl(string guid, bool isAborted)
    {
        // Removing the entry first makes a run whose transfer has just succeeded end as canceled
        // instead of installing the package.
        if (_entries.Remove(guid, out WorkshopDownloadEntry? entry))
        {
            // Must be set before Cancel, which can continue the run at once, up to the point where
            // FinishCanceled reads it.
            entry.DeleteOnStop = isAborted;
            entry.Cts?.Cancel();
            if (!entry.Run.IsCompleted)
                return;   // the running download deletes the file when it has closed it
        }

        // Reached if no run is active: the package has no entry, or its run has already ended, for
        // example after a pause.
        if (isAborted)
            WorkshopDownloadCache.Delete(guid);
    }

    public void Dispose()
    {
        int running = 0;
        foreach (WorkshopDownloadEntry entry in _entries.Values)
        {
            if (entry.State != WorkshopDownloadState.Downloading)
                continue;

            entry.Cts?.Cancel();
            entry.Downloader?.Dispose();
            running++;
        }

        // Clearing the entries makes a run that gets its result later count as unwanted, so it
        // neither installs nor deletes anything.
        if (running > 0)
            GameLog.Info(LogModule.Network, $"Stopped {running} in-flight modpack download(s) on shutdown");
        _entries.Clear();
        _lastRun.Clear();
    }

    /// <summary>The addresses of the file on all mirrors. The host of the given address is not trusted, and is replaced.</summary>
    internal static List<string> BuildEdgeUrls(string url, List<string> mirrors)
    {
        string files = $"/{WebPaths.At(WebPaths.Files, "")}";
        int at = url.IndexOf(files, StringComparison.Ordinal);
        return at < 0 ? [] : mirrors.ConvertAll(mirror => mirror + url[at..]);
    }

    private void Start(WorkshopDownloadEntry entry)
    {
        // State and token must be set before the call of RunAsync, which runs synchronously up to
        // its first real wait. Each start needs a new token source, because a canceled one cannot
        // be reset.
        entry.State = WorkshopDownloadState.Downloading;
        entry.Cts = new CancellationTokenSource();
        // May be the run of another entry, if the package was stopped and then requested again.
        Task before = _lastRun.GetValueOrDefault(entry.FileMeta.Guid, Task.CompletedTask);
        _lastRun[entry.FileMeta.Guid] = entry.Run = RunAsync(entry, before, entry.Cts.Token);
    }

    private async Task RunAsync(WorkshopDownloadEntry entry, Task before, CancellationToken token)
    {
        try
        {
            await before;
            // The download may have been paused or stopped while it waited for the previous run.
            DownloadResult result = token.IsCancellationRequested ? DownloadResult.Canceled : await TransferAsync(entry, token);
            bool isWanted = _entries.GetValueOrDefault(entry.FileMeta.Guid) == entry;   // the player may unsubscribe at the last moment
            if (result == DownloadResult.Canceled || !isWanted)
                FinishCanceled(entry);
            else if (result == DownloadResult.Succeed)
                await CompleteAsync(entry);
            else
                Fail(entry, result);
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.Error(LogModule.Network, $"Download run of {entry.FileMeta.Guid} faulted: {e}");
            Fail(entry, DownloadResult.Failed);
        }
    }

    private static async Task<DownloadResult> TransferAsync(WorkshopDownloadEntry entry, CancellationToken token)
    {
        WorkshopDownloadCache.EnsureDir();
        string guid = entry.FileMeta.Guid;
        using var downloader = new FileDownloader(CommonDataManager.GetHttpHandler());
        entry.Downloader = downloader;
        long most = entry.DownloadedBytes;
        try
        {
            while (true)
            {
                // The mirrors are requested again for each attempt, with the current number of
                // failures.
                List<string> mirrors = DownloadSourceConfig.GetWorkshopHosts(entry.Attempts), urls = BuildEdgeUrls(entry.Url, mirrors);
                if (urls.Count == 0)
                    return DownloadResult.Failed;

                GameLog.Info(LogModule.Network, $"Download {guid} via {string.Join(", ", mirrors)}");
                DownloadResult result = await downloader.DownloadSegmentedAsync(urls, entry.OutputPath, HashVerify.XxHash32(entry.Hash), externalToken: token);
                // Only going beyond the highest count so far resets the failures. If one attempt
                // breaks off at 40 MB and the next at 60 MB, the second counts as failure 1; a
                // third that also ends at 60 MB is failure 2.
                if (downloader.DownloadedBytes > most)
                    (most, entry.Attempts) = (downloader.DownloadedBytes, 0);
                // Only Failed is retried and counted; other results return at once. The 25th
                // failure in a row returns without a further wait.
                if (result != DownloadResult.Failed || ++entry.Attempts == MaxAttempts)
                    return result;

                GameLog.Error(LogModule.Network, $"Download failed for {guid}, retry {entry.Attempts}/{MaxAttempts}");
                await Frame.DelayReal(Math.Min(RetryDelayMs * MathF.Pow(2, entry.Attempts - 1), MaxRetryDelayMs) / 1000, token);
            }
        }
        catch (OperationCanceledException) when (token.IsCancellationRequested)
        {
            // Canceling during the wait between attempts throws, and is turned into the same
            // result as canceling during the transfer.
            return DownloadResult.Canceled;
        }
        finally
        {
            // Must come before Downloader is cleared, because the byte counts are read from it as
            // long as it is set.
            entry.Snapshot();
            entry.Downloader = null;
        }
    }

    private static async Task CompleteAsync(WorkshopDownloadEntry entry)
    {
        (entry.State, entry.HasArrived) = (WorkshopDownloadState.Downloading, true);   // the player may have paused it at the last moment
        // The state stays Downloading during the installation, so DownloadUrl ignores further
        // requests for the package. An error of the installation is only logged, and the entry
        // still becomes Completed.
        try
        {
            await WorkshopService.Instance.Remote.CompleteDownloadAsync(entry.OutputPath, entry.FileMeta);
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            GameLog.ErrorWithCause(LogModule.Network, $"Install of {entry.FileMeta.Guid} failed: {e.Message}", e);
        }

        entry.State = WorkshopDownloadState.Completed;
    }

    private static void FinishCanceled(WorkshopDownloadEntry entry)
    {
        // Happens before the run's task ends, so a new download of the same package, which waits
        // for that task, does not lose its files.
        if (entry.DeleteOnStop)
            WorkshopDownloadCache.Delete(entry.FileMeta.Guid);
    }

    private void Fail(WorkshopDownloadEntry entry, DownloadResult result)
    {
        // A newer entry of the same package must stay. Without an entry, DownloadUrl can start the
        // package afresh.
        if (_entries.GetValueOrDefault(entry.FileMeta.Guid) == entry)
            _entries.Remove(entry.FileMeta.Guid);
        WorkshopService.Instance.Remote.FailDownload(entry.FileMeta, result);
    }
}
