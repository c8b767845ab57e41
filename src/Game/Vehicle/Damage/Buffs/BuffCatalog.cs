/*
 * Ties each kind of buff to its classes, skill settings, name key and icon in one table, and
 * answers lookups from it. Two dictionaries are derived from the table: a buff or skill goes
 * through the one by class to get its kind, and the kind goes through the other to get a name or
 * icon. A buff can also state its kind itself and so bypass the classes. Lookups that find nothing
 * give Unknown, an empty name or a null icon instead of an exception.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>The kinds of buffs, by their numbers in replays and on the network. Fires and broken tracks have network messages of their own.</summary>
public enum EBuffTypeId
{
    /// <summary>
    /// Unknown must stay 0: a failed lookup by class returns the default of the enum, which callers
    /// read as Unknown.
    /// </summary>
    Unknown = 0, WeaponSupport = 1, Resupply = 2, EnergyShield = 3, Ambush = 4, CrewSight = 5, SupplyRack = 6, OilFire = 7, TrackDamaged = 8,
    StationaryRestriction = 9, SpecificAngleReload = 10, ModuleRepair = 11, CrewSubstitute = 12, Artillery = 13
}

/// <summary>A buff that represents a buff of another kind, given by <see cref="BuffTypeId"/>.</summary>
public interface IBuffTypeIdProvider
{
    /// <summary>
    /// Classify returns this value as it is, without a look at the table, and prefers it to the
    /// class of the buff.
    /// </summary>
    EBuffTypeId BuffTypeId { get; }
}

/// <summary>Classifies buffs and skills, and gives each kind its name and icon. Classes must match exactly: derived ones do not count.</summary>
public static class BuffCatalog
{
    /// <summary>
    /// Must stand above the two dictionaries, since static fields are initialized in the order of
    /// the text. A kind or class that is listed twice makes ToDictionary throw, and then the whole
    /// catalog is unusable. Kinds may have several classes, as ModuleRepair does, or none, as
    /// Artillery does, which is found only by its skill.
    /// </summary>
    private static readonly BuffTypeDescriptor[] Registry =
    [
        new(EBuffTypeId.WeaponSupport, [typeof(WeaponSupportBuff)], typeof(WeaponSupportSkillConfig), "WeaponSupportBuff", icons => icons.supportSkillIcon),
        new(EBuffTypeId.Resupply, [typeof(PositiveResupplyBuff)], typeof(PositiveResupplySkillConfig), "PositiveResupplyBuff", icons => icons.resupplySkillIcon),
        new(EBuffTypeId.EnergyShield, [typeof(EnergyShieldBuff)], typeof(EnergyShieldSkillConfig), "EnergyShieldBuff", icons => icons.energyShieldSkillIcon),
        new(EBuffTypeId.Ambush, [typeof(AmbushStandbyStatus)], typeof(AmbushStandbySkillConfig), "AmbushStandbyStatus", icons => icons.ambushSkillIcon),
        new(EBuffTypeId.CrewSight, [typeof(TankCrewSightSkillBuff)], null, "TankCrewAutoAimSkillBuff", icons => icons.sightSkillIcon),
        new(EBuffTypeId.SupplyRack, [typeof(VehicleSupplyRackBuff)], null, "VehicleSupplyRackBuff", icons => icons.supplyRackSkillIcon),
        new(EBuffTypeId.OilFire, [typeof(VehicleOilFireBuff)], null, "VehicleOilFireBuff", icons => icons.oilTankIcon),
        new(EBuffTypeId.TrackDamaged, [typeof(VehicleTrackDamagedBuff)], null, "VehicleTrackDamagedBuff", icons => icons.fixingTrackIcon),
        new(EBuffTypeId.StationaryRestriction, [typeof(TankFireStationaryBlockFireBuff)], null, "TankFireStationaryBlockFireBuff",
            icons => icons.stationaryRestrictionIcon),
        new(EBuffTypeId.SpecificAngleReload, [typeof(TankFireSpecificAngleReloadStatusBuff)], null, "TankFireSpecificAngleReloadStatusBuff",
            icons => icons.specificAngleReloadIcon),
        new(EBuffTypeId.ModuleRepair, [typeof(VehicleModuleAutoRepairBuff), typeof(VehicleModuleManualRepairBuff)], null, "VehicleModuleAutoRepairBuff",
            icons => icons.repairIcon),
        new(EBuffTypeId.CrewSubstitute, [typeof(VehicleModuleCrewSubstituteBuff)], null, "VehicleModuleCrewSubstituteBuff", icons => icons.repairIcon),
        new(EBuffTypeId.Artillery, [], typeof(ArtillerySkillConfig), "ArtillerySupport", icons => icons.artillerySkillIcon)
    ];

    private static readonly Dictionary<EBuffTypeId, BuffTypeDescriptor> IdMap = Registry.ToDictionary(static kind => kind.TypeId);

    /// <summary>
    /// Flattens each row into pairs of class and kind, with buffs and skill settings in the same
    /// map. OfType drops the null of rows without skill settings. ModuleRepair thus gives two
    /// entries, Artillery one.
    /// </summary>
    private static readonly Dictionary<Type, EBuffTypeId> TypeMap = Registry
        .SelectMany(static kind => kind.CasterTypes.Append(kind.SkillConfigType).OfType<Type>(), static (kind, type) => (type, kind.TypeId))
        .ToDictionary();

    public static EBuffTypeId Classify(IBuffCaster? caster) => caster is IBuffTypeIdProvider standIn ? standIn.BuffTypeId : KindOf(caster);

    public static EBuffTypeId ClassifySkill(AbstractSkillConfig? config) => KindOf(config);

    /// <summary>The skill behind a buff, or null.</summary>
    public static AbstractSkillConfig? ResolveSkillConfig(IBuffCaster? caster) => (caster as CrewSkillBuff)?.GetCrewSkillConfig();

    /// <summary>
    /// The cast also accepts classes derived from T, unlike the exact match by which kinds are
    /// found.
    /// </summary>
    public static bool TryResolveSkillConfig<T>(IBuffCaster? caster, [NotNullWhen(true)] out T? config) where T : AbstractSkillConfig =>
        (config = ResolveSkillConfig(caster) as T) is not null;

    /// <summary>Returns what a replay needs to show the buff. False for buffs of unknown kinds.</summary>
    public static bool TryGetPresentationState(IBuffCaster? caster, out EBuffTypeId typeId, out uint durationMs)
    {
        typeId = Classify(caster);
        // A known buff without a finite duration gives 0 as well, so only the return value tells
        // whether the kind is known. Fractions of a millisecond are cut off: 2.5 seconds give
        // 2500.
        durationMs = typeId == EBuffTypeId.Unknown ? 0 : GetFiniteDurationMs(caster);
        return typeId != EBuffTypeId.Unknown;
    }

    /// <summary>The remaining time; 0 if the buff does not expire.</summary>
    public static uint GetFiniteDurationMs(IBuffCaster? caster) =>
        caster is IDurationBuffCaster { Duration: > 0 and <= uint.MaxValue / 1000f } timed ? (uint)(timed.Duration * 1000) : 0;

    public static string ResolveDisplayName(EBuffTypeId typeId) => IdMap.TryGetValue(typeId, out BuffTypeDescriptor? kind) ? LocalizationManager.Get(kind.NameKey) : "";

    /// <summary>
    /// The icon is chosen by a function at each call, so the table can be built without reading the
    /// icon settings.
    /// </summary>
    public static Texture? ResolveIcon(EBuffTypeId typeId) => IdMap.GetValueOrDefault(typeId)?.Icon(GameRoot.GlobalCoreConfig.builtInIconConfig);

    private static EBuffTypeId KindOf(object? thing) => thing is null ? EBuffTypeId.Unknown : TypeMap.GetValueOrDefault(thing.GetType());

    private sealed record BuffTypeDescriptor(EBuffTypeId TypeId, Type[] CasterTypes, Type? SkillConfigType, string NameKey, Func<BuiltInIconConfig, Texture?> Icon);
}
