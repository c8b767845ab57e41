using Network.Battle;
using Network.Common;
using Vantrel.Core.Utils;

namespace Vantrel.Server;

// Handles and forwards what games report. A report about a vehicle counts only from the game that drives it, one about damage only from the
// game that decides about hits.
internal sealed partial class BattleRoom
{
    private const float MaxCloudSeconds = 120;

    /// <summary>Longest resupply by a friend, which slows the vehicle down. No skill takes nearly as long.</summary>
    private const float MaxResupplySeconds = 120;

    /// <summary>A radius of 100 metres: more than three times that of any smoke shell.</summary>
    private const float MaxCloudScale = 4;

    /// <summary>Clouds of one kind that are kept for latecomers. The oldest are dropped first.</summary>
    private const int MaxClouds = 256;

    /// <summary>Seconds from the launch of smoke grenades to their burst, which happens even if the vehicle is lost.</summary>
    private const double MaxThrowSeconds = 6;

    /// <summary>Speed in metres a second below which a vehicle counts as standing.</summary>
    private const float Standstill = 1;

    private readonly List<(SmokeArea Area, double BeganAt, double EndTime)> _smoke = [];
    private readonly List<ChaffCloudState> _chaff = [];

    public void Receive(IPeer link, WireRecord message, int length)
    {
        if (IsOver || FindPlayer(link) is not { } from)
            return;

        if (!MessageValidator.IsValid(message))
        {
            if (message is CmdPlayerVehicleTransformMove pose && FindDriven(from, pose.VehicleId) is { } lost)
                from.Link.Send(new RspBroadcastForceVehicleMoveToPosition { VehicleId = lost.Id, VehicleTransform = new Transform { Position = lost.Pose.Position, Rotation = lost.Pose.Rotation } });
            return;
        }

        // A faster sender would disconnect the others: their connections could not carry it.
        if (_players.Count > 1 && !TryConsumeRate(from, message, length))
            return;

        if (!HandleMovement(from, message) && !HandleCombat(from, message) && !HandleVehicleState(from, message) && HasAuthority(from))
            HandleHostReport(from, message);
    }

    private bool TryConsumeRate(HumanPlayer from, WireRecord message, int length) => message is CmdHeartBeat || (BattleChannels.IsReliable(message)
        ? _reliableLimiter.TryConsume(from.Id, 1 + length / LinkPeer.MaxUnreliableLength, Now)
        : _unreliableLimiter.TryConsume(from.Id, 1, Now));

    /// <summary>Counts an effect in the games of others against the subnet's quota, by the seconds that it lasts.</summary>
    private bool TryConsumeEffect(HumanPlayer from, double seconds) => _effectLimiter.TryConsume(from.Link.Subnet, Math.Max(seconds, 1));

    /// <summary>The player's own vehicle, or a bot's that their game drives. Null once it is destroyed.</summary>
    private BattleVehicle? FindDriven(HumanPlayer player, uint vehicleId) =>
        _vehicles.GetValueOrDefault(vehicleId) is { IsDestroyed: false } vehicle && vehicle.IsDrivenBy(player) ? vehicle : null;

    /// <summary>The vehicle that fired a projectile, if this game drives it. A projectile outlives its vehicle.</summary>
    private BattleVehicle? ShooterOf(HumanPlayer player, long bulletUid) =>
        ShooterOf(bulletUid, out _) is { } vehicle && vehicle.IsDrivenBy(player) ? vehicle : null;

    private BattleVehicle? ShooterOf(long bulletUid, out int weapon)
    {
        BulletUIDUtil.DecodeUID(bulletUid, out long vehicle, out long index, out _, out _);
        weapon = (int)index;
        return _vehicles.GetValueOrDefault((uint)vehicle);
    }

