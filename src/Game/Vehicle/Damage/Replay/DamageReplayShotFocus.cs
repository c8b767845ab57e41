namespace Vantrel.Core;

/// <summary>Place and extent of a shot's damage, for the framing of a replay. In the space of the unit's copy.</summary>
/// <param name="valid">False if there is no model, or the record has neither paths nor damaged modules; the centre is then the hit.</param>
/// <param name="axis">From the hit towards the centre, or the direction of the shot.</param>
public readonly record struct DamageReplayShotFocus(
    bool valid, Vector3 center, float radius, Vector3 axis, int damagedModuleCount, float penetrationDepth, bool hasDetonation, bool isKill)
{
    private const float MIN_AXIS_LENGTH = 0.4f, MIN_RADIUS = 1.2f, MAX_RADIUS = 5.5f, OVERPRESSURE_RADIUS_SCALE = 0.6f;
    private const float IMPACT_WEIGHT = 1, FRAGMENT_WEIGHT = 1.2f, MODULE_WEIGHT = 1.6f;

    /// <summary>Whether a point is too far from the damage for the picture, such as a bomb that exploded beside the unit.</summary>
    public bool IsOutOfFrame(Vector3 position) => valid && Vector3.Distance(center, position) > MAX_RADIUS;

    /// <summary>Whether the hit is important enough to interrupt the replay of a hit on another unit at any time.</summary>
    public static bool IsHighlight(InternalModuleDamageInfo record) => record.overpressureRadius > 0 || IsKill(record);

    /// <param name="record">The shot, already converted to the space of <paramref name="vehicleRoot"/>.</param>
    public static DamageReplayShotFocus Build(InternalModuleDamageInfo record, Transform? vehicleRoot, IReadOnlyList<InternalModule> modules)
    {
        var plain = new DamageReplayShotFocus(
            false, record.hitPoint, MIN_RADIUS, record.bulletDir, 0, record.kernelDistance,
            record.knockdownType == ModuleKnockdownType.ammo_shell || record.overpressureRadius > 0, IsKill(record));
        if (vehicleRoot is null)
            return plain;

        Vector3[] ends = [.. record.shellPoints.Select(static segment => segment.End)];
        Vector3[] damaged = [.. modules.Where(module => record.damagedModuleID.Contains((int)module.GetIndex())).Select(module => vehicleRoot.ToLocal(module.GetCenterPosition()))];
        if (ends.Length + damaged.Length == 0)
            return plain;

        Vector4 weighted = GetWeightedMean(ends, FRAGMENT_WEIGHT) + GetWeightedMean(damaged, MODULE_WEIGHT);
        Vector3[] impact = (plain with { valid = true, center = weighted.AsVector3() / weighted.W }).IsOutOfFrame(record.hitPoint) ? [] : [record.hitPoint];
        weighted += GetWeightedMean(impact, IMPACT_WEIGHT);
        Vector3 center = weighted.AsVector3() / weighted.W, offset = center - record.hitPoint;
        float radius = ends.Concat(damaged).Concat(impact).Max(point => Vector3.Distance(center, point));
        if (record.overpressureRadius > 0 && impact.Length > 0)
            radius = MathF.Max(radius, Vector3.Distance(center, record.overpressurePoint) + OVERPRESSURE_RADIUS_SCALE * record.overpressureRadius);
        radius = Math.Clamp(radius, MIN_RADIUS, MAX_RADIUS);

        return plain with
        {
            valid = true,
            center = center,
            radius = radius,
            axis = offset.Length() >= MIN_AXIS_LENGTH ? Vector3.Normalize(offset) : record.bulletDir,
            damagedModuleCount = damaged.Length,
            penetrationDepth = MathF.Max(record.kernelDistance, radius)
        };
    }

    private static bool IsKill(InternalModuleDamageInfo record) =>
        record.knockdownType is ModuleKnockdownType.main_part or ModuleKnockdownType.main_structure or ModuleKnockdownType.ammo_shell;

    /// <summary>The mean of the points times the weight, with the weight as W.</summary>
    private static Vector4 GetWeightedMean(Vector3[] points, float weight) =>
        points.Length == 0 ? Vector4.Zero : new Vector4(points.Aggregate(Vector3.Add) / points.Length, 1) * weight;
}
