using System.Diagnostics;
using System.Net.Sockets;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Our KCP sessions work with another implementation.</summary>
public sealed class KcpInteropTests
{
    private const string Library = "/usr/share/gocode/src/github.com/xtaci/kcp-go";

    [Fact]
    public async Task Debian_s_KCP_sends_every_message_back_though_a_tenth_of_the_datagrams_is_lost()
    {
        Assert.SkipUnless(Directory.Exists(Library) && File.Exists("/usr/bin/go"), "needs Debian's golang-go and golang-github-xtaci-kcp-dev");

        CancellationToken ends = TestContext.Current.CancellationToken;
        string folder = Directory.CreateTempSubdirectory("kcp-echo").FullName;
        try
        {
            string program = Path.Combine(folder, "echo");
            using (Process build = Go("go", "build", "-o", program, Path.Combine(AppContext.BaseDirectory, "KcpEcho.go")))
            {
                await build.WaitForExitAsync(ends);
                Assert.Equal(0, build.ExitCode);
            }

            using Process echo = Go(program);
            try
            {
                int port = int.Parse((await echo.StandardOutput.ReadLineAsync(ends))!);
                Exchange(port);
            }
            finally
            {
                echo.Kill();
            }
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }

        Process Go(string program, params string[] arguments)
        {
            var start = new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true };
            start.Environment["GO111MODULE"] = "off";
            start.Environment["GOPATH"] = "/usr/share/gocode";
            start.Environment["GOCACHE"] = Path.Combine(folder, "cache");
            return Process.Start(start)!;
        }
    }

    private static void Exchange(int port)
    {
        var chance = new Random(11);
        using var socket = new UdpClient("127.0.0.1", port);
        var session = new KcpSession(conversation: 0, mtu: 1195, datagram =>
        {
            if (chance.Next(10) > 0)
                socket.Send(datagram);
        });

        int[] lengths = [1, 1170, 1171, 1172, 30_000, KcpSession.GetMaxMessageLength(1195), 5];
        byte[][] messages = lengths.Select(length => new byte[length]).ToArray();
        foreach (byte[] message in messages)
        {
            chance.NextBytes(message);
            session.Send(message);
        }

        byte[] datagram = new byte[2000];
        long start = Stopwatch.GetTimestamp();
        for (int back = 0; back < messages.Length;)
        {
            TimeSpan passed = Stopwatch.GetElapsedTime(start);
            Assert.True(passed < TimeSpan.FromSeconds(60), $"{back} messages came back");
            session.Update((uint)passed.TotalMilliseconds);
            if (socket.Client.Poll(TimeSpan.FromMilliseconds(5), SelectMode.SelectRead))
            {
                int length = socket.Client.Receive(datagram);
                if (chance.Next(10) > 0)
                    Assert.True(session.Input(datagram.AsSpan(0, length)));
            }

            while (session.TryReceive(out ReadOnlySpan<byte> message))
                Assert.True(message.SequenceEqual(messages[back++]), $"message {back} has changed");
        }
    }
}
