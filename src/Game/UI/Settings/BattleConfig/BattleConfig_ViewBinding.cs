/*
 * Gives the form and its components typed access to the elements of the view they share.
 * BattleConfigCtrl names this type in GetViewType and casts its view resource to it in OnActivate,
 * and the components use it through their view member. The fields must be filled before
 * OnActivate, where the components attach their handlers.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

public sealed class BattleConfig_ViewBinding : UdocUIViewResource
{
    public Control Header = null!;
    public TextBlock HeaderTitle = null!;
    public Button ExitButton = null!;
    public Button ConfirmButton = null!;
    /// <summary>
    /// Shows the message of the error check or, if there is none, that of the warning check; hidden
    /// without either.
    /// </summary>
    public TextBlock ObstacleLabel = null!;
    public Control Sidebar = null!;
    public Panel SidebarNav = null!;
    public ScrollViewer ContentScroll = null!;
    /// <summary>
    /// After ClearOptions this is the parent of both boxes and rows, until AddSection begins a
    /// card.
    /// </summary>
    public Panel ContentContainer = null!;

    public Control BanPickRoot = null!;
    public Button BanPickBackButton = null!;
    public TextBlock BanPickTitleLabel = null!;
    public Button BanPickEditButton = null!;
    public Button BanPickSaveButton = null!;
    public TextBlock BanPickCurrentLabel = null!;
    public VirtualizedList BanPickGrid = null!;
    public TextBlock BanPickEmptyHintLabel = null!;
    public TextBlock BanPickSavedLabel = null!;
    public VirtualizedList BanPickSavedList = null!;
    public TextBlock BanPickNoSavesLabel = null!;

    /// <summary>
    /// The queue page hands this to the form as its Root.
    /// </summary>
    public Control QueueRoot = null!;
    public Button QueueBackButton = null!;
    public TextBlock QueueTitleLabel = null!;
    public TextField QueueFilterField = null!;
    public Button QueueCreateButton = null!;
    public VirtualizedList QueueScrollList = null!;
    public TextBlock QueueEmptyHintLabel = null!;

    public Control VehiclePickerRoot = null!;
    public Button VehiclePickerBackButton = null!;
    public TextBlock VehiclePickerTitleLabel = null!;
    public Button VehiclePickerSelectAllButton = null!;
    public Button VehiclePickerSelectNoneButton = null!;
    public Button VehiclePickerSelectInverseButton = null!;
    public TextField VehiclePickerSearchField = null!;
    public Dropdown VehiclePickerRankField = null!;
    public Panel VehiclePickerNationBar = null!;
    public Panel VehiclePickerCollectionBar = null!;
    public VirtualizedList VehiclePickerGrid = null!;
    public TextBlock VehiclePickerEmptyHintLabel = null!;

    /// <summary>
    /// Its visibility is what opens and closes the dialog.
    /// </summary>
    public Control DialogOverlay = null!;
    public TextBlock DialogTitle = null!;
    public Panel DialogContent = null!;
    public Button DialogCancelButton = null!;
    public Button DialogConfirmButton = null!;
}
