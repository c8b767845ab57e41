/*
 * Carries out one ranged GET for a piece, writes the body into the output file at the piece's
 * offset, and reports how that ended. RunFetchAsync serves first fetches and stolen ones alike; it
 * expects a mirror already reserved in _hosts and a fetch already begun in _state, and gives both
 * back. One FetchPieceAsync overload sorts exceptions into cancellations and failure reasons, the
 * other does the exchange, the disk write and the hash check. A piece is marked done only after
 * these have passed.
 */
using System.Net;
using System.Net.Http.Headers;

namespace Vantrel.Core;

// One attempt to fetch a piece from a mirror.
public sealed partial class SegmentedTransfer
{
    private const int ReadIdleTimeoutMs = 30000, ReArmIdleSec = 5;
    private static readonly string IdleTimeoutReason = $"no data for {ReadIdleTimeoutMs / 1000}s";

    /// <summary>Releases the fetch, its mirror and its connection, however the fetch ends.</summary>
    private async Task<PieceOutcome> RunFetchAsync(int piece, SegmentFetch fetch, byte[] buffer, CancellationToken token)
    {
        SegmentHost host = fetch.Host;
        bool isConnected = false;
        try
        {
            // Waiting on fetch.Token ends the wait if a rival fetch completes the piece. The flag
            // lets the finally block return only a connection that was really acquired.
            await DownloadThrottle.AcquireConnectionAsync(fetch.Token).ConfigureAwait(false);
            isConnected = true;
            if (await FetchPieceAsync(piece, fetch, buffer).ConfigureAwait(false) is { } reason)
            {
                host.RegisterFailure();
                GameLog.Info(LogModule.Network, $"Piece {piece} via {host.Name} failed: {reason}");
                return PieceOutcome.Failed;
            }

            host.RecordThroughput(fetch.Written, fetch.SocketSeconds);
            host.RegisterSuccess();
            return PieceOutcome.Done;
        }
        catch (OperationCanceledException) when (!token.IsCancellationRequested)
        {
            // The fetch was cancelled but the worker was not. If the piece is done, a rival won:
            // the measured speed still counts, but neither a success nor a failure is registered.
            if (!_state.IsDone(piece))
                return PieceOutcome.Failed;

            host.RecordThroughput(fetch.Written, fetch.SocketSeconds);
            return PieceOutcome.Lost;
        }
        finally
        {
            if (isConnected)
                DownloadThrottle.ReleaseConnection();
            _state.EndFetch(piece, fetch);
            _hosts.Release(host);
        }
    }

    /// <summary>Fetches a piece. Returns null on success, else the reason for the failure.</summary>
    private async Task<string?> FetchPieceAsync(int piece, SegmentFetch fetch, byte[] buffer)
    {
        using var idle = new CancellationTokenSource(TimeSpan.FromMilliseconds(ReadIdleTimeoutMs), time);
        using var idleOrStopped = CancellationTokenSource.CreateLinkedTokenSource(fetch.Token, idle.Token);
        try
        {
            return await FetchPieceAsync(piece, fetch, buffer, idle, idleOrStopped.Token).ConfigureAwait(false);
        }
        catch (Exception e) when (fetch.Token.IsCancellationRequested)
        {
            // Tested before the idle timeout, because an aborted request can also surface as an
            // I/O error. As a cancellation it does not count against the mirror.
            throw new OperationCanceledException(e.Message, e, fetch.Token);
        }
        catch (Exception) when (idle.IsCancellationRequested)
        {
            return IdleTimeoutReason;
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            return e.Message;
        }
    }

    private async Task<string?> FetchPieceAsync(int piece, SegmentFetch fetch, byte[] buffer, CancellationTokenSource idle, CancellationToken idleOrStopped)
    {
        // Range ends are inclusive. With 2500000 bytes in pieces of 1048576, piece 2 starts at
        // 2097152, has 402848 bytes and ends at 2499999.
        long start = (long)_state.PieceSize * piece, expected = _state.PieceLength(piece), end = start + expected - 1;
        using var request = new HttpRequestMessage(HttpMethod.Get, fetch.Host.Url) { Headers = { Range = new RangeHeaderValue(start, end) } };
        long armed = time.GetTimestamp();
        using HttpResponseMessage response = await http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, idleOrStopped).ConfigureAwait(false);
        // Adds the wait for the headers to the socket time without adding bytes, so a mirror's
        // latency lowers its measured rate.
        _state.ReportProgress(piece, fetch, 0, time.GetTimestamp() - armed);
        fetch.Host.UpdateWarmth(response);
        if (response.StatusCode != HttpStatusCode.PartialContent)
            return $"status {(int)response.StatusCode} instead of 206";
        // A mirror may leave the total size open, but if it states one, it must match: pieces of
        // different files must not be mixed.
        if (response.Content.Headers.ContentRange is not { } range || range.From != start || range.To != end || range.Length is { } length && length != _state.Total)
            return $"content-range mismatch: {response.Content.Headers.ContentRange}";

        long written = 0;
        await using (Stream body = await response.Content.ReadAsStreamAsync(idleOrStopped).ConfigureAwait(false))
        await using (FileStream file = _state.OpenForWrite(start))
        {
            while (written < expected)
            {
                long began = time.GetTimestamp();
                // Re-arms the timer at most every 5 seconds instead of on each read. A read that
                // begins 4.9 seconds after the last arming therefore gets about 25 seconds, not
                // 30.
                if (time.GetElapsedTime(armed, began).TotalSeconds >= ReArmIdleSec)
                {
                    idle.CancelAfter(ReadIdleTimeoutMs);
                    armed = began;
                }

                // Never asks for more than the piece still lacks, so an overlong body cannot run
                // into the next piece.
                int read = await body.ReadAsync(buffer.AsMemory(0, (int)Math.Min(buffer.Length, expected - written)), idleOrStopped).ConfigureAwait(false);
                // Taken before the throttle and the disk write, so that neither makes the mirror
                // look slow.
                long waited = time.GetTimestamp() - began;
                if (read == 0)
                    break;

                await DownloadThrottle.Transfer.AcquireAsync(read, fetch.Token).ConfigureAwait(false);
                await file.WriteAsync(buffer.AsMemory(0, read), fetch.Token).ConfigureAwait(false);
                written += read;
                DownloadThrottle.ReportTransferred(read);
                Interlocked.Exchange(ref _downloadedBytes, _state.ReportProgress(piece, fetch, read, waited));
            }

            await file.FlushAsync(fetch.Token).ConfigureAwait(false);
        }

        // The mirror has done its part; a slow hash check must not be reported as an idle timeout.
        idle.CancelAfter(Timeout.Infinite);
        if (written != expected)
            return $"short body {written}/{expected}";
        if (_state.PieceHashes is { } hashes && !await HasHashAsync(start, expected, hashes[piece], fetch.Token).ConfigureAwait(false))
            return "piece hash mismatch";

        // Needs the streams closed and the hash checked, since a resumed run may skip this piece.
        // It also cancels this fetch's own token, so nothing after it may wait on that token.
        _state.MarkDone(piece);
        Interlocked.Exchange(ref _downloadedBytes, _state.EstimateDownloaded);
        return null;
    }

    private async Task<bool> HasHashAsync(long start, long length, uint expected, CancellationToken token)
    {
        await using FileStream written = SegmentHash.OpenForRead(outputPath);
        return await SegmentHash.ComputeAsync(written, start, length, token).ConfigureAwait(false) == expected;
    }
}
