/*
 * Shows friends, pending requests or search results in one list, with _mode deciding what the rows
 * mean. Each way of filling it goes through Fill, which numbers its requests, so that only the
 * latest may replace _items. Friends appear first without waiting for their online status, which a
 * second request then puts into _onlineEntries before the rows are refreshed. A row's action
 * button depends on the mode too, and deleting or accepting is followed by a reload. The chat with
 * a friend is a child component that takes the list's place.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Friends tab: friends, friend requests, and player search, which share one list.</summary>
public sealed class SocialFriendsComponent : SocialPanelXmlComponent
{
    private readonly List<FriendUser> _items = [];
    /// <summary>
    /// Online players by user ID; a user without an entry is drawn as offline and without a join
    /// button.
    /// </summary>
    private readonly Dictionary<string, OnlineStatusEntry> _onlineEntries = [];
    private ViewMode _mode;
    private SocialFriendChatComponent _chat = null!;

    /// <summary>Request ID, so that a late response does not replace a newer one.</summary>
    private int _requestId;

    public enum ViewMode { Friends = 0, Requests = 1, Search = 2 }

    public override void OnActivate()
    {
        _chat = ctrl.AddChild<SocialFriendChatComponent>();
        view.FriendList.MakeRow = MakeFriendItem;
        view.FriendList.BindRow = BindFriendItem;
        view.FriendListSubTab.Click += (_, _) => Choose(ViewMode.Friends);
        view.FriendRequestsSubTab.Click += (_, _) => Choose(ViewMode.Requests);
        view.FriendSearchButton.Click += (_, _) => DoSearch();
        SocialUIUtil.SendOnEnter(view.FriendSearchField, DoSearch);
        // The mode is already Friends, the enum's 0, so this only highlights the sub-tab and
        // clears nothing.
        SetSubTab(ViewMode.Friends);
    }

    public override void OnShown()
    {
        bool isSignedIn = AccountManager.Instance.IsAuthenticated.Get();
        (view.FriendsLoginHint.IsVisible, view.FriendsContent.IsVisible) = (!isSignedIn, isSignedIn);
        view.FriendsLoginHintLabel.Text = LocalizationManager.Get(LKUtil.LogInToUse);
        // Search results are left alone, since Load knows only friends and requests.
        if (isSignedIn && _mode != ViewMode.Search)
            Load().Forget("Loading friends");
    }

    protected override void OnSessionChanged() => OnShown();

    private void SetSubTab(ViewMode mode)
    {
        // Clear the rows of the last mode, whose buttons would now trigger other actions.
        if (mode != _mode)
        {
            _items.Clear();
            view.FriendList.ShowRows(0);
        }

        _mode = mode;
        view.FriendListSubTab.Classes.Set("g-selected", mode == ViewMode.Friends);
        view.FriendRequestsSubTab.Classes.Set("g-selected", mode == ViewMode.Requests);
    }

    private void Choose(ViewMode mode)
    {
        SetSubTab(mode);
        Load().Forget("Loading friends");
    }

    /// <summary>
    /// If the answer is null, the null-conditional access passes null on to Fill, which treats it
    /// as a failure and not as an empty list.
    /// </summary>
    private Task Load() => _mode == ViewMode.Requests
        ? Fill(async () => (await AccountManager.Instance.ListPendingRequests())?.requests, "FriendRequestsEmpty")
        : Fill(async () => (await AccountManager.Instance.ListFriends())?.friends, "FriendsEmpty");

    private void DoSearch()
    {
        string keyword = view.FriendSearchField.Value;
        if (string.IsNullOrWhiteSpace(keyword))
            return;

        // Must come before Fill, which notes the mode when it starts.
        SetSubTab(ViewMode.Search);
        Fill(async () => (await AccountManager.Instance.SearchUsers(keyword))?.users, "SearchEmpty").Forget("Searching players");
    }

    /// <summary>Fills the list. If the request fails, the current rows stay.</summary>
    private async Task Fill(Func<Task<List<FriendUser>?>> ask, string emptyHintKey)
    {
        // If the player opens the friends (request 1) and then the requests (request 2), a late
        // answer to 1 finds _requestId at 2 and is dropped.
        int asked = ++_requestId;
        ViewMode mode = _mode;
        // Rows already present stay visible during a reload, without a loading text over them.
        if (_items.Count == 0)
            SocialUIUtil.ShowHint(view.FriendsHintLabel, "CommunityFeedLoading");
        List<FriendUser>? users = await ask();
        if (!IsAlive || asked != _requestId)
            return;

        if (users is null)
        {
            SocialUIUtil.ShowHint(view.FriendsHintLabel, _items.Count == 0 ? "CommunityFeedError" : null);
            return;
        }

        _items.Clear();
        _items.AddRange(users);
        // Only friends have an online status. Left-over entries would give a request or search
        // result with the same user ID an online label or a join button. For friends they stay
        // until the new status arrives.
        if (mode != ViewMode.Friends)
            _onlineEntries.Clear();
        SocialUIUtil.ShowHint(view.FriendsHintLabel, _items.Count == 0 ? emptyHintKey : null);
        view.FriendList.ShowRows(_items.Count);
        if (mode != ViewMode.Friends)
            return;

        await SocialUIUtil.QueryOnlineEntries(users.Select(static friend => friend.id), _onlineEntries);
        if (!IsAlive)
            return;

        // A newer request has started during the status query, which may already have written to
        // the shared dictionary. Those entries answer for the older list, so they are removed
        // before the rows are drawn again.
        if (asked != _requestId)
            _onlineEntries.Clear();
        view.FriendList.RefreshRows();
    }

    /// <summary>
    /// Handlers are attached once per row and read the user from the tag on each click, so a row
    /// may be bound to another user without collecting more handlers.
    /// </summary>
    private Control MakeFriendItem()
    {
        Control row = ctrl.GetTemplate("tpl-friend-item")!.Clone();
        SocialUIUtil.PrepareJoinRoom(row.Part<Button>("friend-join-btn"));
        row.Part<Button>("friend-chat-btn").Click += (_, _) => _chat.Open((FriendUser)row.Tag!);
        row.Part<Button>("friend-action-btn").Click += (_, _) => RunRowAction((FriendUser)row.Tag!);
        return row;
    }

    /// <summary>
    /// Sets everything that depends on the user or the mode, including what must be hidden or
    /// unset, because a row may have shown another user before.
    /// </summary>
    private void BindFriendItem(Control row, int index)
    {
        FriendUser user = _items[index];
        row.Tag = user;
        Control dot = row.Part<Control>("friend-online-dot");
        row.Part<TextBlock>("friend-nick").Text = SocialUIUtil.Censor(user.nickName);
        SocialUIUtil.BindOnlineStatus(dot, row.Part<TextBlock>("friend-online-source"), user.id, _onlineEntries);
        SocialUIUtil.BindJoinRoom(row.Part<Button>("friend-join-btn"), user.id, _onlineEntries);
        dot.IsVisible = row.Part<Button>("friend-chat-btn").IsVisible = _mode == ViewMode.Friends;

        Button action = row.Part<Button>("friend-action-btn");
        action.Classes.Set("sp-action-danger", _mode == ViewMode.Friends);
        action.Classes.Set("sp-action-primary", _mode != ViewMode.Friends);
        // These labels must match the cases in RunRowAction, which picks the action from the same
        // mode.
        action.Content = LocalizationManager.Get(_mode switch { ViewMode.Friends => "Delete", ViewMode.Requests => "Accept", _ => "FriendAdd" });
    }

    /// <summary>
    /// Goes by the mode at the time of the click. That fits the clicked row because SetSubTab
    /// empties the list whenever the mode changes.
    /// </summary>
    private void RunRowAction(FriendUser user)
    {
        string userId = user.id;
        switch (_mode)
        {
            case ViewMode.Friends:
                // The deletion starts only inside the callback, after the player confirms; the
                // dialog also receives AliveToken, which ties it to this component.
                GameDialog.Ask(LocalizationManager.Format("ConfirmDeleteFriend", SocialUIUtil.Censor(user.nickName)),
                    () => ActAsync(AccountManager.Instance.DeleteFriend(userId)).Forget("Removing a friend"), AliveToken);
                break;
            case ViewMode.Requests:
                ActAsync(AccountManager.Instance.AcceptFriend(userId)).Forget("Accepting a friend");
                break;
            default:
                RequestFriend(userId).Forget("Asking for friendship");
                break;
        }
    }

    /// <summary>Reloads the shown friends or requests after an action, even a failed one: the list may be outdated.</summary>
    private async Task ActAsync(Task<bool> action)
    {
        await action;
        // The mode is checked after the wait: if the player has begun a search meanwhile, its
        // results are not replaced.
        if (IsAlive && _mode != ViewMode.Search)
            await Load();
    }

    private static async Task RequestFriend(string userId)
    {
        // Turns the result code into a text key. A code without its own case gets the general
        // failure text, and the list is not reloaded.
        string answer = await AccountManager.Instance.RequestFriend(userId) switch
        {
            WebCode.Ok => "FriendRequestSent",
            WebCode.Exists => "FriendRequestExists",
            -1 => "NetworkError",
            _ => "TokenOpFailed"
        };
        GameDialog.Tell(LocalizationManager.Get(answer));
    }
}
