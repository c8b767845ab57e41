using System.Net;
using System.Net.NetworkInformation;

namespace Vantrel.Core.DebugServer;

/// <summary>
/// Debug server: lets programs on this computer inspect and control the running game over plain HTTP. Requests arrive on threads of the
/// listener, are queued, and are processed on the game's thread once a frame.
/// </summary>
public static partial class GameDebugServer
{
    public const int DefaultPort = 19840;
    public const int PortAttempts = 10;

    /// <summary>Requests that wait for the next frame. The list is also the lock for its own content.</summary>
    private static readonly List<DebugRequest> _pending = [];
    private static readonly List<DebugRequest> _currentRequests = [];
    private static readonly Dictionary<string, Route> _routes = [];
    private static readonly List<string> _routeOrder = [];
    private static HttpListener? _listener;

    static GameDebugServer() => RegisterRoutes();

    public static bool IsRunning => _listener is { IsListening: true };

    /// <summary>The server's port, while it is running.</summary>
    public static int Port { get; set; } = DefaultPort;

    /// <summary>Listens on the first port of the range that works. False if none does.</summary>
    public static bool Start(int port = DefaultPort, int portAttempts = PortAttempts)
    {
        if (IsRunning)
            return true;

        HashSet<int> used = [.. IPGlobalProperties.GetIPGlobalProperties().GetActiveTcpListeners().Select(static place => place.Port)];
        for (int candidate = port; candidate < port + portAttempts; candidate++)
        {
            if (used.Contains(candidate))
                Log($"Port {candidate} occupied");
            else if (Listen(candidate))
                return true;
        }

        GameLog.Error(LogModule.System, $"[GameDebugServer] Failed to start on {port}-{port + portAttempts - 1}");
        return false;
    }

    /// <summary>Stops the server and drops waiting requests.</summary>
    public static void Stop()
    {
        if (_listener is { } listener)
        {
            _listener = null;
            listener.Close();
            Log("Stopped");
        }

        lock (_pending)
            _pending.Clear();
    }

    /// <summary>Processes all requests since the last frame.</summary>
    public static void Pump()
    {
        lock (_pending)
        {
            if (_pending.Count == 0)
                return;

            _currentRequests.AddRange(_pending);
            _pending.Clear();
        }

        foreach (DebugRequest request in _currentRequests)
            Handle(request);
        _currentRequests.Clear();
    }

    /// <summary>Adds a route, or replaces the one with the same path.</summary>
    /// <param name="path">Without the leading slash.</param>
    /// <param name="handler">Must reply exactly once, immediately or some frames later.</param>
    /// <param name="help">Description of the route in one line.</param>
    /// <param name="reach">The states of the game in which it is available.</param>
    public static void RegisterRoute(string path, Action<DebugRequest> handler, string help, CommandScope reach = CommandScope.Offline)
    {
        if (!_routes.ContainsKey(path))
            _routeOrder.Add(path);
        _routes[path] = new Route(handler, help, reach);
    }

    private static bool Listen(int port)
    {
        var listener = new HttpListener();
        try
        {
            foreach (string host in LoopbackRequests.Hosts)
                listener.Prefixes.Add($"http://{host}:{port}/");
            listener.Start();
        }
        catch (Exception e) when (e is HttpListenerException or System.Net.Sockets.SocketException)
        {
            listener.Close();
            Log($"Port {port} failed ({e.Message})");
            return false;
        }

        (_listener, Port) = (listener, port);
        Accept(listener);
        LifecycleRecorder.Enabled = true;
        LifecycleRecorder.Clear();
        Log($"Listening on port {port}");
        return true;
    }

    private static void Accept(HttpListener listener)
    {
        try
        {
            listener.BeginGetContext(static arrival => OnRequestReceived(arrival), listener);
        }
        catch (Exception e) when (e is ObjectDisposedException or InvalidOperationException or HttpListenerException)
        {
            // The server was stopped between two requests.
        }
    }

    private static void OnRequestReceived(IAsyncResult arrival)
    {
        var listener = (HttpListener)arrival.AsyncState!;
        HttpListenerContext visitor;
        try
        {
            visitor = listener.EndGetContext(arrival);
        }
        catch (Exception e) when (e is ObjectDisposedException or InvalidOperationException or HttpListenerException)
        {
            return;
        }

        // Accept the next request first: a slow client must not block it.
        Accept(listener);
        LoopbackRequests.ReceiveAsync(visitor, Add).Forget("A visitor of the debug server");

        void Add(DebugRequest request)
        {
            lock (_pending)
            {
                if (_listener == listener)
                    _pending.Add(request);
            }
        }
    }

    private static void Handle(DebugRequest request)
    {
        if (!_routes.TryGetValue(request.Path, out Route route))
        {
            DebugHttpHelper.SendJson(request, 404, new Failure($"Unknown endpoint: {request.Path}. GET /help lists all endpoints."));
            return;
        }

        if (!GameDataManager.Allows(route.Reach))
        {
            DebugHttpHelper.SendText(request, route.Reach == CommandScope.NoGameMode ? "ERROR: only in the garage" : "ERROR: not in a battle online");
            return;
        }

        try
        {
            route.Handler(request);
        }
        catch (Exception e)
        {
            DebugHttpHelper.SendJson(request, 500, new Failure(e.Message));
        }
    }

    private static void Log(string message) => GameLog.Info(LogModule.System, $"[GameDebugServer] {message}");

    private readonly record struct Route(Action<DebugRequest> Handler, string Help, CommandScope Reach);

    private sealed class Failure(string message)
    {
        public bool ok = false;
        public string error = message;
    }
}
