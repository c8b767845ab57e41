/*
 * Runs a headless game on a flat field with a plain game mode, so that tests can give vehicles
 * chosen weapon values and follow single shots. The constructor waits until the runtime has loaded
 * before it touches the managers. Refit and Arm act on vehicles that spawn later, so they belong
 * before Player and Bot, which both spawn through Join. Launch starts one projectile and Await
 * follows it by its UID, while HitsOf collects the damage that a shooter's main gun reports.
 * Dispose clears the static state for the next test and then checks the game's error log.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests;

/// <summary>A battle without rules on a flat field, with vehicles whose weapons the tests define.</summary>
internal sealed class WeaponFixture : IDisposable
{
    private readonly TestField _field;
    /// <summary>
    /// The next player id, shared by Player and Bot so that no two participants get the same one.
    /// </summary>
    private int _players;
    /// <summary>
    /// Goes into the UID of each launched shell, so that two shells of the same shooter can be told
    /// apart.
    /// </summary>
    private long _shots;

    public WeaponFixture(ulong seed = 1)
    {
        _field = new TestField(seed);
        Scene.Find("Ground")!.Transform.LocalScale = new Vector3(5, 1, 5);
        Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        PoolManager.Initialize();
        GameModeManager.Instance.StartGameMode(new PlainMode());
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = EToggleOption.closed;
        Game.Host.Service<DisplayService>().Display.Cursor = CursorMode.Locked;
    }

    public HeadlessGame Game => _field.Game;

    /// <summary>Bakes a navigation mesh around the origin for the bots.</summary>
    public void BakeNavMesh() => BotField.BakeNavMesh(Game, 600);

    /// <summary>Changes the values of all vehicles of this kind that spawn afterwards.</summary>
    public void Refit(string vehicle, Action<VehicleTextData> change)
    {
        // Loading is polled while the game runs, so GetResult no longer has to block. It rethrows
        // the exception if the load has failed.
        Task<VehicleTextData?> numbers = VehicleTextDataManager.AsyncLoadCommonVehicleTextData(TestField.Info(vehicle));
        Game.RunUntil(() => numbers.IsCompleted, atMostSeconds: 10);
        change(numbers.GetAwaiter().GetResult()!);
    }

    /// <summary>Gives the vehicle's main gun only this shell, a short reload time and no dispersion.</summary>
    public void Arm(string vehicle, BulletData shell, Action<TankFireParameter>? change = null) => Refit(vehicle, numbers =>
    {
        TankFireParameter gun = numbers.TFParameter;
        (gun.bulletData, gun.ReloadTime, gun.dispersion) = ([shell], 1, 0);
        // Runs last, so a test can override the shell, the reload time or the dispersion set
        // above.
        change?.Invoke(gun);
    });

    /// <summary>The player's vehicle, on the red side.</summary>
    public VehicleInitSystem Player(string vehicle = "t34_85", Vector3 at = default)
    {
        GameDataManager.PlayerTeam = TeamManager.Team.red;
        VehicleInitSystem tank = Join(BattlePlayerManager.Instance.CreateOfflineMainPlayer(_players++, null), vehicle, at, 0);
        // The camera may come later than the vehicle itself, and LookAt relies on it.
        Game.RunUntil(() => tank.vehicleComponents.playerCamera is not null, atMostSeconds: 2);
        // The spawn protection would otherwise still be there when the test begins.
        tank.VehicleBuffContainer!.RemoveBuff(tank.VehicleBuffContainer.GetBuff<GodModeBuff>(), interrupted: true);
        return tank;
    }

    /// <summary>
    /// The team and the idle flag are set before Join, because Join creates the vehicle and only
    /// returns once the player is alive.
    /// </summary>
    public VehicleInitSystem Bot(string vehicle, Vector3 at, TeamManager.Team team = TeamManager.Team.blue, float heading = 0, bool isIdle = true)
    {
        int uid = _players++;
        OfflineBotBattlePlayer player = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, $"Bot {uid}", null);
        (player.BotTeam, player.IsIdle) = (team, isIdle);
        return Join(player, vehicle, at, heading);
    }

    /// <summary>Launches a shell of a vehicle's main gun from any position.</summary>
    public BulletComponent Launch(VehicleInitSystem shooter, BulletData shell, Vector3 from, Vector3 direction)
    {
        BulletComponent bullet = BulletManager.Instance.GetBullet(shell)!;
        (bullet.Position, bullet.Rotation) = (from, Turn.Look(direction));
        // The counter is raised before use, so the first shell gets number 1.
        long uid = BulletUIDUtil.EncodeUID(shooter.GetIndex(), 0, ++_shots, 0);
        bullet.Initialize(uid, shooter.vehicleComponents.mainTankFire!, shell, from);
        // Initialize may already have ended the flight, so the shell is only executed if it still
        // flies under this UID.
        if (bullet.IsFlying(uid))
            bullet.Execute();
        return bullet;
    }

    /// <summary>Follows a projectile to its end, and returns its last position.</summary>
    public Vector3 Await(BulletComponent bullet, float atMostSeconds = 40, Action? meanwhile = null)
    {
        (long uid, Vector3 last) = (bullet.BulletUid, bullet.Position);
        // The UID is remembered at the start and checked on each step, because the bullet object
        // comes from a manager and could fly again under another UID. The position is only copied
        // while this flight lasts, so the result is the last one seen in the air.
        Game.RunUntil(() =>
        {
            meanwhile?.Invoke();
            last = bullet.IsFlying(uid) ? bullet.Position : last;
            return !bullet.IsFlying(uid);
        }, atMostSeconds);
        return last;
    }

    /// <summary>The player turns the view until it rests on a point.</summary>
    public void LookAt(VehicleInitSystem player, Vector3 point)
    {
        // Eight rounds of 0.2 seconds give the view 1.6 seconds to settle. The direction is set
        // anew in each round, since the camera can shift while it turns.
        for (int i = 0; i < 8; i++)
        {
            player.vehicleComponents.playerCamera!.SetCameraDirection(point);
            Game.Run(0.2f);
        }
    }

    /// <summary>Switches to the top-down view of artillery, and pans straight ahead.</summary>
    public void AimFromAbove(VehicleInitSystem howitzer, float distance)
    {
        howitzer.Entity!.Get<SPGAimComponent>()!.ToggleGodView();
        Game.Run(1);
        Game.RunUntil(() =>
        {
            Game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseMove) { Delta = new Vector2(0, 8) });
            Transform eye = howitzer.vehicleComponents.mainCamera!.Transform;
            // Finds where the line of sight meets the ground at height 0. An eye at Z 10 and
            // height 50 that looks along (0, -0.5, 0.5) sees the ground at 10 + 50 = 60. Panning
            // goes on until that point is at least the wanted distance along Z.
            return eye.Position.Z - eye.Forward.Z / eye.Forward.Y * eye.Position.Y >= distance;
        }, atMostSeconds: 60);
    }

    /// <summary>Keeps a vehicle in a fixed position, even in the air.</summary>
    public static void Hold(VehicleInitSystem vehicle, Vector3 at)
    {
        RigidBody body = vehicle.GetRigidbody()!;
        (body.IsKinematic, body.Position) = (true, at);
    }

    /// <summary>
    /// The list is live: it is empty when returned and fills as shells hit, so call this before
    /// firing.
    /// </summary>
    public static List<BulletApplyDamageInfo> HitsOf(VehicleInitSystem shooter)
    {
        var hits = new List<BulletApplyDamageInfo>();
        shooter.vehicleComponents.mainTankFire!.OnBulletApplyDamage.AddListener(hits.Add);
        return hits;
    }

    public void Dispose()
    {
        NavMeshGraph.ReleaseInstance();
        GameModeManager.Instance.ExitGameMode();
        BaseInitSystem.CleanAllVehicles();
        Game.Run(0.1f);
        VehicleTextDataManager.ClearAssets();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        // Errors are copied before the field goes away, and asserted only after it has, so a
        // failing assertion can't skip the clean-up.
        string[] errors = [.. Game.Errors];
        _field.Dispose();
        Assert.True(errors.Length == 0, string.Join('\n', errors));
    }

    private VehicleInitSystem Join(AbstractBattlePlayer player, string vehicle, Vector3 at, float heading)
    {
        GameModeManager.Instance.AddBattlePlayer(player);
        // Spawns 0.3 above the given point, so that the vehicle drops onto the ground instead of
        // starting inside it.
        player.CreateVehicle(TestField.Info(vehicle), at + Vector3.UnitY * 0.3f, Turn.Euler(0, heading, 0));
        Game.RunUntil(() => player.IsAlive, atMostSeconds: 10);
        return (VehicleInitSystem)player.Vehicle!;
    }
}
