using Network.Battle;
using Network.Common;
using Vantrel.Core.Utils;

namespace Vantrel.Server;

// Handles and forwards what games report. BattleRoom.Routes.cs lists the kinds of reports.
internal sealed partial class BattleRoom
{
    private const float MaxCloudSeconds = 120;

    /// <summary>Longest resupply by a friend, which slows the vehicle down. No skill takes nearly as long.</summary>
    private const float MaxResupplySeconds = 120;

    /// <summary>A radius of 100 metres: more than three times that of any of the game's own smoke shells.</summary>
    private const float MaxCloudScale = 4;

    /// <summary>Clouds of one kind that are kept for latecomers. The oldest are dropped first.</summary>
    private const int MaxClouds = 256;

    /// <summary>Maximum seconds from the launch of a smoke grenade to its burst, which happens even if the vehicle is lost.</summary>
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
            {
                from.Link.Send(new RspBroadcastForceVehicleMoveToPosition
                {
                    VehicleId = lost.Id,
                    VehicleTransform = new Transform { Position = lost.Pose.Position, Rotation = lost.Pose.Rotation }
                });
            }

            return;
        }

        // Drop messages beyond the limit: the connections of the other players could not carry them.
        if (_players.Count > 1 && !TryConsumeRate(from, message, length))
            return;

        if (_routes.TryGetValue(message.GetType(), out Action<HumanPlayer, WireRecord>? handle))
            handle(from, message);
    }

    private bool TryConsumeRate(HumanPlayer from, WireRecord message, int length) => message is CmdHeartBeat || (BattleChannels.IsReliable(message)
        ? _reliableLimiter.TryConsume(from.Id, 1 + length / LinkPeer.MaxUnreliableLength, Now)
        : _unreliableLimiter.TryConsume(from.Id, 1, Now));

    /// <summary>Counts an effect in the games of others against the subnet's quota, by the seconds that it lasts. Large clouds count for more.</summary>
    private bool TryConsumeEffect(HumanPlayer from, double seconds) => _effectLimiter.TryConsume(from.Link.Subnet, Math.Max(seconds, 1));

    /// <summary>Finds a vehicle that the player's client controls: the player's own, or a bot's. Null once it is destroyed.</summary>
    private BattleVehicle? FindDriven(HumanPlayer player, uint vehicleId) =>
        _vehicles.GetValueOrDefault(vehicleId) is { IsDestroyed: false } vehicle && vehicle.IsDrivenBy(player) ? vehicle : null;

    /// <summary>
    /// Finds the vehicle that fired a projectile, if the player's client controls it. The vehicle may have been destroyed meanwhile.
    /// </summary>
    private BattleVehicle? ShooterOf(HumanPlayer player, long bulletUid) =>
        ShooterOf(bulletUid, out _) is { } vehicle && vehicle.IsDrivenBy(player) ? vehicle : null;

    private BattleVehicle? ShooterOf(long bulletUid, out int weapon)
    {
        BulletUIDUtil.DecodeUID(bulletUid, out long vehicle, out long index, out _, out _);
        weapon = (int)index;
        return _vehicles.GetValueOrDefault((uint)vehicle);
    }

    private void AnswerHeartbeat(HumanPlayer from, CmdHeartBeat beat)
    {
        OnHeartbeat(from);
        from.Link.Send(new RspHeartBeat { ClientTime = beat.ClientTime, ServerTime = Now });
    }

    private static RspBroadcastVehicleTransformMove? SetPose(BattleVehicle vehicle, CmdPlayerVehicleTransformMove move)
    {
        if (move.VehicleTransform is not { Position: not null, Rotation: not null, Velocity: not null, AngularVelocity: not null } pose)
            return null;

        pose.PackTime = 0;
        vehicle.Pose = pose;
        return new RspBroadcastVehicleTransformMove { VehicleId = vehicle.Id, VehicleTransform = pose };
    }

    private static RspBroadcastPlayerTankMovement? SetDrive(BattleVehicle vehicle, CmdPlayerTankMovement move)
    {
        if (move.TankMovement is not { } drive)
            return null;

        vehicle.Drive = drive;
        return new RspBroadcastPlayerTankMovement { VehicleId = vehicle.Id, TankMovement = drive };
    }

    private static RspBroadcastPlayerTurretTransform? SetAim(BattleVehicle vehicle, CmdPlayerTurretTransform turn)
    {
        if (turn.TurretTransform is not { AimDirection: not null } aim)
            return null;

        vehicle.Aim = aim;
        return new RspBroadcastPlayerTurretTransform { VehicleId = vehicle.Id, TurretTransform = aim };
    }

    /// <summary>Periodically sends movement again, as the last datagram may have been lost.</summary>
    private void RepeatMovement(double now)
    {
        foreach (BattleVehicle vehicle in LiveVehicles)
        {
            if (now < vehicle.NextRepeat)
                continue;

            vehicle.NextRepeat = now + _settings.RepeatInterval;

            // Repeat only the poses of standing vehicles: games take a repeated pose for the current one, and a moving vehicle would jump back
            // to it.
            if (Vector3.Dot(vehicle.Pose.Velocity!, vehicle.Pose.Velocity!) < Standstill * Standstill)
                Broadcast(new RspBroadcastVehicleTransformMove { VehicleId = vehicle.Id, VehicleTransform = vehicle.Pose }, vehicle.Driver);
            Broadcast(new RspBroadcastPlayerTurretTransform { VehicleId = vehicle.Id, TurretTransform = vehicle.Aim }, vehicle.Driver);
            if (!vehicle.IsAircraft)
                Broadcast(new RspBroadcastPlayerTankMovement { VehicleId = vehicle.Id, TankMovement = vehicle.Drive }, vehicle.Driver);
        }
    }

    private void AbandonVehicle(HumanPlayer from, CmdPlayerAbandonVehicle loss)
    {
        if (FindDriven(from, loss.VehicleId) is { } vehicle && vehicle.Owner == from)
            Destroy(vehicle);
    }

    private void DestroyDriven(HumanPlayer from, CmdPlayerSelfVehicleDestroy loss)
    {
        if (FindDriven(from, loss.VehicleId) is not { } vehicle)
            return;

        Destroy(vehicle);
        if (vehicle.LastHitBy is not null)
            _verdictUntil = Now + KillReportGrace;
    }

    private void ForwardShot(HumanPlayer from, CmdPlayerFire fire)
    {
        if (_mode.CanFire && FindDriven(from, fire.VehicleId) is { } vehicle && TryConsumeShot(from, vehicle, isShell: false))
            BroadcastAbout(vehicle, new RspBroadcastPlayerFire { VehicleId = vehicle.Id, FireIndex = fire.FireIndex }, from);
    }

    private void ForwardShell(HumanPlayer from, CmdPlayerBulletFire shot)
    {
        if (_mode.CanFire && shot.OneBullet is { FirePosition: not null, FireRotation: not null, DispersionDir: not null } bullet
            && FindDriven(from, shot.VehicleId) is { } vehicle && ShooterOf(from, bullet.BulletUid) == vehicle && TryConsumeShot(from, vehicle, isShell: true))
            BroadcastAbout(vehicle, new RspBroadcastPlayerBulletFire { VehicleId = vehicle.Id, OneBullet = bullet }, from);
    }

    private void ForwardGuidance(HumanPlayer from, CmdOneBulletTransform flight)
    {
        if (_mode.CanFire && flight.Transform is { Position: not null, Rotation: not null } place && ShooterOf(from, flight.BulletUid) is { } shooter)
            BroadcastAbout(shooter, new RspBroadcastOneBulletTransform { BulletUid = flight.BulletUid, Transform = place }, from);
    }

    private bool TryConsumeShot(HumanPlayer from, BattleVehicle firing, bool isShell)
    {
        if (_shotLimiter.TryConsume((firing.Id, isShell)))
            return true;
        LimitReached(from.Link.Subnet, "Battle:ShotsPerSecond");
        return false;
    }

    private void ForwardHit(HumanPlayer from, CmdPlayerBulletApplyDamage report)
    {
        if (report.BulletApplyDamage is not { BulletDirection: not null, HitPoint: not null, HitPointRelativeToHitBox: not null, HitNormal: not null } hit)
            return;
        if (!_mode.CanFire || ShooterOf(hit.BulletUid, out int weapon) is not { } shooter || shooter.Id != report.VehicleId || !shooter.IsDrivenBy(from))
            return;

        BattleVehicle? target = _vehicles.GetValueOrDefault(hit.HitVehicleId);
        bool isStruck = hit.DamageType == EBulletApplyDamageType.EBulletApplyDamageTypeDirectHit && target is { IsDestroyed: false };
        if (!isStruck && hit.DamageType != EBulletApplyDamageType.EBulletApplyDamageTypeSplashDamage)
            return;

        if (target is not null)
            Hit(shooter, weapon, target);

        // Send the hit to the shooter, too: every game applies a hit only when it gets this message.
        BroadcastAbout(shooter, new RspPlayerBulletApplyDamage { VehicleId = shooter.Id, BulletApplyDamage = hit });
    }

    /// <summary>Forwards the interception of a projectile. The attacker's game reports it, since it decides where its projectiles are.</summary>
    private void ForwardInterception(HumanPlayer from, CmdPlayerAPSIntercept shot)
    {
        if (shot is not { InterceptPoint: not null, InterceptDirection: not null } || ShooterOf(from, shot.InterceptedBulletUid) is null
            || _vehicles.GetValueOrDefault(shot.VehicleId) is not { IsDestroyed: false } defender)
            return;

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

    /// <summary>Sets hit points. The host reports every change, others only repairs and collisions of vehicles that they drive.</summary>
    private void SetHp(HumanPlayer from, CmdHostPlayerHpChanged change)
    {
        bool isHost = HasAuthority(from);
        if ((isHost ? _vehicles.GetValueOrDefault(change.VehicleId) : FindDriven(from, change.VehicleId)) is not { } vehicle || !isHost && change.Hp <= 0)
            return;

        if (!isHost && vehicle.Hp > 0 && change.Hp > vehicle.Hp && !_repairLimiter.TryConsume(vehicle.Id))
        {
            from.Link.Send(new RspHostPlayerHpChanged { VehicleId = vehicle.Id, Hp = vehicle.Hp });
            return;
        }

        // If the vehicle is hit at the same time, the host's value later replaces that of the repair. The same holds for modules.
        vehicle.Hp = change.Hp;
        BroadcastAbout(vehicle, new RspHostPlayerHpChanged { VehicleId = vehicle.Id, Hp = change.Hp }, from);
    }

    /// <summary>
    /// Sets a module's state. The host reports any change, others only repairs: only the vehicle's own crew knows what it has repaired.
    /// </summary>
    private void SetModule(HumanPlayer from, CmdHostPlayerModuleStateChanged change)
    {
        if (change.VehicleModuleState is not { ModuleState: >= 0 and <= EModuleState.EModuleStateDestroyed } module)
            return;

        bool isHost = HasAuthority(from);
        if (!isHost && change.ModuleChangedReason != EModuleChangedReason.EModuleChangedReasonRepaired)
            return;
        if ((isHost ? _vehicles.GetValueOrDefault(change.VehicleId) : FindDriven(from, change.VehicleId)) is not { } vehicle)
            return;

        vehicle.Set(module);
        BroadcastAbout(vehicle, new RspHostPlayerModuleStateChanged
        {
            VehicleId = vehicle.Id,
            VehicleModuleState = module,
            ModuleChangedReason = change.ModuleChangedReason
        }, from);
    }

    private void ChangeBuff(HumanPlayer from, CmdControllerActiveBuffChanged change)
    {
        if (change.ActiveBuff is not { } buff || _vehicles.GetValueOrDefault(change.VehicleId) is not { IsDestroyed: false } vehicle)
            return;

        var news = new RspBroadcastActiveBuffChanged { VehicleId = vehicle.Id, Operation = change.Operation, ActiveBuff = buff };
        if (vehicle.IsDrivenBy(from))
        {
            // Do not forward the buff if the vehicle has no room for it.
            if (vehicle.Set(buff, change.Operation))
                BroadcastAbout(vehicle, news, from);
        }
        else if (change.Operation == EPlayerBuffOperation.EPlayerBuffOperationAdd && from.IsAlive && from.Team == vehicle.Owner.Team
            && buff.ExpireAtNetworkTime - Now is <= MaxResupplySeconds and var seconds && TryConsumeEffect(from, seconds))
        {
            // The sender's skill supplies a friend: the friend's game applies the effect, and tells the others.
            vehicle.Driver?.Link.Send(news);
        }
    }

    private static RspBroadcastVehicleCrewSubstitute? SetCrew(BattleVehicle vehicle, CmdControllerVehicleCrewSubstitute change)
    {
        if (change.VehicleCrewSubstitute is not { } crew)
            return null;

        vehicle.Set(crew);
        return new RspBroadcastVehicleCrewSubstitute { VehicleId = vehicle.Id, VehicleCrewSubstitute = crew };
    }

    private static RspBroadcastModuleAmmunitionCount SetModuleAmmunition(BattleVehicle vehicle, CmdControllerModuleAmmunitionCount counts)
    {
        counts.AmmunitionCounts.ForEach(vehicle.Set);
        var news = new RspBroadcastModuleAmmunitionCount { VehicleId = vehicle.Id };
        news.AmmunitionCounts.AddRange(counts.AmmunitionCounts);
        return news;
    }

    private static RspBroadcastFireSystemAmmunitionCount SetGunAmmunition(BattleVehicle vehicle, CmdControllerFireSystemAmmunitionCount counts)
    {
        counts.AmmunitionCounts.ForEach(vehicle.Set);
        var news = new RspBroadcastFireSystemAmmunitionCount { VehicleId = vehicle.Id };
        news.AmmunitionCounts.AddRange(counts.AmmunitionCounts);
        return news;
    }

    private static RspBroadcastVehicleConsume? SetConsumable(BattleVehicle vehicle, CmdControllerVehicleConsume use)
    {
        if (use.VehicleConsumeState is not { } charge)
            return null;

        vehicle.Set(use.VehicleConsumeType, charge);
        return new RspBroadcastVehicleConsume { VehicleId = vehicle.Id, VehicleConsumeType = use.VehicleConsumeType, VehicleConsumeState = charge };
    }

    private static RspBroadcastPlayerAPSState? SetActiveProtection(BattleVehicle vehicle, CmdPlayerAPSState change)
    {
        if (change.ApsState is not { } launcher)
            return null;

        vehicle.Set(launcher);
        return new RspBroadcastPlayerAPSState { VehicleId = vehicle.Id, ApsState = launcher };
    }

    private static RspBroadcastPlayerRadarState SetRadar(BattleVehicle vehicle, CmdPlayerRadarState radar)
    {
        vehicle.SetRadar(radar.WorkMode, radar.SignalMode, radar.ChaffRemaining);
        return new RspBroadcastPlayerRadarState
        {
            VehicleId = vehicle.Id,
            WorkMode = radar.WorkMode,
            SignalMode = radar.SignalMode,
            ChaffRemaining = radar.ChaffRemaining
        };
    }

    private static RspBroadcastPlayerRadarLock SetRadarLock(BattleVehicle vehicle, CmdPlayerRadarLock radar)
    {
        vehicle.SetRadarLock(radar.IsLocked ? radar.TargetVehicleId : null);
        var news = new RspBroadcastPlayerRadarLock { VehicleId = vehicle.Id, IsLocked = radar.IsLocked };
        if (radar.IsLocked)
            news.TargetVehicleId = radar.TargetVehicleId;
        return news;
    }

    private void CreateSmoke(HumanPlayer from, CmdCreateSmokeArea smoke)
    {
        if (smoke.SmokeArea is not { Position: not null, Duration: > 0 and <= MaxCloudSeconds, Scale: > 0 and <= MaxCloudScale } area
            || !_vehicles.Values.Any(vehicle => vehicle.IsDrivenBy(from) && (!vehicle.IsDestroyed || Now - vehicle.Owner.LostAt < MaxThrowSeconds)))
            return;

        // The cost grows with the hidden area.
        if (!TryConsumeEffect(from, area.Duration * MathF.Max(area.Scale * area.Scale, 1)))
            return;

        Remember(_smoke, (area, Now, Now + area.Duration));
        Broadcast(new RspBroadcastCreateSmokeArea { SmokeAreaState = new SmokeAreaState { SmokeArea = area } }, from);
    }

    private void DeployChaff(HumanPlayer from, CmdPlayerChaffDeploy chaff)
    {
        if (chaff is not { Position: not null, Velocity: not null, Duration: > 0 and <= MaxCloudSeconds }
            || FindDriven(from, chaff.VehicleId) is not { } vehicle || !TryConsumeEffect(from, chaff.Duration))
            return;

        var cloud = new ChaffCloudState { VehicleId = vehicle.Id, Position = chaff.Position, Velocity = chaff.Velocity, EndTime = Now + chaff.Duration };
        Remember(_chaff, cloud);
        BroadcastAbout(vehicle, new RspBroadcastPlayerChaffDeploy
        {
            VehicleId = vehicle.Id,
            Position = cloud.Position,
            Velocity = cloud.Velocity,
            EndTime = cloud.EndTime
        }, from);
    }

    private static void Remember<T>(List<T> clouds, T cloud)
    {
        if (clouds.Count == MaxClouds)
            clouds.RemoveAt(0);
        clouds.Add(cloud);
    }

    /// <summary>
    /// Counts a hit or kill for the score list. As in any battle, it does not count if the shooter's vehicle has been destroyed meanwhile.
    /// </summary>
    /// <returns>False if the kill is known already.</returns>
    private bool Count(BattleVehicle shooter, BaseFireCallback result)
    {
        // Others may have hit the victim since, but this shooter gets the credit for the loss. The loss itself is reported next, unless the
        // driver has done so.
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

    private void ForwardDamageReplay(HumanPlayer host, BattleVehicle vehicle, CmdHostPlayerDamageReplay report)
    {
        if (report.DamageReplay is { BulletDirection: not null, HitPoint: not null } replay && _vehicles.ContainsKey(replay.AttackerVehicleId))
            BroadcastAbout(vehicle, new RspHostPlayerDamageReplay { DamageReplay = replay }, host);
    }

    /// <summary>Forwards the result of a shot for the vehicle that fired.</summary>
    private void ForwardHitResult(HumanPlayer host, BattleVehicle shooter, CmdHostPlayerBaseFire report)
    {
        if (report.BaseFire is { FireCallbackType: > 0 and <= EBaseFireCallback.EBaseFireCallbackDestroyed } result
            && Plausible.IsDamage(result.OptDamage) && Count(shooter, result))
            BroadcastAbout(shooter, new RspHostPlayerBaseFire { VehicleId = shooter.Id, BaseFire = result }, host, reliablyTo: shooter.Driver);
    }

    /// <summary>Forwards the result of a shot for the vehicle that was hit.</summary>
    private void ForwardDamageResult(HumanPlayer host, BattleVehicle victim, CmdHostPlayerBaseState report)
    {
        if (report.BasePlayerState is not { PlayerStateCallbackType: > 0 and <= EBasePlayerStateCallback.EBasePlayerStateCallbackOnRicocheted } result
            || !Plausible.IsDamage(result.Damage))
            return;

        // Count the hit now for a shell that burst beside the vehicle: the shooter's report named no target.
        if (result.PlayerStateCallbackType == EBasePlayerStateCallback.EBasePlayerStateCallbackOnDamaged
            && ShooterOf(result.FireOwnerBulletUid, out int weapon) is { } shooter)
            Hit(shooter, weapon, victim);
        BroadcastAbout(victim, new RspHostPlayerBaseState { VehicleId = victim.Id, BasePlayerState = result }, host, reliablyTo: victim.Driver);
    }
}
