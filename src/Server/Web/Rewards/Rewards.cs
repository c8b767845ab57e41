using System.Globalization;
using Microsoft.EntityFrameworkCore.Storage;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Tokens, which players earn by daily check-ins and spend in the shop. Scoped to the request.</summary>
public sealed class Rewards(ServerDb db, SiteContent site, Catalogue catalogue, IOptions<RewardSettings> settings, TimeProvider time)
{
    private int MostTokens => (int)MathF.Round(settings.Value.MostTokens * Purse.Whole);
    private int PerCheckIn => (int)MathF.Round(settings.Value.TokensPerCheckIn * Purse.Whole);

    /// <summary>Days since 1970, by the clock of the server's machine: most of its players live near it, and play in the evening.</summary>
    private int Today => DateOnly.FromDateTime(time.GetLocalNow().DateTime).DayNumber - DateOnly.FromDateTime(DateTime.UnixEpoch).DayNumber;

    public async Task<CheckInStatus> StatusAsync(string userId)
    {
        List<int> days = await db.Set<CheckIn>().Where(checkIn => checkIn.UserId == userId)
            .OrderByDescending(checkIn => checkIn.Day).Select(checkIn => checkIn.Day).Take(400).ToListAsync();
        int firstOfMonth = Today - time.GetLocalNow().Day + 1;
        Purse? purse = await db.Set<Purse>().AsNoTracking().FirstOrDefaultAsync(purse => purse.UserId == userId);
        return new CheckInStatus
        {
            hasCheckedInToday = days.FirstOrDefault() == Today,
            consecutiveDays = Streak(days),
            monthlyCheckIns = days.Count(day => day >= firstOfMonth),
            lastCheckInDate = days.Count == 0 ? "" : DateTime.UnixEpoch.AddDays(days[0]).ToString("yyyy-MM-dd", CultureInfo.InvariantCulture),
            todayTokens = new CheckInTokenBalance { totalReward = Tokens(purse?.Earned), totalSpend = Tokens(purse?.Spent), netTokens = Tokens(purse?.Earned - purse?.Spent) },
            config = new CheckInConfig { maxTokens = settings.Value.MostTokens, tokenPerCheckin = settings.Value.TokensPerCheckIn }
        };
    }

    public async Task<Reply> CheckInAsync(string userId)
    {
        await OpenPurseAsync(userId);
        await using (IDbContextTransaction change = await db.Database.BeginTransactionAsync())
        {
            db.Add(new CheckIn { UserId = userId, Day = Today });
            if (!await db.TrySaveAsync())
                return Reply.Refuse(TokenErrorCode.CheckInAlreadyCheckedIn);

            int earned = await db.Set<Purse>().Where(purse => purse.UserId == userId && purse.Earned - purse.Spent < MostTokens)
                .ExecuteUpdateAsync(set => set.SetProperty(purse => purse.Earned, purse => purse.Earned + PerCheckIn));

            // Save the check-in even if the balance is full: the day counts for the streak.
            await change.CommitAsync();
            if (earned == 0)
                return Reply.Refuse(TokenErrorCode.CheckInTokenLimitReached);
        }

        CheckInStatus status = await StatusAsync(userId);
        return Reply.Of(new CheckInResult
        {
            success = true,
            tokenReward = settings.Value.TokensPerCheckIn,
            tokenSpend = status.todayTokens!.totalSpend,
            netTokens = status.todayTokens.netTokens,
            consecutiveDays = status.consecutiveDays
        });
    }

    /// <summary>The shop's active offers, without packages that players cannot get.</summary>
    public async Task<List<ShopOffer>> OffersAsync()
    {
        CatalogueList packages = await catalogue.GetAsync();
        return site.Current.shop.FindAll(offer => offer.isActive && packages.Find(offer.modPackUid) is not null);
    }

    public async Task<Reply> ExchangeAsync(string userId, string itemId)
    {
        if ((await OffersAsync()).Find(offer => offer._id == itemId) is not { } offer)
            return Reply.Refuse(TokenErrorCode.ExchangeItemInactive);

        // Change the balance first. This locks its row, so that a parallel exchange waits, and then takes this one into account.
        int cost = (int)MathF.Round(offer.tokenCost * Purse.Whole);
        await OpenPurseAsync(userId);
        await using IDbContextTransaction change = await db.Database.BeginTransactionAsync();
        int paid = await db.Set<Purse>().Where(purse => purse.UserId == userId && purse.Earned - purse.Spent >= cost)
            .ExecuteUpdateAsync(set => set.SetProperty(purse => purse.Spent, purse => purse.Spent + cost));

        // A game that got no answer repeats its request. If the player already has the package for ever, the payment is rolled back.
        if (await Had(userId, offer.modPackUid).AnyAsync(grant => grant.EndsAt == 0))
            return Reply.Of(new TokenExchangeResult { success = true, itemName = offer.name });
        if (paid == 0)
            return Reply.Refuse(TokenErrorCode.ExchangeInsufficientTokens);

        IQueryable<Grant> same = db.Set<Grant>().Where(grant => grant.UserId == userId && grant.Source == itemId);
        if (offer.mostPerDay > 0 && await same.CountAsync(grant => grant.Day == Today) >= offer.mostPerDay)
            return Reply.Refuse(TokenErrorCode.ExchangeDailyLimitExceeded);
        if (offer.mostInAll > 0 && await same.CountAsync() >= offer.mostInAll)
            return Reply.Refuse(TokenErrorCode.ExchangeMaxLimitExceeded);

        await GiveAsync(userId, offer.modPackUid, itemId, offer.name, offer.expireDurationInHours);
        await db.SaveChangesAsync();
        await change.CommitAsync();
        return Reply.Of(new TokenExchangeResult { success = true, tokenCost = offer.tokenCost, itemName = offer.name });
    }

    /// <summary>Gives a player a package; the caller saves the change. If the player has it for a limited time, the new time is added.</summary>
    public async Task GiveAsync(string userId, string packageGuid, string source, string title, int hours)
    {
        long now = time.GetUtcNow().ToUnixTimeMilliseconds(), begin = Math.Max(now, await Had(userId, packageGuid).MaxAsync(grant => (long?)grant.EndsAt) ?? 0);
        db.Add(new Grant
        {
            UserId = userId,
            PackageGuid = packageGuid,
            Source = source,
            Title = title,
            Day = Today,
            Time = now,
            EndsAt = hours > 0 ? begin + hours * 3_600_000L : 0
        });
    }

    private IQueryable<Grant> Had(string userId, string packageGuid) => db.Set<Grant>().Where(grant => grant.UserId == userId && grant.PackageGuid == packageGuid);

    private static float Tokens(int? thousandths) => (thousandths ?? 0) / (float)Purse.Whole;

    /// <param name="days">Latest first. Yesterday's streak holds until today is over.</param>
    private int Streak(List<int> days)
    {
        if (days.Count == 0 || days[0] < Today - 1)
            return 0;
        int length = 1;
        while (length < days.Count && days[length] == days[0] - length)
            length++;
        return length;
    }

    private async Task OpenPurseAsync(string userId)
    {
        if (await db.Set<Purse>().AnyAsync(purse => purse.UserId == userId))
            return;
        db.Add(new Purse { UserId = userId });
        await db.TrySaveAsync();
    }
}
