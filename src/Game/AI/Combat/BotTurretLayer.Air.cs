namespace Vantrel.Core;

// Anti-aircraft gunnery: finding aircraft, their range, and the lead.
public sealed partial class BotTurretLayer
{
    /// <summary>Anti-aircraft vehicles fight aircraft at this multiple of the usual range.</summary>
    private const float AirRangeFactor = 4;

    /// <summary>Whether this is an anti-aircraft vehicle that fights an aircraft. The driver should not follow that.</summary>
    public bool IsFightingAircraft => _target is FlightInitSystem && _vehicle.VehicleInfo!.isAA;

    private float RangeOnTarget => IsFightingAircraft ? AttackRange * AirRangeFactor : AttackRange;

    /// <summary>For anti-aircraft vehicles: the nearest suitable aircraft. Null if there is none, or if the gunners keep the present one.</summary>
    private BaseInitSystem? ScanForAircraft()
    {
        Vector3 eye = _vehicle.GetPlayerPosition();
        (BaseInitSystem? nearest, float least) = (null, AttackRange * AirRangeFactor);
        if (!_vehicle.VehicleInfo!.isAA || IsFightingAircraft && HasTarget() && Vector3.Distance(eye, _target!.GetPosition()) < least)
            return null;

        if (IsFightingAircraft)
            SetTarget(null);
        foreach (BaseInitSystem enemy in _vehicle.GetLivingEnemies())
        {
            if (enemy is FlightInitSystem && !IsBlacklisted(enemy) &&
                Vector3.Distance(eye, enemy.GetPosition()) is var distance && distance < least && !RayUtil.Linecast(eye, enemy.GetPosition(), SceneLayers.ViewMasks))
            {
                (nearest, least) = (enemy, distance);
            }
        }

        return nearest;
    }

    /// <summary>Adds the lead when an anti-aircraft vehicle fights an aircraft, except for rockets and missiles.</summary>
    private Vector3 Lead(Vector3 mark) =>
        IsFightingAircraft && _vehicle.vehicleComponents.mainTankFire?.currentBullet is { } shell and not IRocketTpe && _target!.GetRigidbody() is { } body
            ? InterceptSolver.AimPoint(_vehicle.GetPlayerPosition(), shell, mark, body.Velocity)
            : mark;
}
