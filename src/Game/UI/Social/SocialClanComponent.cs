/*
 * Switches one tab between clans to join and the members and chat of the player's own clan,
 * depending on _mine. LoadMyClan fetches that state, ShowClan resets the shared list and its row
 * callbacks to match, and LoadRecommended or LoadMemberPage then fills it. Requests can overlap,
 * so each checks after waiting whether its answer still counts: by _statusRequestId for the
 * player's clan, by _clanListRequestId for lists of clans, and by comparing MyClan for members.
 * Joining and leaving both end in another LoadMyClan.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.Media.Immutable;

namespace Vantrel.Core;

/// <summary>Clan tab: members and chat of the player's clan or, without one, clans to join.</summary>
public sealed class SocialClanComponent : SocialPanelXmlComponent
{
    private const int MemberPageSize = 20;

    private readonly List<ClanSearchItem> _clanItems = [];
    private readonly List<ClanMemberItem> _memberItems = [];
    /// <summary>
    /// Filled after a member page has loaded, and read whenever a member row is bound.
    /// </summary>
    private readonly Dictionary<string, OnlineStatusEntry> _onlineEntries = [];

    /// <summary>Null until the server has answered.</summary>
    private MyClanContent? _mine;
    private SocialClanChatComponent _chat = null!;
    private bool _chatMode;
    private int _memberPage, _memberTotalPages;
    private int _statusRequestId, _session;

    /// <summary>Request ID for the list of clans: only the newest response counts.</summary>
    private int _clanListRequestId;

    /// <summary>
    /// Null both before an answer and for a player without a clan, to which an empty clan ID also
    /// counts. Code that must tell these apart checks _mine, as ShowClan does for the search bar.
    /// </summary>
    private MyClanInfo? MyClan => _mine is { clan: { id.Length: > 0 } clan } ? clan : null;

    public override void OnActivate()
    {
        // Must exist before ShowClan runs below, since that closes the chat through SetClanSubTab.
        _chat = ctrl.AddChild<SocialClanChatComponent>();
        view.ClanSearchButton.Click += (_, _) => DoSearch();
        SocialUIUtil.SendOnEnter(view.ClanSearchField, DoSearch);
        view.ClanLeaveButton.Click += (_, _) => OnLeaveClan();
        view.ClanPrevButton.Click += (_, _) => LoadMemberPage(_memberPage - 1).Forget("Loading a clan's members");
        view.ClanNextButton.Click += (_, _) => LoadMemberPage(_memberPage + 1).Forget("Loading a clan's members");
        view.ClanMembersSubTab.Click += (_, _) => SetClanSubTab(chat: false);
        // A click on the tab that is already open is ignored, as it would open the conversation
        // anew.
        view.ClanChatSubTab.Click += (_, _) =>
        {
            if (!_chatMode)
                SetClanSubTab(chat: true);
        };
        ShowClan();
    }

    public override void BindL10n() => ShowClanInfo();

    public override void OnShown()
    {
        bool isSignedIn = AccountManager.Instance.IsAuthenticated.Get();
        (view.ClanLoginHint.IsVisible, view.ClanContent.IsVisible) = (!isSignedIn, isSignedIn);
        view.ClanLoginHintLabel.Text = LocalizationManager.Get(LKUtil.LogInToUse);

        // After a change of account, the clan must be loaded again.
        int session = AccountManager.Instance.SessionRevision.Get();
        if (session != _session)
        {
            (_session, _mine) = (session, null);
            // Makes LoadMyClan ignore an answer still on its way for the previous session, even if
            // the player is now signed out and no new request follows.
            _statusRequestId++;
            ShowClan();
        }

        if (isSignedIn)
            LoadMyClan().Forget("Loading the clan");
    }

    protected override void OnSessionChanged() => OnShown();

    private async Task LoadMyClan()
    {
        if (_clanItems.Count + _memberItems.Count == 0)
            SocialUIUtil.ShowHint(view.ClanHintLabel, "CommunityFeedLoading");

        // Only the last answer counts: an earlier one may not know yet that the player has joined or left.
        int question = ++_statusRequestId, clansAsked = _clanListRequestId;
        MyClanContent? answer = await AccountManager.Instance.GetMyClan();
        if (!IsAlive || question != _statusRequestId)
            return;

        if (answer is null)
        {
            // The last known clan and the lists stay. The error is shown only where there is
            // nothing else to see; otherwise any loading hint is removed.
            SocialUIUtil.ShowHint(view.ClanHintLabel, _clanItems.Count + _memberItems.Count == 0 && !_chatMode ? "CommunityFeedError" : null);
            return;
        }

        _mine = answer;

        // Keep the list if the player has started a search during the request.
        if (MyClan is null && clansAsked != _clanListRequestId)
            return;

        // Empties both lists and leaves the chat, so the list has to be filled again from its
        // first page.
        ShowClan();
        await (MyClan is null ? LoadRecommended() : LoadMemberPage(1));
    }

    /// <summary>Shows the elements for a player with or without a clan.</summary>
    private void ShowClan()
    {
        bool isInClan = MyClan is not null;
        view.ClanInfoHeader.IsVisible = view.ClanSubTabBar.IsVisible = isInClan;
        view.ClanSearchBar.IsVisible = _mine is not null && !isInClan;
        _clanItems.Clear();
        _memberItems.Clear();
        // Removes the rows before the callbacks are exchanged: clan and member rows come from
        // different templates and are bound by different part names.
        view.ClanList.ItemsSource = null;
        view.ClanList.MakeRow = isInClan ? MakeMemberItem : MakeClanItem;
        view.ClanList.BindRow = isInClan ? BindMemberItem : BindClanItem;
        // Zero means that no member page has loaded yet, which keeps the pager hidden in
        // SetClanSubTab.
        _memberTotalPages = 0;
        ShowClanInfo();
        SetClanSubTab(chat: false);
    }

    private void SetClanSubTab(bool chat)
    {
        // The chat needs a clan, so without one the request falls back to the list.
        _chatMode = chat && MyClan is not null;
        view.ClanMembersSubTab.Classes.Set("g-selected", !_chatMode);
        view.ClanChatSubTab.Classes.Set("g-selected", _chatMode);
        view.ClanList.IsVisible = view.ClanHubNoticeLabel.IsVisible = !_chatMode;
        // Can only hide the hint. Going back to the members does not bring an old one back.
        view.ClanHintLabel.IsVisible &= !_chatMode;
        view.ClanPager.IsVisible = MyClan is not null && !_chatMode && _memberTotalPages > 0;
        view.ClanLeaveButton.IsVisible = MyClan is not null && !_chatMode && MyClan.Role != ClanRole.Leader;
        if (_chatMode)
            _chat.Open(MyClan!.id);
        else
            _chat.Close();
    }

    private void ShowClanInfo()
    {
        if (MyClan is not { } clan)
            return;

        Paint(view.ClanInfoHeader.Part<Border>("clan-color-dot"), clan.color);
        view.ClanNameLabel.Text = clan.name;
        view.ClanRoleLabel.Text = NameOf(clan.Role);
        view.ClanDescLabel.Text = clan.description;
        view.ClanMemberCountLabel.Text = LocalizationManager.Format("ClanMemberCount", clan.memberCount);
    }

    private static string NameOf(ClanRole role) => LocalizationManager.Get($"ClanRole_{role}");

    private static void Paint(Border dot, string color)
    {
        if (Avalonia.Media.Color.TryParse(color, out Avalonia.Media.Color parsed))
            dot.Background = new ImmutableSolidColorBrush(parsed);
    }

    private Task LoadRecommended() => ShowClans(async () => (await AccountManager.Instance.RecommendClans())?.clans, "ClansEmpty");

    private void DoSearch()
    {
        string keyword = view.ClanSearchField.Value;
        if (string.IsNullOrWhiteSpace(keyword))
            return;

        // Clear the old list, so that a hint is shown while the new one loads.
        _clanItems.Clear();
        view.ClanList.ShowRows(0);
        ShowClans(async () => (await AccountManager.Instance.SearchClans(keyword))?.clans, "SearchEmpty").Forget("Searching clans");
    }

    /// <summary>
    /// A null from ask means a failed request, an empty list means no matches, and each has its own
    /// hint. If requests 4 and 5 overlap, the answer to 4 is dropped even if it arrives last,
    /// because _clanListRequestId is 5 by then.
    /// </summary>
    private async Task ShowClans(Func<Task<List<ClanSearchItem>?>> ask, string emptyHintKey)
    {
        int asked = ++_clanListRequestId;
        if (_clanItems.Count == 0)
            SocialUIUtil.ShowHint(view.ClanHintLabel, "CommunityFeedLoading");
        List<ClanSearchItem>? clans = await ask();

        // Ignore the response if another list was requested or the player joined a clan meanwhile.
        if (!IsAlive || asked != _clanListRequestId || MyClan is not null)
            return;

        // After a failure the clans listed before stay, and the error appears only if there are
        // none. DoSearch has emptied the list beforehand, so a failed search does show it.
        if (clans is not null)
        {
            _clanItems.Clear();
            _clanItems.AddRange(clans);
            view.ClanList.ShowRows(clans.Count);
        }

        SocialUIUtil.ShowHint(view.ClanHintLabel, _clanItems.Count > 0 ? null : clans is null ? "CommunityFeedError" : emptyHintKey);
    }

    private async Task LoadMemberPage(int page)
    {
        if (MyClan is not { } clan)
            return;

        ClanMembersContent? answer = await AccountManager.Instance.GetClanMembers(clan.id, page, MemberPageSize);
        // The clan may have been left or loaded again during the request; the answer then belongs
        // to a list that is no longer shown.
        if (!IsAlive || MyClan != clan)
            return;

        if (answer is null)
        {
            SocialUIUtil.ShowHint(view.ClanHintLabel, _memberItems.Count == 0 && !_chatMode ? "CommunityFeedError" : null);
            return;
        }

        SocialUIUtil.ShowHint(view.ClanHintLabel, null);
        // Must be worked out before _memberPage changes. Only another page starts from the top;
        // the very first load counts as one, since _memberPage is still 0.
        bool isOther = page != _memberPage;
        _memberPage = page;
        // At least 1, so that a clan without pages shows "1 / 1" and the pager is not taken for
        // unloaded.
        _memberTotalPages = Math.Max(1, answer.pagination.pages);
        _memberItems.Clear();
        _memberItems.AddRange(answer.members);
        view.ClanList.ShowRows(_memberItems.Count, fromTop: isOther);
        // The answer may arrive while the chat is open. SetClanSubTab shows the pager on the way
        // back to the members.
        view.ClanPager.IsVisible = !_chatMode;
        view.ClanPageLabel.Text = $"{_memberPage} / {_memberTotalPages}";
        view.ClanPrevButton.IsEnabled = _memberPage > 1;
        view.ClanNextButton.IsEnabled = _memberPage < _memberTotalPages;

        // The members are already on screen by now. Their online state needs a second request,
        // after which the rows are bound again, provided that the same clan is still shown.
        await SocialUIUtil.QueryOnlineEntries(answer.members.Select(static member => member.id), _onlineEntries);
        if (IsAlive && MyClan == clan)
            view.ClanList.RefreshRows();
    }

    private Control MakeClanItem()
    {
        Control row = ctrl.GetTemplate("tpl-clan-item")!.Clone();
        // The handler is attached once per row and reads the ID at the time of the click, because
        // BindClanItem reuses the row for other clans.
        row.Part<Button>("clan-item-action").Click += (_, _) => OnJoinClan((string)row.Tag!);
        return row;
    }

    private void BindClanItem(Control row, int index)
    {
        ClanSearchItem clan = _clanItems[index];
        row.Tag = clan.id;
        Paint(row.Part<Border>("clan-item-color"), clan.color);
        row.Part<TextBlock>("clan-item-name").Text = clan.name;
        row.Part<TextBlock>("clan-item-desc").Text = clan.description;
        row.Part<TextBlock>("clan-item-count").Text = clan.memberCount.ToString(CultureInfo.InvariantCulture);
    }

    private Control MakeMemberItem()
    {
        Control row = ctrl.GetTemplate("tpl-clan-member")!.Clone();
        SocialUIUtil.PrepareJoinRoom(row.Part<Button>("clan-member-join-btn"));
        return row;
    }

    private void BindMemberItem(Control row, int index)
    {
        ClanMemberItem member = _memberItems[index];
        SocialUIUtil.BindOnlineStatus(row.Part<Control>("clan-member-online-dot"), row.Part<TextBlock>("clan-member-online-source"), member.id, _onlineEntries);
        SocialUIUtil.BindJoinRoom(row.Part<Button>("clan-member-join-btn"), member.id, _onlineEntries);
        row.Part<TextBlock>("clan-member-nick").Text = member.nickName;
        row.Part<TextBlock>("clan-member-role").Text = NameOf(member.ClanRole);
    }

    private void OnJoinClan(string clanId)
    {
        // Taken when the dialog opens, so that an answer given after the tab has gone no longer
        // sends a request.
        CancellationToken alive = AliveToken;
        GameDialog.ShowInput(LocalizationManager.Get("ClanJoinMessage"), message =>
        {
            // Closing the dialog cancels joining.
            if (message is not null && !alive.IsCancellationRequested)
                DoJoinClan(clanId, message).Forget("Joining a clan");
        }, isOptional: true);
    }

    private async Task DoJoinClan(string clanId, string message)
    {
        // The notice does not depend on the tab and is shown even if that has gone. The clan is
        // loaded again after a failed request too.
        if (await AccountManager.Instance.JoinClan(clanId, message))
            GameDialog.Tell(LocalizationManager.Get("ClanJoinSent"));
        if (IsAlive)
            await LoadMyClan();
    }

    private void OnLeaveClan()
    {
        if (MyClan is not { } clan)
            return;

        GameDialog.Ask(LocalizationManager.Get("ConfirmLeaveClan"), () => Leave().Forget("Leaving the clan"), AliveToken);

        // Uses the clan captured when the question was asked, so a reload while the dialog is open
        // cannot change which clan is left.
        async Task Leave()
        {
            bool hasLeft = await AccountManager.Instance.LeaveClan(clan.id);
            if (!IsAlive)
                return;

            if (hasLeft)
            {
                // An empty answer, unlike null, stands for a player known to have no clan.
                // ShowClan can thus offer the search bar at once, before the reload below.
                _mine = new MyClanContent();
                ShowClan();
            }

            await LoadMyClan();
        }
    }
}
