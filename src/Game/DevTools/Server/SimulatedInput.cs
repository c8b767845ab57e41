namespace Vantrel.Core.DebugServer;

/// <summary>The hands with which programs play. All routes share them, so a second key press ends the first.</summary>
internal static class SimulatedInput
{
    private static InputSimulator? _hands;

    public static InputSimulator Hands => _hands ??= new InputSimulator(SceneHost.Current.Service<InputDevices>());

    public static void ReleaseAll()
    {
        _hands?.ReleaseAll();
        _hands = null;
    }

    /// <summary>Gestures end with the server. What they held is let go by then.</summary>
    private static CancellationToken Token => RuntimeDebugServer.Driver?.Object.Token ?? default;

    public static FrameWait NextFrame() => Frame.Next(Token);

    /// <summary>The next frame in which the screens hear a press. While one takes the place of another they do not.</summary>
    public static async Task NextInputFrame()
    {
        do
            await NextFrame();
        while (SceneHost.Current.Service<UiService>().Ui.Input.IsIgnoringClicks);
    }

    /// <summary>Waits in real time, so that a pause of the game does not hold up a gesture; one frame at least.</summary>
    public static FrameWait Hold(float seconds) => seconds > 0 ? Frame.DelayReal(seconds, Token) : NextFrame();

    /// <summary>Lets a gesture run its course over several frames. If it fails, whoever asked is told.</summary>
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
