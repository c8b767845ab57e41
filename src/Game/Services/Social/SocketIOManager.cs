using System.Net.Http;

namespace Vantrel.Core;

/// <summary>
/// The player's chat connection. It reconnects after a loss, and ends with the session. Event handlers register here once, and outlast every
/// connection.
/// </summary>
public static class SocketIOManager
{
    public const string HelloEvent = ChatProtocol.Hello, RtNamespace = ChatProtocol.Namespace;

    private static readonly Dictionary<string, List<(object Handler, Action<string?> JsonHandler)>> _listeners = [];
    private static SocketIOClient? _client;
    private static bool _wantConnected, _loopRunning;

    /// <summary>The account manager whose logins are observed.</summary>
    private static AccountManager? _hookedAccount;

    /// <summary>Raised after the server's greeting. Conversations that were open have to be opened again.</summary>
    public static event Action? Connected;

    /// <summary>Raised when an established connection has ended.</summary>
    public static event Action? Disconnected;

    public static bool IsConnected => _client is { IsConnected: true };

    /// <summary>The greeting on the current connection; null if there is none.</summary>
    public static SocketHello? Hello { get; private set; }

    /// <summary>Identifies the player's own messages.</summary>
    public static string? UserId => Hello?.user?.id;

    private static bool IsSignedIn => AccountManager.IsValid && AccountManager.Instance.IsAuthenticated.Get();

    /// <summary>Connects, if the player has signed in.</summary>
    public static void EnsureConnected()
    {
        if (!IsSignedIn)
            return;

        if (_hookedAccount != AccountManager.Instance)
        {
            _hookedAccount = AccountManager.Instance;
            _hookedAccount.SessionRevision.OnValueChanged += HandleSessionRevisionChanged;
        }

        _wantConnected = true;
        if (!_loopRunning)
            ConnectLoopAsync(_hookedAccount.Object.Token).Forget("The chat's connection");
    }

    public static void Shutdown()
    {
        _wantConnected = false;
        EndConnection();
    }

    /// <summary>Registers a handler for an event, which gets the payload. Events without a payload are not passed on.</summary>
    public static void On<T>(string evt, Action<T> handler) where T : class
    {
        if (!_listeners.TryGetValue(evt, out var handlers))
            _listeners.Add(evt, handlers = []);
        handlers.Add((handler, Read));

        void Read(string? json)
        {
            if (Parse<T>(json, $"payload parse failed for '{evt}'") is { } payload)
                handler(payload);
        }
    }

    public static void Off<T>(string evt, Action<T> handler) where T : class
    {
        if (_listeners.TryGetValue(evt, out var handlers) && handlers.RemoveAll(known => known.Handler.Equals(handler)) > 0 && handlers.Count == 0)
            _listeners.Remove(evt);
    }

    public static void Emit(string evt, object? payload) => _client?.EmitForget(evt, payload);

    /// <summary>Sends an event and returns the answer. Null if no valid answer came.</summary>
    public static async Task<T?> EmitAckAsync<T>(string evt, object? payload, int timeoutMs = 10000) where T : class =>
        _client is { IsConnected: true } client ? Parse<T>(await client.EmitAckAsync(evt, payload, timeoutMs), $"ack parse failed for '{evt}'") : null;

    internal static string BuildUrl(string backendUrl)
    {
        string address = backendUrl.StartsWith("https://", StringComparison.Ordinal) ? $"wss://{backendUrl[8..]}"
            : backendUrl.StartsWith("http://", StringComparison.Ordinal) ? $"ws://{backendUrl[7..]}" : backendUrl;
        return $"{address}/{WebPaths.ChatSocket}?EIO=4&transport=websocket";
    }

    /// <summary>Exponential backoff: seconds before the next attempt.</summary>
    /// <param name="attempt">Counts from 1.</param>
    internal static float BackoffTime(int attempt) => MathF.Min(MathF.Pow(2, Math.Min(attempt, 5)), 30);

    private static void Error(string text) => GameLog.Error(LogModule.Network, $"Socket.IO {text}");

    private static T? Parse<T>(string? json, string failure) where T : class
    {
        try
        {
            return json is null ? null : WebJson.Read<T>(json);
        }
        catch (BadDataException e)
        {
            Error($"{failure}: {e.Message}");
            return null;
        }
    }

    private static void HandleSessionRevisionChanged(int before, int now)
    {
        if (!IsSignedIn)
            _wantConnected = false;
        EndConnection();
    }

    private static void EndConnection()
    {
        SocketIOClient? client = _client;
        _client = null;
        client?.Abort();
    }

    private static async Task ConnectLoopAsync(CancellationToken gameEnds)
    {
        _loopRunning = true;
        try
        {
            for (int attempt = 1; _wantConnected && IsSignedIn; attempt++)
            {
                if (await ConnectAsync(gameEnds))
                    attempt = 1;
                if (_wantConnected)
                    await Frame.DelayReal(BackoffTime(attempt), gameEnds);
            }
        }
        finally
        {
            _loopRunning = false;
            EndConnection();
            Hello = null;
        }
    }

    /// <summary>Runs one connection until it closes. False if it was never established.</summary>
    private static async Task<bool> ConnectAsync(CancellationToken gameEnds)
    {
        var closed = new TaskCompletionSource();
        var client = new SocketIOClient(new HttpMessageInvoker(CommonDataManager.GetHttpHandler()));
        client.Closed += closed.SetResult;
        client.EventReceived += DispatchEvent;

        // Set it before connecting: a new login must be able to end this connection, and the greeting may come at once.
        _client = client;
        try
        {
            await client.ConnectAsync(BuildUrl(AccountManager.backendUrl), TokenStorage.AccessToken ?? "", RtNamespace);
        }
        catch (Exception e) when (!SceneHost.Current.HasEnded)
        {
            client.Abort();

            // The game itself has closed the connection, so this is no error.
            if (_client != client)
                return false;

            Error($"connect failed: {e.Message}");
            if (e.Message.Contains(ChatProtocol.Unauthorized, StringComparison.Ordinal))
                await AccountManager.Instance.RefreshAccessTokenAsync();
            return false;
        }

        await closed.Task.WaitAsync(gameEnds);
        Hello = null;
        Raise(Disconnected);
        return true;
    }

    private static void DispatchEvent(string evt, string? payload)
    {
        if (evt == HelloEvent)
        {
            Hello = payload is null ? null : Parse<SocketHello>(payload, "hello parse failed") ?? Hello;
            Raise(Connected);
        }

        if (!_listeners.TryGetValue(evt, out var handlers))
            return;

        foreach ((_, Action<string?> handler) in handlers.ToArray())
        {
            try
            {
                handler(payload);
            }
            catch (Exception e)
            {
                Error($"handler for '{evt}' threw: {e}");
            }
        }
    }

    private static void Raise(Action? listeners)
    {
        foreach (Action listener in System.Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                listener();
            }
            catch (Exception e)
            {
                Error($"handler threw: {e}");
            }
        }
    }
}
