namespace Vantrel.Core;

/// <summary>
/// Anti-aircraft radar on the turret of a vehicle. Some rotate fully, and some cannot separate low targets from the ground behind them.
/// </summary>
public sealed class GroundAARadarSystem(VehicleInitSystem initSystem, GroundAARadarData data) : BaseRadarSystem
{
    /// <summary>Minimum lifetime of a contact, in turns of the antenna.</summary>
    private const float TurnsOfABlip = 1.1f;

    public override Transform RadarTransform => initSystem.referenceManager?.TurretSceneNode?.Transform ?? initSystem.Body!;
    public override BaseInitSystem InitSystem => initSystem;
    public override IRadarData Data => data;
    /// <summary>The gun's direction, since the turret stays level when the gun is raised.</summary>
    protected override Vector3 CloseCombatAim => initSystem.vehicleComponents.mainTurretController?.gunTransform?.Forward ?? base.CloseCombatAim;
    public GroundAARadarData AAData => data;
    public Transform AntennaTransform => RadarTransform;
    /// <summary>In degrees from the world's Z axis towards X.</summary>
    public float TurretWorldHeading => Turn.Angles(RadarTransform.Rotation).Y;

    public override float ContactPersistence => data is { isFullRotation: true, fullRotationRate: > 0 }
        ? MathF.Max(base.ContactPersistence, 360 / data.fullRotationRate * TurnsOfABlip)
        : base.ContactPersistence;

    public void SweepFullRotation(float dt) => ScanAzimuth = WrapDegrees(ScanAzimuth + data.fullRotationRate * dt);

    protected override void SweepAndScanSearch(float dt)
    {
        if (!data.isFullRotation)
        {
            base.SweepAndScanSearch(dt);
            return;
        }

        float from = ScanAzimuth;
        SweepFullRotation(dt);
        ScanForTargets(180, data.searchElevationHalfAngle, MaxDetectionRange, from, ScanAzimuth);
    }

    protected override bool IsAzimuthSwept(float azimuth, float from, float to) =>
        data.isFullRotation ? WrapDegrees(azimuth - from) <= WrapDegrees(to - from) : base.IsAzimuthSwept(azimuth, from, to);

    protected override bool CanDetect(BaseInitSystem target, Vector3 toTarget, float distance) =>
        (data.detectGroundTargets || BearingOf(toTarget).Elevation >= data.minElevationAngle) && base.CanDetect(target, toTarget, distance);

    /// <summary>Converts an angle to the range from 0 to 360 degrees.</summary>
    private static float WrapDegrees(float degrees) => degrees - MathF.Floor(degrees / 360) * 360;
}
