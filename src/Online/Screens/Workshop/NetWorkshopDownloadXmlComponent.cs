/*
 * Lists the workshop's downloads in three groups by state and shows a total above them. RefreshAll
 * copies the manager's entries into each group and rebuilds the rows; it runs on activation, when
 * subscriptions change, and when a tick finds that a group's size no longer matches. Otherwise a
 * tick only rebinds the visible running rows, whose numbers change constantly. Each row carries
 * its current entry in Tag, which the button handlers read.
 */
using Avalonia.Controls;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>The lists of running, paused and completed downloads.</summary>
public sealed class NetWorkshopDownloadXmlComponent : NetWorkshopXmlComponent, IQuarterTickable
{
    /// <summary>
    /// One element for each state shown, with its controls and the entries its rows were last built
    /// from. Filled in OnActivate, which has to run before the first tick because QuarterTick reads
    /// element 0.
    /// </summary>
    private (WorkshopDownloadState State, Control Group, TextBlock Count, Panel Container, List<WorkshopDownloadEntry> Entries)[] _groups = [];

    public override void OnActivate()
    {
        // Downloading must stay first: QuarterTick refreshes the progress of element 0 only.
        _groups =
        [
            (WorkshopDownloadState.Downloading, view.DownloadingGroup, view.DownloadingCountLabel, view.DownloadingContainer, []),
            (WorkshopDownloadState.Paused, view.PausedGroup, view.PausedCountLabel, view.PausedContainer, []),
            (WorkshopDownloadState.Completed, view.CompletedGroup, view.CompletedCountLabel, view.CompletedContainer, [])
        ];
        RefreshAll();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<RefreshWorkshopSubscriptionEvent>(_ => RefreshAll());
    }

    public void QuarterTick(float interval)
    {
        // Comparing counts is enough to notice an entry that was added, removed or moved to
        // another state. With 2 rows under Downloading and 1 entry left running, all groups are
        // rebuilt.
        if (Array.Exists(_groups, static group => Service.HttpDownloadMgr.Count(group.State) != group.Entries.Count))
            RefreshAll();
        else
            GridRecycler.RebindVisible(_groups[0].Container, _groups[0].Entries.Count, (row, i) => Bind(row, _groups[0].Entries[i]));
        ShowSum();
    }

    private void RefreshAll()
    {
        foreach (var group in _groups)
        {
            group.Entries.Clear();
            // The group keeps its own copy, so the row indexes used by the recycler stay valid
            // until the next rebuild, even if the manager's list changes.
            group.Entries.AddRange(Service.HttpDownloadMgr.Entries.Where(entry => entry.State == group.State));
            GridRecycler.Populate(group.Container, group.Entries.Count, () => AddRow(group.Container), (row, i) => Bind(row, group.Entries[i]));
            group.Group.IsVisible = group.Entries.Count > 0;
            group.Count.Text = $"{group.Entries.Count}";
        }

        // Looks at the manager's whole list and not at the groups, so the hint appears only when
        // there is no download in any state.
        view.DownloadEmpty.IsVisible = Service.HttpDownloadMgr.Entries.Count == 0;
    }

    /// <summary>
    /// Picks one of three displays: no entries give 0, all completed give a full bar with the sum
    /// of their sizes, and otherwise the manager's byte counts decide. 3 of 12 MB set the bar to
    /// 25. While the total is still below 1, nothing is divided, and the bar and its label keep
    /// their last values.
    /// </summary>
    private void ShowSum()
    {
        WorkshopHttpDownloadManager downloads = Service.HttpDownloadMgr;
        int done = downloads.Count(WorkshopDownloadState.Completed);
        view.ProgressFileCountLabel.Text = $"{done}/{downloads.Entries.Count}";
        downloads.GetDownloadProgress(out long downloaded, out long total);
        if (downloads.Entries.Count == 0)
        {
            view.ProgressFill.Value = 0;
            view.ProgressByteLabel.Text = $"0/0 {Text("mb")}";
        }
        else if (done == downloads.Entries.Count)
        {
            string all = Megabytes(downloads.Entries.Sum(static entry => entry.TotalBytes), "F2");
            view.ProgressFill.Value = 100;
            view.ProgressByteLabel.Text = $"{all}/{all} {Text("mb")}";
        }
        else if (total >= 1)
        {
            view.ProgressFill.Value = 100.0 * downloaded / total;
            view.ProgressByteLabel.Text = $"{Megabytes(downloaded, "F2")}/{Megabytes(total, "F2")} {Text("mb")}";
        }
    }

