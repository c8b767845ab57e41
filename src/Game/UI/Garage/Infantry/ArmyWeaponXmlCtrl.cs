/*
 * Opens the preset screen and hands it the soldier to edit. Open stores the soldier in a static
 * field and asks the UI manager for the panel; on activation the controller adds
 * ArmyWeaponSelectComponent, which reads that field. TypeText serves the component's cards, rows
 * and details.
 */
using Avalonia.Controls;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>Screen for editing the weapon presets of soldiers.</summary>
public sealed class ArmyWeaponXmlCtrl : UIGameComponent
{
    /// <summary>
    /// Carries the soldier to the component, since the UI manager is given only the panel's enum
    /// value. It keeps its value after closing, until the next Open.
    /// </summary>
    public static SoliderInfo? soldierInfo;

    public static void Open(SoliderInfo? soldier)
    {
        // Must be set before the panel is shown, because the component reads it while activating.
        soldierInfo = soldier;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.ARMY_WEAPON_PANEL);
    }

    /// <summary>Translated type of a weapon; empty for null.</summary>
    public static string TypeText(WeaponInfo? weapon) => weapon is null ? "" : LocalizationManager.Get($"WeaponType_{weapon.weaponType}");

    public override string GetLoadPath() => "armyweapon_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(ArmyWeaponPanel_ViewBinding);

    public override void OnActivate()
    {
        // Evaluated once per activation: the class is set when the screen is opened from outside
        // the garage.
        ViewResource.root.Classes.Set("g-solid", !GarageManager.Instance.inGarage.Get());
        AddChild<ArmyWeaponSelectComponent>();
    }
}

public sealed class ArmyWeaponPanel_ViewBinding : UdocUIViewResource
{
    public TextBlock SoldierNameLabel = null!;
    public Button CloseButton = null!, AddPresetButton = null!, RenamePresetButton = null!, DeletePresetButton = null!;
    public VirtualizedList PresetList = null!, WeaponPickList = null!;
    public Control PrimarySlotCard = null!, SecondarySlotCard = null!;
    public Icon PrimarySlotIcon = null!, SecondarySlotIcon = null!;
    public TextBlock PrimarySlotName = null!, PrimarySlotType = null!, PrimarySlotRank = null!, PrimarySlotWarning = null!;
    public TextBlock SecondarySlotName = null!, SecondarySlotType = null!, SecondarySlotRank = null!, SecondarySlotWarning = null!;
    public TextBlock DetailTypeValue = null!, DetailRofValue = null!, DetailMagValue = null!, DetailRankValue = null!;
}
