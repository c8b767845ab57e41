using static Vantrel.Core.FlightPathFollowerBase;

namespace Vantrel.Core;

/// <summary>Attack behaviour of aeroplanes: they alternately chase an aircraft and break off, and attack other targets in runs.</summary>
public sealed class FighterAirAttackHandler : AbstractFlightAttackHandler
{
    private const float FireAngle = 15, FighterMinHeightToFire = 800, FighterAirMinHeight = 800;
    private const float AirChaseTime = 30, AirDisengageTime = 30, AirTargetRefreshInterval = 3;
    private const float AirZoneMargin = 1500, AirTrailDistance = 500, AirOrbitRadius = 1000, AirThrottle = 60;

    /// <summary>Ceiling above the land: two equal aircraft that chase each other climb in every turn, and would end out of sight.</summary>
    private const float AirOrbitCeiling = 1500;

    /// <summary>The pilot aims at an aircraft only within this angle and distance, and only from above this height.</summary>
    private const float PursuitAngle = 60, PursuitDistance = 1200, PursuitFloor = 250;
    private const float BreakDistance = 60, BreakSeconds = 1.6f, RecoverySeconds = 3;

    // Boom-and-zoom attack: heights above the ground, distances before and beyond the target.
    private const float BZCruiseAltitude = 500, BZPullUpAltitude = 200, BZZoomAltitude = 600;
    private const float BZDiveStartDistance = 2500, BZShortestDive = 1300, BZPullUpDistance = 800, BZClimbDistance = 1800;
    private const float BZFireAngle = 45, BZFireDistance = 1100, BZEntryAngle = 30, BZSpread = 60, BZFallSeconds = 4;
    private const float BZRocketDistance = 850, BZRocketAngle = 0.8f;

    /// <summary>Bombs fall short of the point at which the nose points, so the bot dives at a point this many metres beyond the target.</summary>
    private const float BZBombShortfall = 100;

    /// <summary>Steepest dive of a bomber: it could not pull out of a steeper one. Its bombs hit just as well from greater heights.</summary>
    private const float BZBombSlope = 0.45f;

    /// <summary>
    /// A heavy aeroplane goes on slipping long after its nose has turned, so the bot turns by this multiple of its course error, by
    /// at most this many degrees at once.
    /// </summary>
    private const float BZSlipLead = 3, BZWidestTurn = 10;

    // Torpedo runs. Heights are above the sea. During the run, distances to the boat are to where it will be when the torpedo arrives.
    private const float TorpedoAltitude = 60, TorpedoFloor = 30, TorpedoCeiling = 150, TorpedoSlope = 0.35f, TorpedoLookAhead = 300, TorpedoPullOutSeconds = 2;
    private const float TorpedoStartDistance = 3500, TorpedoLevelDistance = 1300, TorpedoDropDistance = 600, TorpedoLastDistance = 300;
    private const float TorpedoAngle = 4, TorpedoRunSeconds = 8;

    /// <summary>Number of approach directions tried; the nearest one over open water is taken.</summary>
    private const int TorpedoWays = 12;

    private BZPhase _bzPhase;
    private Vector3 _bzApproachDir;
    private AirPhase _airPhase;
    private float _airPhaseTimer, _untilChasePoint;
    private Vector3 _airOrbitCenter;

    private enum BZPhase { None, Cruise, DiveRun }

    private enum AirPhase { Chase, Disengage }

    public override float DesiredThrottle => IsAirTarget && _airPhase == AirPhase.Chase ? AirThrottle : base.DesiredThrottle;

    protected override float? CommittedWeight => IsOnRun || _airPhase == AirPhase.Disengage ? 2 : null;
    protected override bool IsOnRun => _bzPhase != BZPhase.None;

    private bool HasTorpedoForTarget => Target is VehicleInitSystem { groundType: EGroundControlType.Ship } &&
        flightInit.flightComponents.fireSystems.Exists(static weapon => weapon.GetCurrentCapacity() > 0 && weapon.GetCurrentBulletFromChain() is ITorpedoType);

