/*
 * Runs one endless loop per server, started by the constructor: measure, update the label and the
 * dot, pause. Both loops pass the same token to their waits, and Stop cancels it. A cancelled
 * source cannot be reset here, so measuring again takes a new instance.
 */
using System.Net.NetworkInformation;
using Avalonia.Controls;
using Avalonia.Controls.Shapes;
using Avalonia.Media;
using Avalonia.Media.Immutable;

namespace Vantrel.Core;

/// <summary>Shows the ping to both servers and keeps it up to date, once the player has agreed to contact them.</summary>
internal sealed class ServerPings
{
    /// <summary>
    /// The pause follows the measurement, so a round without an answer lasts up to the timeout plus
    /// this interval.
    /// </summary>
    private const float Interval = 5;
    private static readonly TimeSpan Timeout = TimeSpan.FromSeconds(3);
    private static readonly IBrush
        GoodPing = Brush(0.31f, 0.78f, 0.31f, 1), FairPing = Brush(0.85f, 0.75f, 0.2f, 1), BadPing = Brush(0.85f, 0.3f, 0.3f, 1), NoReply = Brush(0.4f, 0.4f, 0.43f, 0.4f);

    private readonly CancellationTokenSource _end = new();

    public ServerPings(LoginCard_ViewBinding view)
    {
        // The labels are tied to positions in Servers.All: reordering that list would show a ping
        // under the wrong name.
        RunAsync(Servers.All[0], view.SingaporePingLabel, view.SingaporePingDot).Forget("Measuring the way to the server");
        RunAsync(Servers.All[1], view.HongkongPingLabel, view.HongkongPingDot).Forget("Measuring the way to the server");
    }

    public void Stop() => _end.Cancel();

    /// <summary>
    /// Upper bounds are exclusive: 99 is good, 100 and 199 are fair, 200 is bad.
    /// </summary>
    internal static IBrush ColorOf(long? milliseconds) => milliseconds switch { null => NoReply, < 100 => GoodPing, < 200 => FairPing, _ => BadPing };

    /// <summary>
    /// Takes channels from 0 to 1 and cuts off the fraction, so 0.31 becomes 79. Color expects
    /// alpha first.
    /// </summary>
    private static IBrush Brush(float r, float g, float b, float a) => new ImmutableSolidColorBrush(new Avalonia.Media.Color((byte)(a * 255), (byte)(r * 255), (byte)(g * 255), (byte)(b * 255)));

    private async Task RunAsync(ServerEntry server, TextBlock label, Ellipse dot)
    {
        while (true)
        {
            // Consent is checked in each round, so an agreement given later takes effect without a
            // restart. Until then nothing is sent and the label shows dashes.
            long? time = PrivacyPromptCtrl.NeedsConsentFor(server) ? null : await Work.RunIO(token => PingAsync(server.lobbyHost, token), _end.Token);
            label.Text = time is { } known ? $"{known}ms" : "---";
            dot.Fill = ColorOf(time);
            await Frame.DelayReal(Interval, _end.Token);
        }
    }

    /// <summary>Returns the ping in milliseconds; null without an answer, or if the system or a network blocks pings.</summary>
    private static async Task<long?> PingAsync(string host, CancellationToken token)
    {
        // Only these two failures count as no answer and let the loop go on; a cancellation passes
        // through and ends it.
        try
        {
            using var ping = new Ping();
            PingReply reply = await ping.SendPingAsync(host, Timeout, cancellationToken: token).ConfigureAwait(false);
            return reply.Status == IPStatus.Success ? reply.RoundtripTime : null;
        }
        catch (Exception e) when (e is PingException or PlatformNotSupportedException)
        {
            return null;
        }
    }
}
