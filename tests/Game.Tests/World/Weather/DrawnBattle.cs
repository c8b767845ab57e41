using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Engine.Gl;

namespace Vantrel.Tests.World.Weather;

/// <summary>The whole game on a map, rendered without a screen or an interface, with a camera that tests can place anywhere.</summary>
internal sealed class DrawnBattle : IDisposable
{
    public const int June = 172, December = 355;

    private const float LoadTimeout = 120;

    private readonly SdlDisplay _display;
    private readonly GlDevice _device;
    private int _nextUid = 100;

    /// <param name="hasSamples">Allows multisampling, even with a software renderer.</param>
    /// <param name="prepare">Runs when all content is registered, before the map is loaded.</param>
    public DrawnBattle(Int2 size, string map = "river-valley", bool hasSamples = false, Action? prepare = null)
    {
        _display = OffscreenDisplay.Open(size);
        _device = new GlDevice(_display.Gl!.FindFunction, alwaysSamples: hasSamples);
        Game = HeadlessGame.Start(1, device: _device);
        Game.Display.SetSize(size);
        Blind(() => AbstractStartUp.IsRuntimeLoaded);
        prepare?.Invoke();
        GameModeManager.Instance.StartGameMode(new Sightseeing());
        Load(map);
    }

    public HeadlessGame Game { get; }
    public RenderPipeline Pipeline => Game.Host.Service<RenderPipeline>();
    public Camera Camera { get; private set; } = null!;

    public static Vector3 OnGround(float x, float z) =>
        Physics.Raycast(new Vector3(x, 1000, z), -Vector3.UnitY, out RayHit hit, 2000, SceneLayers.EnvironmentMasks) ? hit.Point : new Vector3(x, 0, z);

    /// <summary>Changes the player's graphics settings, as the settings screen does.</summary>
    public static void Choose(Action<RPNGraphicSetting> change)
    {
        RPNGraphicSetting settings = CommonDataManager.Instance.GetRPNGraphic();
        change(settings);
        settings.ApplyGraphic(CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom);
    }

    /// <summary>Applies all settings of a graphics level.</summary>
    public static void Choose(EGraphicLevel level)
    {
        BaseGraphicSetting basics = CommonDataManager.Instance.GetBaseGraphic();
        basics.graphicLevel = level;
        basics.ApplyGraphic();
        CommonDataManager.Instance.GetRPNGraphic().ApplyGraphic(level);
    }

    public void Load(string map)
    {
        bool stands = false;
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid(map), () => stands = true);
        Blind(() => stands);
        SceneObject eye = Scene.Create("Sightseer");
        Camera = eye.Add<Camera>(static camera => (camera.FieldOfView, camera.CullingMask) = (55, LayerMask.All.Without(LayerMask.Of(SceneLayers.XRay, SceneLayers.InternalReplay))));
        eye.Add<CameraGraphicComponent>();
        eye.Add<RPNVolumeManager>();
        eye.Add<GameCameraComponent>();
    }

    /// <summary>Ends this battle and starts another on the given map, through the garage.</summary>
    public void MoveOnTo(string map)
    {
        GameModeManager.Instance.ExitGameMode();
        Blind(static () => !AssetBundleManager.IsLoadingScene && GarageManager.Instance.GetVehicle() is { IsLoaded: true });
        GameModeManager.Instance.StartGameMode(new Sightseeing());
        Load(map);
    }

    public void Look(Vector3 from, Vector3 at) => Camera.Transform.SetPose(from, Turn.Look(at - from));

    /// <summary>Runs the game without rendering.</summary>
    public void Unseen(Action<HeadlessGame> run)
    {
        Camera.Enabled = false;
        run(Game);
        Camera.Enabled = true;
    }

    public OfflineBotBattlePlayer Park(Vector3 place, float heading, string vehicle = "panther_g")
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(_nextUid++, "Parked", null);
        bot.IsIdle = true;
        GameModeManager.Instance.AddBattlePlayer(bot);
        bot.CreateVehicle(VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicle, checkKey: true)!, place + Vector3.UnitY * 0.3f, Turn.Euler(0, heading, 0));
        Unseen(game =>
        {
            game.RunUntil(() => bot.IsAlive, LoadTimeout);
            game.Run(3);
        });
        return bot;
    }

    /// <summary>Shows the weather at once, with its clouds, its rain in the air and its reflections.</summary>
    public void Show(WeatherAPI weather, int hour = 12, int minute = 0, int dayOfYear = June)
    {
        Unseen(game =>
        {
            Task start = DynamicWeatherManager.Instance.Apply();
            game.RunUntil(() => start.IsCompleted, LoadTimeout);
            WeatherSystem.Instance.SetDateTime(2024, dayOfYear, hour, minute, 0);
            WeatherSystem.Instance.SetCloudVariantSeed(0);
            WeatherSystem.Instance.SetWeather(weather, 0);

            // The clouds are rendered anew at once, instead of over the next seconds.
            Pipeline.Find<OrvelSkyRenderFeature>()!.Dispose();
            WeatherSystem.Instance.ReapplyTier();
            game.Run(3);
        });

        Scene.Collect<ReflectionProbe>().ForEach(static probe => probe.IsSpread = false);
        Draw(frames: 1);
        Unseen(static game => game.Run(0.3f));
    }

    public void Draw(int frames)
    {
        for (int i = 0; i < frames; i++)
            Game.Host.StepFrame(1 / 60f);
    }

    public PixelBlock Capture()
    {
        Task<PixelBlock?> picture = Pipeline.CaptureAsync();
        Draw(1);
        Unseen(game => game.RunUntil(() => picture.IsCompleted, atMostSeconds: 1));
        return picture.GetAwaiter().GetResult()!;
    }

    public PixelBlock Read(Texture texture)
    {
        PixelBlock? block = null;
        _device.Read(texture, new RectInt(0, 0, texture.Width, texture.Height), read => block = read);
        Unseen(game => game.RunUntil(() => block is not null, atMostSeconds: 1));
        return block!;
    }

    public void Dispose()
    {
        Game.Dispose();
        _device.Dispose();
        _display.Dispose();
    }

    /// <summary>Runs the game without its cameras: garage and loading screens take long to render in software, and are not needed.</summary>
    private void Blind(Func<bool> until)
    {
        var cameras = new List<Camera>();
        Game.RunUntil(() =>
        {
            cameras.Clear();
            Scene.Collect(cameras);
            cameras.ForEach(static camera => camera.Enabled = false);
            return until();
        }, LoadTimeout);
    }

    private sealed class Sightseeing : BaseGameMode
    {
        public override bool IsOfflineMode() => true;
        public override bool HasBattleReward() => false;
    }
}
