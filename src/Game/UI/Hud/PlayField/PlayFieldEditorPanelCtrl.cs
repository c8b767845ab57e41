/*
 * Declares the editor's screen: its layout, its order and band in the UI, and the type that holds
 * its controls. All behaviour lies in PlayFieldEditorPanelComponent, which OnActivate adds as a
 * child and which reaches the controls through its view. The binding's fields start as null and
 * must be filled before that component is activated, as it uses them at once.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen of the play field editor.</summary>
public sealed class PlayFieldEditorPanelCtrl : UIGameComponent
{
    public override string GetLoadPath() => "playfieldeditorpanel_ui.udoc";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(PlayFieldEditorPanel_ViewBinding);
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate() => AddChild<PlayFieldEditorPanelComponent>();
}

public sealed class PlayFieldEditorPanel_ViewBinding : UdocUIViewResource
{
    // The field and the camera.
    public Control EditorRoot = null!;
    public Control EditorSceneView = null!;
    /// <summary>
    /// Aim markers are built into this layer and projected onto it, so their screen positions are
    /// relative to it.
    /// </summary>
    public Panel EditorWorldLayer = null!;
    public Panel EditorKeys = null!;
    public Panel MobileCameraCluster = null!;
    public Panel CameraTuneCard = null!;
    public Button EditorCameraTuneButton = null!;
    public Toggle EditorMobileModeToggle = null!;

    // The tools.
    public Button EditorSelectButton = null!;
    public Button EditorMoveButton = null!;
    public Button EditorRotateButton = null!;
    public Button EditorSpaceButton = null!;
    public Button EditorPlaceButton = null!;
    public Button EditorFaceButton = null!;
    public Button EditorPauseButton = null!;
    public Button EditorDeleteButton = null!;
    public Button EditorClearButton = null!;
    public Button EditorExitButton = null!;
    public Control EditorSpaceIcon = null!;

    // Vehicle to place.
    public Control EditorPalette = null!;
    public TextBlock EditorVehicleStatusLabel = null!;
    public Button EditorVehiclePickButton = null!;
    public Button EditorVehicleClearButton = null!;
    /// <summary>
    /// Read at the moment of placing, like the toggle below, so a change affects only bots placed
    /// afterwards.
    /// </summary>
    public Toggle EditorEnemyToggle = null!;
    public Toggle EditorAiAttackToggle = null!;

    // The vehicle that is picked.
    public Control EditorSelectedCard = null!;
    public TextBlock EditorSelectedVehicleLabel = null!;
    /// <summary>
    /// Enabled only while a VehicleInitSystem is selected.
    /// </summary>
    public Button EditorFireButton = null!;
    public Button EditorArmorButton = null!;
}
