namespace Vantrel.Core.DebugServer;

/// <summary>The switch of the debug server. The player finds it in the settings; until he turns it on, no port is open.</summary>
public static class RuntimeDebugServer
{
    private static RuntimeDebugServerDriver? _driver;

    /// <summary>Only the game on a desktop has the server.</summary>
    public static bool IsSupportedPlatform => (OperatingSystem.IsWindows() || OperatingSystem.IsLinux()) && !GameDataManager.isEditor && !GameDataManager.isMobile;
    public static bool IsRunning => GameDebugServer.IsRunning;
    public static RuntimeDebugServerDriver? Driver => _driver.Exists() ? _driver : null;

    public static void SetEnabled(bool enabled)
    {
        if (!IsSupportedPlatform)
            return;

        if (!enabled)
        {
            Driver?.Object.Destroy();
            _driver = null;
            GameDebugServer.Stop();
        }
        else if (GameDebugServer.Start() && Driver is null)
        {
            SceneObject sceneObject = Scene.Create("[McpDebugServer]");
            sceneObject.KeepAcrossScenes();
            _driver = sceneObject.Add<RuntimeDebugServerDriver>();
        }
    }

    /// <summary>What a program, or whoever writes one, has to know to begin.</summary>
    public static string GetAgentPrompt() => GameDebugServer.GetAgentPrompt();

    /// <summary>Called once the first scene stands.</summary>
    public static void AutoStart()
    {
        if (IsSupportedPlatform)
            StartWhenSettingsReady().Forget("Starting the debug server");
    }

    public static async Task StartWhenSettingsReady()
    {
        await Frame.Until(static () => CommonDataManager.IsValid);
        if (CommonDataManager.Instance.GetMiscSetting().mcpDebugServer.ToBool())
            SetEnabled(true);
    }
}

/// <summary>Gives the debug server its moment in every frame, and takes it along when the game ends.</summary>
public sealed class RuntimeDebugServerDriver : SceneComponent
{
    protected override void OnFrame(float dt)
    {
        RuntimePauseHandler.Tick();
        GameDebugServer.Pump();
    }

    protected override void OnRemoved()
    {
        RuntimePauseHandler.Reset();
        SimulatedInput.ReleaseAll();
        GameDebugServer.Stop();
    }
}
