/*
 * Holds the controls of the whole social panel as typed fields, which SocialPanelCtrl and the
 * components of its tabs read through their view. SocialPanelCtrl names this type in GetViewType
 * and casts its ViewResource to it in OnActivate. The class has no logic of its own: texts,
 * visibility and handlers are set by the components that use the fields.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// The null! initialisers only quiet the compiler, so the fields must be assigned before the first
/// OnActivate uses them.
/// </summary>
public sealed class SocialPanel_ViewBinding : UdocUIViewResource
{
    /// <summary>
    /// A tap here closes the panel, just as CloseButton does.
    /// </summary>
    public Control Backdrop = null!;
    public Button CloseButton = null!;
    /// <summary>
    /// SocialPanelCtrl pairs each tab with its panel, and a tab's position in that array is its
    /// index for SetActiveTab: chat is 0, events 5.
    /// </summary>
    public Button ChatTab = null!, FriendsTab = null!, ClanTab = null!, SocialAccountTab = null!, CommunityTab = null!, EventsTab = null!;
    public Control ChatPanel = null!, FriendsPanel = null!, ClanPanel = null!, AccountPanel = null!, CommunityPanel = null!, EventsPanel = null!;

    // Sign-in popup.
    public Control LoginPopup = null!, LoginPopupBackdrop = null!, LoginPopupCard = null!;
    public Decorator LoginPopupPlace = null!;
    public TextBlock LoginPopupTitleLabel = null!;
    /// <summary>
    /// The three login buttons are hidden when accounts are not configured or the version is
    /// supervised, as no login component is added then.
    /// </summary>
    public Button LoginPopupCloseButton = null!, FriendsLoginButton = null!, ClanLoginButton = null!, AccountLoginButton = null!;

    // Lobby chat.
    public VirtualizedList ChatMessageList = null!;
    public Control ChatEmptyLabel = null!;
    public TextField ChatInputField = null!;
    public Button ChatSendButton = null!, ChatMagicLinkButton = null!;

    // Friends.
    public Control FriendsLoginHint = null!, FriendsContent = null!;
    public TextBlock FriendsLoginHintLabel = null!, FriendsHintLabel = null!;
    public TextField FriendSearchField = null!;
    public Button FriendSearchButton = null!, FriendListSubTab = null!, FriendRequestsSubTab = null!;
    /// <summary>
    /// One list for friends, requests and search results; its rows are emptied when the mode
    /// changes.
    /// </summary>
    public VirtualizedList FriendList = null!;
    /// <summary>
    /// Visible in place of FriendsContent while a conversation is open.
    /// </summary>
    public Control FriendChatContent = null!;
    public Button FriendChatBackButton = null!, FriendChatSendButton = null!;
    public TextBlock FriendChatTitleLabel = null!, FriendChatHintLabel = null!;
    public TextField FriendChatInputField = null!;
    public VirtualizedList FriendChatMessageList = null!;

    // The clan.
    public Control ClanLoginHint = null!, ClanContent = null!, ClanInfoHeader = null!, ClanSubTabBar = null!, ClanSearchBar = null!, ClanPager = null!;
    public TextBlock ClanLoginHintLabel = null!, ClanHintLabel = null!, ClanNameLabel = null!, ClanRoleLabel = null!, ClanDescLabel = null!, ClanMemberCountLabel = null!, ClanPageLabel = null!, ClanHubNoticeLabel = null!;
    public Button ClanMembersSubTab = null!, ClanChatSubTab = null!, ClanSearchButton = null!, ClanPrevButton = null!, ClanNextButton = null!, ClanLeaveButton = null!;
    public TextField ClanSearchField = null!;
    public VirtualizedList ClanList = null!;
    public Control ClanChatContent = null!;
    public TextBlock ClanChatHintLabel = null!;
    public VirtualizedList ClanChatMessageList = null!;
    public TextField ClanChatInputField = null!;
    public Button ClanChatSendButton = null!;

    // The account.
    public Control AccountLoginHint = null!, AccountContent = null!;
    public TextBlock AccountLoginHintLabel = null!, AccountNickLabel = null!, AccountEmailLabel = null!;
    public TextBlock CheckInCaptionLabel = null!, CheckInStreakLabel = null!, CheckInBalanceCaptionLabel = null!, CheckInBalanceLabel = null!;
    public Panel CheckInStrip = null!;
    public Button CheckInButton = null!;
    public Control TokenShop = null!, TokenShopEmptyLabel = null!;
    public VirtualizedList TokenShopList = null!;

    // The forum.
    public TextBlock CommunityHintLabel = null!, CommunityPageLabel = null!;
    public VirtualizedList CommunityPostList = null!;
    public Control CommunityPager = null!;
    public Button CommunityPrevButton = null!, CommunityNextButton = null!, CommunityRefreshButton = null!, CommunityOpenWebButton = null!;

    // Events.
    public Control EventsListContent = null!, EventDetailContent = null!;
    /// <summary>
    /// Carries the loading, empty and error texts of the list, and is hidden once there are rows.
    /// </summary>
    public TextBlock EventsHintLabel = null!;
    public VirtualizedList EventsList = null!;
    public Button EventsRefreshButton = null!, EventsOpenWebButton = null!, EventBackButton = null!, EventJoinWebButton = null!;
    public Icon EventDetailCover = null!;
    public TextBlock EventDetailTitleLabel = null!, EventDetailCountdownLabel = null!, EventRewardCaptionLabel = null!, EventRewardLabel = null!, EventRewardExpireLabel = null!;
    /// <summary>
    /// EventStatusLabel also gets a style class once the reward is granted.
    /// </summary>
    public TextBlock EventProgressCaptionLabel = null!, EventProgressLabel = null!, EventStatusLabel = null!, EventRulesCaptionLabel = null!, EventPlatformsLabel = null!, EventStepsLabel = null!;
    /// <summary>
    /// Takes a fraction, not a percentage: 2 approved posts of 4 give 0.5.
    /// </summary>
    public Bar EventProgressFill = null!;
}
