using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>Base of shells with a high-explosive effect.</summary>
public abstract class AbstractExplosionBullet : BulletData
{
    /// <summary>If a plate stops the shell, the fragments start this many metres in front of it.</summary>
    private const float BeforePlate = 0.25f;

    /// <summary>
    /// In metres. The ray behind a hit starts this far in front of it, to find
    /// plates that lie on the struck one. The struck plate itself is skipped there.
    /// </summary>
    private const float AroundHit = 0.05f;
    private const int MaxFuseHits = 8;

    // Camera shake by an explosion: its radius follows the explosion's range, its strength the calibre.
    private const float ShakeRadiusPerExplosionRange = 4, ShakeRadiusMin = 10, ShakeRadiusMax = 60;
    private const float ShakeMagnitudePerCaliber = 0.0025f, ShakeMagnitudeMax = 0.35f;
    private const float ShakeDuration = 0.35f, ShakeDampingSpeed = 3;

    /// <summary>In metres.</summary>
    public float ExplosionRange;
    public float maxDamagePershell = 50;
    public float forceModuleDestroyedRange;

    public override string GetDefaultVFXName() => "HEBulletVFX";

    /// <summary>Whether the blast needs no more fragments than the game allows.</summary>
    public bool ValidateMaxDamagePerShell() => GetTotalInternalDamageHP(velocity, null) / maxDamagePershell <= MaxFragments;

    /// <summary>The penetration of a blast depends neither on distance nor on chance.</summary>
    public override (int Min, int Max) GetPenetrationRange(IBaseFireSystem? fireOwner, float targetDistance)
    {
        int value = fireOwner?.PenetrateBuffededCoff.GetBuffValueInt(penetration) ?? penetration;
        return (value, value);
    }

    public override void OnExploded(BulletComponent bullet)
    {
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        if (ExplosionRange <= 0 || !settings.shakeCameraOnHit.ToBool())
            return;

        CameraShakeService.ShakeFromWorldPoint(bullet.Position, Math.Clamp(ExplosionRange * ShakeRadiusPerExplosionRange, ShakeRadiusMin, ShakeRadiusMax),
            ShakeDuration, MathF.Min(caliber * ShakeMagnitudePerCaliber, ShakeMagnitudeMax) * settings.shakeCameraOnHitIntensity, ShakeDampingSpeed);
    }

    public override float GetExplosiveFragRange() => ExplosionRange;
    public override float GetExplosiveFragDamage() => maxDamagePershell;
    public override float GetForceModuleDestroyedRange() => forceModuleDestroyedRange;
    protected override float GetCraterSize() => ExplosionRange * 0.25f;

    protected override int GetDamageToBuildings() => damage;

    protected override float GetExplosionFragDistanceRatio(float normalized) => MathF.Sqrt(1 - normalized);
    protected override float GetExplosionFragMinArmorRatioForDamage() => 0.25f;

    /// <summary>Without penetration, the shell still does splash damage.</summary>
    protected override void ImplApplyDirectHitHpDamage(DirectHitContext hit, DamageVerdicts verdicts)
    {
        base.ImplApplyDirectHitHpDamage(hit, verdicts);
        if (!verdicts.Values.Any(static verdict => verdict.IsPenetrated))
            DamageUtil.DoSplashDamage(hit, verdicts);
    }

    protected override void ImplApplySplashHitHpDamage(HitContext hit, DamageVerdicts verdicts) => DamageUtil.DoSplashDamage(hit, verdicts);

    protected override void ImplApplySplashHitModuleDamage(HitContext hit, ModuleDamageMap modules) =>
        ApplyDamage(hit, modules, hit.HitPoint, hit.HitPoint, GetPenetration(hit.FireOwner, hit.Distance));

