/*
 * Runs a single chat connection from handshake to close. ConnectAsync opens the WebSocket and
 * starts a receive loop and a heartbeat watch; the loop answers the server's open packet with the
 * sign-in, and the server's acceptance then completes ConnectAsync. Later messages pass through
 * the two HandlePacket methods to EventReceived or to the caller waiting in EmitAckAsync. Each
 * ending, be it a request, a failed send, a lost heartbeat or the end of the stream, goes through
 * Abort, which releases the socket and wakes the waiters through FireClosed. If ConnectAsync
 * throws, its caller has to call Abort, as SocketIOManager does.
 */
using System.Net.Http;
using System.Net.WebSockets;
using System.Text;

namespace Vantrel.Core;

/// <summary>
/// One connection of the chat socket: Engine.IO 4 over a WebSocket, carrying Socket.IO 5 packets of one namespace. Sends events, with an
/// acknowledgement if the caller waits for one, and raises those of the server. Main thread only.
/// </summary>
/// <param name="http">Checks hosts and certificates; null for the usual rules.</param>
public sealed class SocketIOClient(HttpMessageInvoker? http = null, TimeProvider? time = null)
{
    private const int DefaultTimeoutMs = 10000, MaxMessageBytes = 1 << 20;

    private readonly TimeProvider _time = time ?? TimeProvider.System;
    private readonly SemaphoreSlim _sendLock = new(1, 1);
    /// <summary>
    /// Callers waiting for an answer, by acknowledgement id. An entry leaves when its answer comes,
    /// its caller gives up or the connection ends, whichever is first.
    /// </summary>
    private readonly Dictionary<int, TaskCompletionSource<string?>> _pendingAcks = [];
    private ClientWebSocket? _ws;
    private CancellationTokenSource? _cts;
    private TaskCompletionSource? _connectTcs;
    private string _authToken = "", _namespace = "";
    private int _nextAckId, _pingIntervalMs = 25000, _pingTimeoutMs = 20000;
    /// <summary>
    /// Stays at MaxValue until the first message, so the watch cannot end a connection that is
    /// still opening. The time limits in ConnectAsync cover that phase.
    /// </summary>
    private DateTimeOffset _aliveDeadlineUtc = DateTimeOffset.MaxValue;
    /// <summary>
    /// Abort sets _ws back to null, so after an ending it is this flag that makes a second
    /// ConnectAsync fail.
    /// </summary>
    private bool _closedFired;

    /// <summary>Whether the server has accepted the namespace, and the connection has not ended.</summary>
    public bool IsConnected { get; private set; }

    /// <summary>Raised with the name and the JSON of an event; null if it has no payload.</summary>
    public event Action<string, string?>? EventReceived;

    /// <summary>Raised once, when the connection has ended.</summary>
    public event Action? Closed;

    /// <summary>Completes when the server has accepted the connection, and throws if it refuses or does not answer.</summary>
    /// <param name="socketNamespace">With its slash; null for the main one.</param>
    public async Task ConnectAsync(string wsUrl, string authToken, string? socketNamespace = null, int timeoutMs = DefaultTimeoutMs)
    {
        if (_ws is not null || _closedFired)
            throw new InvalidOperationException("SocketIOClient is single-use; create a new instance to reconnect.");

        _authToken = authToken;
        _namespace = socketNamespace is null or "/" ? "" : socketNamespace;
        ClientWebSocket ws = _ws = new ClientWebSocket();
        CancellationToken alive = (_cts = new CancellationTokenSource()).Token;
        _connectTcs = new TaskCompletionSource();
        // The limit applies separately to opening the socket and to the handshake below, so with
        // 10000 ms a caller may wait almost 20 seconds. Through the linked token, Abort cancels
        // the opening too.
        using (var limit = new CancellationTokenSource(TimeSpan.FromMilliseconds(timeoutMs), _time))
        using (var either = CancellationTokenSource.CreateLinkedTokenSource(alive, limit.Token))
            await Work.RunIO(cancel => ws.ConnectAsync(new Uri(wsUrl), http, cancel), either.Token);

        Task connected = _connectTcs.Task;
        ReceiveLoopAsync(ws, alive).Forget("The chat socket");
        WatchHeartbeatAsync(alive).Forget("The chat socket's watch");
        await connected.WaitAsync(TimeSpan.FromMilliseconds(timeoutMs), _time);
    }

    public async Task DisconnectAsync()
    {
        if (_ws is null)
            return;

        await SendTextAsync($"{SocketPacket.Message}{SocketPacket.Disconnect}");
        Abort();
    }

