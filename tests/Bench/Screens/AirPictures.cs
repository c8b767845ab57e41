using System.Numerics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Flies in a window, and keeps pictures of what a pilot sees.</summary>
internal sealed class AirPictures : Benchmark
{
    private string _folder = "";

    public override string Name => "air-pictures";
    public override string Summary => "pictures of aircraft in the garage and of their displays (--to FOLDER, --only garage,chase,guns,stall,bombs,radar,chaff,touch, --height 1080)";

    public override void Run(Options options)
    {
        UiToolkit.Start(() => new GameTheme());
        using var window = new GameWindow(new DisplayOptions("Tarnhold: aircraft"));
        int height = (int)options.Number("--height", 720);
        SceneHost.Current.Service<DisplayService>().Display.SetSize(new Int2(height * 16 / 9, height));
        GameStart.Boot(new Edition());

        _folder = Directory.CreateDirectory(options.Text("--to") ?? "out/pictures").FullName;
        Task tour = TakeTour(step => options.Text("--only")?.Split(',').Contains(step) ?? true, window);
        window.Run();
        tour.GetAwaiter().GetResult();
    }

    private static void Press(Button button) => button.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));

    private static async Task Until(Func<bool> isThere)
    {
        using var patience = new CancellationTokenSource(TimeSpan.FromMinutes(2));
        await Frame.Until(isThere, patience.Token);
    }

    /// <summary>Puts the player into another aircraft, which flies north.</summary>
    private static async Task<FlightInitSystem> Board(string id, Vector3 at)
    {
        BaseInitSystem.MainPlayer?.ManualDestroy();
        await Frame.Next();
        FlightInitSystem aircraft = CreateVehicleUtility.CreateFlightPlayer(TestField.Info(id), at, Quaternion.Identity, false);
        await Until(() => aircraft.flightComponents.mainCamera is not null);
        await Frame.Delay(1.5f);
        return aircraft;
    }

    private static async Task<BaseInitSystem> AddEnemy(int uid, string id, Vector3 at)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, "Bandit", null);
        bot.BotTeam = TeamAPI.GetEnemyTeam();
        GameModeManager.Instance.AddBattlePlayer(bot);
        bot.CreateVehicle(TestField.Info(id), at, Quaternion.Identity, static unit => ((FlightInitSystem)unit).flightBotLogic = null);
        await Until(() => bot.IsAlive);
        return bot.Vehicle!;
    }

    private async Task TakeTour(Func<string, bool> isWanted, GameWindow window)
    {
        try
        {
            await Until(() => GameRoot.IsValid && BattleRoad.IsShown(UDocUIEnum.LOGIN_PANEL));
            Press(PlayerHands.OpenView<LoginPanel_ViewBinding>().OfflineLoginButton);
            await Until(() => AbstractStartUp.IsRuntimeLoaded);
            Press(PlayerHands.OpenView<LoginPanel_ViewBinding>().PlayButton);
            await Until(() => BattleRoad.IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });
            if (isWanted("garage"))
                await ShowGarage();

            CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
            GameModeManager.Instance.StartGameMode(new PlainMode());
            GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid("coast"), static () => { });
            await Until(static () => MapDataManager.Instance.currentMap?.guid == "coast" && !AssetBundleManager.IsLoadingScene);
            (string Name, Func<Task> Show)[] steps = [("chase", ShowChase), ("guns", ShowGuns), ("stall", ShowStall), ("bombs", ShowBombs), ("radar", ShowRadar), ("chaff", ShowChaff), ("touch", ShowTouch)];
            foreach ((_, Func<Task> show) in steps.Where(step => isWanted(step.Name)))
                await show();
        }
        finally
        {
            window.Close();
        }
    }

    private async Task ShowGarage()
    {
        foreach (string id in Roster.Aircraft)
        {
            GarageManager.Instance.LoadVehicle(TestField.Info(id));
            await Until(() => GarageManager.Instance.GetVehicle() is { IsLoaded: true });
            await Frame.Delay(1.5f);
            await Keep($"garage-{id}");
        }
    }

    private async Task ShowChase()
    {
        await Board("bf109g", new Vector3(-200, 700, -1200));
        await Keep("chase");
        await Board("f4f", new Vector3(0, 1500, 2000));
        await Keep("fast-1");
        await Keep("fast-2");
    }

    /// <summary>Its tracers, and the film of the shot that ends it.</summary>
    private async Task ShowGuns()
    {
        FlightInitSystem aircraft = await Board("il2", new Vector3(-200, 300, -1200));

        // However slowly it is drawn, the shots are to lie as they would at 30 frames a second.
        TimeScaleManager.Instance.AddTimeScale(this, MathF.Min(1 / (30 * GameTime.RealDelta), 1), ETimeScaleType.Game);
        for (int frame = 0; frame < 6; frame++)
        {
            aircraft.flightComponents.fireSystems.FindAll(static weapon => weapon.fireData.IsGun).ForEach(static gun => gun.FireMethod(createBullet: true));
            await Frame.Drawn();
        }

        await Keep("tracers", settle: 0);
        TimeScaleManager.Instance.RemoveTimeScale(this);
        BaseInitSystem bandit = await AddEnemy(102, "bf109g", aircraft.GetPosition() + new Vector3(0, -350, -100));
        (GameDataManager.DamageMode, aircraft.basePawn!.GodModeBuffCounter) = (EDamageMode.HealthBased, 0);
        aircraft.basePawn.ApplyHitBoxDamage(bandit.GetBaseFireSystems().First(), 1, aircraft.basePawn.defaultHP);
        await Frame.Delay(GameMainInternalDamageReplayUIComponent.FOLLOW_BULLET_TIME / 1000f);
        await Keep("killcam", settle: 1);
        bandit.ManualDestroy();
    }

    private async Task ShowStall()
    {
        RigidBody body = (await Board("bf109g", new Vector3(-200, 100, -1200))).GetRigidbody()!;
        body.Velocity = new Vector3(0, -15, 30);
        await Until(static () => PlayerHands.OpenView<FlightEffect_ViewBinding>().StallWarningLabel.Opacity > 0);
        await Keep("stall", settle: 0);
    }

    private async Task ShowBombs()
    {
        await Board("il2", new Vector3(-60, -180, -1000));
        await Keep("bombs");
    }

    private async Task ShowRadar()
    {
        FlightInitSystem aircraft = await Board("mig29", new Vector3(0, 700, -4000));
        BaseRadarSystem radar = aircraft.GetRadarSystem()!;
        BaseInitSystem bandit = await AddEnemy(100, "f4f", aircraft.GetPosition() + new Vector3(300, 100, 3000));
        await AddEnemy(101, "mig29", aircraft.GetPosition() + new Vector3(-3000, 200, 6000));
        radar.SetWorkMode(ERadarWorkMode.SRC);
        radar.ReceiveRWRThreat(Vector3.UnitX, ERWRThreatType.Search, bandit);
        await Until(() => radar.Contacts.Count == 2);
        await Keep("radar-search");
        radar.SwitchWorkMode();
        radar.SelectTarget(radar.Contacts.First(contact => contact.target == bandit));
        await Keep("radar-tws");
        radar.LockTarget();
        radar.ReceiveRWRThreat(-Vector3.UnitZ, ERWRThreatType.Missile, bandit);
        await Keep("radar-track");
        bandit.ManualDestroy();
        await Until(() => radar.LockedTarget is null);
        radar.SetACM();
        await Keep("radar-acm");
    }

    private async Task ShowChaff()
    {
        FlightInitSystem aircraft = await Board("f4f", new Vector3(0, 700, -4000));
        BaseInitSystem bandit = await AddEnemy(102, "mig29", aircraft.GetPosition());
        RigidBody own = aircraft.GetRigidbody()!, other = bandit.GetRigidbody()!;
        (other.Position, other.Velocity) = (own.Position + new Vector3(25, 0, 220), own.Velocity);
        await Frame.Delay(0.1f);
        bandit.GetRadarSystem()!.DeployChaff();
        await Frame.Delay(0.5f);
        await Keep("chaff", settle: 0);
    }

    private async Task ShowTouch()
    {
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        (settings.InputDeviceType, settings.CasualJoystick_v2, settings.GravityAssist_v2) = (InputDeviceType.ForceTouchScreen, true.ToOption(), true.ToOption());
        await Board("mi24", new Vector3(-60, 150, -900));
        await Keep("touch");
        await Board("mig29", new Vector3(-60, 150, -1900));
        await Keep("touch-radar");
    }

    private async Task Keep(string name, int settle = 3)
    {
        for (int i = 0; i < settle; i++)
            await Frame.Drawn();

        if (await SceneHost.Current.Service<RenderPipeline>().CaptureAsync() is { } picture)
            File.WriteAllBytes(Path.Combine(_folder, $"{name}.jpg"), picture.ToJpeg());
    }
}
