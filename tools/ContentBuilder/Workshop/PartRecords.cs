/*
 * Fills the data records of a vehicle's parts. Hull, Turret and Gun each copy the numbers that
 * belong to their kind, then pass the record to Describe for identity, names, rank and hit points.
 * The shares they pass split the vehicle's health: 0.5 for the hull, 0.3 for the turret and 0.2
 * for the guns together.
 */
using System.IO.Hashing;
using System.Text;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Describes hull, turret and gun of a vehicle as parts from which players build their own vehicles.</summary>
public static class PartRecords
{
    /// <summary>Designs refer to parts by GUID, so it is derived from a name that never changes.</summary>
    public static string GuidOf(string part) => new Guid(XxHash128.Hash(Encoding.UTF8.GetBytes($"tarnhold part {part}"))).ToString();

    public static DIYHullData Hull(VehicleFile file, VehicleTextData numbers, Vector3[] slots) => Describe(new DIYHullData
    {
        tankControllerParameter = numbers.PTCParameter,
        ShipControllerParameter = numbers.ShipControllerParameter,
        PassiveWaterInteractParameter = numbers.PassiveWaterInteractParameter,
        LuaVehicleControllerParameter = numbers.LuaVehicleControllerParameter,
        MechParameter = numbers.MechParameter,
        isEngineSmokeHidden = numbers.isEngineSmokeHidden,
        isOverrideCameraDistance = numbers.PSParameter.isOverrideCameraDistance,
        overrideCameraDistance = numbers.PSParameter.overrideCameraDistance,
        paint = numbers.paint,
        slotInfos = [.. slots.Select(static at => new DIYSlotInfo { position = at })]
    }, file, "hull", share: 0.5f);

    public static DIYTurretData Turret(VehicleFile file, VehicleTextData numbers, Vector3[] slots) => Describe(new DIYTurretData
    {
        viewRange = numbers.PSParameter.viewRange,
        turretParameter = numbers.MTParameter,
        slotInfos = [.. slots.Select(static at => new DIYSlotInfo { position = at, isAttachToGun = true })]
    }, file, "turret", share: 0.3f);

    /// <param name="count">Number of these guns on the vehicle.</param>
    public static DIYGunData Gun(VehicleFile file, VehicleTextData numbers, int count) =>
        Describe(new DIYGunData { TFParameter = numbers.TFParameter }, file, "gun", share: 0.2f / count);

    private static T Describe<T>(T part, VehicleFile file, string kind, float share) where T : DIYBaseData
    {
        part.Name = $"{file.Id}-{kind}";
        // The GUID depends on the vehicle's id and the kind, so renaming either gives the part a
        // new GUID, and designs that hold the old one lose it.
        part.itemGUID = GuidOf($"{file.Id}/{kind}");
        part.weight = file.Rank * 100;
        // English is the main name; the other languages become items, except where their text is
        // empty.
        part.displayName = new LocalizedName(file.Name["EN"])
        {
            items = [.. file.Name.Where(static name => name.Key != "EN" && name.Value is { Length: > 0 })
                .Select(static name => new ItemLocalizedName { lang = VehicleRecords.Choice<ItemLocalizedName.Lang>(name.Key, "name"), localizedName = name.Value })]
        };
        part.description = TextKey.Of($"part_{kind}");
        part.rank = file.Rank;
        // With a health of 1000, the hull gets 500, the turret 300 and each of two guns 100. Each
        // part is rounded alone, so the sum can differ slightly from the whole.
        part.hp = (int)Round(Balance.Health(file.Rank, file.Mass) * share);
        // For hulls, VehiclePartsJob replaces this with a test for gear.
        part.isModuleReady = file.Hover is null;
        return part;
    }
}
