using Avalonia.Controls;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

// The entries of the menu.
public sealed partial class GarageMenuXmlComponent
{
    /// <summary>In the order in which they stand, after the ammunition.</summary>
    private GarageAction[] Actions() =>
    [
        // Loadout.
        new("equipment", "Equipment", "IconEquipment", IsGround, EquipmentXmlCtrl.Open),
        new("sight", "UserSight", "IconSight", IsGround, unit => SightPickerPopup.Show((Panel)view.root, unit.VehicleInfo!)),

        // Insight.
        new("inspect_armor", "ArmorTitle", "IconShield", IsMachine, static unit => ArmorInspectService.Begin(unit, GarageManager.Instance.GetBaseCamera())),
        new("data", "VehicleData", "IconData", IsMachine, VehicleDataInfoUtil.ShowDetailedVehicleInfo),

        // Soldiers.
        new("weapon_preset", "WeaponPreset", "IconEquipment", IsSoldier, static unit => ArmyWeaponXmlCtrl.Open(((ArmyInitSystem)unit).soliderInfo)),
        new("weapon_slot", "WeaponSlotEditor", "IconAim", IsSoldier, static unit => GameModeManager.Instance.StartGameMode(new ArmyWeaponSlotGameMode((ArmyInitSystem)unit))),

        // Appearance.
        new("camouflage", "Camouflage", "IconPaint", IsMachine, static _ => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.CAMOUFLAGE_PANEL), IsAppearance: true),
        new("decal", "Decal", "IconDecal", IsMachine, static unit => GameModeManager.Instance.StartGameMode(new DecalGameMode(unit)), IsAppearance: true),
        new("gun_mark", "GunMark", "IconRings", IsGround, static _ => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GUN_MARK_PANEL), IsAppearance: true)
    ];

    private static bool IsGround(VehicleInfo vehicle) => vehicle.type == VehicleInfo.Type.Ground;
    private static bool IsSoldier(VehicleInfo vehicle) => vehicle is SoliderInfo;
    private static bool IsMachine(VehicleInfo vehicle) => vehicle.type != VehicleInfo.Type.Army;

    /// <param name="TrackName">What reports call it. Its button has it as its tag.</param>
    /// <param name="Glyph">One of the theme.</param>
    /// <param name="Suits">Whether a vehicle has this entry.</param>
    /// <param name="Open">Gets the unit in the garage, which is whole.</param>
    /// <param name="IsAppearance">It stands apart, and is not there for vehicles that must keep their looks.</param>
    private sealed record GarageAction(
        string TrackName, string TextKey, string Glyph, Func<VehicleInfo, bool> Suits, Action<BaseInitSystem> Open, bool IsAppearance = false);
}
