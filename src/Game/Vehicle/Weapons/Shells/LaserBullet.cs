/*
 * Resolves a laser hit on modules with one short ray along the beam, starting just before the
 * point of impact. Two budgets run along it: penetration, which is compared with the growing sum
 * of armour, and energy, which the damage dealt uses up. The pulse ends when either runs out. The
 * other overrides remove ricochets and the loss of speed over distance.
 */
namespace Vantrel.Core;

/// <summary>A laser pulse. Burns a short way through armour that it can penetrate, until its energy is spent.</summary>
[StoredName("LaserBullet")]
public sealed class LaserBullet : AbstractPenetrateBullet, ILaser
{
    /// <summary>Start of the burn before the armour, and its length, in metres.</summary>
    private const float BeforePlate = 0.1f, BurnLength = 1;
    private const int MaxHits = 16;

    public float laserMaxDistance = 1000;
    public LaserModuleData laserModuleData = new();

    public LaserBullet() => (fireRecoil, velocity, gravityDamper) = (0, 0, 0);

    public float GetLaserDistance() => laserMaxDistance;

    public override BulletWarHead GetWarHead() => BulletWarHead.AP;

    public override float GetRicochetProb(float normalAngle, int armorThick) => 0;

    public override float GetVelocityAtDistance(float distance) => 1000;

    protected override Texture? LoadFromBulletIconData(BulletIconData icons) => icons.laser;

    protected override void ImplApplyDirectHitModuleDamage(DirectHitContext hit, ModuleDamageMap modules)
    {
        // GetPenetration gives the middle of the range, not a random draw.
        int power = GetPenetration(hit.FireOwner, hit.Distance), armor = 0;
        float energy = GetTotalInternalDamageHP(hit.ShellVelocity, hit.FireOwner);

        Span<RayHit> hits = stackalloc RayHit[MaxHits];
        // Starting 0.1 m early lets the ray meet the outer plate itself; it ends 0.9 m behind the
        // hit point.
        int count = Physics.RaycastAll(hit.HitPoint - hit.BulletDir * BeforePlate, hit.BulletDir, hits, BurnLength,
            new QueryParameters { LayerMask = RayUtil.ArmourMask, HitMultipleFaces = true, HitBackFaces = true });
        foreach (RayHit met in hits[..count])
        {
            if (BaseArmorMono.GetFromCollider(met.ColliderId) is not { } piece || !piece.CanHit(hit.FireOwner))
                continue;

            // Armour accumulates over the pieces: with a power of 100, effective plates of 60 and
            // 50 add up to 110, and the second one stops the pulse.
            armor += CalculateEffectiveArmor(hit.BulletDir, hit.HitNormal, piece.GetArmorFromPosition(this, met.Point));
            if (energy <= 0 || power < armor || modules.Of(piece.GetOwner(), hit.HitPoint) is not { } vehicle)
                return;

            vehicle.IsPenetrated = true;
            vehicle.TotalArmor = armor;
            vehicle.DamageInfo.AddShellPoint(hit.HitPoint, met.Point);
            if (hit.DamageableModule(piece) is not { } module)
                continue;

            // The cast relies on DamageableModule yielding a module only for an InternalModule.
            float damageFactor = ((InternalModule)piece).IsCrew ? laserModuleData.crewDamageRatio : laserModuleData.nonCrewDamageRatio;
            // Capping at the module's remaining hit points saves energy for what lies behind: a
            // pulse of 80 that deals 30 to a module goes on with 50.
            energy -= vehicle.Damage(module, IntMath.Truncate(damageFactor * MathF.Min(energy, module.CurrentHitPoint)), Vector3.Distance(hit.HitPoint, met.Point));
        }
    }

    public sealed class LaserModuleData
    {
        public float crewDamageRatio = 1;
        public float nonCrewDamageRatio = 1;
    }
}
