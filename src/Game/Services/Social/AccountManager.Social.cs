namespace Vantrel.Core;

// Friends, clans and the forum. Nothing is cached here.
public sealed partial class AccountManager
{
    public Task<FriendListContent?> ListFriends() => GetAsync<FriendListContent>(WebPaths.Friends);

    /// <summary>Requests from players who want to be friends.</summary>
    public Task<FriendRequestsContent?> ListPendingRequests() => GetAsync<FriendRequestsContent>(WebPaths.FriendsPending);

    /// <summary>Requests that the player has sent.</summary>
    public Task<FriendRequestsContent?> ListSentRequests() => GetAsync<FriendRequestsContent>(WebPaths.FriendsSent);

    /// <returns>One of <see cref="WebCode"/>; -1 if no valid reply came.</returns>
    public async Task<int> RequestFriend(string targetId) =>
        (await PostWithCodeAsync<TargetIdRequest, object>(WebPaths.FriendRequest, new TargetIdRequest { targetId = targetId })).code;

    public Task<bool> AcceptFriend(string requesterId) => PostForPlayerAsync(WebPaths.FriendAccept, new RequesterIdRequest { requesterId = requesterId });

    public Task<bool> DeleteFriend(string targetId) => PostForPlayerAsync(WebPaths.FriendDelete, new TargetIdRequest { targetId = targetId });

    public Task<FriendSearchContent?> SearchUsers(string keyword) =>
        PostAsync<KeywordRequest, FriendSearchContent>(WebPaths.FriendSearch, new KeywordRequest { keyword = keyword });

    public Task<OnlineStatusContent?> QueryOnlineStatus(List<string> userIds) =>
        PostAsync<OnlineStatusRequest, OnlineStatusContent>(WebPaths.OnlineStatus, new OnlineStatusRequest { userIds = userIds });

    public Task<MyClanContent?> GetMyClan() => GetAsync<MyClanContent>(WebPaths.MyClan);

    public Task<ClanSearchContent?> SearchClans(string keyword) =>
        PostAsync<KeywordRequest, ClanSearchContent>(WebPaths.ClanSearch, new KeywordRequest { keyword = keyword });

    public Task<ClanRecommendContent?> RecommendClans() => GetAsync<ClanRecommendContent>(WebPaths.ClanRecommend);

    public Task<bool> JoinClan(string clanId, string message) =>
        PostForPlayerAsync(WebPaths.ClanJoin, new ClanJoinRequest { clanId = clanId, message = message });

    public Task<bool> LeaveClan(string clanId) => PostForPlayerAsync(WebPaths.ClanLeave, new ClanIdRequest { clanId = clanId });

    /// <param name="clanId">The player's own clan, or another.</param>
    /// <param name="page">From 1.</param>
    /// <param name="limit">Members on a page.</param>
    public Task<ClanMembersContent?> GetClanMembers(string clanId, int page, int limit) =>
        GetAsync<ClanMembersContent>($"{WebPaths.At(WebPaths.ClanMembers, clanId)}?page={page}&limit={limit}");

    /// <param name="gameId">The game whose forum it is.</param>
    /// <param name="page">From 1.</param>
    /// <param name="limit">Posts on a page.</param>
    /// <param name="sortBy">For example "recent".</param>
    /// <param name="locale">The reader's language; null for that of the game.</param>
    public Task<ForumListV2Content?> ListForumPostsV2(string gameId, int page, int limit, string sortBy, string? locale = null) =>
        PostAsync<ListForumPostsRequest, ForumListV2Content>(WebPaths.ForumList, new ListForumPostsRequest
        {
            gameId = gameId,
            page = page,
            limit = limit,
            sortBy = sortBy,
            locale = string.IsNullOrEmpty(locale) ? LocalizationManager.GetBcp47() : locale
        });

    /// <summary>Requests the title of a post in a language. Null if none arrives.</summary>
    public async Task<string?> TranslatePostTitle(string? postId, string? targetLang)
    {
        if (string.IsNullOrEmpty(postId) || string.IsNullOrEmpty(targetLang))
            return null;

        return await PostAsync<TranslatePostTitleRequest, TranslatePostTitleContent>(WebPaths.TranslatePostTitle,
            new TranslatePostTitleRequest { id = postId, targetLang = targetLang }) is { ok: true, title.Length: > 0 } answer ? answer.title : null;
    }
}
