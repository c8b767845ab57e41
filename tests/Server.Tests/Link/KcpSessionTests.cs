using Xunit;

namespace Vantrel.Tests;

/// <summary>Two sessions on a line that loses, doubles, delays and reorders datagrams, in milliseconds that nobody waits for.</summary>
public sealed class KcpSessionTests
{
    private const int Mtu = 1195, Count = 400;

    [Theory]
    [InlineData(0, 0, 25, 0)]
    [InlineData(0.05, 0, 25, 10)]
    [InlineData(0.2, 0.05, 50, 40)]
    [InlineData(0.4, 0.1, 50, 100)]
    public void Messages_arrive_in_order_and_whole(double loss, double doubled, int delay, int jitter)
    {
        var chance = new Random(5);
        byte[][] sent = Enumerable.Range(0, Count).Select(i => new byte[i % 50 == 7 ? 60_000 : chance.Next(0, 900)]).ToArray();
        foreach (byte[] message in sent)
            chance.NextBytes(message);

        var line = new PriorityQueue<(int To, byte[] Datagram), (long At, int Order)>();
        long time = 0;
        int order = 0;
        KcpSession[] sessions = [Session(to: 1), Session(to: 0)];
        int[] asked = [0, 0], arrived = [0, 0];

        // The clock wraps early in the run.
        uint clock = uint.MaxValue - 7_000;
        for (; time < 600_000 && arrived.Min() < Count; time++, clock++)
        {
            while (line.TryPeek(out var next, out var due) && due.At <= time)
            {
                line.Dequeue();
                Assert.True(sessions[next.To].Input(next.Datagram));
            }

            for (int side = 0; side < 2; side++)
            {
                if (time % 20 == 0 && asked[side] < Count)
                    sessions[side].Send(sent[asked[side]++]);
                sessions[side].Update(clock);
                while (sessions[side].TryReceive(out ReadOnlySpan<byte> message))
                    Assert.True(message.SequenceEqual(sent[arrived[side]++]), $"message {arrived[side]} is another one");
            }
        }

        Assert.Equal([Count, Count], arrived);
        Assert.DoesNotContain(sessions, session => session.IsDead);

        KcpSession Session(int to) => new(conversation: 0, Mtu, datagram =>
        {
            for (int copies = chance.NextDouble() < doubled ? 2 : 1; copies > 0; copies--)
            {
                if (chance.NextDouble() >= loss)
                    line.Enqueue((to, datagram.ToArray()), (time + delay + chance.Next(jitter + 1), order++));
            }
        });
    }

    [Fact]
    public void Datagrams_are_those_of_the_published_protocol()
    {
        var datagrams = new List<string>();
        var session = new KcpSession(conversation: 0x01020304, Mtu, datagram => datagrams.Add(Convert.ToHexString(datagram)));
        session.Update(1000);
        session.Send([0xAA, 0xBB]);
        session.Update(1010);

        // Somebody else's first segment, which also acknowledges ours.
        Assert.True(session.Input(Convert.FromHexString("04030201" + "51" + "00" + "2000" + "07000000" + "00000000" + "01000000" + "01000000" + "CC")));
        session.Update(1020);

        Assert.Equal(
        [
            "04030201" + "51" + "00" + "8000" + "F2030000" + "00000000" + "00000000" + "02000000" + "AABB",
            "04030201" + "52" + "00" + "7F00" + "07000000" + "00000000" + "01000000" + "00000000"
        ], datagrams);
        Assert.True(session.IsAllDelivered);
        Assert.True(session.TryReceive(out ReadOnlySpan<byte> message));
        Assert.Equal([0xCC], message.ToArray());
    }

    [Fact]
    public void Nobody_answers_and_the_session_dies()
    {
        int datagrams = 0;
        var session = new KcpSession(conversation: 0, Mtu, _ => datagrams++);
        session.Send([1]);
        for (uint now = 0; !session.IsDead; now += 10)
        {
            Assert.True(now < 3_000_000);
            session.Update(now);
        }

        Assert.Equal(KcpSession.DeadAfter, datagrams);
    }

    [Fact]
    public void A_message_that_announces_a_piece_too_few_ends_where_its_pieces_end()
    {
        var session = new KcpSession(conversation: 0, Mtu, _ => { });
        byte[] segment = new byte[KcpSession.HeaderSize + 1];
        KcpSession.WriteFirst(message: 7, sentAt: 0, KcpSession.ReceiveWindow, segment);
        const int fragment = 5, number = 12;
        segment[fragment] = 1;
        for (byte i = 0; i < 2; i++)
        {
            segment[number] = i;
            session.Input(segment);
        }

        Assert.True(session.TryReceive(out ReadOnlySpan<byte> message));
        Assert.Equal([7, 7], message.ToArray());
    }

    [Fact]
    public void Noise_harms_nothing()
    {
        var chance = new Random(3);
        var session = new KcpSession(conversation: 0, Mtu, _ => { });
        byte[] noise = new byte[200];
        for (int i = 0; i < 100_000; i++)
        {
            int length = chance.Next(noise.Length);
            chance.NextBytes(noise);
            // Half of them look right at the first glance.
            if (i % 2 == 0)
            {
                noise.AsSpan(0, 4).Clear();
                noise[4] = (byte)chance.Next(80, 86);
                noise.AsSpan(21, 3).Clear();
            }

            session.Input(noise.AsSpan(0, length));
            session.Update((uint)i);
            while (session.TryReceive(out _))
            {
            }
        }
    }
}
