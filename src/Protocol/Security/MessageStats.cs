/*
 * Counts bytes and messages by message ID and direction, and logs them as rates. Callers report
 * traffic through AddRecBytes and AddSendBytes, which share Add, and call Tick regularly. Once ten
 * seconds have passed, Tick logs the text from Report and starts again from zero. While
 * NetworkConfigConst.IsStats is off, nothing is counted or logged.
 */
using System.Diagnostics;
using System.Text;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Lib;
using GServerSharedLibs.Logger;

namespace GServerSharedLibs.Message;

/// <summary>
/// For debugging: logs a link's traffic every ten seconds, with the messages that take the most of it. Not thread-safe: one for each network loop.
/// </summary>
public sealed class MessageStats
{
    private const int REPORT_INTERVAL_MS = 10_000, TOP_TYPES = 12;

    private readonly Stopwatch _stopwatch = new();
    private readonly Dictionary<uint, TypeCounter> _sent = [], _received = [];
    private long _recReliableBytes, _sentReliableBytes, _recUnreliableBytes, _sentUnreliableBytes;

    public int containerIndex;

    /// <summary>
    /// Shared by all instances. If it is null or returns null, the report shows the ID as a number.
    /// </summary>
    public static Func<uint, string>? TypeNameResolver { get; set; }

    public void AddRecBytes(int bytes, KcpChannel channel, uint messageId) => Add(_received, ref _recReliableBytes, ref _recUnreliableBytes, bytes, channel, messageId);

    public void AddSendBytes(int bytes, KcpChannel channel, uint messageId) => Add(_sent, ref _sentReliableBytes, ref _sentUnreliableBytes, bytes, channel, messageId);

    public void Tick()
    {
        if (!NetworkConfigConst.IsStats)
            return;

        if (!_stopwatch.IsRunning)
            _stopwatch.Start();
        if (_stopwatch.ElapsedMilliseconds < REPORT_INTERVAL_MS)
            return;

        // Tick can come late, so the rates divide by the time that really passed, not by ten
        // seconds.
        double seconds = _stopwatch.Elapsed.TotalSeconds;
        IService<LogService>.Instance.Info<MessageStats>(Report(seconds));
        // Counters and totals are cleared along with the restart, or the next rates would divide
        // old bytes by new time.
        _sent.Clear();
        _received.Clear();
        _recReliableBytes = _sentReliableBytes = _recUnreliableBytes = _sentUnreliableBytes = 0;
        _stopwatch.Restart();
    }

    internal string Report(double seconds)
    {
        var report = new StringBuilder($"Server [{containerIndex}] traffic over {seconds:F0}s");
        report.Append($" | reliable rec {Rate(_recReliableBytes)} sent {Rate(_sentReliableBytes)}");
        report.Append($" | unreliable rec {Rate(_recUnreliableBytes)} sent {Rate(_sentUnreliableBytes)}");
        Top("sent", _sent);
        Top("rec", _received);
        return report.ToString();

        // For example, 1,024,000 bytes in 10 seconds give 100.0 KB/s.
        string Rate(long bytes) => $"{bytes / 1024.0 / seconds:F1} KB/s";

        void Top(string direction, Dictionary<uint, TypeCounter> counters)
        {
            foreach ((uint id, TypeCounter counter) in counters.OrderByDescending(pair => pair.Value.Bytes).Take(TOP_TYPES))
            {
                string name = TypeNameResolver?.Invoke(id) ?? id.ToString();
                // The average is a whole number, rounded down: 1000 bytes in 3 messages give 333.
                report.Append($"\n    {direction} {name}: {counter.Count / seconds:F1} msg/s, {Rate(counter.Bytes)}, {counter.Bytes / Math.Max(1, counter.Count)} B avg");
            }
        }
    }

    private static void Add(Dictionary<uint, TypeCounter> counters, ref long reliable, ref long unreliable, int bytes, KcpChannel channel, uint messageId)
    {
        if (!NetworkConfigConst.IsStats)
            return;

        // A channel other than Reliable counts as unreliable.
        if (channel == KcpChannel.Reliable)
            reliable += bytes;
        else
            unreliable += bytes;
        if (!counters.TryGetValue(messageId, out TypeCounter? counter))
            counters.Add(messageId, counter = new TypeCounter());
        counter.Count++;
        counter.Bytes += bytes;
    }

    /// <summary>
    /// A class, so that Add changes the counter that the dictionary holds; a struct would be
    /// changed only as a copy.
    /// </summary>
    private sealed class TypeCounter
    {
        public long Count, Bytes;
    }
}
