/*
 * Replaces shell defaults for a bomb: its speed at a distance ignores muzzle velocity and drag,
 * and stays between 200 and 600 whatever the gravity.
 */
namespace Vantrel.Core;

[StoredName("Bomb")]
public sealed class Bomb : AbstractExplosionBullet, IBombType
{
    private const float MinImpactSpeed = 200, MaxImpactSpeed = 600;

    public override BulletWarHead GetWarHead() => BulletWarHead.Bomb;

    public override float GetDefaultMaxLifeTime() => 200;

    public override float GetVelocityAtDistance(float distance) =>
        distance > 0 ? Math.Clamp(MathF.Sqrt(distance / (0.5f * MathF.Abs(GetGravityDamper()))), MinImpactSpeed, MaxImpactSpeed) : MinImpactSpeed;
}
