namespace Vantrel.Server;

/// <summary>Takes an account away with all that belongs to it. One for each request.</summary>
public sealed class AccountRemoval(ServerDb db, FileStore files, Clans clans, Catalogue catalogue, Presence presence, AccountSessions sessions)
{
    public async Task RemoveAsync(string userId)
    {
        await clans.AbandonAsync(userId);

        // What friends wrote to them goes as well: nobody could read it any more.
        await db.Set<ChatLine>().Where(line => line.SenderId == userId || line.Conversation.StartsWith(Chat.Friends) && line.Conversation.Contains(userId)).ExecuteDeleteAsync();
        await files.RemoveAllAsync(userId);

        // Of packages the GUID stays taken: whoever published under it next would reach all who still have the old one.
        IQueryable<Package> packages = db.Set<Package>().Where(package => package.OwnerId == userId);
        await db.Set<PackageBuild>().Where(build => packages.Any(package => package.Guid == build.Guid)).ExecuteDeleteAsync();
        await packages.ExecuteUpdateAsync(static set => set.SetProperty(package => package.OwnerId, (string?)null));

        // What refers to the account goes with it.
        await db.Set<Account>().Where(account => account.Id == userId).ExecuteDeleteAsync();
        presence.Remove(userId);
        catalogue.Invalidate();
        sessions.End(userId);
    }
}
