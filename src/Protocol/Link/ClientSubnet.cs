using System.Buffers.Binary;
using System.Net;

namespace Vantrel.Protocol;

/// <summary>
/// What counts as one address wherever a server counts by address: all of a household's. Of the newer ones it has up to 2^72, and can take
/// another for each connection.
/// </summary>
public static class ClientSubnet
{
    /// <returns>An IPv4 address as it is, of an IPv6 address the first 56 bits.</returns>
    public static ulong Of(IPAddress address)
    {
        byte[] bytes = (address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address).GetAddressBytes();
        return bytes.Length == sizeof(uint) ? BinaryPrimitives.ReadUInt32BigEndian(bytes) : BinaryPrimitives.ReadUInt64BigEndian(bytes) & ~0xFFUL;
    }
}
