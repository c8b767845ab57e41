using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// Commands about drawing, loading and the network.
public sealed partial class ConsoleCommandManager
{
    private const string EmptyScene = "Empty-Scene";

    /// <summary>The mobile edition offers the finer upscaler as well.</summary>
    public bool enableFSR2Mobile { get; private set; }

    protected override void OnRemoved()
    {
        BulletManager.UnregisterBulletLogHandler();
        base.OnRemoved();
    }

    private static void ShowBulletHitInfo()
    {
        GameLog.Info(LogModule.System, "Register bullet hit info complete. Damage the vehicle to get the bullet info.");
        BulletManager.RegisterBulletLogHandler(HandleBulletLog, HandleBulletLog);
    }

    private static void HandleBulletLog(long bulletUid, string stage, string log) =>
        GameLog.Info(LogModule.System, $"<color=blue>[Bullet]</color> Uid: {bulletUid} [{stage}]: {log}");

    private static void ToggleSrpBatcher()
    {
        GraphicsDevice device = SceneHost.Current.Service<RenderPipeline>().Device;
        device.JoinsDraws = !device.JoinsDraws;
        GameLog.Info(LogModule.System, "SRP Batcher: " + (device.JoinsDraws ? "ON" : "OFF"));
    }

    private static void LoadScene(string sceneName)
    {
        Load().Forget($"Loading the scene {sceneName}");

        // By way of an empty map, so that everybody lets go of the old one.
        async Task Load()
        {
            MapData empty = MapDataManager.Instance.GetMapData(EmptyScene) ?? new MapData { mapName = EmptyScene, buildInfo = { isBuiltIn = true, sceneName = EmptyScene } };
            if (await AssetBundleManager.AsyncLoadScene(empty))
                await Scene.Load(sceneName, LoadMode.Single);
        }
    }

    private static void DownloadModPackage(string guid) => NetworkDelegateUtil.SubscribeModPackageDelegate?.Invoke(guid);

    private void AddSystemCommands()
    {
        GameLog.AddCommand("DebugBullet", "显示炮弹命中信息 - Show Bullet Hit Info", ShowBulletHitInfo);
        GameLog.AddCommand(Reach.Everywhere, "Fsr2Mobile", "测试 Fsr 2", ToggleFsr2);
        GameLog.AddCommand(Reach.Everywhere, "SrpBatcher", "切换 SRP Batcher - Toggle SRP Batcher", ToggleSrpBatcher);
        GameLog.AddCommand(Reach.Everywhere, "Network", "Override IP address", Servers.Override, "sand | prod | local | or custom ip");
        GameLog.AddCommand(Reach.Alone, "LoadScene", "Load Scene", LoadScene);
        GameLog.AddCommand(Reach.Everywhere, "LoadADDebug", "显示广告调试工具", AdManager.ShowDebuggerUI);
        GameLog.AddCommand(Reach.Everywhere, "AtlasStatus", "Sprite atlas bundle mount / late-bind status", static () => ResourceLog.Log(SpriteAtlasBundleMounter.DescribeStatus()));
        GameLog.AddCommand(Reach.Everywhere, "ModDownload", "Download Mod Package from Guid", DownloadModPackage);
    }

    private void ToggleFsr2() => enableFSR2Mobile = true;
}
