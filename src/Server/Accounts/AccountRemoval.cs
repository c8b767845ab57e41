namespace Vantrel.Server;

/// <summary>Deletes an account with its data. Scoped to the request.</summary>
public sealed class AccountRemoval(ServerDb db, FileStore files, Clans clans, ReportStore reports, Catalogue catalogue, Presence presence, AccountSessions sessions)
{
    public async Task RemoveAsync(string userId)
    {
        await clans.AbandonAsync(userId);

        // Also delete the messages that friends have sent to the player: nobody could read them any more.
        await db.Set<ChatLine>().Where(line => line.SenderId == userId || line.Conversation.StartsWith(Chat.Friends) && line.Conversation.Contains(userId)).ExecuteDeleteAsync();
        await files.RemoveAllAsync(userId);
        await reports.CloseAllAsync(LobbyUser.AccountPrefix + userId);

        // The GUIDs of packages stay taken: the next publisher under one would reach all players who still have the old package.
        IQueryable<Package> packages = db.Set<Package>().Where(package => package.OwnerId == userId);
        await db.Set<PackageBuild>().Where(build => packages.Any(package => package.Guid == build.Guid)).ExecuteDeleteAsync();
        await packages.ExecuteUpdateAsync(static set => set.SetProperty(package => package.OwnerId, (string?)null));

        // The database also deletes the rows with a foreign key to the account.
        await db.Set<Account>().Where(account => account.Id == userId).ExecuteDeleteAsync();
        presence.Remove(userId);
        catalogue.Invalidate();
        sessions.End(userId);
    }
}
