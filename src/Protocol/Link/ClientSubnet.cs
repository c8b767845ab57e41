using System.Buffers.Binary;
using System.Net;

namespace Vantrel.Protocol;

/// <summary>
/// Groups addresses by subnet for limits of servers: a household counts as one. With IPv6, a household has up to 2^72 addresses, and
/// can use another one for each connection.
/// </summary>
public static class ClientSubnet
{
    /// <returns>An IPv4 address as it is, or the first 56 bits of an IPv6 address.</returns>
    public static ulong Of(IPAddress address)
    {
        byte[] bytes = (address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address).GetAddressBytes();
        return bytes.Length == sizeof(uint) ? BinaryPrimitives.ReadUInt32BigEndian(bytes) : BinaryPrimitives.ReadUInt64BigEndian(bytes) & ~0xFFUL;
    }
}
