namespace Vantrel.Core;

// Spalling: splinters behind penetrated plates.
public abstract partial class BulletData
{
    /// <summary>Limits the number of splinters, so that bad values in content cannot freeze the game.</summary>
    private const int MaxSplinters = 1024;

    private const int SplintersPerTask = 3;

    private SecondaryShatter? _defaultShatter;

    /// <summary>Maximum hits of one splinter.</summary>
    protected virtual int HitsPerSplinter => 8;

    /// <summary>The splinters set for this shell, or else the default ones of its warhead.</summary>
    public SecondaryShatter GetSecondaryShatter() => secondaryShatterMaterial?.secondaryShatter ?? (_defaultShatter ??= SecondaryShatter.Of(GetWarHead()));

    /// <summary>Throws splinters into the unit. Returns their damage to modules.</summary>
    /// <param name="hit">The hit that caused them.</param>
    /// <param name="vehicle">The unit in which they fly.</param>
    /// <param name="burst">Their origin, direction and strength.</param>
    /// <param name="energy">Limits their total damage.</param>
    internal int DoShatterDamage(DirectHitContext hit, ModuleDamageContext vehicle, in ShatterBurst burst, float energy)
    {
        List<SecondaryShatter.Shatter> rings = burst.Shatter.shatters;
        Span<int> counts = stackalloc int[Math.Min(rings.Count, MaxSplinters)];
        int total = 0;
        for (int ring = 0; ring < counts.Length; ring++)
            total += counts[ring] = Math.Clamp(SplintersIn(rings[ring], burst), 0, MaxSplinters - total);
        if (total < 1)
            return 0;

        Quaternion turn = Turn.Look(burst.Direction);
        Span<RayCommand> rays = RayUtil.BeginRayBatch(total, HitsPerSplinter);
        int ray = 0;
        for (int ring = 0; ring < counts.Length; ring++)
        {
            for (int i = 0; i < counts[ring]; i++)
            {
                (float sin, float cos) = MathF.SinCos(rings[ring].angles.GetRandomValue() * Turn.ToRadians);
                (float up, float right) = MathF.SinCos(2 * MathF.PI * i / counts[ring]);
                rays[ray++] = new RayCommand
                {
                    Origin = burst.Point,
                    Direction = Vector3.Transform(new Vector3(right * sin, up * sin, cos), turn),
                    Distance = rings[ring].distance,
                    Query = new QueryParameters { LayerMask = RayUtil.ArmourMask, HitMultipleFaces = true, HitBackFaces = true }
                };
            }
        }

        RayUtil.ScheduleRayBatch(total, HitsPerSplinter, SplintersPerTask);

        float damageFactor = burst.Shatter.residualArmorPenetrationToShatterDamageMult.GetInterpolatedValue(burst.ResidualPenetration);
        int done = 0;
        ray = 0;
        for (int ring = 0; ring < counts.Length; ring++)
        {
            for (int i = 0; i < counts[ring]; i++, ray++)
                done += TraceSplinter(ray, hit, vehicle, burst, rings[ring].damages, damageFactor, energy - done);
        }

        return done;
    }

    /// <summary>The number of splinters in a ring, without the influence of armour.</summary>
    internal int SplintersIn(in SecondaryShatter.Shatter ring) => ShareOf(ring, SplintersFor(ring, GetSecondaryShatter()));

    private int SplintersIn(in SecondaryShatter.Shatter ring, in ShatterBurst burst)
    {
        SecondaryShatter shatter = burst.Shatter;
        int count = SplintersFor(ring, shatter);
        if (shatter.residualArmorPenetrationToShatterCountMult.isEnabled)
            count = IntMath.Round(shatter.residualArmorPenetrationToShatterCountMult.GetInterpolatedValue(burst.ResidualPenetration) * count);
        if (shatter.caliberToArmorToShatterCountMult.isEnabled)
            count = IntMath.Round(count * shatter.caliberToArmorToShatterCountMult.GetInterpolatedValue((float)caliber / Math.Max(burst.Armor, 1)));
        return ShareOf(ring, count);
    }

    private int SplintersFor(in SecondaryShatter.Shatter ring, SecondaryShatter shatter) => shatter.shellMassToShatterCount.isEnabled
        ? IntMath.Truncate(shatter.shellMassToShatterCount.GetInterpolatedValue(moduleData.mass))
        : Math.Max(ring.count, 0);

    private static int ShareOf(in SecondaryShatter.Shatter ring, int count) => ring.countPortion > 0 ? IntMath.Round(ring.countPortion * count) : count;

    /// <summary>Traces a splinter, which damages the modules in its way until armour stops it or the energy is used up. Returns the damage.</summary>
    private int TraceSplinter(
        int ray, DirectHitContext hit, ModuleDamageContext vehicle, in ShatterBurst burst, MinMaxParameter damages, float damageFactor, float energy)
    {
        Vector3? end = null;
        int armor = 0, done = 0;
        foreach (RayHit met in RayUtil.CollectBatchHits(ray, HitsPerSplinter))
        {
            end = met.Point;
            if (energy - done <= 0)
                break;
            if (BaseArmorMono.GetFromCollider(met.ColliderId) is not { } piece)
                continue;

            armor += CalculateEffectiveArmor(met.Point - burst.Point, met.Normal, piece.GetArmorFromPosition(this, met.Point));
            if (burst.Penetration < armor)
                break;
            if (hit.DamageableModule(piece) is not { } module)
                continue;

            int dealt = vehicle.Damage(module, IntMath.Round(damages.GetRandomValue() * damageFactor), burst.Distance + met.Distance);
            done += dealt;
            vehicle.IsPenetrated = true;
            if (ShotLog.IsOn)
                ShotLog.Write(hit, ShotLog.Shatter, "ShatterDamageHit", piece, dealt, burst.ResidualPenetration, burst.Penetration, armor);
        }

        vehicle.DamageInfo.AddShellPoint(burst.Point, end ?? burst.Point + RayUtil.DirectionOfBatch(ray));
        return done;
    }
}
