/*
 * Moves a vehicle along its recorded poses and replays its events on the live components.
 * Configure comes first, then OnStarted takes the body out of physics control and gives each
 * turret an aim provider. From then on, Tick samples two neighbouring poses from the stream,
 * blends them, and passes the aim points on to the providers. Shots, shells, ammunition and
 * trailers arrive through separate event methods, which do nothing unless the vehicle exists and
 * is not destroyed. Kill returns the body to physics, except for walkers.
 */
using System.Diagnostics.CodeAnalysis;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Drives a recorded ground vehicle or ship, in the role of the unit's bot.</summary>
public sealed partial class ReplayTankPawnDriver : BotLogic, IReplayPawnDriver, IReplayGroundPawnDriver
{
    /// <summary>A longer step than this, in milliseconds of game time, counts as a jump by the viewer.</summary>
    private const double SeekThresholdMs = 400;

    /// <summary>
    /// The index is the link to the recorded aim points: the vehicle's own turrets come first, in
    /// the order of turretControllerList, followed by those that skills append.
    /// </summary>
    private readonly List<ReplayTurretAimProvider> _aimProviders = [];

    /// <summary>Guns whose last shot has already been shown, since the record of the shell came before that of the shot.</summary>
    private readonly HashSet<int> _shownShots = [];
    private ReplayPlaybackStream _stream = null!;
    private VehicleInitSystem? _tank;
    private int _entityId;
    /// <summary>
    /// NaN makes every comparison false, so the first Tick counts as a jump and settles turrets and
    /// trailers at once.
    /// </summary>
    private double _lastMs = double.NaN;

    /// <summary>
    /// Must run before OnStarted, which uses the crew guid and skill indices to create the skill
    /// presentations. Null indices become an empty list.
    /// </summary>
    public void Configure(ReplayPlaybackStream stream, int entityId, string commanderCrewGuid, int[]? commanderSkillIndices)
    {
        (_stream, _entityId) = (stream, entityId);
        (_commanderCrewGuid, _commanderSkillIndices) = (commanderCrewGuid, commanderSkillIndices ?? []);
    }

    BaseInitSystem? IReplayPawnDriver.Vehicle => _tank;

    /// <summary>
    /// Dereferences the vehicle without a check, so callers test IsReady or _tank first.
    /// </summary>
    private VehicleComponents Parts => _tank!.vehicleComponents;
    private List<DIYTrailerComponent> Trailers => _tank!.referenceManager!.trailerComponetList;

    [MemberNotNullWhen(true, nameof(_tank))]
    private bool IsReady => _tank.Exists() && !_tank.IsDestroyed;

    public override void OnStarted(VehicleInitSystem vehicle)
    {
        base.OnStarted(vehicle);
        _tank = vehicle;
        vehicle.basePawn!.IsRemoteControlled.Set(true);
        ReplayInterpolation.MakeKinematic(Parts.rigidbody!);
        foreach (TankFire gun in Parts.tankfireList)
            gun.isFakeFire = gun.isReplay = true;

        foreach (TurretController turret in Parts.turretControllerList)
        {
            var aim = new ReplayTurretAimProvider();
            turret.AddTargetProvider(aim);
            _aimProviders.Add(aim);
        }

        foreach (DIYTrailerComponent trailer in vehicle.referenceManager!.trailerComponetList)
            trailer.IsPlayedBack = true;
        // Comes after the turret loop, so that providers appended by skills get indices behind the
        // vehicle's own.
        CreateSkillPresentations();
    }

