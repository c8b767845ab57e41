namespace Vantrel.Core;

/// <summary>Fills the loading screen: what is being loaded, the newest line of the log, tips.</summary>
public sealed class LoadingXmlComponent : UIChildComponent<LoadingXmlCtrl, LoadingPanel_ViewBinding>, IUpdatable
{
    private Spinner _spinner = null!;
    private AdviceLine _advice = null!;
    private ProgressLoadingDetail? _detail;
    private string? _pendingLogText;

    /// <summary>Whether technical texts are visible. The supervised edition shows none.</summary>
    private static bool ShowsDetails => !GameDataManager.isSupervisedVersion;

    public void SetSceneLoadStatus(string text) => view.StatusLabel.Text = text;

    public override void OnActivate()
    {
        view.Background.Source = StartPicture.Bitmap;
        _spinner = new Spinner(view.Spinner);
        _advice = new AdviceLine(view.AdviceLabel);
        Reset();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<ProgressLoadingEvent>(OnProgress);
        Listen<ProgressLoadingShowBackgroundEvent>(OnToggle);
        Listen(() => GameLog.OnLogReceived += OnLog, () => GameLog.OnLogReceived -= OnLog);
    }

    public override void OnShown()
    {
        view.Background.IsVisible = view.BackgroundOverlay.IsVisible = ctrl.ShowBackground;
        Reset();
    }

    public void Update(float dt)
    {
        _spinner.Update();
        _advice.Update();
        if (!ShowsDetails)
            return;

        // Read the text in each frame: the loader updates the same object for every file.
        view.DetailLabel.Text = _detail?.Detail ?? "";
        if (Interlocked.Exchange(ref _pendingLogText, null) is { } text)
            view.LogLabel.Text = text;
    }

    private void Reset()
    {
        view.StatusLabel.Text = LocalizationManager.Get("PrepareAssets");
        view.DetailLabel.Text = "";
        view.AdviceLabel.Text = "";
        view.LogLabel.Text = "";
        _detail = null;
        _advice.Reset();
    }

    private void OnProgress(ProgressLoadingEvent progress)
    {
        string step = LocalizationManager.Format("LoadinRes", LocalizationManager.Get(progress.Information));
        double fraction = progress.MaxLoadCount == 0 ? 0 : progress.CurrentLoadIndex / (double)progress.MaxLoadCount;
        view.StatusLabel.Text = $"{step} {Math.Round(fraction * 100)}%";
        _detail = progress.Detail;
    }

    private void OnToggle(ProgressLoadingShowBackgroundEvent toggle) => view.Root.IsVisible = toggle.ShowBackground;

    /// <summary>Called on any thread. Keeps only the newest line of a frame.</summary>
    private void OnLog(LogEntry entry) => Volatile.Write(ref _pendingLogText, $"[{entry.Level}] {entry.Message}");
}
