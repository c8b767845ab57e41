/*
 * Adds the parts of the overlay on activation and declares the controls they share. The parts
 * derive from GameMainOverlayComponent, which fixes the controller and view types, so GetViewType
 * must keep returning GameMainOverlay_ViewBinding.
 */
using Avalonia.Controls;
using Avalonia.Controls.Shapes;

namespace Vantrel.Core;

/// <summary>
/// Overlay above the main screens that stays open while the game runs. Contains what many screens need: the loading mask, and the save and
/// load panels.
/// </summary>
public sealed class GameMainOverlayXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "gamemainoverlay_ui.udoc";
    public override int GetUIOrder() => 12;
    public override Type GetViewType() => typeof(GameMainOverlay_ViewBinding);

    public override void OnActivate()
    {
        AddChild<GameMainOverlayInputKeyComponent>();
        AddChild<GameMainOverlayLoadingComponent>();
        AddChild<GameMainOverlayLoadSaveComponent>();
        AddChild<GameMainOverlayChannelIndicatorComponent>();
        AddChild<GameMainOverlaySubtitleComponent>();
    }
}

/// <summary>A part of the main overlay.</summary>
public abstract class GameMainOverlayComponent : UIChildComponent<GameMainOverlayXmlCtrl, GameMainOverlay_ViewBinding>;

public sealed class GameMainOverlay_ViewBinding : UdocUIViewResource
{
    /// <summary>
    /// Nothing in this class assigns the fields, and null! only silences the compiler, so they are
    /// usable only after the view is bound.
    /// </summary>
    public Shape ChannelIndicator = null!;
    public Control InputKeyBar = null!;
    public Control InputKeyDragHandle = null!;
    public Panel InputKeyContainer = null!;
    public Control Subtitle = null!;
    public TextBlock SubtitleLabel = null!;

    public Control LoadingMask = null!;
    public Control LoadingSpinner = null!;
    public TextBlock LoadingLabel = null!;
    public TextBlock LoadingWarning = null!;
    public Button ClearPickedVehicleButton = null!;
    /// <summary>
    /// Visible only if the request for the loading mask brought a cancel action.
    /// </summary>
    public Button GiveUpButton = null!;
    /// <summary>
    /// Serves as the backdrop too: a tap on the bar itself closes the panels, as with LoadBar.
    /// </summary>
    public Control SaveBar = null!;
    public TextField SaveNameField = null!;
    public Button SaveButton = null!;
    public Control LoadBar = null!;
    public Button CloseLoadButton = null!;
    public TextField FilterLoadField = null!;
    /// <summary>
    /// Gets its MakeRow and BindRow from GameMainOverlayLoadSaveComponent.OnActivate, before that
    /// component shows rows.
    /// </summary>
    public VirtualizedList LoadList = null!;
}