    /// <summary>The fuse delays the explosion; armour that the shell cannot penetrate triggers it earlier.</summary>
    protected override void ImplApplyDirectHitModuleDamage(DirectHitContext hit, ModuleDamageMap modules)
    {
        int power = GetPenetration(hit.FireOwner, hit.Distance), armor = 0;
        Vector3 start = hit.HitPoint + hit.BulletDir * moduleData.fuseDelay, surface = hit.HitPoint;

        // A shell has a width: it may have touched the edge of a plate that a ray through the same point misses.
        if (!IsStopped(hit.hitBaseArmor, hit.HitPoint, hit.HitNormal))
        {
            Span<RayHit> hits = stackalloc RayHit[MaxFuseHits];
            int count = Physics.RaycastAll(hit.HitPoint - hit.BulletDir * AroundHit, hit.BulletDir, hits, moduleData.fuseDelay + 2 * AroundHit,
                new QueryParameters { LayerMask = RayUtil.ArmourMask, HitMultipleFaces = true, HitBackFaces = true });
            foreach (RayHit met in hits[..count])
            {
                if (BaseArmorMono.GetFromCollider(met.ColliderId) is { } piece && (piece != hit.hitBaseArmor || met.Distance > 2 * AroundHit) &&
                    IsStopped(piece, met.Point, met.Normal))
                    break;
            }
        }

        foreach (ModuleDamageContext vehicle in modules.Vehicles.Values)
            vehicle.DamageInfo.DoKernelPoint(Vector3.Distance(hit.HitPoint, surface), EShellPointType.Explosive);
        ApplyDamage(hit, modules, start, surface, power);

        bool IsStopped(BaseArmorMono piece, Vector3 point, Vector3 normal)
        {
            if (!piece.CanHit(hit.FireOwner) || modules.Of(piece.GetOwner(), hit.HitPoint) is not { } vehicle)
                return false;

            armor += CalculateEffectiveArmor(hit.BulletDir, normal, piece.GetArmorFromPosition(this, point));
            if (power < armor)
            {
                (start, surface) = (point - hit.BulletDir * BeforePlate, point);
                return true;
            }

            vehicle.DamageInfo.AddShellPoint(hit.HitPoint, point);
            return false;
        }
    }
}

/// <summary>An explosive shell.</summary>
[StoredName("ExplosionBullet")]
public class ExplosionBullet : AbstractExplosionBullet
{
    public ExplosionWarhead explosionWarhead = ExplosionWarhead.HE;

    public override BulletWarHead GetWarHead() => (BulletWarHead)explosionWarhead;
}

/// <summary>The charge with which a vehicle blows itself up.</summary>
[StoredName("SelfExplodeBullet")]
public sealed class SelfExplodeBullet : ExplosionBullet
{
    public override float GetRicochetProb(float normalAngle, int armorThick) => 0;
}

/// <summary>A shell that leaves a cloud of smoke where it bursts.</summary>
[StoredName("SmokeBullet")]
public sealed class SmokeBullet : AbstractExplosionBullet
{
    public SmokeProfile smokeProfile = new();

    public override BulletWarHead GetWarHead() => BulletWarHead.Smoke;

    public override void OnExploded(BulletComponent bullet)
    {
        base.OnExploded(bullet);
        if (bullet.IgnoresEnvironment)
            return;

        // Other players' clients report the smoke of their own shells: here it would be a second cloud.
        BaseInitSystem? shooter = bullet.FireOwner?.baseInitSystem;
        if (!GameDataManager.OfflineMode.Get() && shooter?.basePawn?.IsRemoteControlled.Get() != false)
            return;

        SmokeAreaManager.Instance.CreateSmoke(new CreateSmokeParameter
        {
            Vehicle = shooter,
            Position = bullet.Position,
            Duration = smokeProfile.duration,
            Scale = smokeProfile.GetScale()
        }).Forget("The smoke of a shell");
    }
}

/// <summary>Base of armour-piercing shells.</summary>
public abstract class AbstractPenetrateBullet : BulletData
{
    /// <summary>Whether the rated penetration falls with distance.</summary>
    public bool isDeclineByDistance = true;

    public override string GetDefaultVFXName() => "APBulletVFX";

    public override bool IsDemarrePeneration() => true;

    public override void OnRicochet(DirectHitContext hit)
    {
        if (hit.FireOwner is { } shooter)
            hit.hitBaseArmor.ApplyRicochet(shooter, hit.BulletUid);
    }

