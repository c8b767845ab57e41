using Network.Common;

namespace Vantrel.Server;

/// <summary>A client connection, as the server's rules see it. Tests replace it by scripted clients.</summary>
public interface IPeer
{
    /// <summary>Address and port.</summary>
    string Address { get; }

    /// <summary>Client subnet, see <see cref="ClientSubnet"/>. Many limits use it, since anybody can get more accounts and names.</summary>
    ulong Subnet { get; }

    /// <summary>Whether the lobby or a battle has accepted the client. They close other connections after a while.</summary>
    bool IsAuthenticated { set; }

    /// <summary>Number of queued segments in both directions.</summary>
    int SendBacklog { get; }

    /// <summary>Set for the operator's own servers, which have no rate limit.</summary>
    bool IsServer { set; }

    void Send(PackedMessage message, KcpChannel channel = KcpChannel.Reliable);

    /// <summary>
    /// Takes no more messages, and ends the connection after a while, so that the client can read the last ones. A game that
    /// is cut off at once forgets what it has not handled yet.
    /// </summary>
    void CloseGracefully();
}

/// <summary>A message to one or many peers; it is serialized once.</summary>
public sealed class PackedMessage(WireRecord message)
{
    private byte[]? _bytes;

    public WireRecord Message => message;
    public ReadOnlySpan<byte> Bytes => _bytes ??= MessageCodec.Pack(message);

    public static implicit operator PackedMessage(WireRecord message) => new(message);
}
