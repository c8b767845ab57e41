/*
 * Runs link peers in memory, to collect real datagrams and to feed altered ones back in. Transmit
 * stores what a peer sends instead of using a socket, and the polling and waiting of the base
 * class do nothing, so the test alone decides when data and time move. Record plays a whole
 * conversation between two peers, and Receive gives one datagram to a fresh peer of each side.
 */
namespace Vantrel.Tests.Fuzzing;

/// <summary>A link without a socket, so that its peers only get the datagrams of the test.</summary>
internal sealed class FakeUdpLink() : UdpLink("deaf")
{
    /// <summary>
    /// Shared by recording and receiving, so that recorded datagrams fit the peers that Receive
    /// creates.
    /// </summary>
    private const uint Cookie = 7;

    private readonly List<byte[]> _sent = [];

    /// <summary>The original console output. It is muted during a test, since links write their log there.</summary>
    private readonly TextWriter _console = Console.Out;

    /// <summary>Records the datagrams of two peers that connect, exchange data and disconnect.</summary>
    public static byte[][] Record()
    {
        using FakeUdpLink here = new(), there = new();
        Console.SetOut(TextWriter.Null);
        LinkPeer server = Greeted(here), caller = new(there, 1, "", Cookie, isCaller: true, now: 0);
        var all = new List<byte[]>();
        for (int round = 0; round < 20; round++)
        {
            if (round is 3 or 6)
            {
                // Sends 1,500 bytes in round 3 and 3,000 in round 6, so the samples include
                // messages of different sizes.
                caller.Send(new byte[round * 500], KcpChannel.Reliable);
                server.Send([1, 2, 3], KcpChannel.Unreliable);
            }
            else if (round == 15)
            {
                caller.Close();
            }

            // Delivery comes before the ticks, so what a tick sends arrives in the next round, 50
            // ms later.
            Pass(there, server);
            Pass(here, caller);
            server.Tick(round * 50);
            caller.Tick(round * 50);
        }

        return [.. all];

        void Pass(FakeUdpLink from, LinkPeer to)
        {
            byte[][] datagrams = [.. from._sent];
            from._sent.Clear();
            all.AddRange(datagrams);
            Array.ForEach(datagrams, datagram => to.Input(datagram));
        }
    }

    public static void Receive(byte[] datagram)
    {
        using var line = new FakeUdpLink();
        Console.SetOut(TextWriter.Null);
        foreach (LinkPeer peer in (LinkPeer[])[Greeted(line), new(line, 1, "", Cookie, isCaller: true, now: 0)])
        {
            // The same datagram comes twice, to cover duplicates, and the late tick lets the
            // peer's timers run with whatever state it left.
            peer.Input(datagram);
            peer.Tick(50);
            peer.Input(datagram);
            peer.Tick(10_000);
        }
    }

    public override void Dispose()
    {
        base.Dispose();
        Console.SetOut(_console);
    }

    internal override void Transmit(LinkPeer peer, ReadOnlySpan<byte> datagram) => _sent.Add(datagram.ToArray());

    protected override void Poll() { }

    protected override void WaitForNextRound(ManualResetEventSlim stop) { }

    protected override void Close() { }

    private static LinkPeer Greeted(FakeUdpLink line)
    {
        var peer = new LinkPeer(line, 1, "", Cookie, isCaller: false, now: 0);
        peer.Greet(sentAt: 0);
        return peer;
    }
}
