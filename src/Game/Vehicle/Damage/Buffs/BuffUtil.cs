/*
 * Finds the properties behind a kind of buff and adds the caster to them or takes it away. Each
 * public method goes from the receiver to its engines, pawn, guns or turrets, and a switch then
 * picks the property for the kind. Nothing is remembered between calls: a removal searches the
 * receiver again, so it needs the same caster and kind as the addition and meets the parts that
 * the unit has by then. Receivers of an unsuitable type and kinds without a property are passed
 * over silently.
 */
namespace Vantrel.Core;

/// <summary>
/// The equipment buffs use the member names of these four enums as keys of their display names, so
/// a renamed member also needs a renamed text.
/// </summary>
public enum eEngineBuff { EnginePowerBuff = 0, MinSpeedBuff = 1, MaxSpeedBuff = 2 }

public enum eFireBuff { ReloadTimeBuff = 0, DamageBuff = 1, PenetrationBuff = 2, DispersionBuff = 3 }

public enum eStateBuff { ViewRangeBuff = 0, DamageResistanceBuff = 1, RepairTimeBuff = 2 }

public enum eTurretBuff { TraverseSpeedBuff = 0, ElevationSpeedBuff = 1 }

/// <summary>Maps kinds of buffs to the properties that they change. Units without such a property are not affected.</summary>
public static class BuffUtil
{
    public static void AddEngineBuff(IBuffCaster caster, IBuffReceiver receiver, eEngineBuff kind)
    {
        // One caster goes to the property of every engine found, so a unit with two engines gets
        // it twice, once on each.
        foreach (BuffProperty property in PropertiesOf(receiver, kind))
            property.AddBuff(caster);
    }

    public static void RemoveEngineBuff(IBuffCaster caster, IBuffReceiver receiver, eEngineBuff kind)
    {
        foreach (BuffProperty property in PropertiesOf(receiver, kind))
            RemoveIfPresent(property, caster);
    }

    /// <summary>
    /// State buffs belong to the pawn, so there is at most one property to change, not one for each
    /// part.
    /// </summary>
    public static void AddStateBuff(IBuffCaster caster, IBuffReceiver receiver, eStateBuff kind) => PropertyOf(receiver, kind)?.AddBuff(caster);
    public static void RemoveStateBuff(IBuffCaster caster, IBuffReceiver receiver, eStateBuff kind) => PropertyOf(receiver, kind)?.RemoveBuff(caster);

    public static void AddFireBuff(IBuffCaster caster, IBuffReceiver receiver, eFireBuff kind)
    {
        // The empty list stands in for a receiver that is no vehicle or has no parts, so that the
        // loop does nothing instead of failing on null.
        foreach (TankFire gun in PartsOf(receiver)?.tankfireList ?? [])
            PropertyOf(gun, kind)?.AddBuff(caster);
    }

    public static void RemoveFireBuff(IBuffCaster caster, IBuffReceiver receiver, eFireBuff kind)
    {
        foreach (TankFire gun in PartsOf(receiver)?.tankfireList ?? [])
            RemoveIfPresent(PropertyOf(gun, kind), caster);
    }

    public static void AddTurretBuff(IBuffCaster caster, IBuffReceiver receiver, eTurretBuff kind)
    {
        foreach (TurretController turret in PartsOf(receiver)?.turretControllerList ?? [])
            PropertyOf(turret, kind)?.AddBuff(caster);
    }

    public static void RemoveTurretBuff(IBuffCaster caster, IBuffReceiver receiver, eTurretBuff kind)
    {
        foreach (TurretController turret in PartsOf(receiver)?.turretControllerList ?? [])
            RemoveIfPresent(PropertyOf(turret, kind), caster);
    }

    /// <summary>Removes the buff from a property that has it. Drives, guns and turrets that were added after the buff do not have it.</summary>
    private static void RemoveIfPresent(BuffProperty? property, IBuffCaster caster)
    {
        // The comparison with true is needed because a missing property makes the result null,
        // which counts as not present.
        if (property?.Contains(caster) == true)
            property.RemoveBuff(caster);
    }

    private static VehicleComponents? PartsOf(IBuffReceiver receiver) => (receiver as VehicleInitSystem)?.vehicleComponents;

    private static IEnumerable<BuffProperty> PropertiesOf(IBuffReceiver receiver, eEngineBuff kind)
    {
        // Engines come from the base type of units, while guns and turrets are looked up only on a
        // VehicleInitSystem.
        IEnumerable<IVehicleEngineModule> engines = (receiver as BaseInitSystem)?.GetEngines() ?? [];
        // Power exists on each engine, but the speeds only on those that are also speed modules.
        // OfType leaves out the others, so a speed buff on a unit without such a module changes
        // nothing.
        return kind switch
        {
            eEngineBuff.EnginePowerBuff => engines.Select(static engine => engine.EnginePowerBuffedCoff),
            eEngineBuff.MinSpeedBuff => engines.OfType<IVehicleSpeedModule>().Select(static drive => drive.MinSpeedBuffedCoff),
            eEngineBuff.MaxSpeedBuff => engines.OfType<IVehicleSpeedModule>().Select(static drive => drive.MaxSpeedBuffedCoff),
            _ => []
        };
    }

    /// <summary>
    /// The pattern also requires a pawn, so a unit that has none yields null before the kind is
    /// looked at.
    /// </summary>
    private static BuffProperty? PropertyOf(IBuffReceiver receiver, eStateBuff kind) => receiver is not BaseInitSystem { basePawn: { } pawn }
        ? null
        : kind switch
        {
            eStateBuff.ViewRangeBuff => pawn.ViewRangeBuffedCoff,
            eStateBuff.DamageResistanceBuff => pawn.DamageResistanceBuffedCoff,
            eStateBuff.RepairTimeBuff => pawn.RepairSpeedBuffedCoff,
            _ => null
        };

    /// <summary>
    /// ReloadTimeBuff acts on a property for reload speed, just as RepairTimeBuff acts on one for
    /// repair speed. Keep this in mind when choosing the sign of a value.
    /// </summary>
    private static BuffProperty? PropertyOf(TankFire gun, eFireBuff kind) => kind switch
    {
        eFireBuff.ReloadTimeBuff => gun.ReloadSpeedBuffedCoff,
        eFireBuff.DamageBuff => gun.DamageBuffedCoff,
        eFireBuff.PenetrationBuff => gun.PenetrateBuffededCoff,
        eFireBuff.DispersionBuff => gun.BreechDispersionBuffedCoff,
        _ => null
    };

    private static BuffProperty? PropertyOf(TurretController turret, eTurretBuff kind) => kind switch
    {
        eTurretBuff.TraverseSpeedBuff => turret.TurretSpeedBuffedCoff,
        eTurretBuff.ElevationSpeedBuff => turret.GunSpeedBuffedCoff,
        _ => null
    };
}