    public void Tick(double playbackMs)
    {
        if (!IsReady || !_stream.TrySampleTank(_entityId, playbackMs, out ReplayTankPose from, out ReplayTankPose to, out float progress))
            return;

        // Holds the nearer pose instead of extrapolating: a progress of 1.3 gives 1, which is
        // exactly the later pose.
        float fraction = Math.Clamp(progress, 0, 1);
        ReplayInterpolation.SetState(Parts.rigidbody!, ReplayInterpolation.Lerp(from.Position!, to.Position!, fraction), ReplayInterpolation.Slerp(from.Rotation!, to.Rotation!, fraction),
            ReplayInterpolation.Lerp(from.Velocity!, to.Velocity!, fraction), ReplayInterpolation.Lerp(from.AngularVelocity!, to.AngularVelocity!, fraction));
        if (Parts.vehicleController?.vehicleInput is { } input)
        {
            input.accelG = float.Lerp(from.AccelG, to.AccelG, fraction);
            input.steerG = float.Lerp(from.SteerG, to.SteerG, fraction);
        }

        Parts.trackController?.SetReplayTrackSpeeds(float.Lerp(from.LeftTrackSpeed, to.LeftTrackSpeed, fraction), float.Lerp(from.RightTrackSpeed, to.RightTrackSpeed, fraction));
        Aim(from.TurretAimPoints, to.TurretAimPoints, fraction);
        // Negated as a whole so that NaN also lands here. After 1000 ms, a tick at 1399 is normal
        // playback, while 1400 or 999 is a jump. An unchanged time, as in a pause, is no jump.
        if (!(playbackMs >= _lastMs && playbackMs - _lastMs < SeekThresholdMs))
        {
            // A jump may have removed the flames together with all other effects.
            VehicleOilFireBuff.EndFlames(ref _flames, _tank);
            // Needs the new body pose and aim points, so it must follow SetState and Aim;
            // otherwise turrets would snap to their old targets.
            Settle();
        }

        // Follows the jump handling, so flames ended there are created again in the same tick if a
        // fire is still counted.
        ShowFire();
        _lastMs = playbackMs;
    }

    public void Teleport(ReplayKeyframeVehicle state)
    {
        if (IsReady)
            ReplayInterpolation.SetState(Parts.rigidbody, state);
    }

    /// <summary>
    /// Puts the wreck where the vehicle was when it died, not where it would be at the current
    /// playback time. Only the earlier of the two sampled poses is used, without blending, and no
    /// velocity is passed on.
    /// </summary>
    public bool PlaceWreck(uint diedMs, double playbackMs)
    {
        if (IsReady && _stream.TrySampleTank(_entityId, diedMs, out ReplayTankPose last, out _, out _))
            ReplayInterpolation.SetState(Parts.rigidbody, new ReplayKeyframeVehicle { Position = last.Position, Rotation = last.Rotation });
        return true;
    }

    public void OnFire(ReplayFireEvent shot)
    {
        if (!IsReady || !Parts.indexTankFireMap.TryGetValue(shot.FireId, out TankFire? gun))
            return;

        // Remove returns true if the shell came first. For gun 3, OnBulletSpawned adds 3, and the
        // shot then takes it out without playing a second effect. A shot with no shell before it
        // plays the effect itself.
        if (!_shownShots.Remove(shot.FireId))
            gun.PlayFirePresentation();
        if (shot.WeaponState is { } state)
            ReplayWeaponStateUtil.Apply(state, gun);
    }

    public void ApplyWeaponState(ReplayWeaponState state)
    {
        if (IsReady && Parts.indexTankFireMap.TryGetValue(state.FireId, out TankFire? gun))
            ReplayWeaponStateUtil.Apply(state, gun);
    }

    public bool TryGetFireSystem(int fireIndex, [NotNullWhen(true)] out IBaseFireSystem? weapon)
    {
        weapon = IsReady ? Parts.indexTankFireMap.GetValueOrDefault(fireIndex) : null;
        return weapon is not null;
    }

