namespace Vantrel.Core;

public struct PlayerMissileGuidanceConfig
{
    public BaseInitSystem? vehicle;
}

/// <summary>Guides the player's missiles to the point in the sight, or to a target chosen at launch.</summary>
public sealed class PlayerMissileGuidanceComponent : MissileGuidanceComponent<PlayerMissileGuidanceConfig>
{
    private const float SightRange = 50000;

    protected override BaseInitSystem Vehicle => Config.vehicle!;

    protected override void InitGuidanceTarget(GuidanceEntry entry)
    {
        if (entry.Missile.GuidanceType == EMissileGuidanceType.SARH)
        {
            InitSARHTarget(entry);

            // The radar has no target. The player may only have marked an enemy, so show the key that locks one.
            if (entry.SarhTarget is null)
                InformationUtil.SendNote(LocalizationManager.Get("Key_Radar_RadarLock"), InputActionManager.Instance.gameControl.Radar.RadarLock);
        }
        else if (entry.Missile.GuidanceType == EMissileGuidanceType.AutoProNav)
        {
            MutableVirtualTransform eye = Vehicle.eyeTransform;
            entry.EnemyPoint = TargetOfRadar() ?? FindEnemy(position => Turn.Between(eye.forward, position - eye.position));
            entry.Missile.IsGuided = entry.EnemyPoint is not null;
        }
    }

    /// <summary>For missiles steered by eye, null after the player's death: they then fly straight on.</summary>
    protected override Vector3? GetDestination(GuidanceEntry entry) => entry.Missile.GuidanceType != EMissileGuidanceType.ManualLOS
        ? entry.EnemyPoint?.Position
        : Vehicle.IsAlive ? PointInSight(entry.Missile) : null;

    private Transform? TargetOfRadar()
    {
        if (Vehicle.GetRadarSystem() is not { IsActive: true } radar)
            return null;
        if (AimPointOf(radar.LockedTarget?.target) is not { } locked)
            return AimPointOf(radar.PDT?.target);

        radar.NotifyMissileLaunch(radar.LockedTarget!.target);
        return locked;
    }

    /// <summary>
    /// The point in the sight. For a moving enemy, it is where he will be after the missile's last moves, which are not steered.
    /// Against the sky, or once a missile without a camera has passed the point, it lies on the line of sight a little ahead of the missile.
    /// </summary>
    private Vector3 PointInSight(RocketBulletComponent missile)
    {
        Vector3 eye = Vehicle.eyeTransform.position, forward = Vehicle.eyeTransform.forward;
        if (RayUtil.isLineCastHitCamp(Vehicle.OwnerTeam, eye, forward * SightRange, out RayHit hit, out _) &&
            (missile.GetIsTv() || Vector3.Dot(hit.Point - missile.Position, forward) >= 0))
            return hit.Point + (VehicleDetectionComponent.TryGet(hit.Collider, out VehicleDetectionComponent? box) ? box.vehicle!.GetVelocity() * RocketBulletComponent.BlindSeconds : default);

        return eye + forward * (Vector3.Distance(eye, missile.Position) + missile.RocketData!.GetAcceleration());
    }
}
