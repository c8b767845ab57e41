/*
 * Sets up a battle in a headless game with a scripted server, and turns the player's commands into
 * broadcasts for a second vehicle that stands apart by Aside. The constructor lays the ground,
 * builds the snapshot, begins the battle and returns once both vehicles are valid. From then on,
 * RunUntil takes the game's messages, records them for Heard and sends back what Mirrored makes of
 * them. Time should therefore pass through RunUntil or Run of this class, because Game.RunUntil
 * alone mirrors nothing.
 */
using System.Numerics;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Engine;
using Quaternion = System.Numerics.Quaternion;
using Vector3 = System.Numerics.Vector3;

namespace Vantrel.Tests;

/// <summary>An online battle of two vehicles in one game: the player's own, and a remote one that repeats its actions elsewhere.</summary>
public sealed class MirroredBattle : IDisposable
{
    /// <summary>
    /// Own and Other are vehicle ids, while Somebody is the id of the player who drives the other
    /// vehicle. Mirrored also uses the difference between Own and Other to number bullets.
    /// </summary>
    public const uint Own = 1, Other = 2, Somebody = 8;

    private readonly List<WireRecord> _heard = [];

    /// <param name="isHost">Whether this game is the host that decides about hits.</param>
    /// <param name="damage">The damage rules.</param>
    /// <param name="guid">GUID of the vehicle that both players drive.</param>
    /// <param name="onSnapshot">Changes the snapshot that the player receives on joining.</param>
    /// <param name="aside">See <see cref="Aside"/>.</param>
    public MirroredBattle(bool isHost, Network.Lobby.EDamageMode damage = Network.Lobby.EDamageMode.EDamageModeHp, string guid = "t34_85", Action<BattleSnapshot>? onSnapshot = null, Vector3? aside = null)
    {
        Aside = aside ?? new Vector3(40, 0, 0);
        Game = HeadlessGame.Start(seed: 1, isPaced: true);
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded && Roster.All.Length >= Roster.Count, atMostSeconds: 30);
        SceneObject ground = Scene.Create("Ground");
        ground.Layer = SceneLayers.TerrainLayer;
        // The box is 2 high and centred at y = -1, so its upper face lies at y = 0. Tanks start
        // 0.3 above it.
        ground.Transform.Position = new Vector3(0, -1, 0);
        ground.Add<BoxCollider>(static box => box.Size = new Vector3(2000, 2, 2000));

        BattleSnapshot snapshot = ScriptedBattleServer.Snapshot();
        // If this game is not the host, the remote player is named as host, so the snapshot has
        // one in either case.
        snapshot.LogicHostPlayerId = isHost ? ScriptedBattleServer.Self : Somebody;
        snapshot.BattlePlayerStates.Add(new BattlePlayerState { PlayerId = Somebody, NickName = "Somebody", Team = ETeam.ETeamRed });
        foreach ((uint id, uint player, Vector3 place) in new[] { (Own, ScriptedBattleServer.Self, Vector3.Zero), (Other, Somebody, Aside) })
        {
            // The vehicle type decides which list of the snapshot is filled. With the default
            // Aside, a second aircraft starts at (40, 800, 0) and a second tank at (40, 0.3, 0).
            if (TestField.Info(guid).type == VehicleInfo.Type.Aviation)
                snapshot.FlightVehicleStates.Add(Aircraft(id, player, guid, place + Vector3.UnitY * 800));
            else
                snapshot.TankVehicleStates.Add(Tank(id, player, guid, place + Vector3.UnitY * 0.3f));
        }