    public void Abort()
    {
        IsConnected = false;
        if (_cts is not { } cts)
            return;

        // Cleared before Cancel, which can resume code waiting on the token at once: a receive
        // loop that ends there calls Abort again and must find nothing left to do.
        _cts = null;
        cts.Cancel();
        cts.Dispose();
        _ws!.Abort();
        _ws.Dispose();
        _ws = null;
        FireClosed();
    }

    public void EmitForget(string evt, object? payload) => SendEventAsync(evt, payload, null).Forget("A chat event");

    /// <summary>
    /// The payload becomes JSON before this returns, so the caller may change the object
    /// afterwards. Completion does not prove delivery: SendTextAsync logs a failure and ends the
    /// connection instead of throwing.
    /// </summary>
    public Task SendEventAsync(string evt, object? payload, int? ackId) =>
        SendTextAsync(SocketPacket.ForEvent(_namespace, ackId, evt, payload is null ? null : WebJson.Write(payload)).ToString());

    /// <summary>Sends an event and returns the answer as JSON. Null if no valid answer came.</summary>
    public async Task<string?> EmitAckAsync(string evt, object? payload, int timeoutMs = DefaultTimeoutMs)
    {
        if (!IsConnected)
            return null;

        int id = _nextAckId++;
        var answer = new TaskCompletionSource<string?>();
        // Registered before sending, so that even an immediate answer finds its entry. If the
        // connection ends meanwhile, FireClosed sets null and the wait does not last until the
        // timeout.
        _pendingAcks.Add(id, answer);
        try
        {
            await SendEventAsync(evt, payload, id);
            return await answer.Task.WaitAsync(TimeSpan.FromMilliseconds(timeoutMs), _time);
        }
        catch (TimeoutException)
        {
            Error($"Socket.IO ack timeout for '{evt}'");
            return null;
        }
        finally
        {
            _pendingAcks.Remove(id);
        }
    }

    private static void Error(string text) => GameLog.Error(LogModule.Network, text);

    /// <summary>
    /// An exception from an EventReceived handler also reaches the catch below and costs the
    /// connection, so handlers must catch their own, as SocketIOManager.DispatchEvent does.
    /// </summary>
    private async Task ReceiveLoopAsync(ClientWebSocket ws, CancellationToken alive)
    {
        var reader = new SocketReader(ws, MaxMessageBytes);
        try
        {
            while (await reader.NextAsync(alive) is { } message)
            {
                ResetHeartbeatDeadline();
                HandlePacket(message);

                // While more data waits, NextAsync completes at once: without this, a flood of messages would stop the game.
                await Frame.Next(alive);
            }
        }
        catch (Exception e)
        {
            if (!alive.IsCancellationRequested)
                Error($"Socket.IO receive loop ended: {e.Message}");
        }

        Abort();
    }

    /// <summary>
    /// Any message counts as a sign of life, not just a ping. With the initial values the deadline
    /// lies 25000 + 20000 ms = 45 seconds ahead. Adding as double avoids an int overflow if the
    /// server names huge values.
    /// </summary>
    private void ResetHeartbeatDeadline() => _aliveDeadlineUtc = _time.GetUtcNow().AddMilliseconds((double)_pingIntervalMs + _pingTimeoutMs);

    private async Task WatchHeartbeatAsync(CancellationToken alive)
    {
        while (true)
        {
            // The check runs every five seconds, so a loss is noticed up to about five seconds
            // after the deadline. Cancelling the token ends this loop.
            await Task.Delay(TimeSpan.FromSeconds(5), _time, alive);
            if (_time.GetUtcNow() <= _aliveDeadlineUtc)
                continue;

            Error("Socket.IO heartbeat lost, aborting connection");
            Abort();
            return;
        }
    }

    private void HandlePacket(string message)
    {
        // The first character is the Engine.IO type; for a message, the rest is a Socket.IO
        // packet. Empty or unreadable messages and types without a case are dropped, and the
        // connection goes on.
        switch (message.Length > 0 ? message[0] : default)
        {
            case SocketPacket.Open:
                HandleOpen(message[1..]);
                break;
            case SocketPacket.Close:
                Abort();
                break;
            case SocketPacket.Ping:
                SendTextAsync($"{SocketPacket.Pong}").Forget("The chat socket's answer");
                break;
            case SocketPacket.Message when SocketPacket.TryRead(message[1..], out SocketPacket packet):
                HandlePacket(packet);
                break;
        }
    }

