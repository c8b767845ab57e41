namespace Vantrel.Core.DebugServer;

/// <summary>Input simulator for programs. Routes share it, so a second key press ends the first.</summary>
internal static class SimulatedInput
{
    private static InputSimulator? _hands;

    public static InputSimulator Hands => _hands ??= new InputSimulator(SceneHost.Current.Service<InputDevices>());

    public static void ReleaseAll()
    {
        _hands?.ReleaseAll();
        _hands = null;
    }

    /// <summary>Cancelled when the server stops, so that all gestures end. Held keys and buttons have been released by then.</summary>
    private static CancellationToken Token => RuntimeDebugServer.Driver?.Object.Token ?? default;

    public static FrameWait NextFrame() => Frame.Next(Token);

    /// <summary>Waits for the next frame in which the UI accepts clicks. It ignores them while screens change.</summary>
    public static async Task NextInputFrame()
    {
        do
            await NextFrame();
        while (SceneHost.Current.Service<UiService>().Ui.Input.IsIgnoringClicks);
    }

    /// <summary>Waits in real time, since the game may be paused; at least one frame.</summary>
    public static FrameWait Hold(float seconds) => seconds > 0 ? Frame.DelayReal(seconds, Token) : NextFrame();

    /// <summary>Runs a gesture over several frames. Replies when it has ended or failed.</summary>
    public static void Play(DebugRequest request, Func<Task<string>> gesture)
    {
        Run().Forget($"The gesture {request.Path}");

        async Task Run()
        {
            string reply;
            try
            {
                reply = await gesture();
            }
            catch (Exception e)
            {
                reply = $"ERROR: {e.Message}";
            }

            DebugHttpHelper.SendText(request, reply);
        }
    }
}
