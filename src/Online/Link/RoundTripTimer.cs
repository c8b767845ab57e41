namespace Frontend.Runtime.KcpClientManager;

/// <summary>
/// Measures the round-trip time to a server with this game's own clock, not with its estimate of the server's clock, which runs ahead after a
/// long frame.
/// </summary>
public sealed class RoundTripTimer
{
    /// <summary>Unanswered heartbeats, identified by the time in them.</summary>
    private readonly Queue<(double ClientTime, float SentAt)> _pending = new();

    /// <summary>Half the round-trip time, in seconds.</summary>
    public double Ping { get; private set; }

    /// <summary>Real time at which the last answered heartbeat was sent. The server has also handled all earlier reliable messages.</summary>
    public float LastAckedSentAt { get; private set; }

    public void OnSent(double clientTime) => _pending.Enqueue((clientTime, GameTime.RealNow));

    public void OnAnswered(double clientTime)
    {
        // Skip older heartbeats: those of a lost connection are never answered.
        while (_pending.TryDequeue(out (double ClientTime, float SentAt) beat))
        {
            if (beat.ClientTime != clientTime)
                continue;

            LastAckedSentAt = beat.SentAt;
            Ping = (GameTime.RealNow - beat.SentAt) * 0.5;
            return;
        }
    }
}
