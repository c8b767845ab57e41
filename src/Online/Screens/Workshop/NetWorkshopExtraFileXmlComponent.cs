/*
 * Queues questions about required packages, interrupted downloads and upgrades, and shows them in
 * one shared dialog. OnActivate resets the state and starts the checks; each result goes through
 * Ask into the queue, and Accept or Decline leads on to ShowNext. Ticks raise the question about
 * interrupted downloads once the workshop has answered, and keep the notice at the top up to date
 * until nothing is missing or pending.
 */
using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>Asks, one after the other, whether to download missing packages, interrupted downloads, and upgrades.</summary>
public sealed class NetWorkshopExtraFileXmlComponent : NetWorkshopXmlComponent, IQuarterTickable
{
    /// <summary>
    /// Both are counted in calls of QuarterTick, not in seconds.
    /// </summary>
    private const int CHECK_INTERVAL_TICKS = 20, TOAST_DURATION_TICKS = 240;

    private readonly Queue<DialogRequest> _dialogQueue = [];
    /// <summary>
    /// The question now in the dialog. It keeps its last value after the dialog closes, so it means
    /// something only while the dialog is visible.
    /// </summary>
    private ExtraFileScenario _currentScenario;
    /// <summary>
    /// The first two are results of the last check and may be up to 20 ticks old. The others make
    /// sure that each question or dismissal happens once per activation.
    /// </summary>
    private bool _isAllInstalled, _hasPendingDownloads, _isResumeDue, _topDismissed, _upgradeDialogEnqueued;
    private int _ticks;

    private enum ExtraFileScenario { ForceInstall = 0, ResumeDownloads = 1, UpgradesAvailable = 2 }

    public override void OnActivate()
    {
        _dialogQueue.Clear();
        _topDismissed = _upgradeDialogEnqueued = false;
        _ticks = 0;
        _isAllInstalled = Service.Remote.CheckAllForceFilesInstalled();
        _isResumeDue = _hasPendingDownloads = Service.Remote.HasPendingDownloads();
        AskForForced(Service.Remote.FindForcedPackages()).Forget("Asking for the packages that everybody must have");
        Service.Remote.CheckUpgrades();
        ShowNext();
        RefreshTop();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.ExtraFileAckButton.Click += (_, _) => Accept();
        view.ExtraFileDeclineButton.Click += (_, _) => Decline();
        view.ExtraFileTop.Click += (_, _) => DismissTop();
        Listen<WorkshopUpgradeAvailableEvent>(OnUpgrades);
    }

    public void QuarterTick(float interval)
    {
        // With nothing missing or pending, the checks stop until the next activation, and the tick
        // counter stands still too.
        if (_isAllInstalled && !_hasPendingDownloads)
            return;

        // Wait until the workshop has answered: without a server, nothing can be downloaded.
        if (_isResumeDue && Service.Remote.HasAnswered)
        {
            // Cleared before asking, otherwise every further tick would queue the same question.
            _isResumeDue = false;
            Ask(new DialogRequest(ExtraFileScenario.ResumeDownloads, "WorkshopResumeTitle", Text("WorkshopResumeBody")));
        }

        // The equality holds on one tick only, the 241st, so the notice goes away by itself after
        // 240 full ticks.
        if (++_ticks == TOAST_DURATION_TICKS + 1)
            DismissTop();
        if (_ticks % CHECK_INTERVAL_TICKS != 0)
            return;

        // Reached on ticks 20, 40, 60 and so on, which keeps the checks of installed packages from
        // running on each tick.
        _isAllInstalled = Service.Remote.CheckAllForceFilesInstalled();
        _hasPendingDownloads = Service.Remote.HasPendingDownloads();
        RefreshTop();
    }

    private void OnUpgrades(WorkshopUpgradeAvailableEvent upgrades)
    {
        if (_upgradeDialogEnqueued || upgrades.FileMetas.Count == 0)
            return;

        _upgradeDialogEnqueued = true;
        Ask(new DialogRequest(ExtraFileScenario.UpgradesAvailable, "WorkshopUpgradeTitle", Text("WorkshopUpgradeBody")));
    }

    /// <summary>
    /// Asks whether to download the required packages. Names each of them, since their scripts can run everywhere in the game.
    /// </summary>
    private async Task AskForForced(List<string> guids)
    {
        if (guids.Count == 0)
            return;

        // Taken before the wait and checked after it, so a late answer with the names can't open a
        // dialog once this token has been cancelled.
        CancellationToken alive = AliveToken;
        await SendWorkshopMessageHelper.FetchNamesAsync(guids);
        if (!alive.IsCancellationRequested)
            Ask(new DialogRequest(ExtraFileScenario.ForceInstall, "ExtraResourceDownloading", $"{LocalizationManager.List(guids.Select(SendWorkshopMessageHelper.NameOf))}\n{Text("PlayAsDownload")}"));
    }

    private void Ask(DialogRequest request)
    {
        _dialogQueue.Enqueue(request);
        // An open dialog is left alone; the new request waits until the player has dealt with
        // those before it.
        if (!view.ExtraFileDialog.IsVisible)
            ShowNext();
    }

    private void ShowNext()
    {
        // One call decides both: with an empty queue the dialog is hidden and request is null,
        // otherwise the oldest request is shown.
        view.ExtraFileDialog.IsVisible = _dialogQueue.TryDequeue(out DialogRequest? request);
        if (request is null)
            return;

        _currentScenario = request.Scenario;
        view.ExtraFileTitle.Text = Text(request.TitleKey);
        view.ExtraFileBody.Text = request.Body;
    }

    private void Accept()
    {
        // Has to run before ShowNext, which overwrites _currentScenario with the next question.
        switch (_currentScenario)
        {
            case ExtraFileScenario.ForceInstall: Service.Remote.CheckForceInstall(); break;
            case ExtraFileScenario.ResumeDownloads: Service.Remote.StartPendingDownloads(); break;
            case ExtraFileScenario.UpgradesAvailable: Service.Remote.ApplyUpgrades(); break;
        }

        ShowNext();
    }

    private void Decline()
    {
        // Ask for confirmation only if packages may be missing: without an upgrade, the installed version still works.
        if (_currentScenario == ExtraFileScenario.UpgradesAvailable)
            ShowNext();
        else
            GameDialog.Ask(Text("ExtraFileDeclineConfirm"), ShowNext, AliveToken);
    }

    private void DismissTop()
    {
        _topDismissed = true;
        RefreshTop();
    }

    /// <summary>
    /// Shown while something is missing or pending, unless dismissed. A dismissal lasts until the
    /// next activation, even if later checks still find missing packages.
    /// </summary>
    private void RefreshTop() => view.ExtraFileTop.IsVisible = (!_isAllInstalled || _hasPendingDownloads) && !_topDismissed;

    private sealed record DialogRequest(ExtraFileScenario Scenario, string TitleKey, string Body);
}
