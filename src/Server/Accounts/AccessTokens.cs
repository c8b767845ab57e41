using System.Security.Claims;
using Microsoft.AspNetCore.Authentication;
using Microsoft.AspNetCore.Authentication.BearerToken;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Issues and checks the tokens that a game sends instead of the password. A token holds the account's security stamp: a new password or a ban
/// changes the stamp, which ends all tokens at once.
/// </summary>
public sealed class AccessTokens(IOptionsMonitor<BearerTokenOptions> options, TimeProvider time)
{
    private const string StampClaim = "stamp";

    private BearerTokenOptions Options => options.Get(BearerTokenDefaults.AuthenticationScheme);

    public TokenPairContent Issue(Account account) => new()
    {
        accessToken = Options.BearerTokenProtector.Protect(Ticket(account, Options.BearerTokenExpiration)),
        refreshToken = Options.RefreshTokenProtector.Protect(Ticket(account, Options.RefreshTokenExpiration))
    };

    /// <summary>Finds the account of an access token. Null if the token is invalid, expired or revoked, or the account is banned.</summary>
    public async Task<Account?> ReadAsync(string token, ServerDb db) =>
        await FindAsync(Options.BearerTokenProtector, token, db) is { } found && found.IsCurrent && found.Account.BannedUntil <= Now ? found.Account : null;

    /// <summary>Finds the account of a refresh token, and tells whether the account is banned.</summary>
    public async Task<(Account? Account, bool IsBanned)> ReadRefreshAsync(string token, ServerDb db)
    {
        if (await FindAsync(Options.RefreshTokenProtector, token, db) is not { } found)
            return default;
        if (found.Account.BannedUntil > Now)
            return (null, true);
        return (found.IsCurrent ? found.Account : null, false);
    }

    private long Now => time.GetUtcNow().ToUnixTimeMilliseconds();

    private AuthenticationTicket Ticket(Account account, TimeSpan lifetime)
    {
        var who = new ClaimsIdentity([new Claim(ClaimTypes.NameIdentifier, account.Id), new Claim(StampClaim, account.SecurityStamp ?? "")]);
        return new AuthenticationTicket(new ClaimsPrincipal(who), new AuthenticationProperties { ExpiresUtc = time.GetUtcNow() + lifetime }, "");
    }

    private async Task<Found?> FindAsync(ISecureDataFormat<AuthenticationTicket> protector, string token, ServerDb db)
    {
        AuthenticationTicket? ticket = protector.Unprotect(token);
        if (ticket?.Properties.ExpiresUtc is not { } end || end <= time.GetUtcNow())
            return null;

        // Read the current row, untracked, even if the request has loaded the account before.
        string? id = ticket.Principal.FindFirstValue(ClaimTypes.NameIdentifier);
        Account? account = await db.Set<Account>().AsNoTracking().FirstOrDefaultAsync(account => account.Id == id);
        return account is null ? null : new Found(account, ticket.Principal.FindFirstValue(StampClaim) == account.SecurityStamp);
    }

    private sealed record Found(Account Account, bool IsCurrent);
}