    private void HandleOpen(string json)
    {
        try
        {
            // A missing value keeps its default: a pingInterval of 10000 alone gives a deadline of
            // 10000 + 20000 ms = 30 seconds.
            if (WebJson.Read<Handshake>(json) is { } terms)
                (_pingIntervalMs, _pingTimeoutMs) = (terms.pingInterval ?? _pingIntervalMs, terms.pingTimeout ?? _pingTimeoutMs);
        }
        catch (BadDataException e)
        {
            Error($"Socket.IO open packet parse failed: {e.Message}");
        }

        // The receive loop has already set a deadline for this message, but with the intervals
        // from before the handshake.
        ResetHeartbeatDeadline();
        string auth = _authToken.Length > 0 ? WebJson.Write(new AuthPayload(_authToken)) : "{}";
        SendTextAsync(new SocketPacket(SocketPacket.Connect, _namespace, null, auth).ToString()).Forget("The chat's sign-in");
    }

    private void HandlePacket(SocketPacket packet)
    {
        switch (packet.Type)
        {
            case SocketPacket.Connect:
                // Set it before the callbacks run: the first events may already wait behind this packet.
                IsConnected = true;
                _connectTcs?.TrySetResult();
                break;
            case SocketPacket.Refused:
                string refusal = $"Socket.IO connect refused: {packet.Data}";
                Error(refusal);
                // Must precede Abort, whose FireClosed would otherwise set its general error
                // first. SocketIOManager searches this message for the server's reason to decide
                // whether to refresh the access token.
                _connectTcs?.TrySetException(new WebSocketException(refusal));
                Abort();
                break;
            case SocketPacket.Event:
                HandleEvent(packet);
                break;
            // Taking the entry out here means an answer counts once; one that arrives after the
            // timeout finds no entry and is ignored.
            case SocketPacket.Ack when packet.Id is { } id && _pendingAcks.Remove(id, out TaskCompletionSource<string?>? answer):
                HandleAck(packet, answer);
                break;
        }
    }

    private void HandleEvent(SocketPacket packet)
    {
        string? name, payload;
        try
        {
            (string? first, payload) = packet.ReadArray();
            // The first element is still JSON, quotes included, so it has to be read to get the
            // plain name.
            name = first is null ? null : WebJson.Read<string>(first);
        }
        catch (BadDataException e)
        {
            Error($"Socket.IO event parse failed: {e.Message}");
            return;
        }

        if (name is not null)
            EventReceived?.Invoke(name, payload);
    }

    private static void HandleAck(SocketPacket packet, TaskCompletionSource<string?> answer)
    {
        try
        {
            answer.TrySetResult(packet.ReadArray().First);
        }
        catch (BadDataException e)
        {
            Error($"Socket.IO ack parse failed: {e.Message}");
            // The entry has already left _pendingAcks, so FireClosed cannot reach this waiter;
            // null releases it now instead of at its timeout.
            answer.TrySetResult(null);
        }
    }

    private async Task SendTextAsync(string text)
    {
        if (_ws is not { State: WebSocketState.Open } ws || _cts is not { } cts)
            return;

        // Copied before the first await, because Abort disposes the source, whose Token property
        // then throws. The copy can still tell that it was cancelled.
        CancellationToken alive = cts.Token;
        bool isOurs = false;
        try
        {
            // A WebSocket allows one send at a time, while pongs, events and the sign-in may
            // overlap, so they queue here.
            await _sendLock.WaitAsync(alive);
            isOurs = true;
            await ws.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, endOfMessage: true, alive);
        }
        catch (OperationCanceledException)
        {
        }
        catch (Exception) when (alive.IsCancellationRequested)
        {
            // The connection was ended while sending, so this is no error.
        }
        catch (Exception e)
        {
            Error($"Socket.IO send failed: {e.Message}");
            Abort();
        }
        finally
        {
            // A cancelled wait never got the semaphore; releasing it anyway could let two sends
            // overlap or exceed its maximum of 1.
            if (isOurs)
                _sendLock.Release();
        }
    }

    private void FireClosed()
    {
        if (_closedFired)
            return;

        _closedFired = true;
        // Loops over a copy, since setting an answer can resume EmitAckAsync at once, and its
        // finally block changes the dictionary.
        foreach (TaskCompletionSource<string?> answer in _pendingAcks.Values.ToArray())
            answer.TrySetResult(null);
        _pendingAcks.Clear();
        // Has no effect if the server has already accepted or refused; otherwise ConnectAsync
        // fails now, without waiting for its limit.
        _connectTcs?.TrySetException(new WebSocketException("Socket.IO closed during handshake"));
        Closed?.Invoke();
    }

    /// <summary>
    /// Nullable, so that a missing value can be told from a zero.
    /// </summary>
    private sealed record Handshake(int? pingInterval, int? pingTimeout);

    private sealed class AuthPayload(string token)
    {
        public string token = token;
    }
}
