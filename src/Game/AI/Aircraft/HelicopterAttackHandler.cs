using static Vantrel.Core.FlightPathFollowerBase;

namespace Vantrel.Core;

/// <summary>How a helicopter fights: it hovers well short of a target on the ground, and simply flies at one in the air.</summary>
public sealed class HelicopterAttackHandler : AbstractFlightAttackHandler
{
    private const float StandoffDistance = 1000, EngageAltitude = 250, FireAngle = 25, MinHeightToFire = 80;

    /// <summary>Fixed unguided weapons fire at the ground within this distance, and when the nose bears within this angle.</summary>
    private const float UnguidedDistance = 1500, BearingAngle = 1;

    /// <summary>A helicopter passes an enemy aircraft at this distance, in metres: it turns too slowly to evade at the last moment.</summary>
    private const float PassingClearance = 80;

    /// <summary>When the target has moved this many metres, the helicopter looks for a new place to hover.</summary>
    private const float RepositionThreshold = 400;

    private Phase _phase;
    private Vector3 _lastTargetPos;

    private enum Phase { None, Approach, Engage }

    protected override float? CommittedWeight => IsOnRun ? 1 : null;
    protected override bool IsOnRun => _phase == Phase.Engage;

    public override Type GetHandlerTaskType() => typeof(HelicopterAttackTask);

    public override string GetDebugLabel() => $"Attack [Heli/{(IsAirTarget ? "Air" : "Ground")}/{_phase}] → {TargetLabel}";

    protected override void EndRun()
    {
        if (_phase == Phase.Engage)
            Hover(false);
        (_phase, _lastTargetPos) = (Phase.None, Vector3.Zero);
    }

    protected override void UpdateAirTarget(BaseInitSystem target, Vector3 point, float deltaTime)
    {
        // Keep to the right, so that two aircraft that fly at each other do not collide.
        if (IsPathDirty)
            PlanToDestination(AtLeast(point + Vector3.Cross(Vector3.UnitY, FlatHeading(point - Position)) * PassingClearance, EngageAltitude));
        IsPathDirty = false;
        SetFireAll(IsInWindow(point));
    }

    protected override void UpdateGroundTarget(Vector3 point)
    {
        if (_phase == Phase.Engage)
        {
            // In the hover, the helicopter can dip its nose at the target for as long as it has rockets.
            FlightFireSystem? rail = IsNear(point) ? LoadedRail : null;
            autopilot.isHovering = rail is null;
            pathFollower.destination = FiringCourse(rail, Target!, point);
            SetFireAll(IsInWindow(point));
            FireUnguided(point);
            if (VectorMath.Horizontal(point - _lastTargetPos).Length() > RepositionThreshold)
                EndRun();
            return;
        }

        if (_phase == Phase.None || IsPathDirty)
        {
            (_phase, IsPathDirty) = (Phase.Approach, false);
            PlanToDestination((point - VectorMath.NormalizeOrZero(VectorMath.Horizontal(point - Position)) * StandoffDistance) with { Y = GetTerrainHeight(point) + EngageAltitude });
        }

        FireUnguided(point);
        if (pathFollower.HasWaypointsLeft)
            return;

        (_phase, _lastTargetPos, pathFollower.destination) = (Phase.Engage, point, point);
        Hover(true);
    }

    private bool IsInWindow(Vector3 point) => GetDistToGround() > MinHeightToFire && IsAhead(point, FireAngle);

    private bool IsNear(Vector3 point) => IsInWindow(point) && DistanceTo(Target!) < UnguidedDistance;

    private void FireUnguided(Vector3 point)
    {
        bool isNear = IsNear(point);
        foreach (FlightFireSystem weapon in flightInit.flightComponents.fireSystems)
        {
            if (weapon.fireData is { keyType: not FlightFireData.KeyType.Bomb, isInRangeFire: false } && weapon.GetCurrentBulletFromChain().GetWarHead() != BulletWarHead.ATGM)
                weapon.isFirePressed.Set(isNear && IsAhead(LeadPoint(weapon, Target!, point), BearingAngle));
        }
    }

    private void Hover(bool isOn)
    {
        autopilot.isHovering = pathFollower.directMode = isOn;
        flightInit.flightComponents.flightSimulation?.isHovered.Set(isOn);
    }
}
