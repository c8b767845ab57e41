using System.Buffers.Binary;
using System.Net;

namespace Vantrel.Server;

/// <summary>Tells the operator which limits keep players out, who only see that it does not work: once an hour for each address and setting.</summary>
public sealed class LimitLog(TimeProvider time, ILogger<LimitLog> log)
{
    /// <summary>In place of a home: what is used up belongs to all.</summary>
    public const ulong Everybody = 0;

    private readonly Pauses<(ulong Home, string Setting)> _told = new(time, atOnce: 1, TimeSpan.FromHours(1));

    /// <param name="home">See <see cref="HomeNetwork"/>.</param>
    /// <param name="setting">What would allow more.</param>
    public void Tell(ulong home, string setting)
    {
        if (!_told.TryAdd((home, setting)))
            return;

        if (home == Everybody)
            log.LogWarning("Players were refused: all of them together have reached the limit {Setting}. Raise it to let them in.", setting);
        else
            log.LogWarning("A player at {Address} was refused: everybody there together has reached the limit {Setting}. Raise it to let them in.", AddressOf(home), setting);
    }

    /// <summary>Of a home's newer addresses the first.</summary>
    private static IPAddress AddressOf(ulong home)
    {
        Span<byte> bytes = stackalloc byte[16];
        BinaryPrimitives.WriteUInt64BigEndian(bytes, home);
        return new IPAddress(home <= uint.MaxValue ? bytes[sizeof(uint)..sizeof(ulong)] : bytes);
    }
}
