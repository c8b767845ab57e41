/*
 * Gathers the effect keys of vehicles, shells and weapons and hands them to PoolManager in one
 * batch. Each public overload runs Begin, then collects, then calls Flush; the Collect overloads
 * descend from gun to shell to the shell's effects, and Add drops null and empty keys. The key
 * list and the set of visited shells are static and shared by the overloads, so one call must end
 * before the next begins.
 */
namespace Vantrel.Core;

/// <summary>Has the effects of a vehicle, weapon or shell loaded before they are first needed.</summary>
public static class VehicleVfxWarmup
{
    /// <summary>
    /// May hold a key more than once: repeats are filtered by shell, not by key.
    /// </summary>
    private static readonly List<string> Keys = [];

    /// <summary>Shells already processed. Several guns may share a shell, and a shell may contain itself.</summary>
    private static readonly HashSet<BulletData> Visited = new(ReferenceEqualityComparer.Instance);

    public static void Warm(VehicleTextData? data)
    {
        Begin();
        if (data is not null)
        {
            foreach (ITankFireParamProvider gun in data.Guns)
                Collect(gun.GetTankFireParam());
            AddRange(data.PSParameter.customExplodeParticles);
            AddRange(data.MechParameter.overrideWalkParticles);
        }

        Flush();
    }

    public static void Warm(FlightTextData data)
    {
        Begin();
        foreach (BulletData shell in data.Bullets)
            Collect(shell);
        Flush();
    }

    public static void Warm(IReadOnlyList<SimpleVehicleFireSystemParameter> guns)
    {
        Begin();
        foreach (SimpleVehicleFireSystemParameter gun in guns)
            Collect(gun.GetTankFireParam());
        Flush();
    }

    public static void Warm(FPS.WeaponData weapon)
    {
        Begin();
        Add(weapon.fpMiscData?.MuzzleFlashVFX.vfxName);
        Collect(weapon.mainPropertyData.bulletData);
        Flush();
    }

    public static void Warm(BulletVFX? effects)
    {
        Begin();
        Collect(effects);
        Flush();
    }

    /// <summary>
    /// Also runs before collecting, so that keys left by a call that threw are not warmed by the
    /// next one.
    /// </summary>
    private static void Begin()
    {
        Keys.Clear();
        Visited.Clear();
    }

    private static void Flush()
    {
        PoolManager.Warm(Keys);
        // Drops the references, so that the static set does not keep shell data alive.
        Begin();
    }

    private static void Collect(TankFireParameter gun)
    {
        Add(gun.muzzleFire.ToString());
        AddRange(gun.overrideMuzzleFires);
        if (gun.energyVFX is { } beam)
        {
            Add(beam.energyVFX);
            AddRange(beam.overrideEnergyVFXs);
        }

        foreach (BulletData shell in gun.bulletData)
            Collect(shell);
    }

    private static void Collect(BulletData? shell)
    {
        // The shell is marked before its children are visited. If A contains B and B contains A,
        // the second visit to A returns here and the recursion ends.
        if (shell is null || !Visited.Add(shell))
            return;

        Collect(shell.bulletVFX);
        if (shell is not ChainBulletData chain)
            return;

        foreach (BulletData next in chain.chainBullets)
            Collect(next);
    }

    private static void Collect(BulletVFX? effects)
    {
        if (effects is null)
            return;

        Add(effects.hitGround);
        AddRange(effects.overrideHitGrounds);
        Add(effects.hitArmor);
        AddRange(effects.overrideHitArmors);
        Add(effects.hitArmorRicochet);
        AddRange(effects.overrideHitArmorRicochets);
        Add(effects.vtExplode);
        AddRange(effects.overrideVtExplodes);
        Add(effects.weaponProjectileEffect);
        AddRange(effects.overrideWeaponProjectileEffects);
        Add(effects.hitWater);
        AddRange(effects.overrideHitWaters);
    }

    private static void AddRange(IEnumerable<string>? keys)
    {
        // A missing list counts as an empty one.
        foreach (string key in keys ?? [])
            Add(key);
    }

    private static void Add(string? key)
    {
        if (!string.IsNullOrEmpty(key))
            Keys.Add(key);
    }
}
