/*
 * Checks armour in two ways: by asking RayUtil.isPenetrate, the prediction behind the crosshair,
 * and by firing real shells at a target and looking at what they did. Each test builds its own
 * FiringRange, and those that need a spot on a plate take it from MiddleOf and shoot against the
 * normal found there. Damage stays on the target between shots, so Repair has to come before a
 * shot or a question that expects whole armour. GameDataManager.DamageMode outlives a range; the
 * tests here that change it set it back to ModuleBased before their first assertion.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

public sealed class PenetrationTests
{
    /// <summary>
    /// Fires at each hit box from nine angles and then asks for the prediction at the very point
    /// that was hit. Ricochets, shots without a direct hit and doubtful predictions are left out of
    /// the comparison. The bonus of 0.4 shows that a buff on the shooter's penetration reaches both
    /// the shell and the prediction, which is why the gun is passed to isPenetrate.
    /// </summary>
    [Theory]
    [InlineData("tiger_e", 0)]
    [InlineData("panther_g", 0)]
    [InlineData("is3", 0.4f)]
    public void The_crosshair_tells_the_truth_about_every_plate_and_angle(string target, float bonus)
    {
        using var range = new FiringRange(target);
        var better = new VehicleModuleBuff("", range.Gun.PenetrateBuffededCoff);
        better.RefreshBuffValues(isZeroBuff: false, bonus);
        better.ApplyBuff(range.Shooter);
        range.Target.basePawn!.GodModeBuffCounter = 1;
        PenetrateBullet shell = range.Shell<PenetrateBullet>();
        int pierced = 0, stopped = 0, bounced = 0;
        var lies = new List<string>();
        foreach (HitBox plate in range.Target.vehicleComponents.HitBoxes)
        {
            (Vector3 place, Vector3 normal) = MiddleOf(plate);
            for (int angle = 0; angle <= 80; angle += 10)
            {
                // The axis must be at right angles to the normal, or the turn below would not give
                // the wanted angle of impact. A cross product with UnitY shrinks to nothing for a
                // flat roof or floor plate, so UnitX takes over once the normal is nearly
                // vertical.
                Vector3 side = Vector3.Normalize(Vector3.Cross(normal, MathF.Abs(normal.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));
                Vector3 direction = Vector3.Transform(-normal, Quaternion.CreateFromAxisAngle(side, angle * Turn.ToRadians));
                range.Repair();
                FiringRange.Shot shot = range.Fire(shell, place, direction);
                if (shot.IsRicochet)
                {
                    bounced++;
                    continue;
                }

                if (shot.Hit is not { damageType: BulletApplyDamageType.DirectHit } hit)
                    continue;

                // The shot may have damaged the plate, and the prediction has to see it as the
                // shell met it.
                range.Repair();
                // Point, direction and velocity come from the hit itself, not from the aim, so
                // both answers concern the same impact.
                PenetrationVerdict verdict = RayUtil.isPenetrate(hit.hitPoint, hit.bulletDir, 0, 0, shell, hit.velocity, range.Gun);
                // A small but real chance allows either outcome and proves nothing. Exactly 0 and
                // values from 0.5 upwards are compared.
                if (verdict.Probability is > 0 and < 0.5f)
                    continue;

                _ = shot.IsPierced ? pierced++ : stopped++;
                if (verdict.IsPenetrated != shot.IsPierced)
                    lies.Add($"{plate.Name} at {angle}: said {verdict.IsPenetrated} ({verdict.RealTotalArmor} mm), was {shot.IsPierced}");
            }
        }

        // Allow two wrong predictions in a hundred: at an edge, a shell, being wider than the line of sight, may hit another plate.
        Assert.True(lies.Count * 50 <= pierced + stopped, string.Join('\n', lies));
        // Without enough shots of each outcome the comparison above could pass while hardly
        // comparing anything.
        Assert.True(pierced > 10 && stopped > 10 && bounced > 10, $"{pierced} pierced, {stopped} stopped, {bounced} bounced");
        Assert.Empty(range.Field.Game.Errors);
    }

    /// <summary>
    /// Compares the predicted chance with the share of 100 real shots that pierce. A penetration of
    /// 2000 against a plate of 100 leaves glancing off as the reason for a shell to fail, and a
    /// damage of 1 keeps the harm per shot small.
    /// </summary>
    [Fact]
    public void Where_hit_points_count_as_many_shells_glance_off_as_the_crosshair_says()
    {
        using var range = new FiringRange("tiger_e");
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        PenetrateBullet shell = range.Shell<PenetrateBullet>();
        (shell.penetration, shell.damage) = (2000, 1);
        (Vector3 place, Vector3 normal) = MiddleOf(range.Target.vehicleComponents.HitBoxes.First(static plate => plate.Armor == 100));
        // For a plate whose normal has no X part this is an impact 60 degrees off the normal,
        // where 100 mm of armour measure 100 / cos 60 = 200 mm along the path.
        Vector3 direction = Vector3.Transform(-normal, Quaternion.CreateFromAxisAngle(Vector3.UnitX, -60 * Turn.ToRadians));
        float chance = RayUtil.isPenetrate(place, direction, 2000, 2000, shell, shell.velocity, range.Gun).Probability;
        int pierced = 0;
        for (int i = 0; i < 100; i++)
        {
            range.Repair();
            pierced += range.Fire(shell, place, direction).IsPierced ? 1 : 0;
        }

        // Set back before the assertions, because a failed one would leave the method with the
        // mode still changed.
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        Assert.InRange(chance, 0.4f, 0.6f);
        // With a chance of 0.5, roughly 38 to 62 piercing shots pass. The standard deviation of
        // 100 independent shots is then 0.05, so the tolerance is a little over two of them.
        Assert.Equal(chance, pierced / 100f, 0.12f);
    }

    [Fact]
    public void A_shell_that_comes_through_counts_every_plate_once_and_its_splinters_reach_the_crew()
    {
        using var range = new FiringRange("tiger_e");
        PenetrateBullet shell = range.Shell<PenetrateBullet>();
        IReadOnlyList<InternalModule> modules = range.Target.referenceManager!.InternalModules;
        InternalModule driver = modules.First(static module => module.IsDriverRole), radioman = modules.First(static module => module.IsRadioRole);

        // The shot passes between the two men in front.
        Vector3 place = (driver.GetCenterPosition() + radioman.GetCenterPosition()) / 2, direction = -Vector3.UnitZ;
        // Starts 5 m in front of the point between the men, so that the line crosses the front
        // armour on its way in.
        PenetrationVerdict verdict = RayUtil.isPenetrate(place - direction * 5, direction, 0, 0, shell, shell.velocity);
        // The sum is that of one 100 mm plate; counting the plate on entry and again on exit would
        // raise it.
        Assert.Equal((true, 100), (verdict.IsPenetrated, verdict.RealTotalArmor));
        Assert.True(range.Fire(shell, place, direction).IsPierced);
        // The hit points of both men are added up, so a splinter in either one is enough.
        Assert.True(driver.Component!.CurrentHitPoint + radioman.Component!.CurrentHitPoint < driver.Component.MaxHitPoint + radioman.Component.MaxHitPoint);
    }

    /// <summary>
    /// The same outcome is wanted in all three damage modes. The jet pierces 300 mm and the fresh
    /// brick is worth 380 mm against it, so the first jet is stopped; that uses up the brick, and
    /// the second goes through.
    /// </summary>
    [Theory]
    [InlineData(EDamageMode.ModuleBased)]
    [InlineData(EDamageMode.HybridHealthModuleBased)]
    [InlineData(EDamageMode.HealthBased)]
    public void A_reactive_brick_stops_one_shaped_charge_only_and_any_number_of_bullets(EDamageMode mode)
    {
        using var range = new FiringRange("t72b");
        GameDataManager.DamageMode = mode;
        var jet = new HEATBullet { Name = "jet", penetration = 300, caliber = 100, velocity = 800, damage = 300 };
        (jet.moduleData.explosiveMassEqualTNT, jet.moduleData.mass) = (2000, 10);
        range.Gun.bulletDataList.Add(jet);
        HitBox bricks = range.Target.vehicleComponents.HitBoxes.First(static plate => plate.isReactiveArmor);
        (Vector3 place, Vector3 normal) = MiddleOf(bricks);
        int fresh = bricks.GetArmorFromPosition(jet, place);
        // There must be no repair between these two shots, since the second relies on the brick
        // that the first has spent.
        bool[] pierced = [range.Fire(jet, place, -normal).IsPierced, range.Fire(jet, place, -normal).IsPierced];
        int spent = bricks.GetArmorFromPosition(jet, place);
        // Brings the spent brick back to 380, so the last reading can show whether the bullet has
        // used it up.
        range.Repair();
        var bullet = new PenetrateBullet { Name = "bullet", warhead = PenetrateWarhead.MG, penetration = 10, caliber = 8, velocity = 800, damage = 1 };
        range.Gun.bulletDataList.Add(bullet);
        range.Fire(bullet, place, -normal);
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        // The third armour value is read only here, after the bullet has struck; a brick set off
        // by it would give 0 instead of 380.
        Assert.Equal((380, 0, 380), (fresh, spent, bricks.GetArmorFromPosition(jet, place)));
        Assert.Equal([false, true], pierced);
    }

    [Fact]
    public void A_turned_turret_is_hit_where_it_is_by_a_shot_from_far_away()
    {
        using var range = new FiringRange("tiger_e");
        TurretController turret = range.Target.vehicleComponents.mainTurretController!;
        turret.AddTargetProvider(new TurretTransformTargetProvider(Scene.Create("Aim").Transform, 1));
        // A point 500 m along X lies at a right angle to the hull's forward direction, hence the
        // 90 degrees awaited below.
        turret.SetTargetPosition(range.Target.GetPosition() + new Vector3(500, 2, 0));
        range.Field.Game.RunUntil(() => MathF.Abs(turret.turretTraverseAngle - 90) < 1, atMostSeconds: 30);

        // Hit box indices start at 0, so -1 stands for no hit yet.
        long struck = -1;
        range.Gun.OnBulletApplyDamage.AddListener(hit => struck = hit.hitBoxIndex);
        HitBox left = range.Target.vehicleComponents.HitBoxes.First(static plate => plate.Name.StartsWith("TurretLeft", StringComparison.Ordinal));
        // With the turret turned towards +X its left side faces +Z, where this shot comes from.
        // MiddleOf is called after the turn and so gives the plate's present place; hit detection
        // that still used the unturned pose would report another index.
        range.Launch(range.Shell<PenetrateBullet>(), MiddleOf(left).Place, -Vector3.UnitZ, 800);
        range.Field.Game.RunUntil(() => struck >= 0, atMostSeconds: 2);
        Assert.Equal(left.GetIndex(), struck);

        // Turned aside, the barrel reaches far beyond the hull.
        Transform muzzle = range.Target.vehicleComponents.mainTankFire!.GetFFPoint()!;
        // A point on the barrel 0.3 m behind the muzzle. The hit has to lie within the same 0.3 m
        // of it, which a shell that flew past the barrel would not achieve.
        Vector3 barrel = muzzle.Position - muzzle.Forward * 0.3f, met = default;
        range.Gun.OnBulletApplyDamage.AddListener(hit => met = hit.hitPoint);
        range.Launch(range.Shell<PenetrateBullet>(), barrel, -Vector3.UnitZ, 50);
        range.Field.Game.RunUntil(() => met != default, atMostSeconds: 2);
        Assert.InRange(Vector3.Distance(barrel, met), 0, 0.3f);
    }

    [Fact]
    public void A_blast_begins_outside_thick_armour_also_where_plates_meet()
    {
        using var range = new FiringRange("is3", "pt76");
        range.Target.basePawn!.GodModeBuffCounter = 1;
        ExplosionBullet shell = range.Shell<ExplosionBullet>();
        Vector3? start = null;
        range.Gun.OnDamagedInternalModule.AddListener(blast => start = blast.overpressurePoint);
        IReadOnlyList<HitBox> plates = range.Target.vehicleComponents.HitBoxes;
        int outside = 0;
        var inside = new List<string>();
        foreach (HitBox plate in plates.Where(static plate => plate.Armor >= 60))
        {
            (Vector3 middle, Vector3 normal) = MiddleOf(plate);
            // Triangles share corners, so equal positions are dropped before at most four are
            // taken.
            foreach (Vector3 corner in plate.Object.Get<MeshCollider>()!.Mesh!.Positions.Distinct().Take(4))
            {
                // Forgets the blast of the previous corner, so that null means that none has been
                // reported for this one.
                start = null;
                range.Repair();

                // Fire halfway to a corner and into the corner: there is often another triangle, or another plate.
                foreach (float share in (float[])[0.5f, 1])
                {
                    FiringRange.Shot shot = range.Fire(shell, Vector3.Lerp(middle, plate.Transform.ToWorld(corner), share), -normal);
                    // Counts only direct hits on thick plates that also set off a blast; near an
                    // edge the shell may have met a thinner neighbour.
                    if (start is not { } blast || shot.Hit is not { damageType: BulletApplyDamageType.DirectHit } hit || plates.First(struck => struck.GetIndex() == hit.hitBoxIndex).Armor < 60)
                        continue;
                    // Measures how far the blast lies before the hit, along the flight. For a
                    // shell flying along -Z that hits at Z = 2, a blast at Z = 2.2 gives 0.2 and
                    // is outside, while one at Z = 1.9 gives -0.1 and is inside.
                    if (Vector3.Dot(hit.hitPoint - blast, hit.bulletDir) > 0.1f)
                        outside++;
                    else
                        inside.Add($"{plate.Name}, {share} of the way to {corner}");
                }
            }
        }

        Assert.Empty(inside);
        Assert.True(outside > 30, $"{outside}");
    }

    /// <summary>The middle of the plate's largest triangle.</summary>
    private static (Vector3 Place, Vector3 Normal) MiddleOf(HitBox plate)
    {
        Mesh mesh = plate.Object.Get<MeshCollider>()!.Mesh!;
        (Vector3 Middle, Vector3 Cross) best = default;
        // Three indices make one triangle. Corners are taken to world space first, so the result
        // follows a vehicle that has moved or a turret that has turned.
        for (int i = 0; i < mesh.Indices.Length; i += 3)
        {
            Vector3 a = plate.Transform.ToWorld(mesh.Positions[mesh.Indices[i]]);
            Vector3 b = plate.Transform.ToWorld(mesh.Positions[mesh.Indices[i + 1]]);
            Vector3 c = plate.Transform.ToWorld(mesh.Positions[mesh.Indices[i + 2]]);
            // The length is twice the triangle's area, which is enough to compare sizes, and the
            // direction is the normal. Its sign depends on the order of the corners; callers shoot
            // along the negative normal and so need it to point outwards.
            Vector3 cross = Vector3.Cross(b - a, c - a);
            if (cross.LengthSquared() > best.Cross.LengthSquared())
                best = ((a + b + c) / 3, cross);
        }

        return (best.Middle, Vector3.Normalize(best.Cross));
    }
}
