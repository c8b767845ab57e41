using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// The sound card. A thread of its own keeps it supplied for 40 ms ahead, enough to ride over a garbage collection. While there
/// is no card, or none any more, time passes silently, and it is tried again.
/// </summary>
internal sealed class StreamOutput(ISoundCard card) : IAudioOutput
{
    private const int TargetLatency = 4 * Mixer.BlockLength;

    /// <summary>
    /// In seconds. A card that takes nothing for so long is as good as gone. PulseAudio's dummy, which stands in where there is no
    /// card, lets up to two pass before it begins.
    /// </summary>
    private const double StallTimeoutSeconds = 3;

    /// <summary>Seconds between two tries, fewer and fewer of them: a machine without a card seldom gets one.</summary>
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

    /// <summary>What could not be opened has to be renewed by the game's thread before the next try.</summary>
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

    /// <summary>One round of the thread: gives the card what it needs, or lets the time pass.</summary>
    /// <param name="source">What is to be heard.</param>
    /// <param name="now">In seconds, on any clock.</param>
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

            // Time has passed all the same, or sounds would never end.
            _last = _lastPlayed;
            EngineLog.Warning("The sound device is gone. The game goes on without sound until there is another one.");
        }

        if (!_isOpen)
        {
            // The clock may count the night that a laptop has slept. No sound waits for that to pass.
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
