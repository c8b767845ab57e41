/*
 * Keeps what the player changed on the plates and modules of a part, one record for each. A new
 * record has null values, so CheckValid must run before they are read; it fills the gaps from the
 * model's own plate or module. Values already present stay, except where a step copies from the
 * model again. The same call sets the flags and ranges, which do not come with a stored record.
 */
namespace Vantrel.Core.Data;

/// <summary>The player's changes to one plate of a part.</summary>
public sealed class HitBoxProperty
{
    public IntToggleableProperty? armor;
    public ToggleProperty? isOverrideAntiHEATArmor;
    public IntToggleableProperty? antiHEATArmor;

    /// <summary>Takes values that are missing or switched off from the plate.</summary>
    public void CheckValid(HitBox hitBox)
    {
        armor ??= new IntToggleableProperty(hitBox.Armor);
        isOverrideAntiHEATArmor ??= new ToggleProperty(hitBox.IsOverrideAntiHEATArmor);
        antiHEATArmor ??= new IntToggleableProperty(hitBox.AntiHEATArmor);
        // While the switch is off, the plate is the source: with 50 stored and a plate of 80, the
        // value becomes 80. With the switch on, 50 stays.
        if (!armor.isEnabled)
            armor.SetValue(hitBox.Armor);
        if (!antiHEATArmor.isEnabled)
            antiHEATArmor.SetValue(hitBox.AntiHEATArmor);
        isOverrideAntiHEATArmor.refreshOnChanged = true;
    }
}

/// <summary>The player's changes to one internal module of a part.</summary>
public sealed class InternalModuleProperty
{
    public IntToggleableProperty? hitPoint;
    public IntToggleableProperty? armor;

    /// <summary>If on, the vehicle does not have this module.</summary>
    public ToggleProperty? hidden;
    public Vector3Property? position;
    public Vector3Property? eulerAngles;
    public ToggleProperty? isOverrideModuleType;
    public EnumProperty<EInternalModuleType>? overrideModuleType;
    public ToggleProperty? isOverrideCrewTypes;
    public List<ECrewType> overrideCrewTypes = [];
    public ToggleProperty? isOverrideRack;
    public IntToggleableProperty? maxAmmoCapacity;
    public FloatClampToggleableProperty? rackInUseReloadTimeCoff;
    public ToggleProperty? isReadyRack;
    public FloatClampToggleableProperty? readyRackReloadTime;

    /// <summary>Adds missing values. Takes the roles of a crew member from the module, unless the player has changed them.</summary>
    public void CheckValid(InternalModule module)
    {
        // Fills only what is null, so a later change to the module's hit points or armour does not
        // reach a record that already has them, even with the switch off.
        hitPoint ??= new IntToggleableProperty(module.HitPoint);
        armor ??= new IntToggleableProperty(module.internalArmor);
        hidden ??= new ToggleProperty();
        position ??= new Vector3Property();
        eulerAngles ??= new Vector3Property();
        isOverrideModuleType ??= new ToggleProperty();
        overrideModuleType ??= new EnumProperty<EInternalModuleType>(module.moduleType);
        isOverrideCrewTypes ??= new ToggleProperty();
        isOverrideRack ??= new ToggleProperty();
        maxAmmoCapacity ??= new IntToggleableProperty(module.maxAmmoCapacity);
        rackInUseReloadTimeCoff ??= new FloatClampToggleableProperty(module.customAmmoRackInUseReloadTimeCoff);
        isReadyRack ??= new ToggleProperty(module.isReadyRack);
        readyRackReloadTime ??= new FloatClampToggleableProperty(module.GetReadyRackReloadTime());
        // Rebuilds the list while the override is off. This also refills it after
        // PostCheckCrewType, which leaves it empty in that case.
        if (!isOverrideCrewTypes.isEnabled)
            overrideCrewTypes = [.. Enum.GetValues<ECrewType>().Where(module.HasCrewType)];

        hidden.refreshOnChanged = true;
        isOverrideModuleType.refreshOnChanged = true;
        overrideModuleType.refreshOnChanged = true;
        isOverrideCrewTypes.refreshOnChanged = true;
        isOverrideRack.refreshOnChanged = true;
        // SetRange needs the objects created above, so it cannot move before them.
        readyRackReloadTime.SetRange(0, float.MaxValue);
        rackInUseReloadTimeCoff.SetRange(-0.95f, 0.95f);
    }
}