    private bool HandleMovement(HumanPlayer from, WireRecord message)
    {
        switch (message)
        {
            case CmdHeartBeat beat:
                OnHeartbeat(from);
                from.Link.Send(new RspHeartBeat { ClientTime = beat.ClientTime, ServerTime = Now });
                return true;
            case CmdPlayerVehicleTransformMove { VehicleTransform: { Position: not null, Rotation: not null, Velocity: not null, AngularVelocity: not null } pose } move:
                if (FindDriven(from, move.VehicleId) is { } moved)
                {
                    pose.PackTime = 0;
                    moved.Pose = pose;
                    BroadcastAbout(moved, new RspBroadcastVehicleTransformMove { VehicleId = moved.Id, VehicleTransform = pose }, from);
                }

                return true;
            case CmdPlayerTankMovement { TankMovement: { } drive } move:
                if (FindDriven(from, move.VehicleId) is { } driven)
                {
                    driven.Drive = drive;
                    BroadcastAbout(driven, new RspBroadcastPlayerTankMovement { VehicleId = driven.Id, TankMovement = drive }, from);
                }

                return true;
            case CmdPlayerTurretTransform { TurretTransform: { AimDirection: not null } aim } turn:
                if (FindDriven(from, turn.VehicleId) is { } turned)
                {
                    turned.Aim = aim;
                    BroadcastAbout(turned, new RspBroadcastPlayerTurretTransform { VehicleId = turned.Id, TurretTransform = aim }, from);
                }

                return true;
            default:
                return false;
        }
    }

    /// <summary>Periodically sends movement again, as lost datagrams would leave it wrong until the next change.</summary>
    private void RepeatMovement(double now)
    {
        foreach (BattleVehicle vehicle in LiveVehicles)
        {
            if (now < vehicle.NextRepeat)
                continue;

            vehicle.NextRepeat = now + _settings.RepeatInterval;

            // Not for moving vehicles: games take each pose for a new one, and would throw them back.
            if (Vector3.Dot(vehicle.Pose.Velocity!, vehicle.Pose.Velocity!) < Standstill * Standstill)
                Broadcast(new RspBroadcastVehicleTransformMove { VehicleId = vehicle.Id, VehicleTransform = vehicle.Pose }, vehicle.Driver);
            Broadcast(new RspBroadcastPlayerTurretTransform { VehicleId = vehicle.Id, TurretTransform = vehicle.Aim }, vehicle.Driver);
            if (!vehicle.IsAircraft)
                Broadcast(new RspBroadcastPlayerTankMovement { VehicleId = vehicle.Id, TankMovement = vehicle.Drive }, vehicle.Driver);
        }
    }

    private bool HandleCombat(HumanPlayer from, WireRecord message)
    {
        switch (message)
        {
            case CmdPlayerJoinVehicle request:
                RequestVehicle(from, request.VehicleInfo);
                return true;
            case CmdUploadBattleScene scene:
                SetSpawnPoints(from, scene.BattleScenePoint);
                return true;
            case CmdPlayerPickCaptureZone pick:
                from.PickedZone = pick.ZoneName;
                return true;
            case CmdPlayerFire fire:
                if (_mode.CanFire && FindDriven(from, fire.VehicleId) is { } firing && TryConsumeShot(from, firing, isShell: false))
                    BroadcastAbout(firing, new RspBroadcastPlayerFire { VehicleId = firing.Id, FireIndex = fire.FireIndex }, from);
                return true;
            case CmdPlayerBulletFire { OneBullet: { FirePosition: not null, FireRotation: not null, DispersionDir: not null } bullet } shot:
                if (_mode.CanFire && FindDriven(from, shot.VehicleId) is { } shooting && ShooterOf(from, bullet.BulletUid) == shooting && TryConsumeShot(from, shooting, isShell: true))
                    BroadcastAbout(shooting, new RspBroadcastPlayerBulletFire { VehicleId = shooting.Id, OneBullet = bullet }, from);
                return true;
            case CmdOneBulletTransform { Transform: { Position: not null, Rotation: not null } place } flight:
                if (_mode.CanFire && ShooterOf(from, flight.BulletUid) is { } guiding)
                    BroadcastAbout(guiding, new RspBroadcastOneBulletTransform { BulletUid = flight.BulletUid, Transform = place }, from);
                return true;
            case CmdPlayerBulletApplyDamage { BulletApplyDamage: { BulletDirection: not null, HitPoint: not null, HitPointRelativeToHitBox: not null, HitNormal: not null } hit } report:
                ForwardHit(from, report.VehicleId, hit);
                return true;
            case CmdPlayerSelfVehicleDestroy loss:
                if (FindDriven(from, loss.VehicleId) is { } destroyed)
                {
                    Destroy(destroyed);
                    if (destroyed.LastHitBy is not null)
                        _verdictUntil = Now + KillReportGrace;
                }

                return true;
            case CmdPlayerAbandonVehicle loss:
                if (FindDriven(from, loss.VehicleId) is { } abandoned && abandoned.Owner == from)
                    Destroy(abandoned);
                return true;
            case CmdChat said:
                Chat(from, said);
                return true;
            case CmdReportUser report:
                Report(from, report);
                return true;
            default:
                return false;
        }
    }

