using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// Output to the sound card. A thread of its own keeps 40 ms queued, enough to bridge a garbage collection. Without a card, time passes
/// silently, and the thread tries again to open one.
/// </summary>
internal sealed class StreamOutput(ISoundCard card) : IAudioOutput
{
    private const int TargetLatency = 4 * Mixer.BlockLength;

    /// <summary>
    /// In seconds. A card that accepts nothing for this long is treated as gone. PulseAudio's dummy, which stands in where there
    /// is no card, takes up to two seconds before it begins.
    /// </summary>
    private const double StallTimeoutSeconds = 3;

    /// <summary>Seconds between two attempts to open a card. The delay grows: a machine without a card seldom gets one.</summary>
    private const double FirstPause = 2, MaxRetryDelay = 20;

    private static readonly TimeSpan Rest = TimeSpan.FromMilliseconds(5);

    private readonly float[] _block = new float[Mixer.BlockSamples];
    private readonly ManualResetEventSlim _end = new();
    private IAudioSource? _source;
    private Thread? _thread;
    private BlockClock _silence;
    private bool _isOpen, _isReported;
    private double _last, _lastPlayed, _nextTry, _pause = FirstPause;
    private volatile CardState _state;
    private volatile string? _problem;

    /// <summary>A card that could not be opened must be renewed by the main thread before the next attempt.</summary>
    private enum CardState { Fresh, Failed, Renewing }

    public string? Problem => _problem;

    public void Start(IAudioSource source)
    {
        _source = source;
        _thread = new Thread(Run) { Name = "Sound", IsBackground = true, Priority = ThreadPriority.AboveNormal };
        _thread.Start();
    }

    public void Advance(double seconds)
    {
        if (_state != CardState.Renewing)
            return;

        card.Renew();
        _state = CardState.Fresh;
    }

    public void Dispose()
    {
        _end.Set();
        if (_thread?.Join(TimeSpan.FromSeconds(2)) != false)
            card.Dispose();
    }

    /// <summary>One iteration of the thread: queues samples for the card, or advances time silently.</summary>
    /// <param name="source">Source of the samples.</param>
    /// <param name="now">In seconds, of any clock.</param>
    internal void Feed(IAudioSource source, double now)
    {
        if (!_isOpen && now >= _nextTry)
        {
            if (_state == CardState.Fresh)
                Open(now);
            else
                _state = CardState.Renewing;
        }

        if (_isOpen && !Supply(source, now))
        {
            card.Close();
            _isOpen = false;
            _nextTry = now;

            // Make up for the time since the device last played, or sounds would end too late.
            _last = _lastPlayed;
            EngineLog.Warning("The sound device is gone. The game goes on without sound until there is another one.");
        }

        if (!_isOpen)
        {
            // The clock may include hours in which a laptop has slept. Sounds must not advance by all of that.
            for (int blocks = _silence.Advance(Math.Min(now - _last, StallTimeoutSeconds)); blocks > 0; blocks--)
                source.Skip();
        }

        _last = now;
    }

    private void Run()
    {
        long start = Stopwatch.GetTimestamp();
        try
        {
            do
                Feed(_source!, Stopwatch.GetElapsedTime(start).TotalSeconds);
            while (!_end.Wait(Rest));
        }
        catch (Exception e)
        {
            _problem = e.Message;
            EngineLog.Error($"Sound ends here: {e.Message}", e);
        }
    }

    private void Open(double now)
    {
        string? problem = _problem = card.Open();
        _isOpen = problem is null;
        _lastPlayed = now;
        _nextTry = now + _pause;
        _pause = _isOpen ? FirstPause : Math.Min(_pause * 2, MaxRetryDelay);
        if (!_isOpen)
            _state = CardState.Failed;
        if (problem is not null && !_isReported)
            EngineLog.Warning($"There is no sound: {problem}. The game goes on without.");
        _isReported = problem is not null;
    }

    private bool Supply(IAudioSource source, double now)
    {
        int waiting = card.Waiting;
        if (waiting < 0)
            return false;
        if (waiting >= TargetLatency)
            return now - _lastPlayed < StallTimeoutSeconds;

        for (; waiting < TargetLatency; waiting += Mixer.BlockLength)
        {
            source.Fill(_block);
            if (!card.Play(_block))
                return false;
        }

        _lastPlayed = now;
        return true;
    }
}
