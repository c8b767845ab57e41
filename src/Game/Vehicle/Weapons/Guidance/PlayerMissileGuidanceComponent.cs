namespace Vantrel.Core;

public struct PlayerMissileGuidanceConfig
{
    public BaseInitSystem? vehicle;
}

/// <summary>The player's missiles go where the player looks, or after what the radar holds.</summary>
public sealed class PlayerMissileGuidanceComponent : MissileGuidanceComponent<PlayerMissileGuidanceConfig>
{
    private const float SightRange = 50000;

    protected override BaseInitSystem Vehicle => Config.vehicle!;

    protected override void InitGuidanceTarget(GuidanceEntry entry)
    {
        if (entry.Missile.GuidanceType == EMissileGuidanceType.SARH)
        {
            InitSARHTarget(entry);

            // An enemy that is marked is not locked yet.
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

    /// <summary>Nobody looks out of a wreck, so what was steered by eye flies straight on.</summary>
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
    /// What the sight is on; on a moving enemy, where that will be when the missile arrives, as it is not steered to the end. Against the
    /// sky, or once the missile has passed it, a point on the line a little ahead.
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
