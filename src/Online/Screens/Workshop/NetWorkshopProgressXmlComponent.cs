/*
 * Shows a small ring with the overall download progress, refreshed on each tick straight from the
 * download manager without keeping state of its own. A click sends the event that opens the
 * download list.
 */
namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>The progress ring of downloads, hidden while a game mode runs. A click opens the list of downloads.</summary>
public sealed class NetWorkshopProgressXmlComponent : NetWorkshopXmlComponent, IQuarterTickable
{
    public override void OnActivate()
    {
        view.MiniProgress.IsVisible = false;
        BannerOffsetHelper.Register(view.MiniProgress);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.MiniProgress.Click += (_, _) => VtrEventManager.FastDispatchEvent<ShowWorkshopDownloadListEvent>();
    }

    public override void OnDeactivate()
    {
        // Undoes the registration made in OnActivate; the two calls must stay paired.
        BannerOffsetHelper.Unregister(view.MiniProgress);
        base.OnDeactivate();
    }

    public void QuarterTick(float interval)
    {
        WorkshopHttpDownloadManager downloads = Service.HttpDownloadMgr;
        int running = downloads.Count(WorkshopDownloadState.Downloading), done = downloads.Count(WorkshopDownloadState.Completed);
        view.MiniProgress.IsVisible = running > 0 && !GameModeManager.HasActiveGameMode;
        if (!view.MiniProgress.IsVisible)
            return;

        downloads.GetDownloadProgress(out long downloaded, out long total);
        // The cast avoids integer division, which would give 0 until the end: 3 of 12 MB give
        // 0.25. A total below 1 shows an empty ring.
        view.MiniRing.Amount = total < 1 ? 0 : (double)downloaded / total;
        // Paused downloads are not counted: 2 running and 1 done read as 1/3.
        view.MiniProgressText.Text = $"{done}/{running + done}  {Megabytes(downloaded, "F1")}/{Megabytes(total, "F1")} {Text("mb")}";
    }
}
