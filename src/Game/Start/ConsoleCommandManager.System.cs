/*
 * Holds the general commands of the developer console and the cleanup for the one command that
 * leaves something behind. AddSystemCommands registers them all, and OnFirstFrame in the other
 * half of this class calls it. DebugBullet hands a log handler to BulletManager, which stays there
 * until the game goes online or this component is removed. The other commands act at once or start
 * a task and return.
 */
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// General console commands, for example for rendering, loading and the network.
public sealed partial class ConsoleCommandManager
{
    private const string EmptyScene = "Empty-Scene";

    /// <summary>Whether the mobile edition offers the temporal upscaler, too.</summary>
    public bool enableFSR2Mobile { get; private set; }

    protected override void OnRemoved()
    {
        // The handler is static and held by BulletManager, so removing this component would not
        // end the bullet log by itself.
        BulletManager.UnregisterBulletLogHandler();
        base.OnRemoved();
    }

    private static void ShowBulletHitInfo()
    {
        GameLog.Info(LogModule.System, "Register bullet hit info complete. Damage the vehicle to get the bullet info.");
        // One method serves both parameters, so the two kinds of report share one format in the
        // log.
        BulletManager.RegisterBulletLogHandler(HandleBulletLog, HandleBulletLog);
    }

    private static void HandleBulletLog(long bulletUid, string stage, string log) =>
        GameLog.Info(LogModule.System, $"<color=blue>[Bullet]</color> Uid: {bulletUid} [{stage}]: {log}");

    private static void ToggleSrpBatcher()
    {
        GraphicsDevice device = SceneHost.Current.Service<RenderPipeline>().Device;
        // The message below reads the property again after the flip, so it shows the new state.
        device.UseMultiDraw = !device.UseMultiDraw;
        GameLog.Info(LogModule.System, "SRP Batcher: " + (device.UseMultiDraw ? "ON" : "OFF"));
    }

    private static void LoadScene(string sceneName)
    {
        // The command returns at once, and the loading goes on as a task.
        Load().Forget($"Loading the scene {sceneName}");

        // Load an empty map first, so that all references to the old one are released.
        async Task Load()
        {
            // If the map data has no entry for the empty scene, this minimal built-in record is
            // used, so the step does not depend on that entry.
            MapData empty = MapDataManager.Instance.GetMapData(EmptyScene) ?? new MapData { mapName = EmptyScene, buildInfo = { isBuiltIn = true, sceneName = EmptyScene } };
            // The requested scene is loaded only if the empty one was. On false, the current scene
            // is not replaced by the requested one.
            if (await AssetBundleManager.AsyncLoadScene(empty))
                await Scene.Load(sceneName, LoadMode.Single);
        }
    }

    /// <summary>
    /// Without a subscriber the command does nothing.
    /// </summary>
    private static void DownloadModPackage(string guid) => NetworkDelegateUtil.SubscribeModPackageDelegate?.Invoke(guid);

    private void AddSystemCommands()
    {
        GameLog.AddCommand("DebugBullet", "显示炮弹命中信息 - Show Bullet Hit Info", ShowBulletHitInfo);
        GameLog.AddCommand(CommandScope.Everywhere, "Fsr2Mobile", "测试 Fsr 2", ToggleFsr2);
        GameLog.AddCommand(CommandScope.Everywhere, "SrpBatcher", "切换 SRP Batcher - Toggle SRP Batcher", ToggleSrpBatcher);
        GameLog.AddCommand(CommandScope.Everywhere, "Network", "Override IP address", Servers.Override, "sand | prod | local | or custom ip");
        GameLog.AddCommand(CommandScope.NoGameMode, "LoadScene", "Load Scene", LoadScene);
        GameLog.AddCommand(CommandScope.Everywhere, "LoadADDebug", "显示广告调试工具", AdManager.ShowDebuggerUI);
        GameLog.AddCommand(CommandScope.Everywhere, "AtlasStatus", "Sprite atlas bundle mount / late-bind status", static () => ResourceLog.Log(SpriteAtlasBundleMounter.DescribeStatus()));
        GameLog.AddCommand(CommandScope.Everywhere, "ModDownload", "Download Mod Package from Guid", DownloadModPackage);
    }

    private void ToggleFsr2() => enableFSR2Mobile = true;
}
