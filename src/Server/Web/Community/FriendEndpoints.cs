/*
 * Maps the web routes for friends, friend requests, player search and online status. Handlers take
 * the calling player and pass its ID to Friends, which works on the database, or to Presence,
 * which keeps who is online. Results with content leave through Reply.Of, while the result codes
 * of changes go through Reply.For. The status route uses both services: Friends decides whose
 * status may be seen, and Presence supplies it.
 */
namespace Vantrel.Server;

public static class FriendEndpoints
{
    public static void MapFriends(this IEndpointRouteBuilder endpoints)
    {
        endpoints.MapGet(WebPaths.Friends, static async (Player me, Friends friends) =>
        {
            List<FriendUser> all = await friends.ListAsync(me.Id);
            // The whole list is a single page, so limit and total are both its length: 3 friends
            // give page 1 of 1 with limit 3.
            return Reply.Of(new FriendListContent { friends = all, pagination = new FriendPagination { page = 1, pages = 1, limit = all.Count, total = all.Count } });
        });
        endpoints.MapGet(WebPaths.FriendsPending, static async (Player me, Friends friends) =>
            Reply.Of(new FriendRequestsContent { requests = await friends.RequestsAsync(me.Id, sent: false) }));
        endpoints.MapGet(WebPaths.FriendsSent, static async (Player me, Friends friends) =>
            Reply.Of(new FriendRequestsContent { requests = await friends.RequestsAsync(me.Id, sent: true) }));
        endpoints.MapPost(WebPaths.FriendRequest, static async (Player me, TargetIdRequest request, Friends friends) =>
            Reply.For(await friends.RequestAsync(me.Id, request.targetId)));
        endpoints.MapPost(WebPaths.FriendAccept, static async (Player me, RequesterIdRequest request, Friends friends) =>
            Reply.For(await friends.AcceptAsync(me.Id, request.requesterId)));
        endpoints.MapPost(WebPaths.FriendDelete, static async (Player me, TargetIdRequest request, Friends friends) =>
            Reply.For(await friends.DeleteAsync(me.Id, request.targetId)));
        // A blank keyword gets an empty list without a query.
        endpoints.MapPost(WebPaths.FriendSearch, static async (Player me, KeywordRequest request, Friends friends) =>
            Reply.Of(new FriendSearchContent { users = string.IsNullOrWhiteSpace(request.keyword) ? [] : await friends.SearchAsync(me.Id, request.keyword) }));

        endpoints.MapPost(WebPaths.OnlinePing, static (Player me, OnlinePingRequest ping, Presence presence) =>
        {
            // A source longer than 32 characters is stored as "game", and a room ID below -1 as
            // -1.
            if (ping.online)
                presence.Set(me.Id, ping.source.Length <= 32 ? ping.source : "game", Math.Max(-1, ping.roomId));
            else
                presence.Remove(me.Id);
            return Reply.Done;
        });

        // Hide the status of strangers: their entry stays empty.
        endpoints.MapPost(WebPaths.OnlineStatus, static async (Player me, OnlineStatusRequest request, Friends friends, Presence presence) =>
        {
            // Checked before the query, which takes all the requested IDs as a parameter.
            if (request.userIds.Count > Friends.MaxFriends)
                return Reply.Refuse(WebCode.LimitReached);
            // The set holds friends and clan mates, so players who are in no clan would miss their
            // own status without the comparison with me.Id below.
            HashSet<string> known = await friends.KnownAsync(me.Id, request.userIds);
            return Reply.Of(new OnlineStatusContent
            {
                results = request.userIds.ConvertAll(id => known.Contains(id) || id == me.Id ? presence.Of(id) : new OnlineStatusEntry { userId = id })
            });
        });
    }
}
