/*
 * Models a flame-thrower shot whose penetration and damage depend on the distance flown, while its
 * effect on modules comes from the energy of the fuel. Both range methods go through At, which
 * applies a curve and then the buffs. For modules, the fuel energy becomes a number of flames,
 * which are cast as one batch of rays from the hit point. That batch must be filled, scheduled and
 * collected in this order, with the same ray count and hits per ray throughout.
 */
namespace Vantrel.Core;

/// <summary>A burst from a flame thrower. In module mode, burning fuel gets in whatever the armour.</summary>
[StoredName("FireBallBullet")]
public sealed class FireBallBullet : BulletData, IFireBallType
{
    /// <summary>
    /// Upper limit on rays per shot, however much fuel or buff the shot has.
    /// </summary>
    private const int MaxFlames = 100;
    private const int HitsPerTongue = 8;

    /// <summary>In metres, at the nozzle and at the end of its flight.</summary>
    public float startRadius = 0.5f;
    public float endRadius = 2;
    public float maxFlyDistance = 10;
    public bool hasProjectile;
    public bool isDebugView;
    /// <summary>Factors over the distance flown, as a fraction of <see cref="maxFlyDistance"/>.</summary>
    public AnimationCurve penetrationCoffByDistanceRatio = AnimationCurve.Line(0, 1, 1, 1);
    public AnimationCurve damageCoffByDistanceRatio = AnimationCurve.Line(0, 1, 1, 1);
    public FireBallModuleData fireBallModuleData = new();

    /// <summary>
    /// Replaces the defaults of BulletData, which are 120 for recoil, 750 for velocity and 9.8 for
    /// gravity.
    /// </summary>
    public FireBallBullet() => (fireRecoil, velocity, gravityDamper) = (0, 6, 0);

    public float GetStartRadius() => startRadius;
    public float GetEndRadius() => endRadius;
    public bool HasProjectile() => hasProjectile;
    public bool IsDebugView() => isDebugView;
    public float GetMaxFlyDistance() => maxFlyDistance;

    public override BulletWarHead GetWarHead() => BulletWarHead.FireBall;

    public override string GetDefaultVFXName() => "HEBulletVFX";

    public override float GetRicochetProb(float normalAngle, int armorThick) => 0;

    public override float GetKineticEnergyDamageHP(float shellVelocity, IBaseFireSystem? fireOwner) => 0;

    /// <summary>
    /// The defaults give 4181 * 500 = 2,090,500 joules, which are converted to hit points before
    /// the buffs apply. The result also sets the number of flames below.
    /// </summary>
    public override float GetExplosiveEnergyDamageHP(IBaseFireSystem? fireOwner) =>
        Buffed(fireBallModuleData.fuelQ * fireBallModuleData.fuelMassPerShot / BulletUtil.DamageHP2Energy, fireOwner);

    public override (int Min, int Max) GetDamageRange(IBaseFireSystem? fireOwner, float targetDistance) =>
        At(targetDistance, damageCoffByDistanceRatio, damage, fireOwner?.DamageBuffedCoff);

    public override (int Min, int Max) GetPenetrationRange(IBaseFireSystem? fireOwner, float targetDistance) =>
        At(targetDistance, penetrationCoffByDistanceRatio, penetration, fireOwner?.PenetrateBuffededCoff);

    /// <summary>
    /// Empty because a direct hit takes no hit points by itself; the splash method below deals
    /// them.
    /// </summary>
    protected override void ImplApplyDirectHitHpDamage(DirectHitContext hit, DamageVerdicts verdicts) { }

    protected override void ImplApplySplashHitHpDamage(HitContext hit, DamageVerdicts verdicts) => DamageUtil.DoSplashDamage(hit, verdicts);

    /// <summary>Casts flames in random directions, which burn the modules in their way.</summary>
    protected override void ImplApplySplashHitModuleDamage(HitContext hit, ModuleDamageMap modules)
    {
        FireBallModuleData flame = fireBallModuleData;
        // Truncation drops the remainder: 120 hit points at 50 per flame give 2 flames, and fewer
        // than 50 give none, so nothing burns.
        int count = Math.Min(IntMath.Truncate(GetExplosiveEnergyDamageHP(hit.FireOwner) / flame.maxDamagePerShell), MaxFlames);
        if (count < 1)
            return;

        var query = new QueryParameters { LayerMask = RayUtil.ArmourMask, HitMultipleFaces = true, HitBackFaces = true };
        // Writes through the reference into the batch itself. Normalizing first gives the flames
        // the same length, where a raw point in the sphere would make it vary.
        foreach (ref RayCommand ray in RayUtil.BeginRayBatch(count, HitsPerTongue))
            ray = CreateRay(hit.HitPoint, VectorMath.NormalizeOrZero(Rand.Game.InSphere()) * flame.flameLength, query);
        RayUtil.ScheduleRayBatch(count, HitsPerTongue, minCommandsPerJob: 8);

        for (int ray = 0; ray < count; ray++)
        {
            foreach (RayHit met in RayUtil.CollectBatchHits(ray, HitsPerTongue))
            {
                // Skips what cannot be damaged but goes on with the same flame, so a plate in the
                // way does not shield the modules behind it.
                if (BaseArmorMono.GetFromCollider(met.ColliderId) is not InternalModule piece || !piece.CanHit(hit.FireOwner) ||
                    hit.DamageableModule(piece) is not { } module || modules.Of(piece.GetOwner(), hit.HitPoint) is not { } vehicle)
                    continue;

                // With the defaults, a crew member takes 50 * 1 = 50 and another module 50 * 0.2 =
                // 10, for each hit.
                vehicle.Damage(module, IntMath.Round(flame.maxDamagePerShell * (piece.IsCrew ? flame.crewDamageRatio : flame.nonCrewDamageRatio)), met.Distance);
                vehicle.IsPenetrated = true;
                // Overwritten rather than summed, so the last module hit in a vehicle determines
                // the value.
                vehicle.TotalArmor = piece.GetArmorFromPosition(this, met.Point);
                vehicle.DamageInfo.AddShellPoint(hit.HitPoint, met.Point);
            }
        }
    }

    private (int, int) At(float distance, AnimationCurve curve, int full, BuffProperty? buffs)
    {
        // Beyond the maximum distance the ratio stays at 1: 15 m of 10 m reads the end of the
        // curve. A maximum of 0 reads its start, which avoids a division by zero.
        int value = IntMath.Truncate(curve.Evaluate(maxFlyDistance > 0 ? Math.Clamp(distance / maxFlyDistance, 0, 1) : 0) * full);
        value = buffs?.GetBuffValueInt(value) ?? value;
        // Equal ends mean no random spread, so GetPenetration returns this same value.
        return (value, value);
    }

    public sealed class FireBallModuleData
    {
        /// <summary>Joules per gram of fuel, and grams per shot.</summary>
        public float fuelQ = 4181;
        public float fuelMassPerShot = 500;
        /// <summary>Base damage of one flame to a module, and the length of the flame in metres.</summary>
        public float maxDamagePerShell = 50;
        public float flameLength = 5;
        public float crewDamageRatio = 1;
        public float nonCrewDamageRatio = 0.2f;
    }
}