    private void AddRow(Panel container)
    {
        // The handlers are attached once per row, but rows are bound again to other entries. They
        // therefore ask EntryOf at the moment of the click instead of capturing an entry here.
        Control row = ctrl.GetTemplate("tpl-nws-download-item")!.CloneInto(container);
        row.Part<Button>("download-link-btn").Click += (_, _) => WebViewManager.Instance.OpenURL(EntryOf(row).Url);
        row.Part<Button>("download-pause-btn").Click += (_, _) => TogglePause(EntryOf(row));
        row.Part<Button>("download-delete-btn").Click += (_, _) =>
        {
            string guid = EntryOf(row).FileMeta.Guid;
            PackageActions.AskDelete(guid, NameOf(guid), agreed: null, AliveToken);
        };
    }

    private static void TogglePause(WorkshopDownloadEntry entry)
    {
        // Anything that isn't running is resumed. Completed entries don't get here, because Bind
        // hides their button.
        if (entry.State == WorkshopDownloadState.Downloading)
            Service.HttpDownloadMgr.PauseDownloadUrl(entry.FileMeta.Guid);
        else
            Service.HttpDownloadMgr.ResumeDownloadUrl(entry.FileMeta.Guid);
    }

    /// <summary>
    /// Valid only after Bind has set Tag; on an unbound row the result would be null.
    /// </summary>
    private static WorkshopDownloadEntry EntryOf(Control row) => (WorkshopDownloadEntry)row.Tag!;

    /// <summary>
    /// Sets every part of the row that depends on the entry, whatever its state, since a reused row
    /// still shows the values of its previous entry.
    /// </summary>
    private static void Bind(Control row, WorkshopDownloadEntry entry)
    {
        row.Tag = entry;
        bool isRunning = entry.State == WorkshopDownloadState.Downloading, isDone = entry.State == WorkshopDownloadState.Completed;
        row.Part<TextBlock>("download-name").Text = NameOf(entry.FileMeta.Guid);
        row.Part<TextBlock>("download-guid").Text = entry.FileMeta.Guid;
        // Progress is a fraction and the bar counts to 100: 0.426 sets the bar to 42.6, and the
        // text is rounded to 43%. A paused row shows an empty bar.
        row.Part<ProgressBar>("download-progress-bar").Value = isDone ? 100 : isRunning ? entry.Progress * 100 : 0;
        row.Part<TextBlock>("download-progress-text").Text = isDone ? Text("WorkshopDone") : isRunning ? $"{(int)MathF.Round(entry.Progress * 100)}%" : Text("Paused");
        row.Part<TextBlock>("download-bytes").Text = isRunning ? $"{Megabytes(entry.DownloadedBytes, "F1")}/{Megabytes(entry.TotalBytes, "F1")} {Text("mb")}" : "";
        row.Part<Button>("download-link-btn").IsVisible = isRunning;
        // Also hidden for an entry that has arrived but isn't completed yet; it can still be
        // deleted.
        row.Part<Button>("download-pause-btn").IsVisible = !isDone && !entry.HasArrived;
        row.Part<Button>("download-pause-btn").Content = Text(isRunning ? "Pause" : "Resume");
        row.Part<Button>("download-delete-btn").IsVisible = !isDone;
    }

    /// <summary>
    /// Prefers the name of the cached package, then the one in the subscription record, and falls
    /// back to the guid, so a row always has a caption.
    /// </summary>
    private static string NameOf(string guid)
    {
        if (Service.ModPackageInfoMap.TryGetValue(guid, out ModPackageQueryInfo? known))
            return known.DisplayName;
        return Service.Subs.TryGet(guid, out WorkshopSubscribeInfo? record) ? record.GetDisplayName() : guid;
    }
}
