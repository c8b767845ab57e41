namespace Vantrel.Server;

/// <summary>Takes an account away with all that belongs to it. One for each request.</summary>
public sealed class AccountRemoval(ServerDb db, FileStore files, Clans clans, Catalogue catalogue, Presence presence, AccountSessions sessions)
{
    public async Task RemoveAsync(string userId)
    {
        await clans.AbandonAsync(userId);
        await db.Set<ChatLine>().Where(line => line.SenderId == userId).ExecuteDeleteAsync();
        await files.RemoveAllAsync(userId);

        // What refers to the account goes with it.
        await db.Set<Account>().Where(account => account.Id == userId).ExecuteDeleteAsync();
        presence.Remove(userId);
        catalogue.Forget();
        sessions.End(userId);
    }
}
