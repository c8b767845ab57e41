using Xunit;

namespace Vantrel.Tests;

/// <summary>Sessions in simulated time, mostly on a link that loses, duplicates, delays and reorders datagrams.</summary>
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

        var line = new Line(chance) { Loss = loss, Doubled = doubled, Delay = delay, Jitter = jitter };
        int[] asked = [0, 0], arrived = [0, 0];
        while (line.Time < 600_000 && arrived.Min() < Count)
        {
            for (int side = 0; side < 2; side++)
            {
                if (line.Time % 20 == 0 && asked[side] < Count)
                    line.Ends[side].Send(sent[asked[side]++]);
            }

            line.Step();
            for (int side = 0; side < 2; side++)
            {
                while (line.Ends[side].TryReceive(out ReadOnlySpan<byte> message))
                    Assert.True(message.SequenceEqual(sent[arrived[side]++]), $"message {arrived[side]} is another one");
            }
        }

        Assert.Equal([Count, Count], arrived);
        Assert.DoesNotContain(line.Ends, session => session.IsDead);
    }

    /// <param name="interval">Milliseconds between two messages.</param>
    /// <param name="delay">Milliseconds, one way.</param>
    /// <param name="loss">Fraction of the datagrams that is lost.</param>
    /// <param name="stop">Milliseconds of an interruption, in which all datagrams are lost.</param>
    /// <param name="latest">Longest delay in milliseconds, from the message or the end of the interruption.</param>
    [Theory]
    [InlineData(4, 100, 0.02, 0, 1_000)]
    [InlineData(10, 75, 0, 10_000, 1_500)]
    public void The_many_short_news_of_a_battle_are_heard_in_time(int interval, int delay, double loss, int stop, int latest)
    {
        const int begin = 10_000;
        int end = begin + stop;
        var line = new Line(new Random(8)) { Loss = loss, Delay = delay };
        byte[] news = new byte[40];
        for (long said = 0; line.Time < 60_000;)
        {
            line.IsStopped = line.Time >= begin && line.Time < end;
            if (stop > 0 && line.Time == end)
                line.Ends[0].RetransmitAll();
            if (line.Time % interval == 0)
                line.Ends[0].Send(news);
            line.Step();
            for (; line.Ends[1].TryReceive(out _); said += interval)
                Assert.InRange(line.Time - (line.Time < end ? said : Math.Max(said, end)), 0, latest);
        }
    }

    /// <summary>At the edge of a Wi-Fi network, nearly all datagrams can get lost for a while.</summary>
    [Fact]
    public void A_line_that_loses_nearly_everything_for_ten_seconds_ends_nothing()
    {
        byte[] news = new byte[50];
        for (int seed = 0; seed < 30; seed++)
        {
            var line = new Line(new Random(seed)) { Delay = 20, Jitter = 10 };
            while (line.Time < 18_000)
            {
                line.Loss = line.Time is >= 2_000 and < 12_000 ? 0.95 : 0.01;
                if (line.Time % 25 == 0)
                    line.Ends[0].Send(news);
                if (line.Time % 100 == 0)
                    line.Ends[1].Send(news);
                line.Step();
                foreach (KcpSession session in line.Ends)
                {
                    while (session.TryReceive(out _))
                    {
                    }
                }
            }

            Assert.DoesNotContain(line.Ends, static session => session.IsDead);
            Assert.All(line.Ends, static session => Assert.InRange(session.Queued, 0, 20));
        }
    }

    [Fact]
    public void Datagrams_are_those_of_the_published_protocol()
    {
        var datagrams = new List<string>();
        var session = new KcpSession(conversation: 0x01020304, Mtu, datagram => datagrams.Add(Convert.ToHexString(datagram)));
        session.Update(1000);
        session.Send([0xAA, 0xBB]);
        session.Update(1010);

        // The first segment of another implementation, which also acknowledges ours.
        Assert.True(session.Input(Convert.FromHexString("04030201" + "51" + "00" + "2000" + "07000000" + "00000000" + "01000000" + "01000000" + "CC")));
        session.Update(1020);

        Assert.Equal(
        [
            "04030201" + "51" + "00" + "0001" + "F2030000" + "00000000" + "00000000" + "02000000" + "AABB",
            "04030201" + "52" + "00" + "FF00" + "07000000" + "00000000" + "01000000" + "00000000"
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

        Assert.Equal(KcpSession.DeadLinkAfter, datagrams);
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

    /// <summary>Two sessions, and the datagrams in flight between them.</summary>
    private sealed class Line
    {
        private readonly PriorityQueue<(int To, byte[] Datagram), (long At, int Order)> _underWay = new();
        private readonly Random _chance;
        private readonly long[] _seenAt = [0, 0];
        private int _order;

        public Line(Random chance)
        {
            _chance = chance;
            Ends = [Session(to: 1), Session(to: 0)];
        }

        public KcpSession[] Ends { get; }
        public double Loss { get; set; }
        public double Doubled { get; init; }
        public int Delay { get; init; }
        public int Jitter { get; init; }
        public bool IsStopped { get; set; }
        public long Time { get; private set; }

        /// <summary>Advances the time by a millisecond.</summary>
        public void Step()
        {
            while (_underWay.TryPeek(out var next, out var due) && due.At <= Time)
            {
                _underWay.Dequeue();

                // Retransmit after a silence, as the links do.
                if (Time - _seenAt[next.To] >= 1_500)
                    Ends[next.To].RetransmitAll();
                _seenAt[next.To] = Time;
                Assert.True(Ends[next.To].Input(next.Datagram));
            }

            // Let the clock wrap after seven seconds.
            foreach (KcpSession session in Ends)
                session.Update((uint)(Time - 7_000));
            Time++;
        }

        private KcpSession Session(int to) => new(conversation: 0, Mtu, datagram =>
        {
            for (int copies = _chance.NextDouble() < Doubled ? 2 : 1; copies > 0; copies--)
            {
                if (!IsStopped && _chance.NextDouble() >= Loss)
                    _underWay.Enqueue((to, datagram.ToArray()), (Time + Delay + _chance.Next(Jitter + 1), _order++));
            }
        });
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
            // Half of the datagrams have a plausible header.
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
