/*
 * Decides for each incoming message whether its connection may still send, by message count and by
 * bytes. TryConsume finds or creates the connection's bucket, refills it for the time since the
 * last call, then either takes the cost or counts a violation. The caller supplies the clock, ends
 * the connection when told to, and calls Remove afterwards.
 */
using System.Collections.Concurrent;

namespace GServerSharedLibs.Message;

/// <summary>Token bucket for the messages and bytes of each connection. Thread-safe.</summary>
/// <param name="messagesPerSecond">0 for no limit. The same holds for the bytes.</param>
public sealed class ConnectionRateLimiter(double messagesPerSecond, double bytesPerSecond, double burstSeconds, int violationsBeforeDrop)
{
    private readonly ConcurrentDictionary<int, Bucket> _buckets = new();
    private readonly double _messageBurst = messagesPerSecond * burstSeconds, _byteBurst = bytesPerSecond * burstSeconds;
    private readonly bool _limitMessages = messagesPerSecond > 0, _limitBytes = bytesPerSecond > 0;

    public bool IsEnabled => _limitMessages || _limitBytes;

    /// <param name="nowTicks">Time in steps of 100 ns.</param>
    /// <param name="isToDrop">Whether the connection has been refused so often that it should end.</param>
    public bool TryConsume(int connectionId, int bytes, long nowTicks, out bool isToDrop)
    {
        isToDrop = false;
        if (!IsEnabled)
            return true;

        // A new connection starts with a full bucket: at 10 messages a second and a burst of 2
        // seconds, it can send 20 at once.
        Bucket bucket = _buckets.GetOrAdd(connectionId, _ => new Bucket { Messages = _messageBurst, Bytes = _byteBurst, LastRefillTicks = nowTicks });
        lock (bucket)
        {
            double seconds = (nowTicks - bucket.LastRefillTicks) / (double)TimeSpan.TicksPerSecond;
            // Threads may get the lock in another order than their times; an older time then
            // refills nothing and does not turn the clock back.
            if (seconds > 0)
            {
                bucket.LastRefillTicks = nowTicks;
                bucket.Messages = Math.Min(_messageBurst, bucket.Messages + seconds * messagesPerSecond);
                bucket.Bytes = Math.Min(_byteBurst, bucket.Bytes + seconds * bytesPerSecond);
            }

            // Both limits are checked before anything is taken, so a refused message costs no
            // tokens.
            if (_limitMessages && bucket.Messages < 1 || _limitBytes && bucket.Bytes < bytes)
            {
                isToDrop = ++bucket.Violations >= violationsBeforeDrop;
                return false;
            }

            bucket.Messages--;
            bucket.Bytes -= bytes;
            // Each accepted message cancels one earlier violation, so occasional bursts do not add
            // up to a drop.
            bucket.Violations = Math.Max(0, bucket.Violations - 1);
            return true;
        }
    }

    /// <summary>
    /// Without this, the bucket would stay, and a later connection with the same id would inherit
    /// its tokens and violations.
    /// </summary>
    public void Remove(int connectionId) => _buckets.TryRemove(connectionId, out _);

    private sealed class Bucket
    {
        public double Messages, Bytes;
        public long LastRefillTicks;
        public int Violations;
    }
}
