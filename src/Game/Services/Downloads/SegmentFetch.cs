namespace Vantrel.Core;

/// <summary>One attempt to fetch one piece from one mirror.</summary>
public sealed class SegmentFetch
{
    private const double RateWindowSec = 2;

    private readonly TimeProvider _time;
    private long _windowStart, _windowBytes, _previousTicks, _previousBytes;

    public SegmentFetch(SegmentHost host, CancellationToken parent, TimeProvider time)
    {
        _time = time;
        Host = host;
        // Never dispose of this source: another thread may cancel it when the piece is finished, even after this fetch has ended.
        Cts = CancellationTokenSource.CreateLinkedTokenSource(parent);
        Token = Cts.Token;
        StartedAt = _windowStart = time.GetTimestamp();
    }

    public SegmentHost Host { get; }

    /// <summary>Stops this fetch alone.</summary>
    public CancellationTokenSource Cts { get; }
    public CancellationToken Token { get; }
    public long StartedAt { get; }
    public long Written { get; private set; }

    /// <summary>Time spent waiting for the network, not for the disk or the throttle.</summary>
    public long SocketTicks { get; private set; }
    public double SocketSeconds => (double)SocketTicks / _time.TimestampFrequency;

    public double AgeSeconds(long now) => _time.GetElapsedTime(StartedAt, now).TotalSeconds;

    /// <summary>Counts received bytes. Only the piece table calls this, under its lock.</summary>
    public void Advance(int bytes, long socketTicks)
    {
        Written += bytes;
        SocketTicks += socketTicks;
        _windowBytes += bytes;
        long now = _time.GetTimestamp();
        if (_time.GetElapsedTime(_windowStart, now).TotalSeconds < RateWindowSec)
            return;

        (_previousTicks, _previousBytes) = (now - _windowStart, _windowBytes);
        (_windowStart, _windowBytes) = (now, 0);
    }

    /// <summary>Bytes a second over the last moments. Falls while no data arrives.</summary>
    public double LiveRate(long now)
    {
        long span = _previousTicks + (now - _windowStart);
        return span < 1 ? 0 : (double)(_previousBytes + _windowBytes) * _time.TimestampFrequency / span;
    }
}
