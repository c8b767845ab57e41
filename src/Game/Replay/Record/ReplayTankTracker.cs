/*
 * Adds to the common vehicle records what a ground vehicle or ship needs: its movement, gun
 * directions, shots, ammunition, suspension mode and trailers. The base class drives it: OnInit
 * hands over the manager and vehicle, SubscribeInternal attaches the events, and SamplePose runs
 * at the pose interval. Frequent poses use pooled records, while rare events allocate theirs. The
 * Fill methods add the same kind of state to keyframes and spawn descriptors.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerSharedLibs.Message.Recycle;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>
/// Both members must be set before the component is initialized, as OnInit passes them straight to
/// SetupTracker.
/// </summary>
public struct ReplayTankTrackerConfig
{
    public ReplayRecordManager Manager;
    public VehicleInitSystem Vehicle;
}

/// <summary>Records a vehicle that drives, walks or swims.</summary>
public sealed class ReplayTankTracker : ReplayVehicleTracker<ReplayTankTrackerConfig>
{
    /// <summary>Distance of the point that represents the direction of a gun.</summary>
    private const float AimDistance = 10000;

    private readonly List<TankFire> _subscribedFires = [];
    private readonly List<ReplayTrailerSubscriber> _trailerSubs = [];
    private ISuspensionModeAction? _suspensionAction;

    public override ReplayVehicleKind Kind => ReplayVehicleKind.ReplayVehicleKindTank;

    private VehicleComponents Parts => Config.Vehicle.vehicleComponents;
    private List<DIYTrailerComponent> Trailers => Config.Vehicle.referenceManager!.trailerComponetList;

    protected override void OnInit()
    {
        base.OnInit();
        // Sets Manager, EntityId and the other base fields on which the methods below depend.
        SetupTracker(Config.Manager, Config.Vehicle);
    }

    /// <summary>Returns the index of the picked skill in each group of a crew member's skills; -1 for a group without one.</summary>
    public static int[] GetPickedSkillIndices(CrewData crew)
    {
        // The result has one entry per group, in group order. With three groups where the second
        // skill of the first and the first skill of the last are picked, it is [1, -1, 0].
        List<CrewSkillBuffRef> picked = crew.GetPickedSkillRefs();
        return [.. crew.upgradableSkillContents.Select(group => Array.FindIndex(group.skills, skill => picked.Contains(skill.crewSkillRef)))];
    }

    protected override void SubscribeInternal()
    {
        foreach (TankFire gun in Parts.tankfireList)
        {
            Listen(gun.OnFired, OnFired);
            Listen(gun.OnToggleBulletID, OnAmmoToggled);
            _subscribedFires.Add(gun);
        }

        _suspensionAction = Config.Vehicle.SuspensionModeAction;
        // Both lambdas use the local variable, so unsubscribing reaches the same object even if
        // the field has been cleared.
        if (_suspensionAction is { } suspension)
            Listen(() => suspension.OnSuspensionModeChanged += OnSuspensionModeChanged, () => suspension.OnSuspensionModeChanged -= OnSuspensionModeChanged);
        // A trailer's id is its position in the list. Keyframes number trailers the same way, so
        // the order must not change during a recording.
        _trailerSubs.AddRange(Trailers.Select((trailer, id) => new ReplayTrailerSubscriber(Manager, EntityId, id, trailer)));
    }

    protected override void UnsubscribeInternal()
    {
        _subscribedFires.Clear();
        _suspensionAction = null;
        // These subscribers attach to the trailers' events themselves, not through Listen, so they
        // must be disposed here.
        _trailerSubs.ForEach(static trailer => trailer.Dispose());
        _trailerSubs.Clear();
    }

    protected override void SamplePose()
    {
        // Without a rigid body there is nothing to sample, and this pose is left out.
        if (Parts.rigidbody is not { } body)
            return;

        ReplayTankPose pose = RecycleMessageManager.Get<ReplayTankPose>();
        pose.EntityId = EntityId;
        // The vector already in the pooled record is passed in along with the new value, and the
        // result is stored back.
        pose.Position = ReplayConvert.Fill(pose.Position, body.Position);
        pose.Rotation = ReplayConvert.Fill(pose.Rotation, body.Rotation);
        pose.Velocity = ReplayConvert.Fill(pose.Velocity, body.Velocity);
        pose.AngularVelocity = ReplayConvert.Fill(pose.AngularVelocity, body.AngularVelocity);
        // Steering is the sum of the driver's input and the extra steering, so playback sees the
        // combined value.
        if (Parts.vehicleController?.vehicleInput is { } driver)
            (pose.AccelG, pose.SteerG) = (driver.accelG, driver.steerG + driver.extraSteerG);
        if (Parts.trackController is { } tracks)
            (pose.LeftTrackSpeed, pose.RightTrackSpeed) = (tracks.leftTrackSpeed, tracks.rightTrackSpeed);
        FillAimPoints(pose.TurretAimPoints);
        // Ownership passes to the manager here, and the writing thread returns the record to its
        // pool. Do not touch the pose afterwards.
        Manager.PublishPooled(ReplayMsgType.ReplayMsgTypeTankPose, pose);
    }

    protected override void FillKeyframePose(ReplayKeyframeVehicle keyframe)
    {
        // Falls back to 0 if the vehicle has no main gun.
        keyframe.CurrentBulletIndex = Parts.mainTankFire?.currentBulletId ?? 0;
        foreach (TankFire gun in Parts.tankfireList)
            keyframe.WeaponStates.Add(ReplayWeaponStateUtil.Capture((int)gun.GetIndex(), gun));
        // False also for a vehicle that has no suspension action.
        keyframe.SuspensionActive = _suspensionAction is { IsSuspensionModeActive: true };
        // With three trailers of which the second is dropped, this gives [0, 2].
        keyframe.AttachedTrailerIds = [.. Trailers.Index().Where(static entry => entry.Item.IsAttached).Select(static entry => entry.Index)];
    }

    protected override void FillSpawnDescriptor(ReplayVehicleSpawned descriptor)
    {
        // Without a commander, both fields below stay unset.
        if (Vehicle.commanderCrewData.Get() is not { } commander)
            return;

        descriptor.CommanderCrewGuid = commander.guid;
        descriptor.CommanderSkillIndices = GetPickedSkillIndices(commander);
    }

    /// <summary>Fills the points of a pooled record. Surplus ones are removed: it may have served a vehicle with more turrets.</summary>
    private void FillAimPoints(List<Network.Battle.Vector3> points)
    {
        // Counts only turrets that have a gun, so a point's position in the list can differ from
        // the turret's index.
        int count = 0;
        foreach (TurretController turret in Parts.turretControllerList)
        {
            if (turret.gunTransform is not { } gun)
                continue;

            Vector3 aim = gun.Position + gun.Forward * AimDistance;
            // With 3 old points and 2 guns, two points are overwritten and RemoveRange(2, 1) drops
            // the third. With 1 old point and 3 guns, one is overwritten, two are added and
            // nothing is removed.
            if (count < points.Count)
                points[count].Set(aim.X, aim.Y, aim.Z);
            else
                points.Add(BattleExtension.ToBattle(aim));
            count++;
        }

        points.RemoveRange(count, points.Count - count);
    }

    private void OnFired(IBaseFireSystem weapon, long index)
    {
        // A shot whose index is not in the map is not recorded.
        if (Parts.indexTankFireMap.TryGetValue(index, out TankFire? gun))
            PublishFired((int)index, ReplayWeaponStateUtil.Capture((int)index, gun));
    }

    /// <summary>Records a change of ammunition. Only for the main gun, since the record does not name the gun.</summary>
    private void OnAmmoToggled(TankFire source, int bulletId)
    {
        if (source == Parts.mainTankFire)
            Manager.Publish(ReplayMsgType.ReplayMsgTypeAmmoSwitched, new ReplayAmmoSwitched { EntityId = EntityId, BulletIndex = bulletId });
    }

    private void OnSuspensionModeChanged(bool isActive) =>
        Manager.Publish(ReplayMsgType.ReplayMsgTypeSuspensionState, new ReplaySuspensionState { EntityId = EntityId, IsActive = isActive });
}
