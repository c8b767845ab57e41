using System.Net;

namespace Vantrel.Server;

/// <summary>Tells the operator which limits keep players out, who only see that it does not work: once an hour for each address and setting.</summary>
public sealed class LimitLog(TimeProvider time, ILogger<LimitLog> log)
{
    private static readonly TimeSpan Pause = TimeSpan.FromHours(1);

    private readonly Pauses<(ulong Home, string Setting)> _told = new(atOnce: 1);

    /// <param name="setting">What would allow more.</param>
    public void Tell(IPAddress address, string setting)
    {
        if (_told.TryAdd((HomeNetwork.Of(address), setting), time.SteadyNow(), Pause))
            log.LogWarning("Somebody at {Address} is refused: all there together may use no more than {Setting} allows. A larger value lets them in.", address, setting);
    }
}