    protected override float GetCraterSize() => caliber * 0.05f;

    protected override int GetDamageToBuildings() => GetDamage(null, 0);

    protected override void ImplApplyDirectHitModuleDamage(DirectHitContext hit, ModuleDamageMap modules) => new KineticKernel(this, hit, modules).Run();

    public override (int Min, int Max) GetPenetrationRange(IBaseFireSystem? fireOwner, float targetDistance)
    {
        int value = isDeclineByDistance ? IntMath.Truncate(penetration - Rules.pRule.distanceDeclineRatio * targetDistance) : penetration;
        return GetRandomRange(fireOwner?.PenetrateBuffededCoff.GetBuffValueInt(value) ?? value);
    }
}

/// <summary>A solid shot or one with a filling.</summary>
[StoredName("PenetrateBullet")]
public class PenetrateBullet : AbstractPenetrateBullet
{
    public PenetrateWarhead warhead = PenetrateWarhead.AP;

    public override BulletWarHead GetWarHead() => (BulletWarHead)warhead;
}

/// <summary>A belt of mixed shells, fired in order and then from the first again.</summary>
[StoredName("ChainBulletData")]
public sealed class ChainBulletData : PenetrateBullet
{
    public List<BulletData> chainBullets = [];

    public override BulletData GetActualBullet(long uid)
    {
        if (chainBullets.Count == 0)
            return this;

        BulletUIDUtil.DecodeUID(uid, out _, out _, out long fireIndex, out _);
        return chainBullets[(int)(fireIndex % chainBullets.Count)];
    }

    protected override Texture? LoadFromBulletIconData(BulletIconData icons) => icons.chain;
}

/// <summary>Base of shaped charges: the metal jet is equally strong at any distance.</summary>
public abstract class AbstractHeatBullet : AbstractPenetrateBullet
{
    public override string GetDefaultVFXName() => "HEATBulletVFX";

    public override bool IsDemarrePeneration() => false;
    public override bool IsHEATWarHead() => true;
    public override float GetVelocityAtDistance(float distance) => velocity;

    public override (int Min, int Max) GetPenetrationRange(IBaseFireSystem? fireOwner, float targetDistance) =>
        GetRandomRange(fireOwner?.PenetrateBuffededCoff.GetBuffValueInt(penetration) ?? penetration);

    protected override int HitsPerSplinter => 20;

    /// <summary>If the jet penetrates the plate, it becomes a cone of splinters inside the unit. Otherwise, it damages no module.</summary>
    protected override void ImplApplyDirectHitModuleDamage(DirectHitContext hit, ModuleDamageMap modules)
    {
        int power = GetPenetration(hit.FireOwner, 0);
        Vector3 start = hit.HitPoint - hit.BulletDir * 0.1f;
        if (modules.Of(hit.hitBaseArmor.GetOwner(), hit.HitPoint) is not { } vehicle)
            return;

        int armor = hit.hitBaseArmor.GetArmorFromPosition(this, hit.HitPoint);
        if (power < CalculateEffectiveArmor(hit.BulletDir, hit.HitNormal, armor))
            return;

        vehicle.DamageInfo.DoKernelPoint(vehicle.DamageInfo.kernelDistance, EShellPointType.Heat);
        DoShatterDamage(hit, vehicle, new ShatterBurst
        {
            Shatter = GetSecondaryShatter(),
            Point = start,
            Direction = hit.BulletDir,
            Armor = armor,
            ResidualPenetration = power,
            Penetration = power
        }, GetExplosiveEnergyDamageHP(hit.FireOwner));
        hit.hitBaseArmor.HandlePenetratedArea(this, hit.HitPoint);
        if (moduleData.explosiveMassEqualTNT > 0)
            DoOverpressureDamage(hit, modules, start, hit.HitPoint);
    }
}

[StoredName("HEATBullet")]
public sealed class HEATBullet : AbstractHeatBullet
{
    public HEATBulletWarhead heatBulletWarhead = HEATBulletWarhead.HEAT;

    public override BulletWarHead GetWarHead() => (BulletWarHead)heatBulletWarhead;
}
