/*
 * Takes a transfer from the size probe to a verified file. RunAsync asks the mirrors for the size,
 * returns early if the file is already complete, and otherwise lets SegmentState restore the
 * finished pieces and queues the rest. Workers drain that queue, then fetch slow pieces a second
 * time until all are done; a piece that runs out of attempts stops them all. The sidecar file
 * marks the output as unfinished, so it is removed only after the final hash check. Workers share
 * the queue, the mirrors and the state, which do their own locking.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Http.Headers;

namespace Vantrel.Core;

/// <summary>
/// Downloads one file in pieces, from one or more mirrors. Each piece is written straight to its offset. The next transfer to the same path
/// resumes an interrupted one. Single use, on the thread pool.
/// </summary>
public sealed partial class SegmentedTransfer(
    HttpClient http, IReadOnlyList<string> urls, string outputPath, HashVerify hashVerify, uint[]? pieceHashes, int pieceSize, int maxParallel, TimeProvider time, CancellationToken token)
{
    /// <summary>
    /// Both piece limits are powers of two, so PickPieceSize can round down without falling below
    /// the minimum.
    /// </summary>
    private const int DownloadBufferSize = 131072, MinPieceSize = 1048576, MaxPieceSize = 16777216;
    private const int PieceAttemptsPerHost = 3, MaxPieceRetryDelayMs = 5000, StealPollMs = 250;

    /// <summary>Maximum size of a file. The mirrors report the size, and the whole space is allocated at once.</summary>
    private const long MaxFileBytes = 2L << 30;

    private readonly SegmentHostSet _hosts = new(urls, time);
    private readonly string _sidecarPath = outputPath + FileDownloader.SidecarExtension;
    /// <summary>
    /// Filled before the workers start and only drained afterwards: a failed piece is retried by
    /// the worker that took it, not queued again.
    /// </summary>
    private readonly ConcurrentQueue<int> _pending = [];
    /// <summary>
    /// Set once the size is known, before any worker runs.
    /// </summary>
    private SegmentState _state = null!;
    private long _downloadedBytes, _totalBytes;

    /// <summary>Result of fetching a piece. Lost: another fetch of the same piece was faster.</summary>
    private enum PieceOutcome { Done = 0, Lost = 1, Failed = 2 }

    public long DownloadedBytes => Interlocked.Read(ref _downloadedBytes);

    /// <summary>Size of the whole file; 0 until a mirror has reported it.</summary>
    public long TotalBytes => Interlocked.Read(ref _totalBytes);

    /// <summary>Downloads the file. A cancellation and some failures are thrown, not returned.</summary>
    public async Task<DownloadResult> RunAsync()
    {
        if (Path.GetDirectoryName(outputPath) is { Length: > 0 } folder)
            Directory.CreateDirectory(folder);

        // Null means that no mirror has the file, a normal result; 0 means that the size stayed
        // unknown, which is thrown below.
        if (await ResolveTotalSizeAsync().ConfigureAwait(false) is not { } total)
            return DownloadResult.NotFound;
        if (total < 1)
            throw new InvalidOperationException("File size could not be resolved on any host");
        if (total > MaxFileBytes)
            throw new InvalidOperationException($"The file is said to have {total} bytes, more than the {MaxFileBytes} that are allowed");

        Interlocked.Exchange(ref _totalBytes, total);
        // Must come before PrepareAsync, which without a sidecar or piece hashes would create the
        // file anew and wipe a complete one.
        if (await IsCompleteAsync(total).ConfigureAwait(false))
        {
            Interlocked.Exchange(ref _downloadedBytes, total);
            return DownloadResult.Succeed;
        }

        _state = CreateState(total);
        if (!_state.HasRoom)
            return DownloadResult.DiskFull;

        await _state.PrepareAsync(token).ConfigureAwait(false);
        Interlocked.Exchange(ref _downloadedBytes, _state.EstimateDownloaded);
        for (int piece = 0; piece < _state.PieceCount; piece++)
        {
            if (!_state.IsDone(piece))
                _pending.Enqueue(piece);
        }

        // The queue is empty if an earlier run fetched each piece but did not get to finish; only
        // the hash check is left then. After a failure the file and its sidecar stay for the next
        // run.
        if (!_pending.IsEmpty && !await RunWorkersAsync().ConfigureAwait(false))
            return DownloadResult.Failed;

        if (hashVerify.IsValid && !await SegmentHash.VerifyFileAsync(outputPath, hashVerify, token).ConfigureAwait(false))
        {
            // The hash does not tell which piece is bad, so the whole file is given up and the
            // next run starts from nothing.
            _state.Discard();
            return DownloadResult.HashMismatch;
        }

        _state.Complete();
        Interlocked.Exchange(ref _downloadedBytes, total);
        return DownloadResult.Succeed;
    }

    /// <summary>Size of a piece in bytes. Unless a limit applies, there are two to four pieces for each worker.</summary>
    internal static int PickPieceSize(long total, int maxParallel)
    {
        // For 100000000 bytes and 4 workers, 100000000 / 8 = 12500000, rounded down to 8388608: 12
        // pieces, three for each worker. The inner Max prevents a division by zero.
        long pieceSize = Math.Clamp(total / Math.Max(1, 2 * maxParallel), MinPieceSize, MaxPieceSize);
        return 1 << BitOperations.Log2((ulong)pieceSize);
    }

    private SegmentState CreateState(long total)
    {
        int size = pieceSize >= 1 ? pieceSize : PickPieceSize(total, maxParallel);
        // Rounds up, so that a shorter last piece is counted: 2500000 bytes in pieces of 1048576
        // make 3.
        int count = (int)((total + size - 1) / size);
        uint[]? hashes = pieceHashes;
        if (hashes is not null && hashes.Length != count)
        {
            GameLog.Error(LogModule.Network, $"Piece table has {hashes.Length} entries, file needs {count}; ignoring it for {outputPath}");
            // Hashes are looked up by piece number, so a table of another length cannot belong to
            // this division. Without it, resuming relies on the sidecar.
            hashes = null;
        }

        return new SegmentState(outputPath, _sidecarPath, total, size, count, hashes, time);
    }

    /// <summary>Size of the whole file in bytes; 0 if no mirror reports it, null if no mirror has the file.</summary>
    private async Task<long?> ResolveTotalSizeAsync()
    {
        // Stays true only while each mirror asked has answered 404. A missing size or an error
        // clears it, as the file may still exist there.
        bool isGone = true;
        for (int i = 0; i < _hosts.Count; i++)
        {
            SegmentHost host = _hosts[i];
            try
            {
                long? size = await AskSizeAsync(host).ConfigureAwait(false);
                if (size > 0)
                    return size;
                isGone &= size is null;
            }
            catch (Exception e) when (!token.IsCancellationRequested)
            {
                isGone = false;
                GameLog.Info(LogModule.Network, $"Size probe via {host.Name} failed: {e.Message}");
            }

            // Reached only by a mirror that gave no size; the first one that does ends the search.
            host.RegisterFailure();
        }

        return isGone ? null : 0;
    }

    private async Task<long?> AskSizeAsync(SegmentHost host)
    {
        // Asks for one byte, because the Content-Range of a partial answer also states the full
        // size, as in "bytes 0-0/2500000". Reading only the headers avoids buffering the whole
        // file if a mirror ignores the range.
        using (var request = new HttpRequestMessage(HttpMethod.Get, host.Url) { Headers = { Range = new RangeHeaderValue(0, 0) } })
        using (HttpResponseMessage response = await http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, token).ConfigureAwait(false))
        {
            if (response.StatusCode == HttpStatusCode.NotFound)
                return null;
            if (response.StatusCode == HttpStatusCode.PartialContent)
            {
                host.UpdateWarmth(response);
                if (response.Content.Headers.ContentRange?.Length is > 0 and var length)
                    return length;
            }
        }

        // Second try, for a mirror that answered without a usable total. An error status here
        // gives 0, not null, even if it is 404.
        using (var request = new HttpRequestMessage(HttpMethod.Head, host.Url))
        using (HttpResponseMessage response = await http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, token).ConfigureAwait(false))
            return response.IsSuccessStatusCode ? response.Content.Headers.ContentLength ?? 0 : 0;
    }

    /// <summary>Whether an earlier run has left the complete file, as far as can be told.</summary>
    private async Task<bool> IsCompleteAsync(long total)
    {
        // An unfinished file also has its full size, so the size proves something only if no
        // sidecar exists. With piece hashes the answer is left to PrepareAsync, which checks each
        // piece.
        bool isThere = pieceHashes is null && !File.Exists(_sidecarPath) && new FileInfo(outputPath) is { Exists: true, Length: var length } && length == total;
        return isThere && (!hashVerify.IsValid || await SegmentHash.VerifyFileAsync(outputPath, hashVerify, token).ConfigureAwait(false));
    }

    private async Task<bool> RunWorkersAsync()
    {
        // Linked, so that one failed worker can stop the others while the caller's token stays
        // untouched.
        using var abort = CancellationTokenSource.CreateLinkedTokenSource(token);
        int workers = Math.Min(Math.Max(1, maxParallel), _pending.Count);
        bool[] ends = await Task.WhenAll(Enumerable.Range(0, workers).Select(_ => Work.RunIO(_ => RunWorkerAsync(abort)))).ConfigureAwait(false);
        // Workers swallow cancellations and return false; this check tells the caller's
        // cancellation from a failed download.
        token.ThrowIfCancellationRequested();
        return ends.All(static end => end);
    }

    /// <summary>Fetches pieces until the whole file has arrived. Returns false if it ends earlier.</summary>
    private async Task<bool> RunWorkerAsync(CancellationTokenSource abort)
    {
        // One buffer is enough, as a worker runs one fetch at a time.
        byte[] buffer = new byte[DownloadBufferSize];
        try
        {
            while (!abort.IsCancellationRequested)
            {
                if (_pending.TryDequeue(out int piece))
                {
                    if (await DownloadPieceAsync(piece, buffer, abort.Token).ConfigureAwait(false) == PieceOutcome.Failed)
                    {
                        // This piece has used up its attempts, so the file cannot be completed and
                        // the other workers need not go on.
                        await abort.CancelAsync().ConfigureAwait(false);
                        return false;
                    }
                }
                else if (!await TryStealAsync(buffer, abort.Token).ConfigureAwait(false))
                {
                    if (_state.AllDone)
                        return true;
                    // The timeout matters as well as the signal: a running fetch can become worth
                    // stealing just because time passes, without any fetch ending.
                    await _state.WaitForChangeAsync(StealPollMs, abort.Token).ConfigureAwait(false);
                }
            }
        }
        catch (OperationCanceledException)
        {
        }

        return false;
    }

    private async Task<PieceOutcome> DownloadPieceAsync(int piece, byte[] buffer, CancellationToken token)
    {
        // A budget for the piece, not a quota for each mirror: with 2 mirrors there are 6
        // attempts, with pauses of 1, 2, 3, 4 and 5 seconds between them.
        int attempts = PieceAttemptsPerHost * _hosts.Count;
        SegmentHost? avoid = null;
        for (int attempt = 1; attempt <= attempts; attempt++)
        {
            if (await _hosts.PickAsync(avoid, maxParallel, token).ConfigureAwait(false) is not { } host)
            {
                GameLog.Error(LogModule.Network, $"Piece {piece} of {outputPath}: every host is disabled");
                return PieceOutcome.Failed;
            }

            if (_state.BeginFetch(piece, host, token) is not { } fetch)
            {
                // A stolen fetch finished the piece between two attempts. RunFetchAsync will not
                // run, so the mirror must be given back here.
                _hosts.Release(host);
                return PieceOutcome.Done;
            }

            PieceOutcome outcome = await RunFetchAsync(piece, fetch, buffer, token).ConfigureAwait(false);
            if (outcome != PieceOutcome.Failed)
                return outcome;

            // Only a preference: PickAsync returns to this mirror if no other has a free slot.
            avoid = host;
            if (attempt < attempts)
                await Task.Delay(TimeSpan.FromMilliseconds(Math.Min(MaxPieceRetryDelayMs, 1000 * attempt)), time, token).ConfigureAwait(false);
        }

        return PieceOutcome.Failed;
    }

    /// <summary>Fetches a slow piece again, from the fastest free mirror. False if that is impossible, or would gain nothing.</summary>
    private async Task<bool> TryStealAsync(byte[] buffer, CancellationToken token)
    {
        // The reservation is tested last, so the earlier exits have nothing to release.
        if (DownloadThrottle.CapBinding || DownloadThrottle.ActiveConnections >= DownloadThrottle.MaxConnections || _hosts.TryReserveFastest(maxParallel) is not { } host)
            return false;

        // Example: 6 MB of an 8 MB piece are missing and arrive at 1 MB/s, so 6 seconds remain. A
        // mirror with 4 MB/s needs 2 seconds for the whole piece; 6 is more than 2 * 1.5, so the
        // steal is worth it.
        if (_state.TryClaimSteal(host, token, out int piece) is not { } fetch)
        {
            _hosts.Release(host);
            return false;
        }

        // The outcome is ignored: if the second fetch fails, the first is not stopped by it, and
        // its worker still answers for the piece.
        await RunFetchAsync(piece, fetch, buffer, token).ConfigureAwait(false);
        return true;
    }
}
