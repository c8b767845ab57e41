namespace Vantrel.Core;

/// <summary>Takes the player from the login screen into the game: it gets all content ready behind the loading screen.</summary>
public abstract class AbstractStartUp : SceneComponent
{
    /// <summary>Content ends up in many managers, whose own loads may still be on their way; they begin within so many frames.</summary>
    private const int FramesToSettle = 10;

    private bool _isLoading;

    /// <summary>All content is there: the garage and battles can begin.</summary>
    public static bool IsRuntimeLoaded { get; private set; }

    protected override void OnCreated() => IsRuntimeLoaded = false;

    protected override void OnFirstFrame()
    {
        VtrEventManager.AddListener<LoginEvent>(OnHandleLoginEvent);
        VtrEventManager.AddListener<LoginSkipEvent>(OnHandleLoginSkipEvent);
        VtrEventManager.AddListener<LoginPlayEvent>(OnHandleLoginPlayEvent);
        OnAsyncStart();
    }

    protected override void OnRemoved()
    {
        VtrEventManager.RemoveListener<LoginEvent>(OnHandleLoginEvent);
        VtrEventManager.RemoveListener<LoginSkipEvent>(OnHandleLoginSkipEvent);
        VtrEventManager.RemoveListener<LoginPlayEvent>(OnHandleLoginPlayEvent);
    }

    /// <summary>Shows the first screen that the player can use.</summary>
    protected abstract void OnAsyncStart();

    /// <summary>The player has to hear of it, and to choose again how to go on.</summary>
    protected abstract void OnLoadRuntimeFailed(string reason);

    private void OnHandleLoginEvent(LoginEvent login) => LoadRuntimeAsync().Forget("Loading the game");
    private void OnHandleLoginSkipEvent(LoginSkipEvent skip) => LoadRuntimeAsync().Forget("Loading the game");
    private static void OnHandleLoginPlayEvent(LoginPlayEvent play) => GarageManager.Instance.AsyncEnterGarage().Forget("Entering the garage");

    private async Task LoadRuntimeAsync()
    {
        // The player may press the button twice.
        if (_isLoading)
            return;

        _isLoading = true;
        UDocUIManager.Instance.ShowGameComponentUI<LoadingXmlCtrl>(UDocUIEnum.LOADING_PANEL, screen => screen.ShowBackground = false);
        AssetLoadConcurrencyPolicy.Instance.AddHighSpeedTask(this);
        try
        {
            await AssetBundleManager.RunInitialScanAsync();
            await Frame.Until(() => ConfManager.Instance.isThreadComplete, Object.Token);
            await GameRoot.PostEntryGame();
            for (int i = 0; i < FramesToSettle; i++)
                await Frame.Next(Object.Token);
            await Frame.Until(() => !AssetBundleManager.IsLoadingAB(), Object.Token);
            CommonDataManager.Instance.ApplySettings();
            IsRuntimeLoaded = true;
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            ResourceLog.Error($"Failed to unpack assets because {e.Message} @ {e.StackTrace}");
            OnLoadRuntimeFailed(e.Message);
        }
        finally
        {
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.LOADING_PANEL);
            AssetLoadConcurrencyPolicy.Instance.RemoveHighSpeedTask(this);
            _isLoading = false;
        }
    }
}
