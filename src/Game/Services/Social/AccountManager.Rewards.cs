namespace Vantrel.Core;

// Rewards and their shop, campaigns, and the server's data on releases and reviews.
public sealed partial class AccountManager
{
    public Task<CheckInStatus?> GetCheckInStatus() => GetAsync<CheckInStatus>(WebPaths.CheckInStatus);

    /// <summary>Successful if there is a result. Otherwise the code is the reason, for example one of <see cref="TokenErrorCode"/>.</summary>
    public Task<(int code, CheckInResult? result)> DoCheckIn() => PostWithCodeAsync<EmptyRequestBody, CheckInResult>(WebPaths.CheckIn, new EmptyRequestBody());

    /// <param name="page">From 1.</param>
    /// <param name="limit">Items on a page.</param>
    public Task<TokenShopItemsContent?> ListTokenShopItems(int page, int limit) => GetAsync<TokenShopItemsContent>($"{WebPaths.ShopItems}?page={page}&limit={limit}");

    /// <inheritdoc cref="DoCheckIn"/>
    public Task<(int code, TokenExchangeResult? result)> ExchangeTokenItem(string itemId) =>
        PostWithCodeAsync<TokenExchangeRequest, TokenExchangeResult>(WebPaths.ShopExchange, new TokenExchangeRequest { itemId = itemId });

    public Task<SnsActiveContent?> ListActiveCampaigns() => GetAsync<SnsActiveContent>(WebPaths.Campaigns);

    public async Task<SnsCampaignDetail?> GetCampaignDetail(string? slug) =>
        string.IsNullOrEmpty(slug) ? null : await GetAsync<SnsCampaignDetail>(WebPaths.At(WebPaths.CampaignDetail, slug));

    /// <summary>Requests the version and other data of the newest release.</summary>
    public Task<GameStatus?> GetGameStatus(bool isMxEdition) => GetAsync<GameStatus>(isMxEdition ? WebPaths.MxGameStatus : WebPaths.GameStatus);

    /// <param name="targetType">For example "package".</param>
    public Task<ReviewScoreContent?> GetReviewScore(string targetId, string targetType) =>
        PostAsync<ReviewScoreRequest, ReviewScoreContent>(WebPaths.ReviewScore, new ReviewScoreRequest { targetId = targetId, targetType = targetType });
}
