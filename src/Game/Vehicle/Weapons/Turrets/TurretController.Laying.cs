namespace Vantrel.Core;

// How turret and gun turn. A stabiliser lets them run a little ahead of the slow drives. Angles in degrees; to the right and
// upwards they are positive.
public sealed partial class TurretController
{
    /// <summary>No gun points straight up: it could not tell its directions any more.</summary>
    private const float Steepest = 89;

    private float _traverseLead;
    private float _elevationLead;
    private bool _isStabilizerActivation = true;

    /// <summary>The last target lies inside the arc that the turret can reach.</summary>
    public bool isTargetWithinRange { get; private set; } = true;

    /// <summary>How far the gun can go up and down where the turret stands now.</summary>
    public float maxElevation { get; private set; }
    public float maxDepression { get; private set; }

    /// <summary>Where they stand, without the lead of the stabilisers.</summary>
    public float turretTraverseAngle { get; private set; }
    public float elevationAngle { get; private set; }

    public void SetStabilizerActivation(bool isActive) => _isStabilizerActivation = isActive;

    private void LayOn(Vector3 target, float dt)
    {
        Vector3 forward = InitialTrans.forward, up = InitialTrans.up;
        (maxElevation, maxDepression) = LimitsAt(Turn.Signed(forward, turretTransform!.Forward, up));

        Vector3 way = target - turretTransform.Position;
        Vector3 level = way - up * Vector3.Dot(up, way);
        float traverse = Turn.Signed(forward, level, up);
        float left = turretParams.GetMaxTurretNegativeAngle(), right = turretParams.GetMaxTurretPositiveAngle();
        isTargetWithinRange = left <= traverse && traverse <= right;
        bool isLimited = left > -180 || right < 180;
        TurnTurret(Math.Clamp(traverse, left, right), isLimited, dt);

        Vector3 fromGun = target - gunTransform!.Position;
        float elevation = MathF.Sign(Vector3.Dot(up, fromGun)) * Turn.Between(level, fromGun);
        RaiseGun(MathF.Max(MathF.Min(elevation, maxElevation), -maxDepression), dt);
    }

    private void TurnTurret(float target, bool isLimited, float dt)
    {
        float speed = GetTurretDegreesPerSecond();
        if (speed <= 0)
            return;

        // A turret that cannot go all the way round must not try to.
        turretTraverseAngle = isLimited
            ? Approach(turretTraverseAngle, target, speed * dt)
            : Turn.Towards(turretTraverseAngle, target, speed * dt);
        if (!isLimited)
            turretTraverseAngle = Turn.Delta(0, turretTraverseAngle);

        float lead = 0;
        if (_isStabilizerActivation && turretParams.isHorizontalStabilizer)
        {
            float wanted = isLimited ? target - turretTraverseAngle : Turn.Delta(turretTraverseAngle, target);
            lead = _traverseLead = Approach(_traverseLead, Math.Clamp(wanted, -turretParams.horizontalStabilizerAngle, turretParams.horizontalStabilizerAngle),
                Buffed(GunSpeedBuffedCoff, turretParams.horizontalStabilizerSpeed) * dt);
        }

        turretTransform!.LocalRotation = InitialTrans.localRotation * Turn.Euler(0, turretTraverseAngle + lead, 0);
    }

    private void RaiseGun(float target, float dt)
    {
        float speed = GetGunDegreesPerSecond();
        if (speed <= 0)
            return;

        elevationAngle = Approach(elevationAngle, target, speed * dt);
        float lead = 0;
        if (_isStabilizerActivation && turretParams.isVerticalStabilizer)
        {
            float wanted = Math.Clamp(target - elevationAngle, -turretParams.verticalStabilizerDepressionAngle, turretParams.verticalStabilizerElevationAngle);
            lead = _elevationLead = Approach(_elevationLead, wanted, Buffed(GunSpeedBuffedCoff, turretParams.verticalStabilizerSpeed) * dt);
        }

        gunTransform!.LocalRotation = Turn.Euler(-elevationAngle - lead, 0, 0);
    }

    /// <summary>Over the engine deck, say, a gun cannot go down as far as elsewhere.</summary>
    private (float Up, float Down) LimitsAt(float traverse)
    {
        float angle = turretParams.isNonSymmetricOverrideRanges ? traverse : MathF.Abs(traverse);
        float up = turretParams.UpMaxDegree, down = turretParams.DownMaxDegree;
        for (int i = 0; i < turretParams.GetOverrideRangeLength(); i++)
        {
            TurretParameter.Range range = turretParams.GetOverrideRange(i);
            if (angle < range.rangeBegin || angle > range.rangeEnd)
                continue;

            (up, down) = (range.elevateDegree, range.depressDegree);
            break;
        }

        return (Math.Clamp(up, -Steepest, Steepest), Math.Clamp(down, -Steepest, Steepest));
    }

    /// <summary>Begins from where turret and gun stand.</summary>
    private void TakePose()
    {
        turretTraverseAngle = 0;
        Vector3 gun = turretTransform!.DirectionToLocal(gunTransform!.Forward);
        elevationAngle = MathF.Asin(Math.Clamp(gun.Y, -1, 1)) * Turn.ToDegrees;
    }

    private void ResetLaying()
    {
        _traverseLead = _elevationLead = 0;
        _isStabilizerActivation = true;
        isTargetWithinRange = true;
        maxElevation = maxDepression = turretTraverseAngle = elevationAngle = 0;
    }

    private static float Approach(float from, float to, float step) => MathF.Abs(to - from) <= step ? to : from + MathF.CopySign(step, to - from);
}
