namespace Vantrel.Core.DebugServer;

/// <summary>Starts and stops the debug server. The player enables it in the settings; before that, no port is open.</summary>
public static class RuntimeDebugServer
{
    private static RuntimeDebugServerDriver? _driver;

    /// <summary>Whether this game can have the server. Only players on desktop systems have it.</summary>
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

    /// <summary>Introduction to the debug server for an AI agent or a programmer.</summary>
    public static string GetAgentPrompt() => GameDebugServer.GetAgentPrompt();

    /// <summary>Starts the server if the player has enabled it. Called after the first scene has been created.</summary>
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

/// <summary>Runs the debug server in every frame. When this component is removed, the server stops.</summary>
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
