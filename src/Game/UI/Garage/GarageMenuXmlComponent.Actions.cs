using Avalonia.Controls;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

// The entries of the menu.
public sealed partial class GarageMenuXmlComponent
{
    /// <summary>The actions of the menu in display order, after the ammunition.</summary>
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

    /// <param name="TrackName">Name in usage reports, and tag of the button.</param>
    /// <param name="Glyph">Name of a glyph in the theme.</param>
    /// <param name="Suits">Whether a vehicle has this entry.</param>
    /// <param name="Open">Called with the fully loaded unit in the garage.</param>
    /// <param name="IsAppearance">Shown in a separate group, and hidden for vehicles whose appearance is fixed.</param>
    private sealed record GarageAction(
        string TrackName, string TextKey, string Glyph, Func<VehicleInfo, bool> Suits, Action<BaseInitSystem> Open, bool IsAppearance = false);
}
