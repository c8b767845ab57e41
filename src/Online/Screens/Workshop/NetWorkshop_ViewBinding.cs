/*
 * Holds the controls of the workshop's screen as fields that its components share through view.
 * The class assigns none of them itself: null! only quiets the compiler, so a field must be filled
 * before a component uses it. Several components write to the same screen, so changing a field's
 * type or role can affect more than one of them.
 */
using Avalonia.Controls;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

[StoredName("Vantrel.Core.NetWorkshop_ViewBinding")]
public sealed class NetWorkshop_ViewBinding : UdocUIViewResource
{
    /// <summary>
    /// Its visibility follows _isOpen in the main component. The prompts and the ring are switched
    /// separately.
    /// </summary>
    public Control Overlay = null!;
    /// <summary>
    /// Hidden while the download list was opened without the workshop itself; closing the window
    /// brings it back.
    /// </summary>
    public Button BrowseTabButton = null!;
    public Button DownloadTabButton = null!;
    public Button ModHubButton = null!;
    public Button CloseButton = null!;
    /// <summary>
    /// SetActiveTab shows either this or DownloadView, never both.
    /// </summary>
    public Control BrowseView = null!;
    public Control DownloadView = null!;

    // The list.
    public TextField SearchField = null!;
    public Button SearchButton = null!;
    public Button AllListButton = null!;
    public Button PrevPageButton = null!;
    public TextBlock PageLabel = null!;
    public Button NextPageButton = null!;
    public ScrollViewer ModList = null!;
    public Panel ModGrid = null!;
    public Control ListEmpty = null!;
    public Control ListError = null!;
    public Button ListRetryButton = null!;
    public Control Loading = null!;
    public Ring LoadingSpinner = null!;
    public Button DownloadAllButton = null!;

    // A package's page.
    public Control DetailRoot = null!;
    /// <summary>
    /// Its width, not that of the window, decides whether the page uses the compact layout.
    /// </summary>
    public Control DetailPanel = null!;
    public Button DetailCloseButton = null!;
    public ScrollViewer DetailScrollView = null!;
    /// <summary>
    /// The height is set in code from the width, so a height given in the layout doesn't last.
    /// </summary>
    public Icon DetailHero = null!;
    public Control DetailHeroPlaceholder = null!;
    public Ring DetailHeroSpinner = null!;
    public TextBlock DetailTitleLabel = null!;
    public TextBlock DetailAuthorLabel = null!;
    public Border DetailRateBox = null!;
    public TextBlock DetailRateLabel = null!;
    public TextBlock DetailReviewCountLabel = null!;
    public Panel DetailTags = null!;
    public Control DetailGallerySection = null!;
    public Panel DetailGallery = null!;
    public Control DetailVehiclesSection = null!;
    public Panel DetailVehicles = null!;
    public TextBlock DetailDescLabel = null!;
    public Control DetailVersionsSection = null!;
    public Panel DetailVersions = null!;
    public Control DetailDepsSection = null!;
    public Panel DetailDeps = null!;
    public TextBlock DetailGuidLabel = null!;
    public Button DetailCopyGuidButton = null!;
    public TextBlock DetailUpdatedLabel = null!;
    public Button DetailBrowserButton = null!;
    public Control DetailDownloading = null!;
    public Button DetailSubscribeButton = null!;
    public Button DetailUnsubscribeButton = null!;
    /// <summary>
    /// LoadAsync shows this during a request and hides it before showing either the details or
    /// DetailError.
    /// </summary>
    public Control DetailLoading = null!;
    public Ring DetailLoadingSpinner = null!;
    public Control DetailError = null!;
    public Button DetailRetryButton = null!;

    // Downloads.
    public ProgressBar ProgressFill = null!;
    /// <summary>
    /// Completed downloads out of all entries, paused ones included, unlike the count beside the
    /// ring.
    /// </summary>
    public TextBlock ProgressFileCountLabel = null!;
    public TextBlock ProgressByteLabel = null!;
    public Control DownloadingGroup = null!;
    public TextBlock DownloadingCountLabel = null!;
    /// <summary>
    /// Its rows are refreshed on each tick; those of the paused and completed containers change
    /// only when the lists are rebuilt.
    /// </summary>
    public Panel DownloadingContainer = null!;
    public Control PausedGroup = null!;
    public TextBlock PausedCountLabel = null!;
    public Panel PausedContainer = null!;
    public Control CompletedGroup = null!;
    public TextBlock CompletedCountLabel = null!;
    public Panel CompletedContainer = null!;
    public Control DownloadEmpty = null!;

    // Prompts and progress.
    public Button ExtraFileTop = null!;
    /// <summary>
    /// Its visibility also serves as state: Ask reads it to decide whether a question can be shown
    /// at once. Hiding it without going through ShowNext would leave queued questions waiting until
    /// the next request.
    /// </summary>
    public Control ExtraFileDialog = null!;
    public TextBlock ExtraFileTitle = null!;
    public TextBlock ExtraFileBody = null!;
    public Button ExtraFileAckButton = null!;
    public Button ExtraFileDeclineButton = null!;
    public Control VersionDialog = null!;
    public Button VersionCloseButton = null!;
    public Button MiniProgress = null!;
    /// <summary>
    /// Takes a fraction from 0 to 1, whereas ProgressFill is given values from 0 to 100.
    /// </summary>
    public Ring MiniRing = null!;
    public TextBlock MiniProgressText = null!;
}