    private bool IsTorpedoRun => HasTorpedoForTarget && IsOpenSea(AimPointOf(Target!));

    /// <summary>Expected height once the descent has been stopped.</summary>
    private float HeightSoon => HeightAboveGround + MathF.Min(flightInit.GetVelocity().Y, 0) * RecoverySeconds;

    private static PatrolZone[] Zones =>
        PointManager.Instance.GetPatrolZones(ESpaceType.InAir) is { Length: > 0 } zones ? zones : PointManager.Instance.GetPatrolZones(ESpaceType.OnGround) ?? [];

    public override Type GetHandlerTaskType() => typeof(FighterAirAttackTask);

    public override string GetDebugLabel() => IsAirTarget ? $"Attack [Fighter/Air/{_airPhase}] → {TargetLabel}" : $"Attack [BZ/{_bzPhase}] → {TargetLabel}";

    public override void Exit()
    {
        base.Exit();
        Begin(AirPhase.Chase);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        Begin(AirPhase.Chase);
        _bzApproachDir = _airOrbitCenter = Vector3.Zero;
    }

    protected override void EndRun() => _bzPhase = BZPhase.None;

    protected override void OnTargetChanged()
    {
        base.OnTargetChanged();
        pathFollower.directMode = false;
        _untilChasePoint = 0;
    }

    protected override void UpdateAirTarget(BaseInitSystem target, Vector3 point, float deltaTime)
    {
        _airPhaseTimer += deltaTime;
        if (_airPhase == AirPhase.Chase)
            Chase(target, point, deltaTime);
        else
            Disengage();
    }

    protected override void UpdateGroundTarget(Vector3 point)
    {
        if (_bzPhase == BZPhase.None)
            StartRun(point);

        if (_bzPhase == BZPhase.DiveRun)
            Dive(point);
        else if (!pathFollower.HasWaypointsLeft && Turn.Between(VectorMath.Horizontal(Forward), VectorMath.Horizontal(point - Position)) > BZEntryAngle)
            EndRun();
        else if (!pathFollower.HasWaypointsLeft)
            PlanBZDiveRun(point);
    }

    private void Begin(AirPhase phase) => (_airPhase, _airPhaseTimer, _untilChasePoint) = (phase, 0, 0);

    private void Chase(BaseInitSystem target, Vector3 point, float deltaTime)
    {
        _untilChasePoint -= deltaTime;
        bool pursues = IsAhead(point, PursuitAngle) && DistanceTo(target) < PursuitDistance && HeightSoon > PursuitFloor;
        if (IsAboutToRam(target, point))
        {
            // Break to the right. Two bots that fly at each other both do this, and so do not collide.
            pathFollower.FlyDirect(Position + (Forward + Vector3.Cross(Vector3.UnitY, FlatHeading(Forward))) * PursuitDistance);
            _untilChasePoint = BreakSeconds;
        }
        else if (pursues)
        {
            pathFollower.FlyDirect(FiringCourse(FixedGun, target, point));
            _untilChasePoint = 0;
        }
        else if (_untilChasePoint <= 0)
        {
            _untilChasePoint = AirTargetRefreshInterval;
            PlanTurningPath(AtLeast(point - Vector3.Transform(Vector3.UnitZ, target.GetRotation()) * AirTrailDistance, FighterAirMinHeight));
        }

        bool isAhead = IsAhead(point, FireAngle);
        flightInit.flightComponents.SetFirePressed(
            guns: isAhead && pursues && DistanceTo(target) < GunDistance, bombs: false, rockets: isAhead && HeightAboveGround > FighterMinHeightToFire, torpedoes: false);
        if (_airPhaseTimer < AirChaseTime && IsNearAnyZone(Position))
            return;

        Begin(AirPhase.Disengage);
        _airOrbitCenter = FindNearestZoneCenter(Position);
    }