    private bool TryConsumeShot(HumanPlayer from, BattleVehicle firing, bool isShell)
    {
        if (_shotLimiter.TryConsume((firing.Id, isShell)))
            return true;
        LimitReached(from.Link.Subnet, "Battle:ShotsPerSecond");
        return false;
    }

    private void ForwardHit(HumanPlayer from, uint shooterId, BulletApplyDamage hit)
    {
        if (!_mode.CanFire || ShooterOf(hit.BulletUid, out int weapon) is not { } shooter || shooter.Id != shooterId || !shooter.IsDrivenBy(from))
            return;

        BattleVehicle? target = _vehicles.GetValueOrDefault(hit.HitVehicleId);
        bool isStruck = hit.DamageType == EBulletApplyDamageType.EBulletApplyDamageTypeDirectHit && target is { IsDestroyed: false };
        if (!isStruck && hit.DamageType != EBulletApplyDamageType.EBulletApplyDamageTypeSplashDamage)
            return;

        if (target is not null)
            Hit(shooter, weapon, target);

        // The shooter gets it too: every game applies a hit only on this message.
        BroadcastAbout(shooter, new RspPlayerBulletApplyDamage { VehicleId = shooter.Id, BulletApplyDamage = hit });
    }

    private bool HandleVehicleState(HumanPlayer from, WireRecord message)
    {
        switch (message)
        {
            case CmdControllerPlayerBuffChanged { BuffInfo: { } buff }:
                Pass(buff.VehicleId, _ => new RspBroadcastPlayerBuffChanged { BuffInfo = buff });
                return true;
            case CmdControllerActiveBuffChanged { Operation: EPlayerBuffOperation.EPlayerBuffOperationAdd, ActiveBuff: { } supply } gift
                when _vehicles.GetValueOrDefault(gift.VehicleId) is { IsDestroyed: false } friend && !friend.IsDrivenBy(from):
                // The driver's game applies the skill, and tells the others.
                if (from.IsAlive && from.Team == friend.Owner.Team && supply.ExpireAtNetworkTime - Now is <= MaxResupplySeconds and var seconds && TryConsumeEffect(from, seconds))
                    friend.Driver?.Link.Send(new RspBroadcastActiveBuffChanged { VehicleId = friend.Id, Operation = gift.Operation, ActiveBuff = supply });
                return true;
            case CmdControllerActiveBuffChanged { ActiveBuff: { } buff } change:
                // Not forwarded if the vehicle has too many already.
                Pass(change.VehicleId, vehicle => vehicle.Set(buff, change.Operation)
                    ? new RspBroadcastActiveBuffChanged { VehicleId = vehicle.Id, Operation = change.Operation, ActiveBuff = buff }
                    : null);
                return true;
            case CmdHostPlayerHpChanged { Hp: > 0 } change when !HasAuthority(from) && FindDriven(from, change.VehicleId) is { Hp: > 0 } mended && change.Hp > mended.Hp && !_repairLimiter.TryConsume(mended.Id):
                from.Link.Send(new RspHostPlayerHpChanged { VehicleId = mended.Id, Hp = mended.Hp });
                return true;
            case CmdHostPlayerHpChanged { Hp: > 0 } change when !HasAuthority(from):
                // A repair or a hard landing. If a hit came in between, the host's value replaces this one; the same holds for modules.
                Pass(change.VehicleId, vehicle =>
                {
                    vehicle.Hp = change.Hp;
                    return new RspHostPlayerHpChanged { VehicleId = vehicle.Id, Hp = change.Hp };
                });
                return true;
            case CmdHostPlayerModuleStateChanged { ModuleChangedReason: EModuleChangedReason.EModuleChangedReasonRepaired, VehicleModuleState: { ModuleState: >= 0 and <= EModuleState.EModuleStateDestroyed } module } change when !HasAuthority(from):
                // Only the vehicle's own crew knows what it has repaired.
                Pass(change.VehicleId, vehicle =>
                {
                    vehicle.Set(module);
                    return new RspHostPlayerModuleStateChanged { VehicleId = vehicle.Id, VehicleModuleState = module, ModuleChangedReason = change.ModuleChangedReason };
                });
                return true;
            case CmdControllerVehicleCrewSubstitute { VehicleCrewSubstitute: { } crew } change:
                Pass(change.VehicleId, vehicle =>
                {
                    vehicle.Set(crew);
                    return new RspBroadcastVehicleCrewSubstitute { VehicleId = vehicle.Id, VehicleCrewSubstitute = crew };
                });
                return true;
            case CmdControllerModuleAmmunitionCount counts:
                Pass(counts.VehicleId, vehicle =>
                {
                    counts.AmmunitionCounts.ForEach(vehicle.Set);
                    var news = new RspBroadcastModuleAmmunitionCount { VehicleId = vehicle.Id };
                    news.AmmunitionCounts.AddRange(counts.AmmunitionCounts);
                    return news;
                });
                return true;
            case CmdControllerFireSystemAmmunitionCount counts:
                Pass(counts.VehicleId, vehicle =>
                {
                    counts.AmmunitionCounts.ForEach(vehicle.Set);
                    var news = new RspBroadcastFireSystemAmmunitionCount { VehicleId = vehicle.Id };
                    news.AmmunitionCounts.AddRange(counts.AmmunitionCounts);
                    return news;
                });
                return true;
            case CmdControllerVehicleConsume { VehicleConsumeState: { } charge } use:
                Pass(use.VehicleId, vehicle =>
                {
                    vehicle.Set(use.VehicleConsumeType, charge);
                    return new RspBroadcastVehicleConsume { VehicleId = vehicle.Id, VehicleConsumeType = use.VehicleConsumeType, VehicleConsumeState = charge };
                });
                return true;
            case CmdCreateSmokeArea { SmokeArea: { Position: not null, Duration: > 0 and <= MaxCloudSeconds, Scale: > 0 and <= MaxCloudScale } area }:
                // The cost grows with the hidden area.
                if (_vehicles.Values.Any(vehicle => vehicle.IsDrivenBy(from) && (!vehicle.IsDestroyed || Now - vehicle.Owner.LostAt < MaxThrowSeconds)) && TryConsumeEffect(from, area.Duration * MathF.Max(area.Scale * area.Scale, 1)))
                {
                    Remember(_smoke, (area, Now, Now + area.Duration));
                    Broadcast(new RspBroadcastCreateSmokeArea { SmokeAreaState = new SmokeAreaState { SmokeArea = area } }, from);
                }

                return true;
            case CmdPlayerRadarState radar:
                Pass(radar.VehicleId, vehicle =>
                {
                    vehicle.SetRadar(radar.WorkMode, radar.SignalMode, radar.ChaffRemaining);
                    return new RspBroadcastPlayerRadarState { VehicleId = vehicle.Id, WorkMode = radar.WorkMode, SignalMode = radar.SignalMode, ChaffRemaining = radar.ChaffRemaining };
                });
                return true;
            case CmdPlayerRadarLock radar:
                Pass(radar.VehicleId, vehicle =>
                {
                    vehicle.SetRadarLock(radar.IsLocked ? radar.TargetVehicleId : null);
                    var news = new RspBroadcastPlayerRadarLock { VehicleId = vehicle.Id, IsLocked = radar.IsLocked };
                    if (radar.IsLocked)
                        news.TargetVehicleId = radar.TargetVehicleId;
                    return news;
                });
                return true;
            case CmdPlayerRadarEmission radar:
                Pass(radar.VehicleId, vehicle => new RspBroadcastPlayerRadarEmission { VehicleId = vehicle.Id, TargetVehicleId = radar.TargetVehicleId, ThreatType = radar.ThreatType });
                return true;
            case CmdPlayerChaffDeploy { Position: not null, Velocity: not null, Duration: > 0 and <= MaxCloudSeconds } chaff:
                Pass(chaff.VehicleId, vehicle =>
                {
                    if (!TryConsumeEffect(from, chaff.Duration))
                        return null;

                    var cloud = new ChaffCloudState { VehicleId = vehicle.Id, Position = chaff.Position, Velocity = chaff.Velocity, EndTime = Now + chaff.Duration };
                    Remember(_chaff, cloud);
                    return new RspBroadcastPlayerChaffDeploy { VehicleId = vehicle.Id, Position = cloud.Position, Velocity = cloud.Velocity, EndTime = cloud.EndTime };
                });
                return true;
            case CmdPlayerAPSState { ApsState: { } launcher } change:
                Pass(change.VehicleId, vehicle =>
                {
                    vehicle.Set(launcher);
                    return new RspBroadcastPlayerAPSState { VehicleId = vehicle.Id, ApsState = launcher };
                });
                return true;
            case CmdPlayerAPSIntercept { InterceptPoint: not null, InterceptDirection: not null } shot:
                // The attacker's game reports the interception, since it decides where its projectiles are.
                if (ShooterOf(from, shot.InterceptedBulletUid) is not null && _vehicles.GetValueOrDefault(shot.VehicleId) is { IsDestroyed: false } defender)
                {
                    BroadcastAbout(defender, new RspBroadcastPlayerAPSIntercept
                    {
                        VehicleId = shot.VehicleId,
                        InterceptedBulletUid = shot.InterceptedBulletUid,
                        InterceptPoint = shot.InterceptPoint,
                        InterceptDirection = shot.InterceptDirection,
                        IsSuccessful = shot.IsSuccessful,
                        ApsIndex = shot.ApsIndex
                    }, from);
                }

                return true;
            default:
                return false;
        }

        static void Remember<T>(List<T> clouds, T cloud)
        {
            if (clouds.Count == MaxClouds)
                clouds.RemoveAt(0);
            clouds.Add(cloud);
        }

        void Pass(uint vehicleId, Func<BattleVehicle, WireRecord?> tell)
        {
            if (FindDriven(from, vehicleId) is { } vehicle && tell(vehicle) is { } news)
                BroadcastAbout(vehicle, news, from);
        }
    }

