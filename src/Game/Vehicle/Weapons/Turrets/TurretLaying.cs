namespace Vantrel.Core;

/// <summary>Speeds at which a turret and its gun can turn, in degrees per second. A stabiliser with null is off.</summary>
public readonly record struct LayingSpeeds(float Turret, float Gun, float? HorizontalStabilizer, float? VerticalStabilizer)
{
    /// <summary>The speeds in the parameters, without buffs.</summary>
    public static LayingSpeeds Of(TurretParameter numbers) => new(numbers.turretDegreesPerSecond, numbers.gunDegreesPerSecond,
        numbers.isHorizontalStabilizer ? numbers.horizontalStabilizerSpeed : null, numbers.isVerticalStabilizer ? numbers.verticalStabilizerSpeed : null);
}

/// <summary>
/// Lays a turret and its gun on a point, for tanks as well as launchers of active protection. Stabilisers
/// let them run a little ahead of the slow drives. Angles in degrees; right and up are positive.
/// </summary>
public sealed class TurretLaying
{
    /// <summary>No gun points straight up, where its traverse would be undefined.</summary>
    private const float MaxElevationDegrees = 89;

    private readonly Transform _turret;
    private readonly Transform _gun;
    private float _traverseLead;
    private float _elevationLead;

    /// <summary>Takes the current pose of the turret as its rest pose.</summary>
    public TurretLaying(Transform turret, Transform gun)
    {
        (_turret, _gun, Rest) = (turret, gun, new VirtualTransform(turret));
        Elevation = GunAngle;
    }

    public VirtualTransform Rest { get; }
    /// <summary>Whether the last target is inside the arc that the turret can reach.</summary>
    public bool IsTargetWithinRange { get; private set; } = true;
    /// <summary>How far the gun can be raised in the turret's present direction, in degrees.</summary>
    public float MaxElevation { get; private set; }
    public float MaxDepression { get; private set; }
    /// <summary>Current angles, without the lead of the stabilisers.</summary>
    public float Traverse { get; private set; }
    public float Elevation { get; private set; }

    public void LayOn(Vector3 target, TurretParameter limits, in LayingSpeeds speeds, float dt)
    {
        // Computed once, since this runs for each turret in every frame.
        (Vector3 forward, Vector3 up) = (Rest.forward, Rest.up);
        (MaxElevation, MaxDepression) = LimitsAt(limits, Turn.Signed(forward, _turret.Forward, up));
        (float traverse, Vector3 level) = TraverseTo(target, forward, up);
        float left = limits.GetMaxTurretNegativeAngle(), right = limits.GetMaxTurretPositiveAngle();
        IsTargetWithinRange = left <= traverse && traverse <= right;
        if (speeds.Turret > 0)
            TurnTurret(MathF.Max(MathF.Min(traverse, right), left), isLimited: left > -180 || right < 180, limits, speeds, dt);
        if (speeds.Gun > 0)
            RaiseGun(ElevationTo(target, level, up), limits, speeds, dt);
    }

    /// <summary>Whether turret and gun are as near to a target as they can get.</summary>
    public bool IsLaidOn(Vector3 target, TurretParameter limits, in LayingSpeeds speeds)
    {
        const float tolerance = 0.2f;
        (Vector3 forward, Vector3 up) = (Rest.forward, Rest.up);
        (float traverse, Vector3 level) = TraverseTo(target, forward, up);
        traverse = MathF.Max(MathF.Min(traverse, limits.GetMaxTurretPositiveAngle()), limits.GetMaxTurretNegativeAngle());
        return (speeds.Turret <= 0 || MathF.Abs(Turn.Delta(Turn.Signed(forward, _turret.Forward, up), traverse)) < tolerance) &&
            (speeds.Gun <= 0 || MathF.Abs(GunAngle - ElevationTo(target, level, up)) < tolerance);
    }

    /// <summary>The real angle of the gun, with the lead of its stabiliser.</summary>
    private float GunAngle => MathF.Asin(Math.Clamp(_turret.DirectionToLocal(_gun.Forward).Y, -1, 1)) * Turn.ToDegrees;

    private (float Angle, Vector3 Level) TraverseTo(Vector3 target, Vector3 forward, Vector3 up)
    {
        Vector3 offset = target - _turret.Position, level = offset - up * Vector3.Dot(up, offset);
        return (Turn.Signed(forward, level, up), level);
    }

    /// <summary>The elevation to a target, within the limits of the gun.</summary>
    private float ElevationTo(Vector3 target, Vector3 level, Vector3 up)
    {
        Vector3 fromGun = target - _gun.Position;
        float elevation = MathF.Sign(Vector3.Dot(up, fromGun)) * Turn.Between(level, fromGun);
        return MathF.Max(MathF.Min(elevation, MaxElevation), -MaxDepression);
    }

    private void TurnTurret(float target, bool isLimited, TurretParameter limits, in LayingSpeeds speeds, float dt)
    {
        // A turret with limits must not turn through the blocked arc.
        Traverse = isLimited ? Approach(Traverse, target, speeds.Turret * dt) : Turn.Delta(0, Turn.Towards(Traverse, target, speeds.Turret * dt));

        float lead = 0;
        if (speeds.HorizontalStabilizer is { } speed)
        {
            float wanted = isLimited ? target - Traverse : Turn.Delta(Traverse, target);
            lead = _traverseLead = Approach(_traverseLead, Math.Clamp(wanted, -limits.horizontalStabilizerAngle, limits.horizontalStabilizerAngle), speed * dt);
        }

        _turret.LocalRotation = Rest.localRotation * Turn.Euler(0, Traverse + lead, 0);
    }

    private void RaiseGun(float target, TurretParameter limits, in LayingSpeeds speeds, float dt)
    {
        Elevation = Approach(Elevation, target, speeds.Gun * dt);

        float lead = 0;
        if (speeds.VerticalStabilizer is { } speed)
        {
            float wanted = Math.Clamp(target - Elevation, -limits.verticalStabilizerDepressionAngle, limits.verticalStabilizerElevationAngle);
            lead = _elevationLead = Approach(_elevationLead, wanted, speed * dt);
        }

        _gun.LocalRotation = Turn.Euler(-Elevation - lead, 0, 0);
    }

    /// <summary>The limits depend on the traverse: over the engine deck, for example, a gun cannot go down as far as elsewhere.</summary>
    private static (float Up, float Down) LimitsAt(TurretParameter limits, float traverse)
    {
        float angle = limits.isNonSymmetricOverrideRanges ? traverse : MathF.Abs(traverse);
        float up = limits.UpMaxDegree, down = limits.DownMaxDegree;
        for (int i = 0; i < limits.GetOverrideRangeLength(); i++)
        {
            TurretParameter.Range range = limits.GetOverrideRange(i);
            if (angle < range.rangeBegin || angle > range.rangeEnd)
                continue;

            (up, down) = (range.elevateDegree, range.depressDegree);
            break;
        }

        return (Math.Clamp(up, -MaxElevationDegrees, MaxElevationDegrees), Math.Clamp(down, -MaxElevationDegrees, MaxElevationDegrees));
    }

    private static float Approach(float from, float to, float step) => MathF.Abs(to - from) <= step ? to : from + MathF.CopySign(step, to - from);
}
