/*
 * Works out what applies to a placed part once the player's changes are counted in. Each query
 * fetches the record stored in the Rule, most pick a module or plate entry by index, and then one
 * property is read. TryGetEnabled reports a value only while it is switched on, whereas TryGet and
 * TryGetVector succeed as soon as an entry exists. A missing record or entry travels through the
 * chain as null and ends in a false result or a fallback value.
 */
namespace Vantrel.Core.Data;

// Values of a placed part that the player may have changed. Indices of modules and plates are those of the model.
public abstract partial class DIYBaseData
{
    /// <summary>
    /// With hp at 300 and a stored HP of 500, the result is 500 while HP is enabled and 300 when it
    /// is off or there is no record.
    /// </summary>
    public int GetHp(DIYUserDefined.Rule rule) => Properties(rule) is { HP.isEnabled: true } own ? own.HP.GetValue() : hp;

    public bool GetIsHitBoxEnabled(DIYUserDefined.Rule rule) => Properties(rule)?.isHitBoxEnabled.GetValue() ?? true;

    /// <summary>
    /// Both the switch for the whole part and the module's own one must allow it. Null does not
    /// match the hidden pattern, so a module without an entry counts as not hidden.
    /// </summary>
    public bool GetIsInternalModuleEnabled(DIYUserDefined.Rule rule, int index) =>
        (Properties(rule)?.isInternalModuleEnabled.GetValue() ?? true) && Module(rule, index)?.hidden is not { isEnabled: true };

    public bool TryGetModuleHitPoint(DIYUserDefined.Rule rule, int index, out int hitPoint) => TryGetEnabled(Module(rule, index)?.hitPoint, out hitPoint);

    public bool TryGetModuleArmor(DIYUserDefined.Rule rule, int index, out int armor) => TryGetEnabled(Module(rule, index)?.armor, out armor);

    /// <summary>
    /// True means that an entry exists, not that the player moved the module.
    /// </summary>
    public bool TryGetModulePosition(DIYUserDefined.Rule rule, int index, out Vector3 position) => TryGetVector(Module(rule, index)?.position, out position);

    public bool TryGetModuleEulerAngles(DIYUserDefined.Rule rule, int index, out Vector3 eulerAngles) => TryGetVector(Module(rule, index)?.eulerAngles, out eulerAngles);

    public bool TryGetIsOverrideModuleType(DIYUserDefined.Rule rule, int index, out bool isOverride) =>
        TryGet(Module(rule, index)?.isOverrideModuleType, out isOverride);

    /// <summary>
    /// Tells only which type is stored; whether it is to be used comes from
    /// TryGetIsOverrideModuleType. InternalArmor merely fills the out parameter when the result is
    /// false.
    /// </summary>
    public bool TryGetOverrideModuleType(DIYUserDefined.Rule rule, int index, out EInternalModuleType moduleType)
    {
        EnumProperty<EInternalModuleType>? stored = Module(rule, index)?.overrideModuleType;
        moduleType = stored?.GetValue() ?? EInternalModuleType.InternalArmor;
        return stored is not null;
    }

    public bool TryGetIsOverrideCrewTypes(DIYUserDefined.Rule rule, int index, out bool isOverride) =>
        TryGet(Module(rule, index)?.isOverrideCrewTypes, out isOverride);

    public bool TryGetOverrideCrewTypes(DIYUserDefined.Rule rule, int index, out ECrewType[] crewTypes)
    {
        List<ECrewType>? stored = Module(rule, index)?.overrideCrewTypes;
        // The spread builds a separate array, so a caller that changes it leaves the stored list
        // alone. An entry with an empty list still returns true.
        crewTypes = [.. stored ?? []];
        return stored is not null;
    }

    public bool TryGetIsOverrideRack(DIYUserDefined.Rule rule, int index, out bool isOverride) => TryGet(Module(rule, index)?.isOverrideRack, out isOverride);

    public bool TryGetMaxAmmoCapacity(DIYUserDefined.Rule rule, int index, out int capacity) => TryGetEnabled(Module(rule, index)?.maxAmmoCapacity, out capacity);

    public bool TryGetRackInUseReloadTimeCoff(DIYUserDefined.Rule rule, int index, out float coff) =>
        TryGetEnabled(Module(rule, index)?.rackInUseReloadTimeCoff, out coff);

    /// <summary>
    /// Result and out value are the same here, unlike in TryGetIsOverrideRack, so false covers both
    /// a missing entry and one that is switched off.
    /// </summary>
    public bool TryGetIsReadyRack(DIYUserDefined.Rule rule, int index, out bool isReadyRack) => isReadyRack = Module(rule, index)?.isReadyRack is { isEnabled: true };

    public bool TryGetReadyRackReloadTime(DIYUserDefined.Rule rule, int index, out float seconds) =>
        TryGetEnabled(Module(rule, index)?.readyRackReloadTime, out seconds);

    public bool TryGetHitBoxArmor(DIYUserDefined.Rule rule, int index, out int armor) => TryGetEnabled(Plate(rule, index)?.armor, out armor);

    public bool TryGetHitBoxIsOverrideAntiHeatArmor(DIYUserDefined.Rule rule, int index, out bool isOverride) =>
        TryGet(Plate(rule, index)?.isOverrideAntiHEATArmor, out isOverride);

    public bool TryGetHitBoxAntiHeatArmor(DIYUserDefined.Rule rule, int index, out int armor) => TryGetEnabled(Plate(rule, index)?.antiHEATArmor, out armor);

    /// <summary>The player's values of this kind, or null if there are none.</summary>
    protected static T? Properties<T>(DIYUserDefined.Rule rule) where T : DIYUserCustomizeBaseProperty => rule.GetCustomProperties(out T? properties) ? properties : null;

    /// <summary>Replaces the part's value with the player's, if that is switched on.</summary>
    protected static void Apply<T>(ToggleableProperty<T> property, ref T value)
    {
        // The value stays untouched when the property is off, so the caller must put the part's
        // own value there first.
        if (property.isEnabled)
            value = property.GetValue();
    }

    private static DIYUserCustomizeBaseProperty? Properties(DIYUserDefined.Rule rule) => Properties<DIYUserCustomizeBaseProperty>(rule);

    /// <summary>
    /// ElementAtOrDefault accepts an index outside the list: with three entries, 3 and -1 both give
    /// null, so a record with fewer entries than the model has modules does not throw.
    /// </summary>
    private static InternalModuleProperty? Module(DIYUserDefined.Rule rule, int index) => Properties(rule)?.internalModuleProperties.ElementAtOrDefault(index);

    private static HitBoxProperty? Plate(DIYUserDefined.Rule rule, int index) => Properties(rule)?.hitBoxProperties.ElementAtOrDefault(index);

    private static bool TryGetEnabled<T>(ToggleableProperty<T>? property, out T value) where T : struct
    {
        // The default is only a filler; callers must go by the result, since a value that is
        // switched on could be 0 too.
        value = property is { isEnabled: true } ? property.GetValue() : default;
        return property is { isEnabled: true };
    }

    /// <summary>
    /// Keeps three cases apart: no entry gives false and false, an entry that is off gives true
    /// with isOn false, and one that is on gives true and true.
    /// </summary>
    private static bool TryGet(ToggleProperty? property, out bool isOn)
    {
        isOn = property is { isEnabled: true };
        return property is not null;
    }

    private static bool TryGetVector(Vector3Property? property, out Vector3 vector)
    {
        vector = property?.GetValue().ToVector3() ?? default;
        return property is not null;
    }
}
