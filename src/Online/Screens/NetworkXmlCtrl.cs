/*
 * Defines the lobby's permanent layer and the view whose controls its parts share. The controller
 * does little itself: on activation it calls OnInited, and the callback adds the parts, so this
 * class need not know them. Each part then reads and changes the controls of its own area through
 * the view.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Layer that stays open as long as the game runs, with notices, the list of rooms, the queue for a match and more. The online layer adds
/// all parts.
/// </summary>
public sealed class NetworkXmlCtrl : UIGameComponent
{
    /// <summary>Called when the screen has been created, to add its parts.</summary>
    public static Action<NetworkXmlCtrl>? OnInited { get; set; }

    public override string GetLoadPath() => "network_ui.udoc";
    public override int GetUIOrder() => 3;
    public override Type GetViewType() => typeof(NetworkPanel_ViewBinding);
    /// <summary>
    /// Without a callback the layer opens with no parts, so OnInited has to be set before the
    /// activation.
    /// </summary>
    public override void OnActivate() => OnInited?.Invoke(this);
}

/// <summary>
/// The parts use these controls without null checks, so each one they touch must be assigned before
/// they activate.
/// </summary>
public sealed class NetworkPanel_ViewBinding : UdocUIViewResource
{
    /// <summary>
    /// Dragging changes its top margin, and its parent must be a Control, since the drag helper is
    /// given it as such.
    /// </summary>
    public Control OverlapButton = null!;

    // Numbers of players and rooms, and the ping to the lobby.
    public Control PlayerBar = null!;
    public TextBlock PlayerLobbyLabel = null!;
    public TextBlock LobbyCountLabel = null!;
    public TextBlock PlayerBattleLabel = null!;
    public TextBlock BattleCountLabel = null!;
    public TextBlock PlayerRoomLabel = null!;
    public TextBlock RoomCountLabel = null!;
    public TextBlock PlayerPingLabel = null!;
    /// <summary>
    /// Updated even though the bar is hidden. The value is limited to 10 to 460 ms, so 0.005
    /// seconds shows as 10.
    /// </summary>
    public TextBlock PingLabel = null!;

    // Notices.
    public Control VersionBar = null!;
    public TextBlock VersionNoticeLabel = null!;
    public Button CloseVersionButton = null!;
    public Control MaintainBar = null!;
    public TextBlock MaintainLabel = null!;
    public Button CloseMaintainButton = null!;
    public Control RepeatedLoginBar = null!;
    public TextBlock RepeatedDescLabel = null!;
    /// <summary>
    /// Asks to quit the game, despite its name. The button below is the one that closes the notice.
    /// </summary>
    public Button CloseRepeatedLoginButton = null!;
    public Button HideRepeatedLoginButton = null!;
    public Control EulaOverlay = null!;
    public TextBlock EulaTitleLabel = null!;
    public TextBlock EulaDescLabel = null!;
    public Button AgreeEulaButton = null!;
    public Button DeclineEulaButton = null!;
    /// <summary>
    /// Closing has the same effect as declining: the rules are hidden and no agreement is sent.
    /// </summary>
    public Button CloseEulaButton = null!;

    // The queue for a match.
    public Control MatchBar = null!;
    public TextBlock MatchTitleLabel = null!;
    /// <summary>
    /// Minutes and seconds since the queue was joined: 75 seconds show as 01:15.
    /// </summary>
    public TextBlock MatchTimeLabel = null!;
    /// <summary>
    /// The six rank labels are filled by position from an array of counts, so both arrays must keep
    /// the same order.
    /// </summary>
    public TextBlock Rank13Label = null!;
    public TextBlock Rank46Label = null!;
    public TextBlock Rank79Label = null!;
    public TextBlock Rank1012Label = null!;
    public TextBlock Rank1316Label = null!;
    public TextBlock Rank1720Label = null!;
    /// <summary>
    /// The sum of the six counts above.
    /// </summary>
    public TextBlock MatchTotalLabel = null!;
    public Button CloseMatchButton = null!;

    // The rooms.
    public Control RoomOverlay = null!;
    public TextBlock RoomTitleLabel = null!;
    public TextBlock RoomSubtitleLabel = null!;
    public Button CloseRoomButton = null!;
    public TextField RoomSearchField = null!;
    public Toggle ShowInstalledToggle = null!;
    public Button RefreshButton = null!;
    /// <summary>
    /// Handled by NetworkSettingXmlComponent, not together with the list of rooms.
    /// </summary>
    public Button LobbySettingButton = null!;
    public VirtualizedList RoomList = null!;
    public Control RoomFailedLabel = null!;
    public Button NoRoomButton = null!;
    public Button HostRoomButton = null!;
    public TextBlock RoomDetailTitleLabel = null!;
    public Control PasswordOverlay = null!;
    public TextBlock PasswordTitleLabel = null!;
    public TextField PasswordField = null!;
    public Button PasswordConnectButton = null!;
    public Button PasswordCloseButton = null!;

    // Reports of players, for reviewers.
    public Button BeReportButton = null!;
    public Control BeReportOverlay = null!;
    public TextBlock ReportTitleLabel = null!;
    public TextBlock ReportSubtitleLabel = null!;
    public TextBlock ReportPlayerLabel = null!;
    public TextBlock ReportReasonLabel = null!;
    public TextBlock ReportAgreeLabel = null!;
    public TextBlock ReportDisagreeLabel = null!;
    public Button RefreshBeReportButton = null!;
    public Button CloseBeReportButton = null!;
    public VirtualizedList BeReportList = null!;
    /// <summary>
    /// Visible only when the lobby's answer holds no reports; a click closes the overlay.
    /// </summary>
    public Button NoReportButton = null!;
}
