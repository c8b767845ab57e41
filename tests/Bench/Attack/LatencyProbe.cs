using System.Diagnostics;
using Network.Common;
using Vantrel.Tests;

namespace Vantrel.Bench.Attack;

/// <summary>An honest player's connection that measures the latency of its heartbeats.</summary>
internal sealed class LatencyProbe : IDisposable
{
    private const double Interval = 50;

    private readonly UdpTestClient _line;
    private readonly Thread _thread;
    private readonly List<double> _delays = [];
    private readonly ManualResetEventSlim _end = new();

    public LatencyProbe(UdpTestClient line)
    {
        _line = line;

        // Do not count the first heartbeats, which would measure the warm-up of the runtime.
        for (int i = 0; i < 40; i++)
            line.Ask<RspHeartBeat>(new CmdHeartBeat());
        _thread = new Thread(Watch) { IsBackground = true };
        _thread.Start();
    }

    /// <summary>Whether the server has disconnected this player, or no longer answers.</summary>
    public bool IsLost { get; private set; }

    /// <returns>The latency in milliseconds for each moment at which a heartbeat was due.</returns>
    public List<double> End()
    {
        _end.Set();
        _thread.Join();
        return _delays;
    }

    public void Dispose()
    {
        End();
        _line.Dispose();
        _end.Dispose();
    }

    private void Watch()
    {
        double delay = Interval;
        while (!IsLost && !_end.Wait((int)Math.Max(0, Interval - delay)))
        {
            long start = Stopwatch.GetTimestamp();
            try
            {
                _line.Ask<RspHeartBeat>(new CmdHeartBeat());
                IsLost = _line.HasEnded;
            }
            catch (TimeoutException)
            {
                IsLost = true;
            }

            // Correction for coordinated omission: heartbeats that were due meanwhile would have waited as well.
            delay = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            for (double late = delay; late > 0; late -= Interval)
                _delays.Add(late);
        }
    }
}