    public void OnBulletSpawned(ReplayBulletSpawned launch)
    {
        if (!IsReady || !Plausible.IsPose(launch.Position, launch.Rotation))
            return;

        // Skill shells such as artillery have no entry in the map. Guns of a drone do while it has
        // joined the vehicle, so their shells take the normal path below.
        if (!Parts.indexTankFireMap.TryGetValue(launch.FireId, out TankFire? gun))
        {
            SpawnSkillBullet(launch);
            return;
        }

        gun.CreateBullet(launch.BulletUid, BattleExtension.ToQuelt(launch.Position!), BattleExtension.ToQuelt(launch.Rotation!),
            launch.DispersionDir.ToPoint(), launch.IsGravity, isFakeBullet: true);
        _shownShots.Add(launch.FireId);
    }

    public void OnDealtDamage(ReplayDamageEvent hit)
    {
        if (IsReady)
            Parts.mainTankFire?.OnDamaged.Invoke(hit.Damage, hit.HitPoint.ToPoint());
    }

    public void OnAmmoSwitched(int bulletIndex)
    {
        // A negative index leaves the current ammunition selected.
        if (IsReady && bulletIndex >= 0)
            Parts.mainTankFire?.SelectBullet(bulletIndex);
    }

    public void OnSuspension(bool isActive)
    {
        if (IsReady)
            _tank.Entity?.Get<HydraulicSuspensionComponent>()?.SetSuspensionModeActive(isActive);
    }

    /// <summary>
    /// The ids are indices into Trailers. Null does nothing, and an index outside the list is
    /// skipped. A trailer that finds no hitch on this vehicle stays detached.
    /// </summary>
    public void OnTrailer(bool isAttached, int[]? trailerIds)
    {
        if (!IsReady)
            return;

        foreach (int id in trailerIds ?? [])
        {
            if (Trailers.ElementAtOrDefault(id) is not { } trailer)
                continue;

            if (!isAttached)
                trailer.DeAttach();
            else if (trailer.FindHitch(_tank) is { } body)
                trailer.ReAttach(body);
        }
    }

    /// <summary>
    /// Unlike OnTrailer, this takes the complete state: trailers missing from the list are
    /// detached, and null detaches all. With three attached trailers and the list [1], trailers 0
    /// and 2 come off and 1 is left alone.
    /// </summary>
    public void OnTrailerSnapshot(int[]? attachedTrailerIds)
    {
        if (!IsReady)
            return;

        foreach ((int id, DIYTrailerComponent trailer) in Trailers.Index())
        {
            bool isAttached = attachedTrailerIds?.Contains(id) ?? false;
            if (trailer.IsAttached != isAttached)
                OnTrailer(isAttached, [id]);
        }
    }

    public void Kill(EDeadActionType death)
    {
        // Tests the vehicle and its pawn instead of IsReady, so a vehicle already marked as
        // destroyed still gets its death action.
        if (_tank is not { basePawn: { } pawn })
            return;

        // Walkers always stay kinematic.
        if (Parts.rigidbody is { } body && _tank.groundType != EGroundControlType.MechController)
            ReplayInterpolation.MakeDynamic(body);
        pawn.hp.Set(0);
        pawn.OnDeadActionCalled(death);
    }

    private void Aim(List<Network.Battle.Vector3> from, List<Network.Battle.Vector3> to, float fraction)
    {
        // Providers without a recorded point keep their last target. If the later pose has fewer
        // points, the earlier one is held: with three points in from and two in to, the third
        // turret does not move between them.
        for (int i = 0; i < Math.Min(_aimProviders.Count, from.Count); i++)
            _aimProviders[i].SetPosition(ReplayInterpolation.Lerp(from[i], i < to.Count ? to[i] : from[i], fraction));
    }

    /// <summary>Moves turrets and trailers to their positions at once, instead of letting them swing there.</summary>
    private void Settle()
    {
        foreach (TurretController turret in Parts.turretControllerList)
            turret.LayAtOnce();
        foreach (DIYTrailerComponent trailer in Trailers)
        {
            // A trailer may be gone while its entry is still in the list.
            if (trailer.Exists())
                trailer.SnapToHitch();
        }
    }
}
