/*
 * Switches the upgrade bar between hidden, version info and download progress. The dismiss button
 * and the version and state events go through SetState, which derives the visibility of the bar
 * and its two sections from one value, so the sections never show together. Progress events only
 * fill in the bar and its text; they do not open it.
 */
namespace Vantrel.Core;

/// <summary>Bar for updates of the game: new version, and progress of the download. Driven by events that nothing in the game raises.</summary>
public sealed class GameMainUpgradeUIComponent : GameMainUIComponent
{
    public override void OnActivate()
    {
        view.dismissUpgrade.Click += (_, _) => SetState(EUpgradeState.None);
        SetState(EUpgradeState.None);
    }

    public override void AddListeners()
    {
        Listen<GameMainCheckVersionEvent>(OnCheckVersion);
        Listen<GameMainDownloadStateEvent>(OnDownloadState);
        Listen<GameMainDownloadProgressEvent>(OnDownloadProgress);
    }

    private void OnCheckVersion(GameMainCheckVersionEvent newest)
    {
        SetState(EUpgradeState.Info);
        view.upgradeVersion.Text = newest.Version;
    }

    private void OnDownloadState(GameMainDownloadStateEvent download) => SetState(download.UpgradeState);

    private void OnDownloadProgress(GameMainDownloadProgressEvent download) => (view.upgradeFill.Value, view.upgradeProgress.Text) = (download.Progress, download.Info);

    private void SetState(EUpgradeState state)
    {
        view.upgradeBar.IsVisible = state != EUpgradeState.None;
        view.upgradeInfo.IsVisible = state == EUpgradeState.Info;
        view.upgradeDownloading.IsVisible = state == EUpgradeState.Downloading;
        // Drops the old text, so that the next download does not open with it.
        if (state != EUpgradeState.Downloading)
            view.upgradeProgress.Text = "";
    }
}
