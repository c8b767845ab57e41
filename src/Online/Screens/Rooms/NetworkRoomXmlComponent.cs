/*
 * Runs the overlay that lists open rooms, from logging in to joining. AsyncOpenRoomList logs in,
 * shows the loading sign and requests the rooms; the answer arrives as an event in HandleRoomList,
 * which fills _roomList. RefreshRoomList derives _filterRoomList from it by search text, toggle
 * and sort order, and the list control then binds its rows by index into that result. Joining from
 * a row goes through OnConnectRoom, which sends the request or first asks for a password.
 * OnActivate must come first, since it sets the controls that the other methods use.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Network.Common;
using Network.Lobby;
using Spinner = Vantrel.Core.Spinner;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>The sort order of rooms.</summary>
public enum RoomFilterType { RoomNumber = 0, ModeType = 1, RankRange = 2, Map = 3 }

/// <summary>The list of open rooms, with search, details and joining.</summary>
public sealed partial class NetworkRoomXmlComponent : NetworkPanelXmlComponent, IUpdatable
{
    private const float SearchDebounceMs = 200, LoadingTimeoutMs = 3000;

    /// <summary>
    /// All rooms of the last answer, before filtering. They are kept when the overlay closes, so a
    /// failed reload can still show them.
    /// </summary>
    private readonly List<(IndexOneRoom Room, OneRoomClientInfo Info)> _roomList = [];

    /// <summary>The rooms that match the filters, in the chosen order.</summary>
    private List<(IndexOneRoom Room, OneRoomClientInfo Info)> _filterRoomList = [];
    private readonly List<Button> _sortChips = [];
    private readonly MapThumbnailBinder _mapThumbBinder = new(maxConcurrentLoads: 4);
    private RoomFilterType _roomFilterType;
    private bool _showInstalledRoom;
    private string _roomFilter = "";
    private UiTimer? _searchDebounce, _loadingTimeout;
    private Control _loadingOverlay = null!;
    private Spinner _spinner = null!;
    private uint _passwordRoom;

    public override void OnActivate()
    {
        _loadingOverlay = view.RoomOverlay.Part<Control>("room-loading");
        _spinner = new Spinner(view.RoomOverlay.Part<Control>("room-loading-spinner"));
        view.RoomList.MakeRow = MakeRoomItem;
        view.RoomList.BindRow = BindRoomItem;
        view.RoomList.UnbindRow = row => _mapThumbBinder.Reset(UDocUIUtil.FindElement<Icon>(row, "room-thumbnail"));
        view.RoomSearchField.Changed += OnSearchChanged;
        view.ShowInstalledToggle.Changed += OnShowInstalledChanged;
        view.HostRoomButton.Click += OnHostRoom;
        view.NoRoomButton.Click += OnHostRoom;
        view.RefreshButton.Click += (_, _) => AsyncOpenRoomList().Forget("Opening the list of rooms");
        view.CloseRoomButton.Click += (_, _) => CloseRoomList();
        view.PasswordConnectButton.Click += (_, _) => OnPasswordConnect();
        UDocUIUtil.OnEnter(view.PasswordField, OnPasswordConnect);
        view.PasswordCloseButton.Click += (_, _) => ClosePassword();
        view.PasswordField.KeyDown += OnPasswordKey;
        PrepareDetails();
    }

    public override void BindL10n() => BuildSortChips();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<NetworkBridgeOpenRoomListEvent>(_ => LobbyService.CheckAgreeEula(() => AsyncOpenRoomList().Forget("Opening the list of rooms")));
        Listen<NetworkRoomListEvent>(HandleRoomList);
        Listen<NetworkRoomJoinedEvent>(HandleRoomJoined);
        Listen<NetworkRoomPasswordEvent>(HandleRoomPassword);
    }

    public void Update(float dt)
    {
        if (_loadingOverlay.IsVisible)
            _spinner.Update();
    }

    public override void OnDeactivate()
    {
        _mapThumbBinder.DisposeAll();
        _vehicleThumbBinder.DisposeAll();
        base.OnDeactivate();
    }

    /// <summary>The name of a room, as this edition shows it.</summary>
    private static string NameOf(IndexOneRoom room)
    {
        string name = room.RoomInfo?.RoomName ?? "";
        // For example, "[CN]Duel" becomes "Duel" in the supervised version. The search still looks
        // through the unchanged name, which OneRoomClientInfo takes from the room itself.
        return GameDataManager.isSupervisedVersion ? name.Replace("[CN]", "").Replace(RoomMiscInfo.AutoMatched, LocalizationManager.Get("AutoMatched")) : name;
    }

    /// <summary>
    /// Can run again with new texts: it empties both the panel and _sortChips first, and restores
    /// the selection from _roomFilterType.
    /// </summary>
    private void BuildSortChips()
    {
        Panel chips = view.RoomOverlay.Part<Panel>("sort-chips");
        chips.Children.Clear();
        _sortChips.Clear();
        foreach (RoomFilterType type in Enum.GetValues<RoomFilterType>())
        {
            // Use the key "Rank" for the rank range: the text of "RankRange" is longer, for the screen that sets up battles.
            var chip = new Button { Content = LocalizationManager.Get(type == RoomFilterType.RankRange ? "Rank" : $"{type}") };
            chip.Classes.AddRange(["tight", "np-sort-chip"]);
            chip.Classes.Set("g-selected", type == _roomFilterType);
            chip.Click += (_, _) =>
            {
                _roomFilterType = type;
                foreach (Button other in _sortChips)
                    other.Classes.Set("g-selected", other == chip);
                RefreshRoomList();
            };
            _sortChips.Add(chip);
            chips.Children.Add(chip);
        }
    }

    private async Task AsyncOpenRoomList()
    {
        CancellationToken alive = AliveToken;
        view.RoomOverlay.IsVisible = true;
        view.RoomFailedLabel.IsVisible = view.NoRoomButton.IsVisible = false;
        bool isLoggedIn = false;
        try
        {
            // No loading sign is needed here: the login shows its own.
            isLoggedIn = await LobbyKcpClientManager.Instance.AsyncLogInLobby();
        }
        finally
        {
            // Also reached if the login throws, since isLoggedIn is then still false. After
            // cancellation, the view is left alone.
            if (!isLoggedIn && !alive.IsCancellationRequested)
                HideLoading(hasFailed: true);
        }

        if (!isLoggedIn || alive.IsCancellationRequested)
            return;

        _loadingOverlay.IsVisible = true;
        // Stop the timer of an earlier request; it would otherwise end the loading sign of this
        // one too soon.
        _loadingTimeout?.Pause();
        _loadingTimeout = view.RoomOverlay.After(LoadingTimeoutMs, () => HideLoading(hasFailed: true));
        SendLobbyMessageHelper.CmdListRoom();
    }

    /// <summary>
    /// Shows at most one of the two controls for an empty list. Rooms from an earlier answer
    /// suppress the error: with 12 old rooms and a failure, the list stays, and NoRoomButton
    /// appears only if the filters exclude all 12.
    /// </summary>
    private void HideLoading(bool hasFailed)
    {
        _loadingTimeout?.Pause();
        _loadingOverlay.IsVisible = false;
        view.RoomFailedLabel.IsVisible = hasFailed && _roomList.Count == 0;
        view.NoRoomButton.IsVisible = !view.RoomFailedLabel.IsVisible && _filterRoomList.Count == 0;
    }

    private void HandleRoomList(NetworkRoomListEvent answer)
    {
        _roomList.Clear();
        _roomList.AddRange(answer.RoomList.Select(static room => (room, new OneRoomClientInfo(room))));
        // Refresh first: HideLoading reads the count of _filterRoomList to decide whether
        // NoRoomButton appears.
        RefreshRoomList();
        HideLoading(hasFailed: false);
    }

    /// <summary>
    /// Closes the list when a battle begins, and also the forms for rooms, since a match may be found while the player creates a room.
    /// </summary>
    private void HandleRoomJoined(NetworkRoomJoinedEvent joined)
    {
        CloseRoomList();
        NetworkCreateRoomUtil.CloseCreateRoom();
        NetworkSettingRoomUtil.CloseSetting();
    }

    /// <summary>
    /// Asks for the room's password, which invitations do not contain. If the player has already typed one for this room, it was wrong.
    /// </summary>
    private void HandleRoomPassword(NetworkRoomPasswordEvent refusal)
    {
        // Must come before AskPassword, which empties the field. OnPasswordConnect leaves the
        // typed text there, so that a refusal for the same room can be told from a first request.
        if (refusal.RoomUid == _passwordRoom && view.PasswordField.Value.Length > 0)
            GameDialog.ShowToast(LocalizationManager.Get($"{ErrorCode.ErrorCodeInvalidRoomPassword}"));
        AskPassword(refusal.RoomUid);
    }

    private void OnSearchChanged(string text)
    {
        _roomFilter = text;
        // Each change restarts the wait: with changes at 0 and 150 ms, the list is refreshed once,
        // at 350 ms.
        _searchDebounce?.Pause();
        _searchDebounce = view.RoomOverlay.After(SearchDebounceMs, RefreshRoomList);
    }

    private void OnShowInstalledChanged(bool isOn)
    {
        _showInstalledRoom = isOn;
        RefreshRoomList();
    }

    private void RefreshRoomList()
    {
        var rooms = _roomList.Where(room => TextSearch.Finds(_roomFilter, room.Info.indexContent) &&
            (!_showInstalledRoom || room.Info is { isMapInstalled: true, isAllVehicleInstalled: true }));
        // RoomNumber falls into the default case, which puts the rooms with the most players
        // first. The sort is stable, so equal rooms keep the order of the answer. By rank, rooms
        // whose vehicles are all missing come first, as their MaxRank is 0.
        _filterRoomList = [.. _roomFilterType switch
        {
            RoomFilterType.ModeType => rooms.OrderBy(static room => room.Room.BattleMode),
            RoomFilterType.RankRange => rooms.OrderBy(static room => room.Info.MaxRank),
            RoomFilterType.Map => rooms.OrderBy(static room => room.Info.mapDisplayName, TextSearch.Order),
            _ => rooms.OrderByDescending(static room => room.Room.PlayerNumber)
        }];
        // While loading or after an error, an empty list does not yet mean that there are no
        // rooms.
        view.NoRoomButton.IsVisible = _filterRoomList.Count == 0 && !_loadingOverlay.IsVisible && !view.RoomFailedLabel.IsVisible;
        view.RoomList.ShowRows(_filterRoomList.Count);
    }

    private void OnConnectRoom(IndexOneRoom room)
    {
        if (room.HasPassword)
            AskPassword(room.RoomUid);
        else
            LobbyService.SendLoggedIn(() => SendLobbyMessageHelper.CmdJoinRoom(room.RoomUid, ""));
    }

    private void AskPassword(uint room)
    {
        _passwordRoom = room;
        view.PasswordField.SetQuietly("");
        view.PasswordOverlay.IsVisible = true;
        // Deferred, since the overlay around the field has only just been made visible and the
        // field may not accept the focus yet.
        view.PasswordField.After(0, () => view.PasswordField.Focus());
    }

    private void OnPasswordKey(object? sender, Avalonia.Input.KeyEventArgs e)
    {
        if (e.Key == Avalonia.Input.Key.Escape)
            ClosePassword();
    }

    /// <summary>
    /// Copies room and password first, so that the callback sends the values of this attempt even
    /// if the form changes before it runs.
    /// </summary>
    private void OnPasswordConnect()
    {
        (uint room, string password) = (_passwordRoom, view.PasswordField.Value);
        LobbyService.SendLoggedIn(() => SendLobbyMessageHelper.CmdJoinRoom(room, password));
        // Only hide the form here: ClosePassword would also empty the field, which
        // HandleRoomPassword checks to recognize a wrong password.
        view.PasswordOverlay.IsVisible = false;
    }

    private void OnHostRoom(object? sender, RoutedEventArgs e)
    {
        CloseRoomList();
        NetworkCreateRoomUtil.ShowCreateRoom();
    }

    /// <summary>
    /// HandleRoomJoined calls this even if the overlay is not open, so each step must tolerate
    /// that. HideLoading also stops the timeout, which would otherwise fire after closing.
    /// </summary>
    private void CloseRoomList()
    {
        CloseRoomDetail();
        HideLoading(hasFailed: false);
        ClosePassword();
        view.RoomOverlay.IsVisible = false;
    }

    private void ClosePassword()
    {
        view.PasswordOverlay.IsVisible = false;
        view.PasswordField.SetQuietly("");
    }
}
