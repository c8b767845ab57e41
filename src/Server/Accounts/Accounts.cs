using System.Data.Common;
using Network.Common;

namespace Vantrel.Server;

/// <summary>The accounts for code outside web requests, such as the lobby.</summary>
public sealed class Accounts(IServiceScopeFactory scopes, Tickets tickets, AccountSessions sessions, TimeProvider time) : IAccounts
{
    // Both methods run on the thread pool, not on the lobby's thread: some database drivers block their caller.
    public Task<LoginCheck> CheckLoginAsync(string ticket, string device) => Task.Run(async () =>
    {
        await using AsyncServiceScope scope = scopes.CreateAsyncScope();
        ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
        (Account? account, bool isBanned) = await tickets.RedeemAsync(ticket, TicketUse.Lobby, db);
        if (account is not null && account.Device != device)
        {
            try
            {
                await db.Set<Account>().Where(other => other.Id == account.Id).ExecuteUpdateAsync(set => set.SetProperty(other => other.Device, device));
            }
            catch (DbException)
            {
                // Ignore the error: a full disk must not lock anybody out. The next login tries again.
            }
        }

        return account is null ? new LoginCheck(isBanned ? ErrorCode.ErrorCodeBanUser : ErrorCode.ErrorCodeInvalidAuthTicket, "", "", UserRole.Guest)
            : new LoginCheck(ErrorCode.ErrorCodeSuccess, account.Id, account.NickName, account.Role) { Since = DateTimeOffset.FromUnixTimeMilliseconds(account.CreatedAt) };
    });

    public Task BanAsync(string userId, DateTimeOffset until, bool keepLonger = false) => Task.Run(async () =>
    {
        await using AsyncServiceScope scope = scopes.CreateAsyncScope();
        ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
        if (await db.Set<Account>().FindAsync(userId) is not { } account)
            return;

        account.BannedUntil = Math.Max(until.ToUnixTimeMilliseconds(), keepLonger ? account.BannedUntil : 0);
        bool isBanned = until > time.GetUtcNow();
        if (isBanned)
            account.SecurityStamp = Tickets.NewRandomId();
        await db.SaveChangesAsync();
        if (isBanned)
            sessions.End(userId, isBanned);
    });
}