        // Called when both vehicles are in the snapshot and before the server sends it, so a test
        // can change or remove anything in it.
        onSnapshot?.Invoke(snapshot);
        OneRoom room = ScriptedBattleServer.Room();
        room.GameModeInfo!.DamageMode = damage;
        Server.Begin(Game, room, snapshot);
        Game.RunUntil(() => OwnEntity.IsVehicleValid() && OtherEntity.IsVehicleValid(), atMostSeconds: 20);
    }

    /// <summary>Offset from the player's vehicle to the other one.</summary>
    public Vector3 Aside { get; set; }

    public HeadlessGame Game { get; }
    public ScriptedBattleServer Server { get; } = new();
    /// <summary>
    /// Looked up anew on each access, so it needs a running battle. The exclamation marks silence
    /// the compiler but check nothing.
    /// </summary>
    public AbstractClientBattleVehicleEntity OwnEntity => BattleService.G!.VehicleEntityManager.GetVehicleEntityFromVehicleId(Own)!;
    public AbstractClientBattleVehicleEntity OtherEntity => BattleService.G!.VehicleEntityManager.GetVehicleEntityFromVehicleId(Other)!;
    public VehicleInitSystem OwnTank => (VehicleInitSystem)OwnEntity.Vehicle!;
    public VehicleInitSystem OtherTank => (VehicleInitSystem)OtherEntity.Vehicle!;

    public static TankVehicleState Tank(uint id, uint player, string guid, Vector3 place) => new()
    {
        VehicleId = id,
        VehicleInfoState = new VehicleInfoState { VehicleGuid = guid },
        VehicleControllerState = new VehicleControllerState { ControllerPlayerId = player },
        VehicleTransform = new VehicleTransform { Position = place.ToBattle(), Rotation = Quaternion.Identity.ToBattle(), Velocity = new(), AngularVelocity = new() },
        VehicleDamageState = new VehicleDamageState(),
        TurretTransform = new TurretTransform { AimDirection = Vector3.UnitZ.ToBattle() },
        TankMovement = new TankMovement(),
        SmokeConsumeState = new VehicleConsumeState { Count = 3, UsedTime = -45 },
        FireExtinguisherState = new VehicleConsumeState { Count = 2, UsedTime = -30 }
    };

    /// <summary>
    /// An aircraft starts with a velocity of 150 along +Z, the direction it also aims in, whereas a
    /// tank starts at rest. It has no tank movement, smoke or extinguisher state.
    /// </summary>
    public static FlightVehicleState Aircraft(uint id, uint player, string guid, Vector3 place) => new()
    {
        VehicleId = id,
        VehicleInfoState = new VehicleInfoState { VehicleGuid = guid },
        VehicleControllerState = new VehicleControllerState { ControllerPlayerId = player },
        VehicleTransform = new VehicleTransform { Position = place.ToBattle(), Rotation = Quaternion.Identity.ToBattle(), Velocity = new(0, 0, 150), AngularVelocity = new() },
        VehicleDamageState = new VehicleDamageState(),
        TurretTransform = new TurretTransform { AimDirection = Vector3.UnitZ.ToBattle() }
    };

    /// <summary>Runs the game, while the other vehicle repeats the player's actions.</summary>
    public void RunUntil(Func<bool> condition, float atMostSeconds, [System.Runtime.CompilerServices.CallerArgumentExpression(nameof(condition))] string what = "") => Game.RunUntil(() =>
    {
        // Messages are handled before the condition is tested, so a condition that reads Heard
        // sees those that have just arrived.
        foreach (WireRecord message in Server.TakeAll())
        {
            // The list keeps the message object itself, and Mirrored changes some of them in
            // place. Positions and bullet uids read through Heard are therefore the shifted ones:
            // a shot fired at x = 3 is recorded with x = 43 under the default Aside.
            _heard.Add(message);
            if (Mirrored(message) is { } news)
                Server.Say(news);
        }

        return condition();
    }, atMostSeconds, what);

    public void Run(float seconds)
    {
        // Measured on the game's clock. The extra five seconds are a margin for RunUntil, so that
        // the condition ends the run and not the limit.
        double end = Game.Host.RealNow + seconds;
        RunUntil(() => Game.Host.RealNow >= end, seconds + 5);
    }

    /// <summary>Messages from the game to the server, the oldest first.</summary>
    public IEnumerable<T> Heard<T>() => _heard.OfType<T>();

    public void Dispose()
    {
        Game.Dispose();
        Server.Dispose();
    }

    /// <summary>
    /// Writes the sum back into the given object, so the message that holds it changes too.
    /// </summary>
    private void Shift(Network.Battle.Vector3 place) => place.Set(place.ToQuelt() + Aside);

    private WireRecord? Mirrored(WireRecord message)
    {
        // The cases that name Own ignore commands about the other vehicle, so its actions are not
        // mirrored a second time. Anything not listed gives null and is recorded without an
        // answer.
        switch (message)
        {
            case CmdPlayerVehicleTransformMove { VehicleId: Own } move:
                Shift(move.VehicleTransform!.Position!);
                return new RspBroadcastVehicleTransformMove { VehicleId = Other, VehicleTransform = move.VehicleTransform };
            case CmdPlayerTankMovement { VehicleId: Own } move:
                return new RspBroadcastPlayerTankMovement { VehicleId = Other, TankMovement = move.TankMovement };
            case CmdPlayerTurretTransform { VehicleId: Own } aim:
                return new RspBroadcastPlayerTurretTransform { VehicleId = Other, TurretTransform = aim.TurretTransform };
            case CmdPlayerFire { VehicleId: Own } shot:
                return new RspBroadcastPlayerFire { VehicleId = Other, FireIndex = shot.FireIndex };
            case CmdPlayerBulletFire { VehicleId: Own, OneBullet: { } bullet }:
                // Gives the copy a uid of its own, because both bullets fly in the same game.
                // Other - Own is 1, so bullet 100 is repeated as 101.
                bullet.BulletUid += Other - Own;
                Shift(bullet.FirePosition!);
                return new RspBroadcastPlayerBulletFire { VehicleId = Other, OneBullet = bullet };
            case CmdControllerActiveBuffChanged { VehicleId: Own } buff:
                return new RspBroadcastActiveBuffChanged { VehicleId = Other, Operation = buff.Operation, ActiveBuff = buff.ActiveBuff };
            // The vehicle id sits inside BuffInfo here, so it is replaced there and the same
            // object is sent back.
            case CmdControllerPlayerBuffChanged { BuffInfo: { VehicleId: Own } buff }:
                buff.VehicleId = Other;
                return new RspBroadcastPlayerBuffChanged { BuffInfo = buff };
            case CmdControllerVehicleConsume { VehicleId: Own } use:
                return new RspBroadcastVehicleConsume { VehicleId = Other, VehicleConsumeType = use.VehicleConsumeType, VehicleConsumeState = use.VehicleConsumeState };
            case CmdControllerFireSystemAmmunitionCount { VehicleId: Own } counts:
                var guns = new RspBroadcastFireSystemAmmunitionCount { VehicleId = Other };
                guns.AmmunitionCounts.AddRange(counts.AmmunitionCounts);
                return guns;
            case CmdControllerModuleAmmunitionCount { VehicleId: Own } counts:
                var racks = new RspBroadcastModuleAmmunitionCount { VehicleId = Other };
                racks.AmmunitionCounts.AddRange(counts.AmmunitionCounts);
                return racks;
            case CmdPlayerAPSState { VehicleId: Own } launcher:
                return new RspBroadcastPlayerAPSState { VehicleId = Other, ApsState = launcher.ApsState };
            case CmdPlayerRadarState { VehicleId: Own } radar:
                return new RspBroadcastPlayerRadarState { VehicleId = Other, WorkMode = radar.WorkMode, SignalMode = radar.SignalMode, ChaffRemaining = radar.ChaffRemaining };
            case CmdPlayerChaffDeploy { VehicleId: Own } chaff:
                Shift(chaff.Position!);
                // The command carries a duration but the broadcast an end time. At network time
                // 20, a duration of 5 gives 25.
                return new RspBroadcastPlayerChaffDeploy { VehicleId = Other, Position = chaff.Position, Velocity = chaff.Velocity, EndTime = BattleService.G!.GetNetworkTime() + chaff.Duration };
            // The pattern checks no vehicle, so a smoke area is repeated at the shifted place
            // whoever created it.
            case CmdCreateSmokeArea { SmokeArea: { } smoke }:
                Shift(smoke.Position!);
                return new RspBroadcastCreateSmokeArea { SmokeAreaState = new SmokeAreaState { SmokeArea = smoke } };
            // A hit is confirmed rather than mirrored: the vehicle id and the damage go back
            // unchanged, whichever vehicle was hit, and no offset is added.
            case CmdPlayerBulletApplyDamage hit:
                return new RspPlayerBulletApplyDamage { VehicleId = hit.VehicleId, BulletApplyDamage = hit.BulletApplyDamage };
            default:
                return null;
        }
    }
}
