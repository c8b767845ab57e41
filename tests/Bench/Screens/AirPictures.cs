/*
 * Stages scenes with aircraft and keeps pictures of the garage, the view in flight and the pilot's
 * displays. Show visits the garage first, then starts a plain mode on one map and runs the steps
 * that the options ask for. Each step puts the player into an aircraft of its own through Board,
 * so it can run without the others, and gets its opponents from AddEnemy. Settings that a step
 * changes, such as the damage mode or the touch controls, stay in force for the steps after it.
 */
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

/// <summary>Flies, and keeps pictures of what a pilot sees.</summary>
internal sealed class AirPictures : PictureTour
{
    public override string Name => "air-pictures";
    public override string Summary => $"pictures of aircraft in the garage and of their displays ({CommonOptions}, --only garage,chase,guns,stall,bombs,radar,chaff,touch)";

    /// <summary>Puts the player into another aircraft, which flies north.</summary>
    private static async Task<FlightInitSystem> Board(string id, Vector3 at)
    {
        // The old vehicle goes first and gets a frame to disappear, before another one becomes the
        // player's. At the first call there may be none.
        BaseInitSystem.MainPlayer?.ManualDestroy();
        await Frame.Next();
        FlightInitSystem aircraft = CreateVehicleUtility.CreateFlightPlayer(TestField.Info(id), at, Quaternion.Identity, false);
        // The pictures are taken through this camera, which may not exist yet when the creating
        // call returns. The delay afterwards gives the flight and the view time to settle.
        await Until(() => aircraft.flightComponents.mainCamera is not null);
        await Frame.Delay(1.5f);
        return aircraft;
    }

