using System.Buffers.Binary;
using System.Net;

namespace Vantrel.Server;

/// <summary>Tells the operator which limits refuse players. Logs once an hour for each address and setting.</summary>
public sealed class LimitLog(TimeProvider time, ILogger<LimitLog> log)
{
    /// <summary>Used in place of a subnet for limits that all players share.</summary>
    public const ulong Everybody = 0;

    private readonly KeyedRateLimiter<(ulong Subnet, string Setting)> _logLimiter = new(time, burst: 1, TimeSpan.FromHours(1));

    /// <param name="subnet">See <see cref="ClientSubnet"/>.</param>
    /// <param name="setting">The setting to raise.</param>
    public void Warn(ulong subnet, string setting)
    {
        if (!_logLimiter.TryConsume((subnet, setting)))
            return;

        if (subnet == Everybody)
            log.LogWarning("Players were refused: all of them together have reached the limit {Setting}. Raise it to let them in.", setting);
        else
            log.LogWarning("A player at {Address} was refused: everybody there together has reached the limit {Setting}. Raise it to let them in.", AddressOf(subnet), setting);
    }

    /// <summary>The subnet's address for the log; for an IPv6 subnet, its first one.</summary>
    private static IPAddress AddressOf(ulong subnet)
    {
        Span<byte> bytes = stackalloc byte[16];
        BinaryPrimitives.WriteUInt64BigEndian(bytes, subnet);
        return new IPAddress(subnet <= uint.MaxValue ? bytes[sizeof(uint)..sizeof(ulong)] : bytes);
    }
}
