/*
 * Declares the grip editor's panel and the view fields it works with. The controller supplies the
 * layout, the order and the view type, and adds ArmyWeaponSlotPanelComponent, which does the
 * editing.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The panel of <see cref="ArmyWeaponSlotGameMode"/>, which opens and closes it.</summary>
public sealed class ArmyWeaponSlotPanelCtrl : UIGameComponent
{
    public override string GetLoadPath() => "armyweaponslotpanel_ui.udoc";
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(ArmyWeaponSlotPanel_ViewBinding);

    public override void OnActivate() => AddChild<ArmyWeaponSlotPanelComponent>();
}

public sealed class ArmyWeaponSlotPanel_ViewBinding : UdocUIViewResource
{
    public TextBlock SlotWeaponNameLabel = null!, SlotSpaceLabel = null!;
    /// <summary>
    /// The tags show which scopes hold an override for this weapon. The rotation row is hidden for
    /// handles that can only be moved.
    /// </summary>
    public Control SlotOverrideCharacterTag = null!, SlotOverrideUniversalTag = null!, SlotRotationRow = null!;
    public Button SlotRightHandButton = null!, SlotRightElbowButton = null!, SlotLeftHandButton = null!, SlotLeftElbowButton = null!, SlotWeaponButton = null!;
    /// <summary>
    /// Each three fields form one vector in X, Y, Z order: the offset of the active handle, and its
    /// Euler angles in degrees.
    /// </summary>
    public FloatField SlotPosXField = null!, SlotPosYField = null!, SlotPosZField = null!, SlotRotXField = null!, SlotRotYField = null!, SlotRotZField = null!;
    public Button SlotScopeCharacterButton = null!, SlotScopeUniversalButton = null!;
    public Button SlotResetButton = null!, SlotCopyButton = null!, SlotExportButton = null!, SlotSaveButton = null!;
    public Button SlotUndoButton = null!, SlotRedoButton = null!, SlotFocusButton = null!, SlotExitButton = null!;
    public Button SlotMoveButton = null!, SlotRotateButton = null!, SlotSpaceButton = null!;
    public VirtualizedList SlotWeaponList = null!;
    /// <summary>
    /// The camera cluster is an empty host, into which the component clones a shared template.
    /// </summary>
    public Panel SlotSceneView = null!, SlotMobileCameraCluster = null!;
    public Toggle SlotMobileModeToggle = null!;
}
