/*
 * Declares the photo mode screen for the UI framework: its layout, order, band and view type.
 * Activation adds PhotoModePanelComponent, which holds the behaviour and works on the controls
 * listed in the view class.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen of photo mode.</summary>
public sealed class PhotoModePanelCtrl : UIGameComponent
{
    public override string GetLoadPath() => "photomodepanel_ui.udoc";
    public override int GetUIOrder() => 3;
    public override Type GetViewType() => typeof(PhotoModePanel_ViewBinding);
    public override UiBand? GetPanelSettings() => UiBand.Battle;
    public override void OnActivate() => AddChild<PhotoModePanelComponent>();
}

/// <summary>
/// The fields start as null and must be filled before PhotoModePanelComponent.OnActivate, which
/// passes them to the overlay and adds click handlers without checking them.
/// </summary>
public sealed class PhotoModePanel_ViewBinding : UdocUIViewResource
{
    public Control PhotoClickView = null!;
    public Control PhotoSceneView = null!;
    public Panel PhotoMobileCameraCluster = null!;
    public Toggle PhotoMobileModeToggle = null!;
    public Panel PhotoCameraTuneCard = null!;
    public Button PhotoCameraTuneButton = null!;
    public Panel PhotoKeys = null!;
    public Button PhotoExitButton = null!;
    public Button PhotoShutterButton = null!;
    public Control PhotoFocusMarker = null!;
    public Control PhotoPreviewOverlay = null!;
    public Icon PhotoPreviewImage = null!;
    public Button PhotoPreviewSaveButton = null!;
    public Button PhotoPreviewCancelButton = null!;
}
