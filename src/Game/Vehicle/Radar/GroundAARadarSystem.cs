namespace Vantrel.Core;

/// <summary>The radar on the turret of a vehicle. It may turn full circle, and mostly cannot tell a target from the ground behind it.</summary>
public sealed class GroundAARadarSystem(VehicleInitSystem initSystem, GroundAARadarData data) : BaseRadarSystem
{
    /// <summary>A blip outlives so many turns of the antenna.</summary>
    private const float TurnsOfABlip = 1.1f;

    public override Transform RadarTransform => initSystem.referenceManager?.TurretSceneNode?.Transform ?? initSystem.Body!;
    public override BaseInitSystem InitSystem => initSystem;
    public override IRadarData Data => data;
    /// <summary>The turret stays level however high the gun points.</summary>
    protected override Vector3 CloseCombatAim => initSystem.vehicleComponents.mainTurretController?.gunTransform?.Forward ?? base.CloseCombatAim;
    public GroundAARadarData AAData => data;
    public Transform AntennaTransform => RadarTransform;
    /// <summary>In degrees from the world's Z towards X.</summary>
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

    /// <summary>From 0 to 360.</summary>
    private static float WrapDegrees(float degrees) => degrees - MathF.Floor(degrees / 360) * 360;
}
