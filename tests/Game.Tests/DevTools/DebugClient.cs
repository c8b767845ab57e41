/*
 * Lets a test talk to the debug server of a game that runs in the same process. The server answers
 * while the game runs, so Send starts the request and then has Await run frames until the reply is
 * there. A plain blocking wait would stop the frames that the answer depends on.
 */
using System.Net;
using Vantrel.Core;
using Vantrel.Core.DebugServer;

namespace Vantrel.Tests.DevTools;

/// <summary>A headless game with its debug server on, and an HTTP client that sends requests while the game runs.</summary>
internal sealed class DebugClient : IDisposable
{
    /// <summary>
    /// Without this, a proxy set on the machine could receive the requests meant for the loopback
    /// address.
    /// </summary>
    private readonly HttpClient _http = new(new SocketsHttpHandler { UseProxy = false });

    public DebugClient()
    {
        Game = HeadlessGame.Start(1);
        RuntimeDebugServer.SetEnabled(true);
    }

    public HeadlessGame Game { get; }
    /// <summary>
    /// Read anew for each request, because the server may have another port after a restart.
    /// </summary>
    public string Address => $"http://127.0.0.1:{GameDebugServer.Port}/";

    public string Ask(string question) => Send(new HttpRequestMessage(HttpMethod.Get, Address + question)).Text;

    public (HttpStatusCode Status, string Text) Send(HttpRequestMessage message)
    {
        Task<(HttpStatusCode, string)> answer = SendAsync();
        Game.Await(answer);
        return answer.GetAwaiter().GetResult();

        // ConfigureAwait(false) lets the reply be read away from the calling thread, which is busy
        // running frames.
        async Task<(HttpStatusCode, string)> SendAsync()
        {
            using HttpResponseMessage reply = await _http.SendAsync(message).ConfigureAwait(false);
            return (reply.StatusCode, await reply.Content.ReadAsStringAsync().ConfigureAwait(false));
        }
    }

    public void Dispose()
    {
        _http.Dispose();
        Game.Dispose();
    }
}

internal static class GameAwaiting
{
    /// <summary>
    /// At 0.02 seconds a round, this gives up after about 100 seconds of game time.
    /// </summary>
    private const int MaxFrames = 5000;

    /// <summary>Runs frames until a task outside the game has completed.</summary>
    public static void Await(this HeadlessGame game, Task task)
    {
        for (int frames = 0; !task.IsCompleted; frames++)
        {
            if (frames > MaxFrames)
                throw new TimeoutException("The game does not answer.");
            // Gives the other threads up to a millisecond before the next frame, so the limit is
            // not used up before they can act.
            SpinWait.SpinUntil(() => task.IsCompleted, millisecondsTimeout: 1);
            game.Run(0.02f);
        }
    }
}
