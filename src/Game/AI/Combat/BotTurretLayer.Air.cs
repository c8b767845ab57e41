namespace Vantrel.Core;

// What only the gunners of anti-aircraft vehicles can do: find aircraft, reach them, and aim ahead of them.
public sealed partial class BotTurretLayer
{
    /// <summary>They fight aircraft at so many times the usual range.</summary>
    private const float AirRangeFactor = 4;

    /// <summary>They are after an aircraft, and nobody should drive after that.</summary>
    public bool IsFightingAircraft => _target is FlightInitSystem && _vehicle.VehicleInfo!.isAA;

    private float RangeOnTarget => IsFightingAircraft ? AttackRange * AirRangeFactor : AttackRange;

    /// <summary>The nearest one in reach and in sight. Null too while they have one in reach.</summary>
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

    /// <summary>Missiles find their own way.</summary>
    private Vector3 Lead(Vector3 mark) =>
        IsFightingAircraft && _vehicle.vehicleComponents.mainTankFire?.currentBullet is { } shell and not IRocketTpe && _target!.GetRigidbody() is { } body
            ? InterceptSolver.AimPoint(_vehicle.GetPlayerPosition(), shell, mark, body.Velocity)
            : mark;
}
