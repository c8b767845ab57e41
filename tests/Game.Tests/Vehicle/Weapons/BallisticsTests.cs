/*
 * Pins the formulas for flight, penetration, ricochet, blast and projectile ids to worked numbers.
 * The tests call the calculations directly, without a field or game time, and build the shells and
 * tables they need on the spot. They therefore do not depend on each other or on their order.
 * Several rows sit exactly at a limit, where a formula would otherwise divide by zero, overflow or
 * leave its range.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

/// <summary>Calculations about shells and armour.</summary>
public sealed class BallisticsTests
{
    private static readonly WarheadSlope NoSlope = new();

    [Fact]
    public void Shells_fall_and_lose_speed()
    {
        // After 2 s without drag: 2 * 100 = 200 forward and 9.81 * 2² / 2 = 19.62 down. The fall
        // is a positive number.
        Assert.Equal(new Vector2(200, 19.62f), BallisticSolver.XY(2, 9.81f, 100, 0));
        Assert.Equal(0.625f, BallisticSolver.TimeAtDistance(500, 800, 0));
        // Speed drops by drag times distance: 800 - 0.1 * 1000 = 700.
        Assert.Equal(700, BallisticSolver.SpeedAtDistance(800, 0.1f, 1000), 0.01f);
        Assert.Equal(0, BallisticSolver.DropAngle(0, 800, 9.8f, 0.04f));

        // Distances that the shell never reaches.
        Assert.Equal(BallisticSolver.Unreachable, BallisticSolver.TimeAtDistance(1000, 100, 0.2f));
        // Here 100 - 0.2 * 1000 would be negative, so the speed stops at 0.
        Assert.Equal(0, BallisticSolver.SpeedAtDistance(100, 0.2f, 1000));
        Assert.Equal(45, BallisticSolver.DropAngle(1000, 100, 9.8f, 0.2f));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.04f)]
    public void A_gun_raised_by_the_drop_angle_hits_what_is_level_with_it(float drag)
    {
        float angle = BallisticSolver.DropAngle(800, 750, 9.8f, drag) * Turn.ToRadians;
        var velocity = new Vector3(0, MathF.Sin(angle), MathF.Cos(angle)) * 750;
        // The time follows from the forward part of the velocity alone, because the 800 are
        // measured along the ground. The full 750 would give too short a time.
        Vector3 end = BallisticSolver.Position(BallisticSolver.TimeAtDistance(800, velocity.Z, drag), 9.8f, velocity, drag);
        Assert.Equal(800, end.Z, 0.01f);
        Assert.Equal(0, end.Y, 0.05f);
    }

    [Theory]
    [InlineData(0, 113)]
    [InlineData(30, 92)]
    public void Angles_cost_penetration(float angle, int expected) =>
        Assert.Equal(expected, BulletUtil.GetDemarrePentration(1, angle, 620, 75, 6.8f, 0, 2000, 1));

    /// <summary>
    /// The inverse of the unsloped row above: 113 leads back to 2000. The constant falls as
    /// penetration rises, and in steps, so asking for 114 already gives 1800.
    /// </summary>
    [Theory]
    [InlineData(113, 2000)]
    [InlineData(114, 1800)]
    [InlineData(28, 4000)]
    [InlineData(30000, 400)]
    public void The_constant_of_a_shell_follows_from_what_it_pierces(int penetration, int constant) =>
        Assert.Equal(constant, BulletUtil.ReverseCalculateDeMarreConst(620, 75, 6.8f, 0, penetration, 1));

    [Theory]
    [InlineData(0.0064f, 1)]
    [InlineData(0.016f, 0.93f)]
    [InlineData(0.02f, 0.9f)]
    [InlineData(0.03f, 0.85f)]
    [InlineData(0.2f, 0.75f)]
    public void A_hollow_shell_pierces_less(float filling, float factor) => Assert.Equal(factor, BulletUtil.GetKnap(1, filling), 0.0001f);

    /// <summary>
    /// Thickness is divided by the cosine of the angle: 100 / cos 60° = 200. At 90° the cosine is
    /// practically zero, yet the result must stay finite, and doubling int.MaxValue must end at
    /// MaxArmour instead of overflowing.
    /// </summary>
    [Theory]
    [InlineData(100, 0, 100)]
    [InlineData(100, 60, 200)]
    [InlineData(0, 60, 0)]
    [InlineData(100, 90, 100000)]
    [InlineData(int.MaxValue, 60, PenetrationMath.MaxArmour)]
    public void Sloped_armour_is_thicker(int armor, float angle, int expected)
    {
        // The shell flies along +Z, so at angle 0 this normal points straight back at it; the
        // angle tilts the plate away from that.
        var normal = new Vector3(0, MathF.Sin(angle * Turn.ToRadians), -MathF.Cos(angle * Turn.ToRadians));
        Assert.Equal(expected, PenetrationMath.CalculateEffectiveArmor(NoSlope, 75, Vector3.UnitZ, normal, armor));
    }

    [Fact]
    public void A_plate_takes_speed_and_an_old_hole_takes_none()
    {
        Assert.Equal(0, BulletUtil.GetDeclinedVelocity(0.5f, 700, 80, 80));
        // The plate takes its share of the energy, not of the speed: 20 of 80 leaves three
        // quarters, hence the square root of 0.75.
        Assert.Equal(700 * MathF.Sqrt(0.75f), BulletUtil.GetDeclinedVelocity(0.5f, 700, 80, 20), 0.01f);
        // Zero against zero must keep the full speed; a plain division would give NaN.
        Assert.Equal(700, BulletUtil.GetDeclinedVelocity(0.5f, 700, 0, 0));
    }

    /// <summary>
    /// The angle counts from the plate's surface here, so 90 is a square hit that cannot bounce. In
    /// the slope test above, a square hit is 0.
    /// </summary>
    [Theory]
    [InlineData(27.5f, 0.8f)]
    [InlineData(42, 0.0025f)]
    [InlineData(90, 0)]
    public void Grazing_shells_bounce_off(float strikeAngle, float chance) =>
        Assert.Equal(chance, new WarheadSlope { warheadRicochet = new WarheadRicochet() }.GetRicochetProb(strikeAngle, 100, 100), 0.0001f);

    [Fact]
    public void Tables_choose_the_row_by_calibre_and_thickness()
    {
        var table = new WarheadNormalization
        {
            normalizations = [new() { caliberToArmor = 1, angles = [new(0, 1)] }, new() { caliberToArmor = 2, angles = [new(0, 2), new(90, 4)] }]
        };
        // Calibre over thickness picks the row. 50 / 100 lies below the first row, which is used
        // all the same; 300 / 100 reaches the second, where 45° lies halfway between 2 and 4.
        // Thickness 0 also ends in the last row.
        Assert.Equal(1, table.GetNormalizationAngle(45, 50, 100));
        Assert.Equal(3, table.GetNormalizationAngle(45, 300, 100));
        Assert.Equal(3, table.GetNormalizationAngle(45, 300, 0));
        // Without rows of its own a table still answers, here with 0.075 times the angle.
        Assert.Equal((2.25f, 5.25f), (new WarheadNormalization().GetNormalizationAngle(30, 1, 1), new WarheadNormalization().GetNormalizationAngle(70, 1, 1)));
    }

    [Theory]
    [InlineData(4, 72)]
    [InlineData(5, 48)]
    [InlineData(30, 0)]
    public void A_blast_is_felt_less_with_every_metre(float distance, int harm) =>
        Assert.Equal(harm, Overpressure.CalculateGameDamage(Overpressure.GetPressure(distance, cubeRootOfChargeWeight: 1), maxHealth: 100));

    [Fact]
    public void Distance_costs_solid_shot_penetration_but_no_shaped_charge()
    {
        var solid = new PenetrateBullet { penetration = 200 };
        // A quarter of 200 is lost at 1000, and the range is 5 percent either way: 142.5 and
        // 157.5, rounded to the even neighbour.
        Assert.Equal((142, 158), solid.GetPenetrationRange(null, 1000));
        var jet = new HEATBullet { penetration = 200 };
        Assert.Equal((190, 210), jet.GetPenetrationRange(null, 3000));
        Assert.Equal((200, 200), new ExplosionBullet { penetration = 200 }.GetPenetrationRange(null, 3000));
    }

    /// <summary>
    /// The rows fit 5000 / velocity held between 10 and 30: 200 gives 25, 100 would give 50 and
    /// 1000 would give 5. Velocity 0 gets the longest life.
    /// </summary>
    [Theory]
    [InlineData(0, 30)]
    [InlineData(1000, 10)]
    [InlineData(200, 25)]
    [InlineData(100, 30)]
    public void Slow_shells_live_longer(float velocity, float seconds) => Assert.Equal(seconds, new PenetrateBullet { velocity = velocity }.GetMaxLifeTime());

    [Fact]
    public void The_id_of_a_projectile_names_its_shooter_gun_shot_and_shell()
    {
        long uid = BulletUIDUtil.EncodeUID(1, 2, 3, 4);
        Assert.Equal(4L << 48 | 3L << 32 | 2L << 16 | 1, uid);

        // Numbers that exceed their bit field must not change the others.
        BulletUIDUtil.DecodeUID(BulletUIDUtil.EncodeUID(65536 + 7, 9001, 65536 * 3 + 5, 2), out long unit, out long gun, out long shot, out long shell);
        Assert.Equal((7, 9001, 5, 2), (unit, gun, shot, shell));

        BulletUIDUtil.DecodeUID(BulletUIDUtil.FIRE_BURN_UID, out unit, out gun, out shot, out shell);
        // The id is a negative number. The shell in the top bits keeps the sign and reads -1,
        // while the lower three fields are cut to 16 unsigned bits.
        Assert.Equal((64535, 65535, 65535, -1), (unit, gun, shot, shell));
        Assert.False(BulletUIDUtil.IsBullet(BulletUIDUtil.FIRE_BURN_UID));
    }

    [Fact]
    public void A_belt_fires_its_shells_in_turn_and_an_empty_one_itself()
    {
        BulletData[] links = [new PenetrateBullet(), new HEATBullet(), new ExplosionBullet()];
        var belt = new ChainBulletData { chainBullets = [.. links] };
        // The shot number inside the id chooses the link, and shot 3 of a belt of three wraps
        // round to the first.
        Assert.Equal([links[0], links[1], links[2], links[0]], Enumerable.Range(0, 4).Select(shot => belt.GetActualBullet(BulletUIDUtil.EncodeUID(1, 0, shot, 0))));
        var empty = new ChainBulletData();
        Assert.Same(empty, empty.GetActualBullet(5));
    }
}
