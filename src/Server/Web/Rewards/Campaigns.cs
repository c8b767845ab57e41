using System.Globalization;

namespace Vantrel.Server;

/// <summary>Campaigns that reward players for posts about the game on other websites. Scoped to the request.</summary>
public sealed class Campaigns(ServerDb db, SiteContent site, Catalogue catalogue, Rewards rewards, TimeProvider time)
{
    public const int MaxUrlLength = 500, MaxPending = 20;

    public SnsCampaignItem? Find(string slug) => site.Current.campaigns.Find(campaign => campaign.slug == slug);

    /// <summary>Campaigns that run now.</summary>
    public async Task<List<SnsCampaignItem>> ActiveAsync()
    {
        var running = new List<SnsCampaignItem>();
        foreach (SnsCampaignItem campaign in site.Current.campaigns.Where(IsRunning))
            running.Add(await CountAsync(campaign));
        return running;
    }

    public async Task<SnsCampaignDetail?> DetailAsync(string slug, string? userId)
    {
        if (Find(slug) is not { } campaign)
            return null;

        CampaignEntry? entry = await db.Set<CampaignEntry>().AsNoTracking().FirstOrDefaultAsync(entry => entry.Slug == slug && entry.UserId == userId);
        return new SnsCampaignDetail
        {
            campaign = await CountAsync(campaign),
            rewardPack = campaign.rewardPack,
            participantCount = await db.Set<CampaignEntry>().CountAsync(entry => entry.Slug == slug),
            myState = userId is null ? null : new SnsMyState
            {
                agreed = entry is not null,
                approvedCount = await db.Set<CampaignLink>().CountAsync(link => link.Slug == slug && link.UserId == userId && link.State == LinkState.Approved),
                rewardGranted = entry?.RewardedAt > 0
            }
        };
    }

    public async Task<int> JoinAsync(string slug, string userId)
    {
        if (Find(slug) is not { } campaign || !IsRunning(campaign))
            return WebCode.NotFound;
        db.Add(new CampaignEntry { Slug = slug, UserId = userId });
        return await db.TrySaveAsync() ? WebCode.Ok : WebCode.Exists;
    }

    public async Task<int> HandInAsync(string slug, string userId, string url)
    {
        if (Find(slug) is not { } campaign || !IsRunning(campaign) || !await db.Set<CampaignEntry>().AnyAsync(entry => entry.Slug == slug && entry.UserId == userId))
            return WebCode.NotFound;
        if (url.Length > MaxUrlLength || !Uri.TryCreate(url.Trim(), UriKind.Absolute, out Uri? address) || address.Scheme is not ("http" or "https"))
            return WebCode.BadRequest;
        if (await db.Set<CampaignLink>().CountAsync(link => link.UserId == userId && link.State == LinkState.Waiting) >= MaxPending)
            return WebCode.LimitReached;

        db.Add(new CampaignLink { Slug = slug, UserId = userId, Url = address.AbsoluteUri });
        return await db.TrySaveAsync() ? WebCode.Ok : WebCode.Exists;
    }

    public Task<List<CampaignLink>> LinksAsync(string slug, string userId) =>
        db.Set<CampaignLink>().AsNoTracking().Where(link => link.Slug == slug && link.UserId == userId).OrderBy(link => link.Id).ToListAsync();

    /// <summary>
    /// Approves or refuses a link for the operator. A player with enough approved links gets the reward, while there is one left. Throws
    /// <see cref="BadDataException"/> if the link cannot be approved yet, and leaves it as it is.
    /// </summary>
    /// <returns>The answer for the operator. Null if there is no such link.</returns>
    public async Task<string?> JudgeAsync(long linkId, bool isGood)
    {
        if (await db.Set<CampaignLink>().FindAsync(linkId) is not { } link)
            return null;
        bool hasReward = !isGood || await db.Set<CampaignEntry>().FindAsync(link.Slug, link.UserId) is not { RewardedAt: 0 } entry || await RewardAsync(link, entry);
        link.State = isGood ? LinkState.Approved : LinkState.Refused;
        await db.SaveChangesAsync();
        return hasReward ? "Done." : $"Approved, but no rewards are left. Raise maxRewards, load the file, and run approve {linkId} again.";
    }

    /// <returns>False if the player has earned the reward, but none is left.</returns>
    private async Task<bool> RewardAsync(CampaignLink link, CampaignEntry entry)
    {
        if (Find(link.Slug) is not { } campaign)
            throw new BadDataException($"The file that was loaded last has no campaign '{link.Slug}'. Load one that has it, then approve the link.");
        if (campaign.rewardPack is not { } reward)
            return true;

        CatalogueList packages = await catalogue.GetAsync();
        if (reward.workshopPackGuids.Find(guid => packages.Find(guid) is null) is { } missing)
            throw new BadDataException($"The reward of '{link.Slug}' is the package '{missing}', which players cannot get here: it is missing, blocked or hidden.");

        int others = await db.Set<CampaignLink>().CountAsync(other =>
            other.Slug == link.Slug && other.UserId == link.UserId && other.State == LinkState.Approved && other.Id != link.Id);
        if (others + 1 < campaign.requiredCount)
            return true;
        if (campaign.maxRewards > 0 && await GrantedAsync(link.Slug) >= campaign.maxRewards)
            return false;

        entry.RewardedAt = time.GetUtcNow().ToUnixTimeMilliseconds();
        foreach (string package in reward.workshopPackGuids)
            await rewards.GiveAsync(link.UserId, package, link.Slug, reward.packName, campaign.rewardIsExpirable ? campaign.rewardExpireDurationInHours : 0);
        return true;
    }

    private bool IsRunning(SnsCampaignItem campaign) =>
        TimeOf(campaign.startAt, DateTimeOffset.MinValue) <= time.GetUtcNow() && time.GetUtcNow() < TimeOf(campaign.endAt, DateTimeOffset.MaxValue);

    private static DateTimeOffset TimeOf(string text, DateTimeOffset missing) =>
        DateTimeOffset.TryParse(text, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal, out DateTimeOffset time) ? time : missing;

    /// <summary>Whether a campaign can start or end at this time. Empty texts stand for no limit.</summary>
    public static bool IsTimeOrEmpty(string? text) =>
        // Only with the year first: otherwise 05.06.2027 would be the sixth of May, and 18:00 another time each day.
        string.IsNullOrEmpty(text) || text.AsSpan().IndexOfAnyExceptInRange('0', '9') == 4 && TimeOf(text, DateTimeOffset.MaxValue) < DateTimeOffset.MaxValue;

    /// <summary>Writes a time with its zone. Games would take a time without a zone for their local time.</summary>
    private static string WithZone(string text) =>
        TimeOf(text, DateTimeOffset.MaxValue) is var time && time < DateTimeOffset.MaxValue ? SitePage.Timestamp(time.ToUnixTimeMilliseconds()) : text;

    private Task<int> GrantedAsync(string slug) => db.Set<CampaignEntry>().CountAsync(entry => entry.Slug == slug && entry.RewardedAt > 0);

    private async Task<SnsCampaignItem> CountAsync(SnsCampaignItem campaign)
    {
        SnsCampaignItem counted = WebJson.Read<SnsCampaignItem>(WebJson.Write(campaign))!;
        counted.requiredCount = Math.Max(1, campaign.requiredCount);
        counted.rewardsGranted = await GrantedAsync(campaign.slug);
        counted.status = IsRunning(campaign) ? "active" : "ended";
        (counted.startAt, counted.endAt) = (WithZone(campaign.startAt), WithZone(campaign.endAt));
        return counted;
    }
}
