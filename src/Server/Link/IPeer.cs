using Network.Common;

namespace Vantrel.Server;

/// <summary>Whoever is connected, as the rules of lobby and battles see them. Tests put scripted players here.</summary>
public interface IPeer
{
    /// <summary>Address and port, for the log.</summary>
    string Address { get; }

    /// <summary>Shared by all who live there, see <see cref="ClientSubnet"/>. What somebody uses up counts here too, since they can give themselves any name.</summary>
    ulong Subnet { get; }

    /// <summary>The rules know who it is. Whoever stays a stranger is cut off after a while.</summary>
    bool IsAuthenticated { set; }

    /// <summary>Datagrams that it was sent and has not taken yet.</summary>
    int SendBacklog { get; }

    /// <summary>One of our own servers, which may say as much as it has to.</summary>
    bool IsServer { set; }

    void Send(PackedMessage message, KcpChannel channel = KcpChannel.Reliable);

    /// <summary>
    /// Takes no more messages, and ends the connection once the last ones have been read. At once would be too early: a game that is cut
    /// off forgets what it has not handled yet.
    /// </summary>
    void CloseGracefully();
}

/// <summary>A message on its way to one peer or to many; it is packed once.</summary>
public sealed class PackedMessage(WireRecord message)
{
    private byte[]? _bytes;

    public WireRecord Message => message;
    public ReadOnlySpan<byte> Bytes => _bytes ??= MessageCodec.Pack(message);

    public static implicit operator PackedMessage(WireRecord message) => new(message);
}
