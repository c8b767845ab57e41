namespace Vantrel.Core;

/// <summary>A bot and its present enemy, with their positions and line of sight.</summary>
public sealed class AttackContext
{
    public required VehicleInitSystem Vehicle { get; init; }
    public required BotPathFollower PathFollower { get; init; }
    public required BaseInitSystem Target { get; set; }

    public Vector3 MyPosition => Vehicle.GetPosition();
    public Vector3 TargetPosition => Target.GetPosition();

    /// <summary>Horizontal unit vector.</summary>
    public Vector3 DirToTarget => VectorMath.Horizontal(TargetPosition - MyPosition) is var offset && offset.Length() > 0.1f ? Vector3.Normalize(offset) : Vector3.UnitZ;

    /// <summary>Range of the main weapon in metres; infinite unless it is a flame-thrower.</summary>
    public float Reach => BotTurretLayer.ReachOf(Vehicle.vehicleComponents.mainTankFire);

    /// <summary>Horizontal distance in metres.</summary>
    public float DistToTarget => VectorMath.Horizontal(TargetPosition - MyPosition).Length();

    public bool HasLineOfSight => CanHitFrom(MyPosition);

    /// <summary>Whether the enemy could be seen if the vehicle stood at this position.</summary>
    public bool CanHitFrom(Vector3 position) =>
        !RayUtil.Linecast(position + Vehicle.GetPlayerPosition() - MyPosition, Target.GetPlayerPosition(), SceneLayers.ViewMasks);

    /// <summary>Samples positions on an arc around a centre, and takes the one with the best view and the fewest other units.</summary>
    public Vector3 FindBestPosition(Vector3 center, float minDist, float maxDist, float arcDeg)
    {
        const int candidates = 8;
        const float view = 10, crowd = 8;
        float straight = MathF.Atan2(DirToTarget.Z, DirToTarget.X), arc = arcDeg * Turn.ToRadians;
        Vector3 best = center;
        float bestScore = float.NegativeInfinity;
        for (int i = 0; i < candidates; i++)
        {
            (float sin, float cos) = MathF.SinCos(straight + arc * ((i + 0.5f) / candidates - 0.5f));
            Vector3 position = center + new Vector3(cos, 0, sin) * Rand.Game.Range(minDist, maxDist);
            if (NavMeshGraph.Instance is not { } graph || !graph.TryGround(position, out position, Vehicle.GetNavAreaMask()))
                continue;

            float score = (CanHitFrom(position) ? view : 0) - crowd * graph.GetCrowdingAt(position);
            if (score > bestScore)
                (best, bestScore) = (position, score);
        }

        return best;
    }
}
