using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;

namespace Vantrel.Server;

/// <summary>The server's side of a game's chat connection: Engine.IO and Socket.IO, for one namespace and without binary packets.</summary>
public sealed class ChatSocket(WebSocket socket, ChatSettings settings, TimeProvider time)
{
    /// <summary>Messages to send. Some report when they have been sent.</summary>
    private readonly Channel<(string Message, TaskCompletionSource? Taken)> _outgoing = Channel.CreateBounded<(string, TaskCompletionSource?)>(settings.LongestQueue);
    private readonly CancellationTokenSource _end = new(Timeout.InfiniteTimeSpan, time);
    private volatile bool _isEnding;

    /// <summary>The signed-in player, once the token has been accepted.</summary>
    public ChatPerson? Person { get; private set; }

    /// <summary>Runs until either side ends the connection.</summary>
    /// <param name="join">Identifies the player by their token; null refuses it.</param>
    /// <param name="handle">Handles an event with its JSON. The answer is sent if the client has asked for one.</param>
    public async Task RunAsync(Func<string, Task<ChatPerson?>> join, Func<string, string?, Task<RtAck?>> handle, CancellationToken stopping)
    {
        // Close silent connections: first until the token comes, then for as long as a ping may stay unanswered.
        using var silence = new CancellationTokenSource(settings.LoginTime, time);
        using var token = CancellationTokenSource.CreateLinkedTokenSource(silence.Token, _end.Token);
        await using CancellationTokenRegistration stop = stopping.Register(Drop);
        Task writing = WriteAsync(token.Token);
        var reader = new SocketReader(socket, settings.LongestMessage);
        try
        {
            Send($$"""0{"sid":"{{NewId()}}","upgrades":[],"pingInterval":{{settings.PingInterval.TotalMilliseconds}}"""
                + $$""","pingTimeout":{{settings.PingTimeout.TotalMilliseconds}},"maxPayload":{{settings.LongestMessage}}}""");
            while (await reader.NextAsync(token.Token) is { } message && !_isEnding && await TakeAsync(message, join, handle, token.Token))
            {
                if (Person is not null)
                    silence.CancelAfter(settings.PingInterval + settings.PingTimeout);
            }

            // Closing the socket at once could drop the last messages, a refusal above all.
            Drop();
            while (await reader.NextAsync(token.Token) is not null)
            {
            }
        }
        catch (Exception e) when (e is OperationCanceledException or WebSocketException or BadDataException)
        {
            // A lost connection, a silent game or one that sends nonsense: all end the same way.
        }
        finally
        {
            Drop();
            await writing;
            socket.Abort();
        }
    }

    public void Push<T>(string name, T payload) => Send(SocketPacket.ForEvent(ChatProtocol.Namespace, null, name, WebJson.Write(payload)).ToString());

    /// <summary>Ends the connection. It ignores further messages, and has a moment to send the last ones.</summary>
    public void Drop()
    {
        // Do this only once: each further call would extend the time for the last messages.
        if (_isEnding)
            return;

        _isEnding = true;
        _outgoing.Writer.TryComplete();
        _end.CancelAfter(TimeSpan.FromSeconds(2));
    }

    private async Task<bool> TakeAsync(string message, Func<string, Task<ChatPerson?>> join, Func<string, string?, Task<RtAck?>> handle, CancellationToken token)
    {
        if (message.Length == 0 || message[0] == SocketPacket.Close)
            return false;
        if (message[0] != SocketPacket.Message)
            return true;
        if (!SocketPacket.TryRead(message[1..], out SocketPacket packet))
            return false;

        switch (packet.Type)
        {
            case SocketPacket.Connect when packet.Namespace != ChatProtocol.Namespace:
                Refuse(packet.Namespace, "Invalid namespace");
                return false;
            case SocketPacket.Connect when Person is null:
                Person = WebJson.Read<Login>(packet.Data.Length > 0 ? packet.Data : "{}")?.token is { Length: > 0 } ticket ? await join(ticket) : null;
                if (Person is null)
                    Refuse(packet.Namespace, ChatProtocol.Unauthorized);
                return Person is not null;
            case SocketPacket.Event when Person is not null:
                (string? name, string? payload) = packet.ReadArray();
                RtAck? answer = await handle(WebJson.Read<string>(name ?? "\"\"") ?? "", payload);
                if (packet.Id is { } id && answer is not null)
                {
                    // Wait until the answer is sent, and read no further request before: unread answers would fill the memory.
                    var taken = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
                    Send(SocketPacket.ForAck(packet.Namespace, id, WebJson.Write<object>(answer)).ToString(), taken);
                    await taken.Task.WaitAsync(token);
                }

                return true;
            default:
                return false;
        }
    }

    /// <summary>Confirms the namespace. Must be the first message in it.</summary>
    public void Welcome() => Send(new SocketPacket(SocketPacket.Connect, ChatProtocol.Namespace, null, $$"""{"sid":"{{NewId()}}"}""").ToString());

    private void Refuse(string space, string why) => Send(new SocketPacket(SocketPacket.Refused, space, null, $$"""{"message":"{{why}}"}""").ToString());

    private void Send(string message, TaskCompletionSource? taken = null)
    {
        // A client that reads too slowly must not fill the memory.
        if (!_outgoing.Writer.TryWrite((message, taken)))
            Drop();
    }

    private async Task WriteAsync(CancellationToken token)
    {
        try
        {
            Task ping = Task.Delay(settings.PingInterval, time, token);
            Task<bool> more = _outgoing.Reader.WaitToReadAsync(token).AsTask();
            while (true)
            {
                if (await Task.WhenAny(ping, more) == ping)
                {
                    await ping;
                    await SendTextAsync($"{SocketPacket.Ping}", token);
                    ping = Task.Delay(settings.PingInterval, time, token);
                    continue;
                }

                if (!await more)
                    break;
                while (_outgoing.Reader.TryRead(out (string Message, TaskCompletionSource? Taken) next))
                {
                    await SendTextAsync(next.Message, token);
                    next.Taken?.SetResult();
                }

                more = _outgoing.Reader.WaitToReadAsync(token).AsTask();
            }

            await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, token);
        }
        catch (Exception e) when (e is OperationCanceledException or WebSocketException)
        {
            Drop();
        }
    }

    private Task SendTextAsync(string message, CancellationToken token) =>
        socket.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, endOfMessage: true, token);

    private static string NewId() => Guid.NewGuid().ToString("N");

    private sealed record Login(string? token);
}
