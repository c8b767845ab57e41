/*
 * Maps the web paths for clans to the Clans service and wraps its results or codes in replies. The
 * handlers take the player from the request and pass that ID on, so a request cannot name somebody
 * else as the one who acts. Joining also involves the chat, and the list of members is open to the
 * clan itself.
 */
namespace Vantrel.Server;

public static class ClanEndpoints
{
    public static void MapClans(this IEndpointRouteBuilder endpoints)
    {
        endpoints.MapGet(WebPaths.MyClan, static async (Player me, Clans clans) => Reply.Of(new MyClanContent { clan = await clans.OfAsync(me.Id) }));
        // A blank keyword gives an empty list without asking the database.
        endpoints.MapPost(WebPaths.ClanSearch, static async (Player me, KeywordRequest request, Clans clans) =>
            Reply.Of(new ClanSearchContent { clans = string.IsNullOrWhiteSpace(request.keyword) ? [] : await clans.SearchAsync(me.Id, request.keyword) }));
        endpoints.MapGet(WebPaths.ClanRecommend, static async (Player me, Clans clans) => Reply.Of(new ClanRecommendContent { clans = await clans.RecommendAsync(me.Id) }));

        // Players without a clan can join any with free places, unless it has expelled them. Their message goes to the clan's chat.
        endpoints.MapPost(WebPaths.ClanJoin, static async (Player me, ClanJoinRequest request, Clans clans, Chat chat, IChatPeople people, ChatSockets sockets) =>
        {
            int code = await clans.JoinAsync(me.Id, request.clanId);
            // The message is sent after the join has been committed, so a refused player says
            // nothing in the clan's chat.
            if (code == WebCode.Ok)
                await sockets.SayToClanAsync(chat, people, new ChatPerson(me.Id, me.Account.NickName), request.clanId, request.message);
            return Reply.For(code);
        });
        // The clan ID has to be that of the player's own clan; another one gives NotFound.
        endpoints.MapPost(WebPaths.ClanLeave, static async (Player me, ClanIdRequest request, Clans clans) => Reply.For(await clans.LeaveAsync(me.Id, request.clanId)));

        endpoints.MapGet(WebPaths.ClanMembers, static async (string clanId, int? page, int? limit, Player me, Clans clans) =>
        {
            // Without a membership the left side is null and differs from the requested ID, so
            // players without a clan are refused as well.
            if ((await clans.MembershipAsync(me.Id))?.ClanId != clanId)
                return Reply.Refuse(WebCode.Forbidden);

            var paging = new Paging(page, limit, 20);
            (List<ClanMemberItem> members, int total) = await clans.MembersAsync(clanId, paging.Page, paging.Limit);
            return Reply.Of(new ClanMembersContent
            {
                members = members,
                pagination = new ClanMembersPagination
                {
                    page = paging.Page,
                    limit = paging.Limit,
                    total = total,
                    pages = paging.Pages(total),
                    hasNext = paging.HasNext(total),
                    hasPrev = paging.Page > 1
                }
            });
        });
    }
}
