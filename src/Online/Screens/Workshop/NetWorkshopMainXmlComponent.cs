namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>The frame of the workshop's window, with the tabs for the list of packages and for downloads.</summary>
public sealed class NetWorkshopMainXmlComponent : NetWorkshopXmlComponent
{
    /// <summary>True when the screen is created during the start of the game: then only prompts and progress are shown.</summary>
    private bool _isPreCreated;
    private bool _isOpen;

    public override void OnActivate()
    {
        _isPreCreated = true;
        _isOpen = false;
        SetActiveTab(0);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.BrowseTabButton.Click += (_, _) => SetActiveTab(0);
        view.DownloadTabButton.Click += (_, _) => SetActiveTab(1);
        view.ModHubButton.Click += (_, _) => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_HUB);
        view.CloseButton.Click += (_, _) =>
        {
            Close();
            ctrl.GoBack();
        };
        Listen<ShowWorkshopDownloadListEvent>(ShowDownloads);
        Listen<NetworkRoomJoinedEvent>(OnRoomJoined);
    }

    public override void OnShown()
    {
        if (_isPreCreated)
        {
            _isPreCreated = false;
            return;
        }

        Open();
        Service.Remote.CheckUpgrades();
        Service.Remote.CheckBlocks();
    }

    private void Open() => view.Overlay.IsVisible = _isOpen = true;

    private void SetActiveTab(int index)
    {
        view.BrowseTabButton.Classes.Set("g-selected", index == 0);
        view.DownloadTabButton.Classes.Set("g-selected", index == 1);
        view.BrowseView.IsVisible = index == 0;
        view.DownloadView.IsVisible = index == 1;
    }

    private void OnRoomJoined(NetworkRoomJoinedEvent joined)
    {
        ctrl.CameFrom = null;
        if (_isOpen)
            Close();
    }

    private void ShowDownloads(ShowWorkshopDownloadListEvent show)
    {
        view.BrowseTabButton.IsVisible = _isOpen;   // if the workshop was not open, show only the downloads
        Open();
        SetActiveTab(1);
    }

    private void Close()
    {
        view.Overlay.IsVisible = _isOpen = false;
        view.BrowseTabButton.IsVisible = true;
        SetActiveTab(0);
        WorkshopKcpClientManager.Instance.DisConnect();
        RemoteImageCache.Default.ClearUnused();
    }
}
