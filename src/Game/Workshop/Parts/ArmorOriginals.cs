/*
 * Takes snapshots of plates and modules, so that changed values can be put back. Both types copy
 * the values when they are constructed, so create them before the first change. OriginalPlate
 * holds values only and is given its plate again on Restore, while OriginalModule keeps a
 * reference to its module.
 */
namespace Vantrel.Core.Data;

/// <summary>The values of a plate, to restore them later.</summary>
internal readonly record struct OriginalPlate(int Armor, bool IsOverrideAntiHEATArmor, int AntiHEATArmor)
{
    public OriginalPlate(HitBox plate) : this(plate.Armor, plate.IsOverrideAntiHEATArmor, plate.AntiHEATArmor)
    {
    }

    /// <summary>
    /// Nothing ties the values to their plate, so the caller has to pass the one they were read
    /// from.
    /// </summary>
    public void Restore(HitBox plate) => (plate.Armor, plate.IsOverrideAntiHEATArmor, plate.AntiHEATArmor) = (Armor, IsOverrideAntiHEATArmor, AntiHEATArmor);
}

/// <summary>The values of a module, to restore them later.</summary>
internal sealed class OriginalModule(InternalModule module)
{
    /// <summary>
    /// These initializers run during construction and read the module then; later changes to it
    /// don't reach them.
    /// </summary>
    private readonly EInternalModuleType _type = module.moduleType;
    private readonly int _hitPoint = module.HitPoint, _armor = module.internalArmor;
    private readonly (bool, bool, bool, bool, bool) _roles = (module.isCommander, module.isDriver, module.isGunner, module.isRadioer, module.isReloader);
    private readonly (int, bool) _rack = (module.maxAmmoCapacity, module.isReadyRack);
    private readonly (bool, float) _readyTime = (module.isCustomReadyRackReloadTime, module.customReadyRackReloadTime);
    private readonly (bool, float) _inUse = (module.isCustomAmmoRackInUseReloadTimeCoff, module.customAmmoRackInUseReloadTimeCoff);

    public Vector3 Position { get; } = module.Transform.LocalPosition;
    public Vector3 Angles { get; } = module.Transform.LocalAngles;

    /// <summary>
    /// The saved values never change, so this can be repeated. The position and angles are local,
    /// and thus relative to the module's parent.
    /// </summary>
    public void Restore()
    {
        (module.moduleType, module.HitPoint, module.internalArmor) = (_type, _hitPoint, _armor);
        (module.isCommander, module.isDriver, module.isGunner, module.isRadioer, module.isReloader) = _roles;
        (module.maxAmmoCapacity, module.isReadyRack) = _rack;
        (module.isCustomReadyRackReloadTime, module.customReadyRackReloadTime) = _readyTime;
        (module.isCustomAmmoRackInUseReloadTimeCoff, module.customAmmoRackInUseReloadTimeCoff) = _inUse;
        (module.Transform.LocalPosition, module.Transform.LocalAngles) = (Position, Angles);
    }
}
