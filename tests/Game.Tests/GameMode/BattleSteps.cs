using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.GameMode;

/// <summary>Steps that lead a player into a battle, and actions in it.</summary>
internal static class BattleSteps
{
    /// <summary>Screens with which a battle can begin.</summary>
    private static readonly UDocUIEnum[] FirstScreens = [UDocUIEnum.VEHICLE_PICK_PANEL, UDocUIEnum.CAPTURE_ZONE_PANEL, UDocUIEnum.WARZONE_PANEL, UDocUIEnum.ROGUELIKE_PANEL];

    /// <summary>GUIDs of vehicle queues that come with the game.</summary>
    public const string BoatQueue = "0c3f6a52-6a0e-4d7e-8f0b-5b1f1f3f9a10", AircraftQueue = "0c3f6a52-6a0e-4d7e-8f0b-5b1f1f3f9a13";

    public static List<AbstractBattlePlayer> Players => GameModeManager.Instance.GetBattlePlayerList();
    public static AbstractBattlePlayer Player => Players.Single(static player => player.IsLocalPlayer());

    public static bool IsShown(UDocUIEnum screen) => UDocUIManager.Instance.IsUIShown(screen);

    /// <summary>Chooses a map by switching all others off.</summary>
    public static MapData ChooseMap(string guid)
    {
        MapData map = MapDataManager.Instance.GetMapDataByGuid(guid)!;
        MapDataManager.Instance.GetMapList().ForEach(other => MapDataManager.Instance.SetMapDisabled(other, other != map));
        return map;
    }

    /// <summary>Sets the choices that the player has made in an earlier battle, in the settings group of a mode.</summary>
    public static void Choose(string group, params (string Key, float Value)[] settings)
    {
        foreach ((string key, float value) in settings)
        {
            // Set the value for a new profile, and for one that has a preset already.
            StorageAPI.SetNumberValue(group, key, value);
            StorageAPI.SetNumberValue($"{group}__0", key, value);
        }
    }

    /// <summary>Makes a mode take its vehicles from a queue.</summary>
    public static void ChooseQueue(string group, string queue, string key = "QueueGuid")
    {
        Choose(group, ("StrategyType", (int)VehicleStrategyType.Queue));
        StorageAPI.SetStringValue($"{group}_queue", key, queue);
        StorageAPI.SetStringValue($"{group}_queue__0", key, queue);
    }

    public static BattleConfig_ViewBinding OpenForm(this HeadlessGame game, BaseGameMode mode)
    {
        GameModeManager.Instance.StartGameMode(mode);
        game.RunUntil(() => IsShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        return game.View<BattleConfig_ViewBinding>();
    }

    /// <summary>Confirms the form as it is, and waits for the first screen of the battle.</summary>
    public static void Confirm(this HeadlessGame game)
    {
        game.Click(game.View<BattleConfig_ViewBinding>().ConfirmButton);
        game.RunUntil(() => Array.Exists(FirstScreens, IsShown) && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
    }

    /// <summary>Confirms the vehicle, if the mode asks for it. It arrives some time later.</summary>
    public static void Deploy(this HeadlessGame game)
    {
        if (IsShown(UDocUIEnum.VEHICLE_PICK_PANEL))
            game.Click(game.View<VehiclePickPanel_ViewBinding>().VPConfirmButton);
        else if (IsShown(UDocUIEnum.WARZONE_PANEL))
            game.Click(game.View<WarZonePanel_ViewBinding>().SpawnButton);
        else if (!IsShown(UDocUIEnum.ROGUELIKE_PANEL))
            game.Click(game.View<CaptureZonePanel_ViewBinding>().DeployButton);
    }

    /// <summary>Enters a mode on a map, without the mode's form.</summary>
    public static T Enter<T>(this HeadlessGame game, T mode, MapData? map) where T : BaseGameMode
    {
        GameModeManager.Instance.StartGameMode(mode);
        bool stands = false;
        GameModeManager.Instance.LoadBattleScene(map, () => stands = true);
        game.RunUntil(() => stands, atMostSeconds: 120);
        return mode;
    }

    /// <summary>Goes through form and deployment, until all players are on the field.</summary>
    public static T Fight<T>(this HeadlessGame game, T mode) where T : BaseGameMode
    {
        game.OpenForm(mode);
        game.Confirm();
        game.Deploy();
        game.RunUntil(() => Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 20);
        return mode;
    }

    /// <summary>Adds a bot that starts at a spawn point of its side, and respawns in the same unit.</summary>
    public static OfflineBotBattlePlayer Join(int uid, TeamManager.Team team, VehicleInfo unit)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, $"Bot {uid}", null);
        bot.BotTeam = team;
        ModeAPI.AddBattlePlayer(bot);
        bot.OnSceneNodeDestroyed.AddListener(Start);
        Start();
        return bot;

        void Start() => PointManager.Instance.AsyncSpawn(
            unit.GetPreferSpawnPointType(), team, point => bot.CreateVehicle(unit, SpawnPosition.For(unit, point.Position), point.Rotation));
    }

    /// <summary>Frees the pointer for a click.</summary>
    public static void ClickFreely(this HeadlessGame game, Control control)
    {
        MouseLockManager.Instance.AddUnLock(game);
        game.Click(control);
        MouseLockManager.Instance.RemoveUnLock(game);
    }

    /// <summary>Locks all vehicles, and those that respawn: none moves or fires, so only the test kills.</summary>
    public static void LockAllVehicles()
    {
        foreach (AbstractBattlePlayer player in Players)
        {
            Action hold = () => ModeAPI.ToggleVehicleLockState(isLock: true, player.Vehicle);
            hold();
            player.OnVehicleLoaded.AddListener(hold);
        }
    }

    /// <summary>Moves the player's vehicle to a position on the ground.</summary>
    public static void MoveTo(this AbstractBattlePlayer player, Vector3 place) => player.Vehicle!.GetRigidbody()!.Transform.Position = place + Vector3.UnitY;

    public static void Kill(this AbstractBattlePlayer player) => player.Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);

    /// <summary>Kills with a death replay, as a fatal hit does: the data for the replay are set before the death.</summary>
    public static void KillWithFilm(this AbstractBattlePlayer player, AbstractBattlePlayer killer)
    {
        player.Vehicle!.basePawn!.SetDeathReplayInfo(new InternalModuleDamageInfo
        {
            fireOwner = killer.Gun(),
            bulletUid = BulletUIDUtil.FIRE_BURN_UID,
            hitPoint = player.Vehicle.GetPosition(),
            bulletDir = Vector3.UnitZ
        });
        player.Kill();
    }

    public static TankFire Gun(this AbstractBattlePlayer player) => ((VehicleInitSystem)player.Vehicle!).vehicleComponents.mainTankFire!;
}
