using System.Globalization;
using System.Net;
using System.Threading.RateLimiting;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Connections.Features;
using Microsoft.AspNetCore.HttpOverrides;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Limits how many connections one subnet may open and hold. Connections are counted before the TLS handshake, which mostly costs more than the
/// requests, and even if no request follows.
/// </summary>
internal sealed class ConnectionLimits : IDisposable
{
    /// <summary>Longest time that a new connection waits: games time out after that.</summary>
    private const int MaxWaitSeconds = 10;
    private const int SecondsAtOnce = 40;

    /// <summary>
    /// Speed at which a burst of connections is accepted, as a multiple of the usual rate. Thousands at the same moment would hold up
    /// everybody else.
    /// </summary>
    private const int BurstFactor = 5;

    private readonly LimitLog _limits;
    private readonly ForwardedHeadersOptions _proxies;
    private readonly string _heldSetting;
    private readonly PartitionedRateLimiter<ulong> _open, _new;

    public ConnectionLimits(IOptions<WebSettings> settings, IOptions<ForwardedHeadersOptions> proxies, LimitLog limits)
    {
        _limits = limits;
        _proxies = proxies.Value;
        WebSettings web = settings.Value;

        // Let one subnet use at most half of the handles: without free ones, the server could open neither files nor its database.
        int halfOfHandles = FindMostHandles() / 2;
        (int most, _heldSetting) = web.ConnectionsPerAddress <= halfOfHandles
            ? (web.ConnectionsPerAddress, "Web:ConnectionsPerAddress")
            : (halfOfHandles, "of open files (ulimit -n)");
        _open = PartitionedRateLimiter.Create<ulong, ulong>(subnet => RateLimitPartition.GetConcurrencyLimiter(subnet, _ => new ConcurrencyLimiterOptions { PermitLimit = most }));
        _new = PartitionedRateLimiter.CreateChained(
            LimitRate(web.ConnectionsPerSecond, atOnce: web.ConnectionsPerSecond * SecondsAtOnce, mostWaiting: web.ConnectionsPerSecond * MaxWaitSeconds),
            LimitRate(web.ConnectionsPerSecond * BurstFactor, atOnce: web.ConnectionsPerSecond * BurstFactor, mostWaiting: int.MaxValue));
    }

    public async Task LimitAsync(ConnectionContext connection, ConnectionDelegate next)
    {
        // Do not limit this machine and proxies: a proxy carries the requests of many clients, which have limits of their own.
        if (connection.RemoteEndPoint is not IPEndPoint { Address: var address } || IsProxy(address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address))
        {
            await next(connection);
            return;
        }

        ulong subnet = ClientSubnet.Of(address);
        using RateLimitLease place = _open.AttemptAcquire(subnet);
        if (!place.IsAcquired)
        {
            _limits.Warn(subnet, _heldSetting);
            return;
        }

        try
        {
            // The wait ends if the client hangs up, or the server stops.
            using var gone = CancellationTokenSource.CreateLinkedTokenSource(connection.ConnectionClosed,
                connection.Features.Get<IConnectionLifetimeNotificationFeature>()?.ConnectionClosedRequested ?? default);
            using RateLimitLease turn = await _new.AcquireAsync(subnet, cancellationToken: gone.Token);
            if (!turn.IsAcquired)
            {
                _limits.Warn(subnet, "Web:ConnectionsPerSecond");
                return;
            }
        }
        catch (OperationCanceledException)
        {
            return;
        }

        await next(connection);
    }

    public void Dispose()
    {
        _open.Dispose();
        _new.Dispose();
    }

    private static PartitionedRateLimiter<ulong> LimitRate(int perSecond, int atOnce, int mostWaiting) =>
        PartitionedRateLimiter.Create<ulong, ulong>(subnet => RateLimitPartition.GetTokenBucketLimiter(subnet, _ => new TokenBucketRateLimiterOptions
        {
            TokenLimit = atOnce,
            TokensPerPeriod = 1,
            ReplenishmentPeriod = TimeSpan.FromSeconds(1) / perSecond,
            QueueLimit = mostWaiting
        }));

    private bool IsProxy(IPAddress address) =>
        IPAddress.IsLoopback(address) || _proxies.KnownProxies.Contains(address) || _proxies.KnownIPNetworks.Any(network => network.Contains(address));

    /// <summary>Files and connections that this process may have open. Windows has no limit.</summary>
    private static int FindMostHandles()
    {
        const string limits = "/proc/self/limits", row = "Max open files";
        string? most = File.Exists(limits)
            ? File.ReadLines(limits).FirstOrDefault(static line => line.StartsWith(row, StringComparison.Ordinal))?[row.Length..]
                .Split(' ', StringSplitOptions.RemoveEmptyEntries)[0]
            : null;
        return int.TryParse(most, CultureInfo.InvariantCulture, out int number) ? number : int.MaxValue;
    }
}