    /// <summary>
    /// Adds a bot to the enemy team and returns its vehicle once it is alive. The callers pass a
    /// different uid for each bot, from 100 to 103.
    /// </summary>
    private static async Task<BaseInitSystem> AddEnemy(int uid, string id, Vector3 at)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, "Bandit", null);
        bot.BotTeam = TeamAPI.GetEnemyTeam();
        GameModeManager.Instance.AddBattlePlayer(bot);
        // Without its logic the bot neither steers nor fires by itself, so a scene shows just what
        // its step sets up. The cast means that only aircraft can be added here.
        bot.CreateVehicle(TestField.Info(id), at, Quaternion.Identity, static unit => ((FlightInitSystem)unit).flightBotLogic = null);
        await Until(() => bot.IsAlive);
        return bot.Vehicle!;
    }

    protected override async Task Show(Options options)
    {
        if (IsWanted(options, "garage"))
            await ShowGarage();

        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        GameModeManager.Instance.StartGameMode(new PlainMode());
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid("coast"), static () => { });
        await Until(static () => MapDataManager.Instance.currentMap?.guid == "coast" && !AssetBundleManager.IsLoadingScene);
        (string Name, Func<Task> Show)[] steps = [("chase", ShowChase), ("guns", ShowGuns), ("stall", ShowStall), ("bombs", ShowBombs), ("radar", ShowRadar), ("chaff", ShowChaff), ("touch", ShowTouch)];
        // The steps run in the order of the array, whatever the order of the names on the command
        // line.
        foreach ((_, Func<Task> show) in steps.Where(step => IsWanted(options, step.Name)))
            await show();
    }

    private async Task ShowGarage()
    {
        foreach (string id in Roster.Aircraft)
        {
            GarageManager.Instance.LoadVehicle(TestField.Info(id));
            // Loading goes on after LoadVehicle has returned, so the picture has to wait for the
            // vehicle.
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

    /// <summary>Shows the tracers of an aircraft, and the replay of its destruction.</summary>
    private async Task ShowGuns()
    {
        FlightInitSystem aircraft = await Board("il2", new Vector3(-200, 300, -1200));

        // However slowly the frames are rendered, the shots must lie as they would at 30 frames a second.
        TimeScaleManager.Instance.AddTimeScale(this, MathF.Min(1 / (30 * GameTime.RealDelta), 1), ETimeScaleType.Game);
        // Fires once per frame. At 10 frames a second the scale above is 1 / (30 * 0.1), about
        // 0.33, so successive shots lie about 1/30 of a second of game time apart. From 30 frames
        // a second upwards it stays at 1.
        for (int frame = 0; frame < 6; frame++)
        {
            aircraft.flightComponents.fireSystems.FindAll(static weapon => weapon.fireData.IsGun).ForEach(static gun => gun.FireMethod(createBullet: true));
            await Frame.Drawn();
        }

        await Keep("tracers", frames: 0);
        // The scale lasts until the tracers are in the picture, and ends before the replay, which
        // is to run at normal speed.
        TimeScaleManager.Instance.RemoveTimeScale(this);
        BaseInitSystem bandit = await AddEnemy(102, "bf109g", aircraft.GetPosition() + new Vector3(0, -350, -100));
        (GameDataManager.DamageMode, aircraft.basePawn!.GodModeBuffCounter) = (EDamageMode.HealthBased, 0);
        // The damage equals the full default health, so this one hit destroys the aircraft, now
        // that its god mode counter is 0. The bandit's weapon only serves as the source; it fires
        // no shot.
        aircraft.basePawn.ApplyHitBoxDamage(bandit.GetBaseFireSystems().First(), 1, aircraft.basePawn.defaultHP);
        // The constant is in milliseconds and the delay in seconds. The picture falls at the end
        // of the time in which the replay follows the bullet.
        await Frame.Delay(GameMainInternalDamageReplayUIComponent.FOLLOW_BULLET_TIME / 1000f);
        await Keep("killcam", frames: 1);
        bandit.ManualDestroy();
    }

    private async Task ShowStall()
    {
        RigidBody body = (await Board("bf109g", new Vector3(-200, 100, -1200))).GetRigidbody()!;
        // The aircraft is about level, so 30 forward and 15 down meet the wings at roughly 27
        // degrees (the arctangent of 0.5), enough for the stall warning that the next line waits
        // for.
        body.Velocity = new Vector3(0, -15, 30);
        await Until(static () => PlayerHands.OpenView<FlightEffect_ViewBinding>().StallWarningLabel.Opacity > 0);
        await Keep("stall", frames: 0);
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
        // The bandit has no logic that would use its radar, so the warnings are handed to the
        // receiver directly, with a chosen direction and type.
        radar.ReceiveRWRThreat(Vector3.UnitX, ERWRThreatType.Search, bandit);
        // Both enemies must have been found first: the selection below throws if the bandit is not
        // among the contacts.
        await Until(() => radar.Contacts.Count == 2);
        await Keep("radar-search");
        radar.SwitchWorkMode();
        radar.SelectTarget(radar.Contacts.First(contact => contact.target == bandit));
        await Keep("radar-tws");
        radar.LockTarget();
        radar.ReceiveRWRThreat(-Vector3.UnitZ, ERWRThreatType.Missile, bandit);
        await Keep("radar-track");
        bandit.ManualDestroy();
        // The loss of the target has to release the lock first, or the next picture could still
        // show the tracking.
        await Until(() => radar.LockedTarget is null);
        radar.SetACM();
        await Keep("radar-acm");
        radar.SetWorkModeOff();
        radar.ReceiveRWRThreat(Vector3.UnitZ, ERWRThreatType.Search, bandit);
        await Keep("radar-silent");
    }

    private async Task ShowChaff()
    {
        FlightInitSystem aircraft = await Board("f4f", new Vector3(0, 700, -4000));
        BaseInitSystem bandit = await AddEnemy(103, "mig29", aircraft.GetPosition());
        // The bandit was created at the player's own position. The next line moves it 25 to the
        // side and 220 ahead at the same velocity, so it keeps its place in the view while the
        // chaff spreads.
        RigidBody own = aircraft.GetRigidbody()!, other = bandit.GetRigidbody()!;
        (other.Position, other.Velocity) = (own.Position + new Vector3(25, 0, 220), own.Velocity);
        await Frame.Delay(0.1f);
        bandit.GetRadarSystem()!.DeployChaff();
        await Frame.Delay(0.5f);
        await Keep("chaff", frames: 0);
    }

    private async Task ShowTouch()
    {
        // Set before boarding, so that both aircraft start with the touch controls. The second one
        // has a radar, whose controls the last picture adds.
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        (settings.InputDeviceType, settings.CasualJoystick_v2, settings.GravityAssist_v2) = (InputDeviceType.ForceTouchScreen, true.ToOption(), true.ToOption());
        await Board("mi24", new Vector3(-60, 150, -900));
        await Keep("touch");
        await Board("mig29", new Vector3(-60, 150, -1900));
        await Keep("touch-radar");
    }
}
