/*
 * Declares the elements that MapWorkshopShareUIComponent drives: file menu entries, import dialog,
 * paged browse dialog and toast.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

// Sharing of maps.
public sealed partial class MapWorkshopMainWindow_ViewBinding
{
    public Button FileShareExportButton = null!, FileShareImportButton = null!, FileShareBrowseButton = null!, FileShareBrowseUgcButton = null!;

    public Control ShareImportDialog = null!;
    public TextField ShareImportCodeField = null!;
    public Button ShareImportCancelButton = null!, ShareImportConfirmButton = null!;

    /// <summary>
    /// The loading element shows during a request. The empty label shows for an answer with zero
    /// maps, not for a failed request.
    /// </summary>
    public Control ShareBrowseDialog = null!, ShareBrowseLoading = null!, ShareBrowseEmptyLabel = null!;
    public TextField ShareBrowseSearchField = null!;
    public Button ShareBrowseSearchButton = null!, ShareBrowseCloseButton = null!, ShareBrowsePrevButton = null!, ShareBrowseNextButton = null!;
    public VirtualizedList ShareBrowseList = null!;
    public TextBlock ShareBrowsePageLabel = null!;

    public Control Toast = null!;
    public TextBlock ToastText = null!;
}