    private bool IsAboutToRam(BaseInitSystem target, Vector3 point) =>
        DistanceTo(target) < BreakDistance + Vector3.Dot(flightInit.GetVelocity() - target.GetVelocity(), Vector3.Normalize(point - Position)) * BreakSeconds;

    /// <summary>
    /// Circles by steering at a point an eighth of a turn ahead. The minimum height makes up for the height that the aeroplane
    /// loses in each turn.
    /// </summary>
    private void Disengage()
    {
        Vector3 outwards = FlatHeading(Position - _airOrbitCenter);
        Vector3 ahead = _airOrbitCenter + (outwards + Vector3.Cross(Vector3.UnitY, outwards)) * AirOrbitRadius;
        pathFollower.FlyDirect(AtLeast(ahead with { Y = MathF.Min(Position.Y, GetTerrainHeight(ahead) + AirOrbitCeiling) }, FighterAirMinHeight));
        if (_airPhaseTimer >= AirDisengageTime)
            Begin(AirPhase.Chase);
    }

    private void StartRun(Vector3 point)
    {
        _bzApproachDir = VectorMath.Horizontal(point - Position).LengthSquared() > 1 ? FlatHeading(point - Position) : Forward;
        _bzPhase = BZPhase.Cruise;
        if (!IsTorpedoRun && VectorMath.Horizontal(point - Position).Length() is > BZShortestDive and < BZDiveStartDistance && Turn.Between(VectorMath.Horizontal(Forward), _bzApproachDir) <= BZEntryAngle)
        {
            PlanBZDiveRun(point);
            return;
        }

        // The direction is random: two bots that attack from the same side would collide in the dive.
        _bzApproachDir = Vector3.Transform(_bzApproachDir, Turn.About(Vector3.UnitY, Rand.Game.Range(-BZSpread, BZSpread)));
        for (int turn = 1; turn < TorpedoWays && HasTorpedoForTarget && !IsOpenSea(point); turn++)
            _bzApproachDir = Vector3.Transform(_bzApproachDir, Turn.About(Vector3.UnitY, (turn % 2 == 0 ? turn : -turn) * 360f / TorpedoWays));
        PlanToDestination(Along(point, -(IsTorpedoRun ? TorpedoStartDistance : BZDiveStartDistance), BZCruiseAltitude), _bzApproachDir);
    }

    /// <summary>Plans the attack run. Up to the first waypoint the aeroplane steers by the target and not by the waypoint.</summary>
    private void PlanBZDiveRun(Vector3 point)
    {
        _bzPhase = BZPhase.DiveRun;
        float ground = GetTerrainHeight(point), height = Position.Y - ground;
        Vector3 diveEnd = Vector3.Lerp(Position, point with { Y = ground }, height > BZPullUpAltitude ? 1 - BZPullUpAltitude / height : 1);
        diveEnd.Y = GetTerrainHeight(diveEnd) + BZPullUpAltitude;
        pathFollower.SetWaypoints([diveEnd, Along(point, BZPullUpDistance, BZZoomAltitude), Along(point, BZClimbDistance, BZCruiseAltitude)], Position, clampTerrain: false);
    }

    private void Dive(Vector3 point)
    {
        if (pathFollower.currentIndex == 0 && IsTorpedoRun)
        {
            RunIn(point + Target!.GetVelocity() * TorpedoRunSeconds);
            return;
        }

        // Rockets are few and fly in another curve than shells. So the bot aims the rockets first, and fires them only when they would hit.
        FlightFireSystem? rail = LoadedRail;
        float distance = DistanceTo(Target!);
        bool holdsRockets = rail is not null && (distance > BZRocketDistance || !IsAhead(LeadPoint(rail, Target!, point), BZRocketAngle));
        bool isInWindow = IsAhead(point, BZFireAngle) && distance < BZFireDistance;
        Vector3 mark = point + Target!.GetVelocity() * BZFallSeconds;
        SetFireBZ(mark, guns: isInWindow, rockets: isInWindow && !holdsRockets);
        if (pathFollower.currentIndex == 0)
        {
            pathFollower.FlyDirect((rail ?? FixedGun) is { } weapon ? FiringCourse(weapon, Target!, point) : BombingCourse(mark));
            if (HeightAboveGround <= BZPullUpAltitude || Vector3.Dot(Position - point, _bzApproachDir) > 0)
                (pathFollower.directMode, pathFollower.currentIndex) = (false, 1);
        }

        if (!pathFollower.HasWaypointsLeft)
            StartRun(point);
    }