    /// <summary>Counts a hit or kill for the score list. As in any battle, it does not count if the shooter is lost by then.</summary>
    /// <returns>False if the kill is known already.</returns>
    private bool Count(BattleVehicle shooter, BaseFireCallback result)
    {
        // Others may have hit the victim since, but this shooter gets the loss. It is reported next, unless the driver has done so.
        if (result.FireCallbackType == EBaseFireCallback.EBaseFireCallbackDestroyed && _vehicles.GetValueOrDefault(result.HitVehicleId) is { } victim)
        {
            if (victim.IsKillReported)
                return false;

            Hit(shooter, result.FireIndex, victim);
            (victim.IsKillReported, victim.IsKillCounted) = (victim.LastHitBy == shooter, !shooter.IsDestroyed);
            if (victim.IsDestroyed)
                AwardKill(victim);
        }

        if (result.FireCallbackType == EBaseFireCallback.EBaseFireCallbackDamaged && !shooter.IsDestroyed)
        {
            shooter.Owner.Damage += result.OptDamage;
            _isScoreDirty = true;
        }

        return true;
    }

    /// <summary>Handles reports of the game that decides about hits.</summary>
    private void HandleHostReport(HumanPlayer host, WireRecord message)
    {
        switch (message)
        {
            // Nothing is sent back to the host, which would take it for another game's report about its own vehicle.
            case CmdHostPlayerHpChanged change when _vehicles.GetValueOrDefault(change.VehicleId) is { } vehicle:
                vehicle.Hp = change.Hp;
                BroadcastAbout(vehicle, new RspHostPlayerHpChanged { VehicleId = vehicle.Id, Hp = change.Hp }, host);
                break;
            case CmdHostPlayerModuleStateChanged { VehicleModuleState: { ModuleState: >= 0 and <= EModuleState.EModuleStateDestroyed } module } change when _vehicles.GetValueOrDefault(change.VehicleId) is { } vehicle:
                vehicle.Set(module);
                BroadcastAbout(vehicle, new RspHostPlayerModuleStateChanged { VehicleId = vehicle.Id, VehicleModuleState = module, ModuleChangedReason = change.ModuleChangedReason }, host);
                break;
            case CmdHostPlayerDamageReplay { DamageReplay: { BulletDirection: not null, HitPoint: not null } replay }
                when _vehicles.ContainsKey(replay.AttackerVehicleId) && _vehicles.GetValueOrDefault(replay.BeAttackVehicleId) is { } vehicle:
                BroadcastAbout(vehicle, new RspHostPlayerDamageReplay { DamageReplay = replay }, host);
                break;
            case CmdHostPlayerDestroyed loss when _vehicles.GetValueOrDefault(loss.VehicleId) is { } vehicle:
                Destroy(vehicle);
                break;
            case CmdHostPlayerBaseFire { BaseFire: { FireCallbackType: > 0 and <= EBaseFireCallback.EBaseFireCallbackDestroyed } result } report
                when Plausible.IsDamage(result.OptDamage) && _vehicles.GetValueOrDefault(report.VehicleId) is { } vehicle:
                if (Count(vehicle, result))
                    BroadcastAbout(vehicle, new RspHostPlayerBaseFire { VehicleId = vehicle.Id, BaseFire = result }, host, reliablyTo: vehicle.Driver);
                break;
            case CmdHostPlayerBaseState { BasePlayerState: { PlayerStateCallbackType: > 0 and <= EBasePlayerStateCallback.EBasePlayerStateCallbackOnRicocheted } result } report
                when Plausible.IsDamage(result.Damage) && _vehicles.GetValueOrDefault(report.VehicleId) is { } vehicle:
                // A shell that burst beside the vehicle named no target when it was reported.
                if (result.PlayerStateCallbackType == EBasePlayerStateCallback.EBasePlayerStateCallbackOnDamaged && ShooterOf(result.FireOwnerBulletUid, out int weapon) is { } shooter)
                    Hit(shooter, weapon, vehicle);
                BroadcastAbout(vehicle, new RspHostPlayerBaseState { VehicleId = vehicle.Id, BasePlayerState = result }, host, reliablyTo: vehicle.Driver);
                break;
            case CmdHostPlayerBuffChanged { BuffInfo: { } buff } when _vehicles.GetValueOrDefault(buff.VehicleId) is { } vehicle:
                BroadcastAbout(vehicle, new RspBroadcastPlayerBuffChanged { BuffInfo = buff }, host);
                break;
        }
    }
}
