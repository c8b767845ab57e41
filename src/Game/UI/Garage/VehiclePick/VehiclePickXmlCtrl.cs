/*
 * Builds the vehicle selection screen from child components that share this controller and one
 * view binding. The children find each other through their entity: the card list raises
 * OnVehicleSelected, and the detail, sight and convergence components react, each keeping its own
 * reference to the selection. Show passes its arguments to VehiclePickPanelComponent, which also
 * handles the confirm, close and observer buttons.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The screen in which the player chooses a vehicle during a battle.</summary>
public sealed class VehiclePickXmlCtrl : UIGameComponent, IVehiclePickScreen
{
    /// <summary>
    /// Assigned in OnActivate, so Show must not be called before activation.
    /// </summary>
    private VehiclePickPanelComponent _panel = null!;

    public override string GetLoadPath() => "vehiclepick_ui.udoc";
    public override int GetUIOrder() => 31;
    public override Type GetViewType() => typeof(VehiclePickPanel_ViewBinding);
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public void Show(bool isForcePick, List<VehicleInfo>? vehicleList) => _panel.Show(isForcePick, vehicleList);

    public override void OnActivate()
    {
        // The detail, sight and convergence components fetch the card list in AddListeners without
        // a null check, so it must be attached by then.
        AddChild<VehiclePickCardListComponent>();
        AddChild<VehiclePickBotUsageComponent>();
        AddChild<VehiclePickDetailComponent>();
        AddChild<VehiclePickWeaponComponent>();
        AddChild<VehiclePickSightComponent>();
        AddChild<VehiclePickBattleInfoComponent>();
        AddChild<VehiclePickBattleLogComponent>();
        AddChild<VehiclePickConvergenceComponent>();
        _panel = AddChild<VehiclePickPanelComponent>();
    }

    public override void AddListeners() => MouseLockManager.Instance.AddUnLock(this);

    public override void RemoveListeners()
    {
        // The manager may already be gone when the screen is torn down, and Instance is then left
        // alone.
        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
    }
}

/// <summary>A part of the vehicle selection screen.</summary>
public abstract class VehiclePickXmlComponentBase : UIChildComponent<VehiclePickXmlCtrl, VehiclePickPanel_ViewBinding>;

/// <summary>
/// Typed access to the controls of the layout that VehiclePickXmlCtrl loads. The null! initialisers
/// only satisfy the compiler, so no field may be used before the view is bound.
/// </summary>
public sealed class VehiclePickPanel_ViewBinding : UdocUIViewResource
{
    public VirtualizedList VPCardList = null!;
    public Icon VPVehiclePicture = null!;
    public TextBlock VPVehicleNameLabel = null!;
    public TextBlock VPVehicleDescLabel = null!;
    public TextBlock VPBundleInfoLabel = null!;
    public Panel VPShellList = null!;
    /// <summary>
    /// VPShellSection and VPWeaponSection alternate: a soldier shows the weapons, other vehicles
    /// the shells.
    /// </summary>
    public Control VPShellSection = null!, VPWeaponSection = null!, VPPrimaryWeaponCard = null!, VPSecondaryWeaponCard = null!;
    public Panel VPWeaponPresetBar = null!;
    public Button VPWeaponEditButton = null!;
    public Icon VPPrimaryWeaponIcon = null!, VPSecondaryWeaponIcon = null!;
    public TextBlock VPPrimaryWeaponName = null!, VPPrimaryWeaponType = null!, VPSecondaryWeaponName = null!, VPSecondaryWeaponType = null!;
    /// <summary>
    /// Hidden at each selection, and shown again once an aircraft's distance has loaded.
    /// </summary>
    public Control VPConvergenceSection = null!;
    public Dropdown VPConvergenceField = null!;
    public Panel VPCollectionBar = null!;
    public Button VPSightButton = null!;
    public TextBlock VPSightNameLabel = null!;
    public Button VPCommanderButton = null!;
    public Icon VPCommanderIcon = null!;
    public TextBlock VPCommanderName = null!;
    public Panel VPMap = null!;
    public SliderField VPMapZoomSlider = null!;
    public Control VPSpawnZoneHint = null!;
    /// <summary>
    /// Visible while VehiclePickPanelComponent cleans the memory, with VPCleanMemoryButton disabled
    /// meanwhile.
    /// </summary>
    public Control VPCleaningOverlay = null!;
    public Control VPBotUsageOption = null!;
    public Toggle VPBotUsageToggle = null!;
    public TextBlock VPBotUsageLabel = null!;
    public TextBlock VPModeNameLabel = null!;
    public TextBlock VPModeDescriptionLabel = null!;
    public TextBlock VPDamageModeLabel = null!;
    public Panel VPModeSettingsContainer = null!;
    public TextBlock VPMapNameLabel = null!;
    public Panel VPBattleLogContainer = null!;
    public Button VPCloseButton = null!;
    public Button VPObserverButton = null!;
    public Button VPConfirmButton = null!;
    public Button VPCleanMemoryButton = null!;
}