    /// <summary>Whether the sea is free of land between the target and the side from which the aeroplane approaches.</summary>
    private bool IsOpenSea(Vector3 point)
    {
        point.Y = OceanManager.Instance.GetSeaLevel() - 1;
        return OceanManager.Instance.IsOceanEnabled && !Physics.Linecast(point, point - _bzApproachDir * TorpedoLevelDistance, TerrainMask);
    }

    /// <summary>Flies the torpedo run: low and level over the sea until the drop, then a climb.</summary>
    private void RunIn(Vector3 mark)
    {
        Vector3 offset = VectorMath.Horizontal(mark - Position);
        float distance = offset.Length(), clearance = TorpedoAltitude + MathF.Max(0, distance - TorpedoLevelDistance) * TorpedoSlope;
        Vector3 ahead = Position + (HeadingTo(mark) - Vector3.UnitY * TorpedoSlope) * TorpedoLookAhead;
        pathFollower.FlyDirect(AtLeast(ahead, clearance), TorpedoFloor - MathF.Min(flightInit.GetVelocity().Y, 0) * TorpedoPullOutSeconds);

        bool bears = distance < TorpedoDropDistance && HeightAboveGround < TorpedoCeiling && Turn.Between(VectorMath.Horizontal(Forward), offset) < TorpedoAngle;
        flightInit.flightComponents.SetFirePressed(guns: false, bombs: false, rockets: false, torpedoes: bears);
        if (distance < TorpedoLastDistance || Vector3.Dot(offset, _bzApproachDir) < 0)
            (pathFollower.directMode, pathFollower.currentIndex) = (false, 1);
    }

    private Vector3 BombingCourse(Vector3 mark)
    {
        float slope = (Position.Y - mark.Y) / (VectorMath.Horizontal(mark - Position).Length() + BZBombShortfall);
        return Position + (HeadingTo(mark) - Vector3.UnitY * MathF.Min(slope, BZBombSlope)) * BZDiveStartDistance;
    }

    /// <summary>The heading for the nose that brings the aeroplane, and the bombs it drops, over a point. Corrects for sideslip.</summary>
    private Vector3 HeadingTo(Vector3 mark)
    {
        Vector3 nose = FlatHeading(Forward), course = FlatHeading(flightInit.GetVelocity());
        float slipAngle = Turn.Signed(course, VectorMath.Horizontal(mark - Position), Vector3.UnitY) * BZSlipLead - Turn.Signed(course, nose, Vector3.UnitY);
        return Vector3.Transform(nose, Turn.About(Vector3.UnitY, Math.Clamp(slipAngle, -BZWidestTurn, BZWidestTurn)));
    }

    /// <summary>
    /// A point on the line of the attack run, at this height above the ground at the target, and at least as high above the land
    /// directly below.
    /// </summary>
    private Vector3 Along(Vector3 point, float beyond, float height) => AtLeast((point + _bzApproachDir * beyond) with { Y = GetTerrainHeight(point) + height }, height);

    private static bool IsNearAnyZone(Vector3 position)
    {
        foreach (PatrolZone zone in Zones)
        {
            if (VectorMath.Horizontal(zone.Center - position).Length() <= zone.Radius + AirZoneMargin)
                return true;
        }

        return Zones.Length == 0;
    }

    private static Vector3 FindNearestZoneCenter(Vector3 position) => Zones.MinBy(zone => VectorMath.Horizontal(zone.Center - position).LengthSquared())?.Center ?? position;
}
