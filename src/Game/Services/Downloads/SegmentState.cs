namespace Vantrel.Core;

/// <summary>
/// The pieces of one transfer: which are in the file, which are being fetched, and the total progress. Any thread. The next run can
/// resume the transfer.
/// </summary>
public sealed partial class SegmentState(string path, string sidecarPath, long total, int pieceSize, int pieceCount, uint[]? pieceHashes, TimeProvider time)
{
    private const int WriteBufferSize = 131072;

    /// <summary>Seconds before a slow piece may be fetched a second time, and how many times faster that must be.</summary>
    private const double StealGraceSec = 3, StealEtaRatio = 1.5;

    /// <summary>Lock for the state. Must be taken before <see cref="_sidecarGate"/>, and not be held across an await.</summary>
    private readonly Lock _gate = new();
    private readonly SemaphoreSlim _changed = new(0);
    private readonly bool[] _done = new bool[pieceCount];
    private readonly Dictionary<int, List<SegmentFetch>> _inFlight = [];
    private int _waiters;

    /// <summary>Bytes of the finished pieces, and those that the furthest fetch of each other piece has received.</summary>
    private long _doneBytes, _flightBytes;

    public string Path => path;
    public long Total => total;
    public int PieceSize => pieceSize;
    public int PieceCount => pieceCount;
    public uint[]? PieceHashes => pieceHashes;

    public bool AllDone
    {
        get
        {
            lock (_gate)
                return _doneBytes >= total;
        }
    }

    public long EstimateDownloaded
    {
        get
        {
            lock (_gate)
                return _doneBytes + _flightBytes;
        }
    }

    public long PieceLength(int piece) => Math.Min(pieceSize, total - (long)pieceSize * piece);

    public bool IsDone(int piece)
    {
        lock (_gate)
            return _done[piece];
    }

    /// <summary>Opens the file for writing from an offset. Several streams may write at once.</summary>
    public FileStream OpenForWrite(long offset)
    {
        var stream = new FileStream(path, new FileStreamOptions
        {
            Access = FileAccess.Write,
            Mode = FileMode.Open,
            Share = FileShare.ReadWrite,
            BufferSize = WriteBufferSize,
            Options = FileOptions.Asynchronous
        });
        stream.Seek(offset, SeekOrigin.Begin);
        return stream;
    }

    /// <summary>Begins to fetch a piece; null if the file has it already. The caller ends the fetch with <see cref="EndFetch"/>.</summary>
    public SegmentFetch? BeginFetch(int piece, SegmentHost host, CancellationToken parent)
    {
        lock (_gate)
            return _done[piece] ? null : BeginFetchLocked(piece, host, parent);
    }

    /// <summary>Returns the bytes of the whole file that have arrived.</summary>
    public long ReportProgress(int piece, SegmentFetch fetch, int read, long socketTicks)
    {
        lock (_gate)
        {
            if (_inFlight.TryGetValue(piece, out List<SegmentFetch>? fetches))
            {
                long before = FurthestLocked(fetches);
                fetch.Advance(read, socketTicks);
                _flightBytes += FurthestLocked(fetches) - before;
            }
            else
            {
                fetch.Advance(read, socketTicks);
            }

            return _doneBytes + _flightBytes;
        }
    }

    public void EndFetch(int piece, SegmentFetch fetch)
    {
        bool isAwaited;
        lock (_gate)
        {
            if (_inFlight.TryGetValue(piece, out List<SegmentFetch>? fetches))
            {
                long before = FurthestLocked(fetches);
                fetches.Remove(fetch);
                if (fetches.Count == 0)
                    _inFlight.Remove(piece);
                _flightBytes += FurthestLocked(fetches) - before;
            }

            isAwaited = _waiters > 0;
        }

        if (isAwaited)
            _changed.Release();
    }

    /// <summary>Marks a piece as written, and stops other fetches of it.</summary>
    public void MarkDone(int piece)
    {
        List<SegmentFetch>? fetches;
        (byte[] Bytes, long Seq)? sidecar;
        lock (_gate)
        {
            if (_done[piece])
                return;

            _done[piece] = true;
            _doneBytes += PieceLength(piece);
            if (_inFlight.Remove(piece, out fetches))
                _flightBytes -= FurthestLocked(fetches);
            sidecar = pieceHashes is null ? (BuildSidecarLocked(), ++_sidecarSeq) : null;
        }

        if (sidecar is { } image)
            WriteSidecar(image.Bytes, image.Seq, required: false);
        foreach (SegmentFetch fetch in fetches ?? [])
            fetch.Cts.Cancel();
    }

    /// <summary>Completes when a fetch has ended, or after the timeout.</summary>
    public async Task WaitForChangeAsync(int timeoutMs, CancellationToken token)
    {
        lock (_gate)
            _waiters++;

        try
        {
            await _changed.WaitAsync(timeoutMs, token).ConfigureAwait(false);
        }
        finally
        {
            lock (_gate)
                _waiters--;
        }
    }

    /// <summary>
    /// Work stealing: finds the piece that gains most if this mirror fetches it again from its start, and begins that fetch. Null and -1 if
    /// none is worth it.
    /// </summary>
    public SegmentFetch? TryClaimSteal(SegmentHost thief, CancellationToken parent, out int piece)
    {
        piece = -1;
        double thiefRate = thief.Rate, best = 0;
        if (thiefRate <= 0)
            return null;

        long now = time.GetTimestamp();
        lock (_gate)
        {
            foreach ((int candidate, List<SegmentFetch> fetches) in _inFlight)
            {
                long length = PieceLength(candidate);
                if (fetches is not [var fetch] || fetch.AgeSeconds(now) < StealGraceSec || fetch.Written >= length)
                    continue;

                double live = fetch.LiveRate(now), thiefTime = length / thiefRate;
                double eta = live <= 0 ? double.PositiveInfinity : (length - fetch.Written) / live;
                if (eta > thiefTime * StealEtaRatio && eta - thiefTime > best)
                    (piece, best) = (candidate, eta - thiefTime);
            }

            return piece < 0 ? null : BeginFetchLocked(piece, thief, parent);
        }
    }

    private static long FurthestLocked(List<SegmentFetch> fetches)
    {
        long furthest = 0;
        foreach (SegmentFetch fetch in fetches)
            furthest = Math.Max(furthest, fetch.Written);
        return furthest;
    }

    private SegmentFetch BeginFetchLocked(int piece, SegmentHost host, CancellationToken parent)
    {
        var fetch = new SegmentFetch(host, parent, time);
        if (!_inFlight.TryGetValue(piece, out List<SegmentFetch>? fetches))
            _inFlight.Add(piece, fetches = new List<SegmentFetch>(2));
        fetches.Add(fetch);
        return fetch;
    }
}
