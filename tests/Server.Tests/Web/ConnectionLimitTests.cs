using System.Net;
using System.Net.Sockets;
using System.Text;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class ConnectionLimitTests
{
    /// <summary>Idle connections count, too: they need no account, and never send a request.</summary>
    [Theory]
    [InlineData("10.0.0.1", "10.0.0.1", 3)]
    [InlineData("2001:db8::1", "2001:db8:0:ff::2", 3)]
    [InlineData("10.0.0.1", "10.0.0.2", 5)]
    [InlineData("127.0.0.1", "127.0.0.1", 5)]
    [InlineData("::ffff:172.18.0.2", "::ffff:172.18.0.3", 5)]
    public async Task Silent_connections_of_one_home_take_no_others_place(string first, string others, int served)
    {
        var proxies = new ForwardedHeadersOptions();
        proxies.KnownIPNetworks.Add(IPNetwork.Parse("172.18.0.0/16"));
        using var limits = new ConnectionLimits(Options.Create(new WebSettings { ConnectionsPerAddress = 3 }), Options.Create(proxies), new LimitLog(TimeProvider.System, NullLogger<LimitLog>.Instance));
        var silence = new TaskCompletionSource();
        int open = 0;
        Task[] connections = [.. Enumerable.Range(0, 5).Select(number => limits.LimitAsync(From(number < 2 ? first : others), _ =>
        {
            open++;
            return silence.Task;
        }))];
        Assert.Equal(served, open);

        // A closed connection makes room for the next.
        silence.SetResult();
        await Task.WhenAll(connections);
        await limits.LimitAsync(From(first), _ =>
        {
            open++;
            return Task.CompletedTask;
        });
        Assert.Equal(served + 1, open);
    }

    /// <summary>
    /// The server computes only a few answers for one address at a time. A connection that stalls in the middle of a request must not take one of
    /// these places.
    /// </summary>
    [Fact]
    public async Task Half_a_request_keeps_nobody_else_waiting()
    {
        await using TestServer server = await TestServer.StartAsync();
        var address = new Uri(server.Address);
        var lines = new List<TcpClient>();
        try
        {
            for (int i = 0; i < Environment.ProcessorCount + 2; i++)
            {
                var line = new TcpClient(address.Host, address.Port);
                lines.Add(line);
                await line.GetStream().WriteAsync("POST /login HTTP/1.1\r\nHost: x\r\nContent-Length: 9\r\nExpect: 100-continue\r\n\r\n"u8.ToArray(), TestContext.Current.CancellationToken);

                // Wait for the server's "100 Continue".
                byte[] answer = new byte["HTTP/1.1 100 Continue\r\n\r\n".Length];
                await line.GetStream().ReadExactlyAsync(answer, TestContext.Current.CancellationToken);
            }

            Assert.All(lines, static line => Assert.Equal(0, line.Available));
        }
        finally
        {
            lines.ForEach(static line => line.Dispose());
        }
    }

    /// <summary>Requests other than uploads are read into memory, which strangers could fill.</summary>
    [Fact]
    public async Task Long_requests_are_read_only_where_a_page_takes_them()
    {
        await using TestServer server = await TestServer.StartAsync(null, "--Web:UploadsPerMinute", "1");
        var address = new Uri(server.Address);
        var answers = new List<string>();
        foreach (string method in new[] { "GET", "POST", "POST" })
        {
            using var line = new TcpClient(address.Host, address.Port);
            await line.GetStream().WriteAsync(Encoding.ASCII.GetBytes($"{method} /publish HTTP/1.1\r\nHost: x\r\nAccept: text/html\r\nContent-Length: 900000000\r\nExpect: 100-continue\r\n\r\n"), TestContext.Current.CancellationToken);

            // The status would be 100 if the server asked for the rest.
            byte[] answer = new byte["HTTP/1.1 100".Length];
            await line.GetStream().ReadExactlyAsync(answer, TestContext.Current.CancellationToken);
            answers.Add(Encoding.ASCII.GetString(answer)[^3..]);
        }

        // The answers mean: too long, redirected to the sign-in, and over the limit. The error page for the last one does not read the request
        // either.
        Assert.Equal(["413", "302", "429"], answers);
    }

    /// <summary>Browsers read nothing before they have sent everything.</summary>
    [Fact]
    public async Task Whoever_sends_too_much_can_send_it_all_and_read_why()
    {
        await using TestServer server = await TestServer.StartAsync();
        var address = new Uri(server.Address);
        using var line = new TcpClient(address.Host, address.Port);
        byte[] upload = new byte[50_000_000];
        await line.GetStream().WriteAsync(Encoding.ASCII.GetBytes($"POST /forum/new HTTP/1.1\r\nHost: x\r\nAccept: text/html\r\nContent-Length: {upload.Length}\r\n\r\n"), TestContext.Current.CancellationToken);
        await line.GetStream().WriteAsync(upload, TestContext.Current.CancellationToken);

        byte[] answer = new byte["HTTP/1.1 302".Length];
        await line.GetStream().ReadExactlyAsync(answer, TestContext.Current.CancellationToken);
        Assert.Equal("HTTP/1.1 302", Encoding.ASCII.GetString(answer));
    }

    private static DefaultConnectionContext From(string address) => new() { RemoteEndPoint = new IPEndPoint(IPAddress.Parse(address), 1) };
}
