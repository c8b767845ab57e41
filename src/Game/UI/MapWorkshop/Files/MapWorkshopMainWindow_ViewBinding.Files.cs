/*
 * Holds the controls of the file menu and its dialogs for MapWorkshopFileUIComponent. They must be
 * assigned before its OnActivate runs, as "null!" merely quiets the compiler.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

// The file menu, and the dialogs that save, load and delete maps.
public sealed partial class MapWorkshopMainWindow_ViewBinding
{
    public TextBlock TitleLabel = null!;
    public Button FileButton = null!, ExitButton = null!;

    /// <summary>
    /// The overlay is the area in which FileMenu is positioned, and a press directly on it closes
    /// the menu.
    /// </summary>
    public Control FileMenuOverlay = null!, FileMenu = null!;
    public Button FileSaveButton = null!, FileLoadButton = null!, FileExportButton = null!, FileSceneSettingsButton = null!, FileExitButton = null!;

    public Control SaveDialog = null!;
    public TextField SaveNameField = null!;
    public Button SaveCancelButton = null!, SaveConfirmButton = null!;

    /// <summary>
    /// LoadEmpty is visible just while there are no saved maps.
    /// </summary>
    public Control LoadDialog = null!, LoadEmpty = null!;
    public Button LoadCloseButton = null!;
    public VirtualizedList LoadMapList = null!;

    public Control DeleteConfirmDialog = null!;
    public TextBlock DeleteConfirmText = null!;
    public Button DeleteCancelButton = null!, DeleteConfirmButton = null!;
}
