namespace Vantrel.Core;

/// <summary>
/// Raycasts of weapons, bots and displays: line of sight, aiming, predicted penetration, and
/// batches of many rays. Main thread only. Hits stay valid until the next query of the same kind.
/// </summary>
public static class RayUtil
{
    /// <summary>Armour plates and internal modules.</summary>
    public const int ArmourMask = 1 << SceneLayers.HitBoxLayer | 1 << SceneLayers.InternalHitBoxLayer;

    /// <summary>Everything that stops a shell. For units, this is the box around them.</summary>
    public const int FlightMask = SceneLayers.EnvironmentMasks | 1 << SceneLayers.HitBoxAABBLayer;

    /// <summary>Length of the rays that search a unit for armour, in metres.</summary>
    public const float ArmourReach = 50;

    private static readonly RayHit[] LineHits = new RayHit[64];
    private static RayCommand[] _batchCommands = [];
    private static RayHit[] _batchHits = [];

    /// <summary>Whether anything lies between two points, including triggers.</summary>
    public static bool Linecast(Vector3 start, Vector3 end, int layerMask) =>
        Vector3.DistanceSquared(start, end) >= 1e-6f && Physics.Linecast(start, end, new QueryParameters { LayerMask = layerMask, Triggers = TriggerMode.Hit });

    /// <summary>Finds the first thing on a line of sight: ground, water, a house or an enemy. Friendly units are ignored.</summary>
    /// <param name="owner">The team whose units are ignored.</param>
    /// <param name="startPos">Where the line begins.</param>
    /// <param name="dir">Direction and length of the line.</param>
    /// <param name="ret">The first hit.</param>
    /// <param name="isHitBoxAabb">Whether the hit is a unit.</param>
    public static bool isLineCastHitCamp(TeamManager.Team owner, Vector3 startPos, Vector3 dir, out RayHit ret, out bool isHitBoxAabb)
    {
        float length = dir.Length();
        int count = length <= 1e-5f ? 0 : Physics.RaycastAll(startPos, dir / length, LineHits, length,
            new QueryParameters { LayerMask = FlightMask, HitMultipleFaces = true, HitBackFaces = true });

        foreach (RayHit hit in LineHits.AsSpan(0, count))
        {
            if (hit.Collider is not { } collider)
                continue;

            ret = hit;
            isHitBoxAabb = VehicleDetectionComponent.TryGet(collider, out VehicleDetectionComponent? box);
            if (!isHitBoxAabb || box!.vehicle is { } vehicle && vehicle.OwnerTeam != owner)
                return true;
        }

        ret = default;
        isHitBoxAabb = false;
        return false;
    }

    /// <summary>Parameters for rays through armour. In pure module mode, back faces count: the far wall of a vehicle is hit from inside.</summary>
    public static QueryParameters GetPenetrateQueryParameters() =>
        new() { LayerMask = ArmourMask, HitMultipleFaces = true, HitBackFaces = !GameDataManager.IsHpRequired };

    /// <summary>Predicts whether a shell penetrates at this point.</summary>
    /// <param name="hitPoint">Where the shell meets the unit.</param>
    /// <param name="hitDir">Unit direction of the shell.</param>
    /// <param name="minPenetration">Lower end of the random range, in millimetres.</param>
    /// <param name="maxPenetration">Upper end of the random range.</param>
    /// <param name="bulletData">The shell.</param>
    /// <param name="shellVelocity">Impact speed.</param>
    /// <param name="gun">The gun that fires it.</param>
    public static PenetrationVerdict isPenetrate(
        Vector3 hitPoint, Vector3 hitDir, float minPenetration, float maxPenetration, BulletData bulletData, float shellVelocity, IBaseFireSystem? gun = null)
    {
        int count = Physics.RaycastAll(hitPoint - hitDir * 0.1f, hitDir, LineHits, ArmourReach, GetPenetrateQueryParameters());
        return EvaluatePenetration(ShotSolverProfile.Create(bulletData, gun), LineHits.AsSpan(0, count), hitDir, minPenetration, maxPenetration, shellVelocity);
    }

    public static PenetrationVerdict EvaluatePenetration(
        in ShotSolverProfile profile, ReadOnlySpan<RayHit> rayHits, Vector3 hitDir, float minPenetration, float maxPenetration, float shellVelocity) =>
        GameDataManager.IsHpRequired
            ? EvaluateWholeArmour(profile, rayHits, hitDir, minPenetration, maxPenetration)
            : EvaluatePlateByPlate(profile, rayHits, hitDir, (minPenetration + maxPenetration) / 2, shellVelocity);

    /// <summary>Reserves a batch of rays. Fill in every command, call <see cref="ScheduleRayBatch"/>, then collect the hits of each.</summary>
    public static Span<RayCommand> BeginRayBatch(int commandCount, int maxHitsPerCommand)
    {
        if (_batchCommands.Length < commandCount)
            _batchCommands = new RayCommand[commandCount];
        if (_batchHits.Length < commandCount * maxHitsPerCommand)
            _batchHits = new RayHit[commandCount * maxHitsPerCommand];
        return _batchCommands.AsSpan(0, commandCount);
    }

