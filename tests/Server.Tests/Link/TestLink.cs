/*
 * Connects to a server's port, sends packed records on the reliable channel and collects the
 * unpacked answers in a queue, from which a test takes them one by one. OpenAsync returns only
 * once the link is connected.
 */
using System.Collections.Concurrent;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>A client of one of the server's links, for tests that send a request and then read the answers in turn.</summary>
internal sealed class TestLink : IDisposable
{
    private readonly UdpClientLink _caller = new("test", pollInterval: 0);
    private readonly BlockingCollection<WireRecord> _answers = [];

    private TestLink(Unpacker unpack) => _caller.Received += (_, bytes, _) => _answers.Add(unpack(bytes));

    public static async Task<TestLink> OpenAsync(int port, Unpacker unpack)
    {
        var link = new TestLink(unpack);
        // Continuations run elsewhere, so that the test does not go on inside the link's own
        // callback.
        var connected = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        // Must be subscribed before Connect, or the event could be missed and the wait would not
        // end.
        link._caller.Connected += _ => connected.SetResult();
        link._caller.Start();
        link._caller.Connect("127.0.0.1", port);
        await connected.Task;
        return link;
    }

    public void Send(params WireRecord[] messages) => _caller.Post(() => Array.ForEach(messages, message => _caller.Peer?.Send(MessageCodec.Pack(message), KcpChannel.Reliable)));

    /// <summary>
    /// After 20 seconds without an answer, null is passed on and the assertion fails. An answer of
    /// another type fails too, so a test must take the answers in the order in which they come.
    /// </summary>
    public T Next<T>() => Assert.IsType<T>(_answers.TryTake(out WireRecord? answer, TimeSpan.FromSeconds(20)) ? answer : null);

    public void Dispose() => _caller.Dispose();
}
