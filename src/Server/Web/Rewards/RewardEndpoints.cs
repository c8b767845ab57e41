/*
 * Maps the web routes for check-ins, the token shop, campaigns and achievements. Most handlers
 * hand the work to Rewards or Campaigns, which are resolved for the request, and put the outcome
 * into a Reply. Only the achievement route works on the database itself: it checks the report,
 * finds or adds the player's row, and saves it.
 */
namespace Vantrel.Server;

public static class RewardEndpoints
{
    private const int MaxIdLength = 64, MaxTitleLength = 100, MaxSteps = 1_000_000, MaxAchievements = 500;

    public static void MapRewards(this IEndpointRouteBuilder endpoints)
    {
        // StatusAsync returns plain data, so it is wrapped here. CheckInAsync below can refuse and
        // therefore returns a finished Reply.
        endpoints.MapGet(WebPaths.CheckInStatus, static async (Player me, Rewards rewards) => Reply.Of(await rewards.StatusAsync(me.Id)));
        endpoints.MapPost(WebPaths.CheckIn, static (Player me, Rewards rewards) => rewards.CheckInAsync(me.Id));
        endpoints.MapGet(WebPaths.ShopItems, static async (int? page, int? limit, Rewards rewards) =>
        {
            var paging = new Paging(page, limit, 20);
            // Inactive offers and those without an available package are gone already, so the
            // totals below count only what players can get.
            List<ShopOffer> offers = await rewards.OffersAsync();
            return Reply.Of(new TokenShopItemsContent
            {
                items = [.. offers.Skip(paging.Skip).Take(paging.Limit)],
                totalItems = offers.Count,
                currentPage = paging.Page,
                totalPages = paging.Pages(offers.Count)
            });
        });
        // Only the item's ID comes from the game. ExchangeAsync takes the price and limits from
        // the shop's offer.
        endpoints.MapPost(WebPaths.ShopExchange, static (Player me, TokenExchangeRequest request, Rewards rewards) => rewards.ExchangeAsync(me.Id, request.itemId));

        endpoints.MapGet(WebPaths.Campaigns, static async (Campaigns campaigns) => Reply.Of(new SnsActiveContent { items = await campaigns.ActiveAsync() }));

        // Older games write a space in the campaign's name as a plus. A player with an old token must be told, or the game would show them as a
        // guest.
        endpoints.MapGet(WebPaths.CampaignDetail, static async (string slug, Player? me, HttpRequest request, Campaigns campaigns) =>
            me is null && request.Headers.Authorization.Count > 0
                ? Reply.Refuse(WebCode.Unauthorized)
            : (await campaigns.DetailAsync(slug, me?.Id) ?? await campaigns.DetailAsync(slug.Replace('+', ' '), me?.Id)) is { } detail
                ? Reply.Of(detail)
            : Reply.Refuse(WebCode.NotFound));

        endpoints.MapPost(WebPaths.Achievement, static async (Player me, AchievementRequest request, ServerDb db, TimeProvider time) =>
        {
            if (request.achievementId.Length is 0 or > MaxIdLength || request.title.Length > MaxTitleLength
                || request.steps is < 0 or > MaxSteps || request.totalSteps is < 0 or > MaxSteps)
                return Reply.Refuse(WebCode.BadRequest);

            // Ignore achievements without progress: games report all of them at the login, and they would look earned on the account page.
            if (request is { isIncremental: true, steps: 0 })
                return Reply.Done;

            // The values must stand in the order of the primary key: first UserId, then
            // AchievementId.
            Achievement? achievement = await db.Set<Achievement>().FindAsync(me.Id, request.achievementId);
            if (achievement is null)
            {
                // The limit holds for new rows only. A player with 499 can add one more; with 500,
                // the known ones can still be updated.
                if (await db.Set<Achievement>().CountAsync(other => other.UserId == me.Id) >= MaxAchievements)
                    return Reply.Refuse(WebCode.LimitReached);
                // Time is set only here, so it stays that of the first stored report.
                db.Add(achievement = new Achievement { UserId = me.Id, AchievementId = request.achievementId, Time = time.GetUtcNow().ToUnixTimeMilliseconds() });
            }

            // Steps never go back, in whatever order reports arrive.
            achievement.Title = request.title;
            // With 7 stored steps, a late report of 5 leaves 7.
            achievement.Steps = Math.Max(achievement.Steps, request.steps);
            // Unlike the steps, the total follows the latest report, even if it is lower.
            achievement.TotalSteps = request.totalSteps;
            await db.TrySaveAsync();
            return Reply.Done;
        });
    }
}