    /// <summary>Casts the batch on the worker threads and waits for the result.</summary>
    public static void ScheduleRayBatch(int commandCount, int maxHitsPerCommand, int minCommandsPerJob) => Jobs.Complete(Physics.ScheduleRays(
        _batchCommands.AsMemory(0, commandCount), _batchHits.AsMemory(0, commandCount * maxHitsPerCommand), maxHitsPerCommand, minCommandsPerJob));

    public static Vector3 DirectionOfBatch(int commandIndex) => _batchCommands[commandIndex].Direction;

    /// <summary>The hits of one ray, the nearest first.</summary>
    public static ReadOnlySpan<RayHit> CollectBatchHits(int commandIndex, int maxHitsPerCommand)
    {
        ReadOnlySpan<RayHit> hits = _batchHits.AsSpan(commandIndex * maxHitsPerCommand, maxHitsPerCommand);
        int count = 0;
        while (count < hits.Length && hits[count].ColliderId != 0)
            count++;
        return hits[..count];
    }

    /// <summary>Hit-point mode: compares the penetration with the sum of all armour up to the inside.</summary>
    private static PenetrationVerdict EvaluateWholeArmour(
        in ShotSolverProfile profile, ReadOnlySpan<RayHit> rayHits, Vector3 hitDir, float minPenetration, float maxPenetration)
    {
        var tally = new HpArmorTally();
        float? ricochet = null;
        foreach (RayHit hit in rayHits)
        {
            if (BaseArmorMono.GetFromCollider(hit.ColliderId) is not { } piece)
                continue;
            if (tally.ShouldStop(piece))
                break;

            int armor = piece.GetArmorFromPosition(profile.Bullet, hit.Point);
            ricochet ??= profile.Bullet.GetRicochetProb(Turn.Between(-hitDir, hit.Normal), armor);
            tally.Add(piece, armor, PenetrationMath.CalculateEffectiveArmor(profile, hitDir, hit.Normal, armor));
        }

        var verdict = new PenetrationVerdict
        {
            IsHitArmor = tally.CanActAsPenetrated,
            RealTotalArmor = tally.TotalRealArmor,
            EffectiveTotalArmor = tally.TotalEffectiveArmor
        };
        if (PenetrationMath.IsOvermatch(profile.Caliber, tally.TotalRealArmor))
        {
            verdict.IsPenetrated = true;
            verdict.Probability = 1;
        }
        else if (tally.CanActAsPenetrated)
        {
            float spread = MathF.Max(maxPenetration - minPenetration, 1e-3f);
            verdict.IsPenetrated = tally.TotalEffectiveArmor < (minPenetration + maxPenetration) / 2 && ricochet < 0.5f;
            verdict.Probability = (1 - ricochet ?? 1) * Math.Clamp((maxPenetration - tally.TotalEffectiveArmor) / spread, 0, 1);
        }

        return verdict;
    }

    /// <summary>Pure module mode: the shell loses speed with each plate, until it is inside or stopped.</summary>
    private static PenetrationVerdict EvaluatePlateByPlate(
        in ShotSolverProfile profile, ReadOnlySpan<RayHit> rayHits, Vector3 hitDir, float ratedPenetration, float shellVelocity)
    {
        var verdict = new PenetrationVerdict();
        float speed = shellVelocity;
        float? ricochet = null;
        foreach (RayHit hit in rayHits)
        {
            if (BaseArmorMono.GetFromCollider(hit.ColliderId) is not { } piece)
                continue;

            int armor = piece.GetArmorFromPosition(profile.Bullet, hit.Point);
            float angle = PenetrationMath.GetNormalizedAngle(profile, armor, hitDir, hit.Normal);
            int penetration = profile.IsDemarre
                ? PenetrationMath.GetDemarrePenetration(profile, piece.GetMaterialCoff(profile.Bullet), angle, speed)
                : PenetrationMath.GetScaledPenetration(ratedPenetration, shellVelocity > 0 ? speed / shellVelocity : 1, angle);

            ricochet ??= profile.Bullet.GetRicochetProb(Turn.Between(-hitDir, hit.Normal), armor);
            verdict.RealTotalArmor += armor;
            verdict.EffectiveTotalPenetration += penetration;

            bool isBody = piece.CanActAsPenetrated();
            if (penetration < armor)
            {
                verdict.IsHitArmor = isBody;
                break;
            }

            speed = BulletUtil.GetDeclinedVelocity(profile.VelocityDeclineScaling, speed, penetration, armor);
            if (!isBody)
                continue;

            verdict.IsHitArmor = true;
            verdict.IsPenetrated = ricochet < 0.5f;
            verdict.Probability = 1 - ricochet.Value;
            break;
        }

        return verdict;
    }
}
