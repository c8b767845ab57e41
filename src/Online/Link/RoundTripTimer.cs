namespace Frontend.Runtime.KcpClientManager;

/// <summary>
/// How far away a server is, by this game's own clock. What the game knows of the server's clock runs ahead once the picture has stood still.
/// </summary>
public sealed class RoundTripTimer
{
    /// <summary>Those under way, by the time that stands in them.</summary>
    private readonly Queue<(double ClientTime, float SentAt)> _pending = new();

    /// <summary>One way, in seconds.</summary>
    public double Ping { get; private set; }

    /// <summary>When the last one went out that was answered, in real time. The server has answered all that was said before, too.</summary>
    public float LastAckedSentAt { get; private set; }

    public void OnSent(double clientTime) => _pending.Enqueue((clientTime, GameTime.RealNow));

    public void OnAnswered(double clientTime)
    {
        // A line that has ended leaves some without an answer.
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
