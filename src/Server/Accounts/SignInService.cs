using GServerSharedLibs.Text;
using Microsoft.AspNetCore.Identity;

namespace Vantrel.Server;

/// <summary>Registering, and checking who knows the password. The same for games and browsers; one for each request.</summary>
public sealed class SignInService(
    UserManager<Account> users, IPasswordHasher<Account> hasher, ServerDb db, AccountSessions sessions, LoginThrottle tries, SubnetQuotas quotas, CensorService censor, IHttpContextAccessor requests, TimeProvider time)
{
    /// <summary>For one who guesses from everywhere: so many times what a single sender may try closes the account to all who are new.</summary>
    private const int SendersAtOnce = 10;

    // Whoever asks for an e-mail that nobody has must wait as long as for a wrong password.
    private static string? _someHash;

    public async Task<IdentityResult> RegisterAsync(string email, string nickName, string password)
    {
        nickName = PlayerText.CleanLine(nickName);
        if (!Account.IsNickName(nickName))
            return Failed("InvalidNickName");

        var account = new Account
        {
            UserName = email.Trim(),
            Email = email.Trim(),
            NickName = nickName,
            NickKey = Account.KeyOf(nickName),
            CreatedAt = time.GetUtcNow().ToUnixTimeMilliseconds()
        };
        // Everybody reads them, and the server itself writes under one, too, in which a capital i would pass for an l.
        if (censor.HasCensorWord(nickName) || Account.KeyOf(Confusables.Fold(nickName).Replace('I', 'l')) == Account.KeyOf(Forum.Operator) || await db.Set<Account>().AnyAsync(other => other.NickKey == account.NickKey))
            return Failed("DuplicateNickName");

        quotas.Consume(QuotaKind.Logins);
        quotas.Consume(QuotaKind.Accounts);
        IdentityResult result;
        try
        {
            result = await users.CreateAsync(account, password);
        }
        catch (DbUpdateException e) when (ServerDb.IsDuplicate(e))
        {
            // Two at the same moment.
            result = Failed("DuplicateNickName");
        }

        // Whoever has tried to sign in before he had an account may do so now.
        if (result.Succeeded)
            tries.Forget(KeyOf(account.Email));
        else
            quotas.Refund(QuotaKind.Accounts);
        return result;
    }

    /// <param name="digests">One of them is the password's, see <see cref="DigestPasswordHasher"/>.</param>
    /// <returns>The account with <see cref="WebCode.Ok"/>, or why not.</returns>
    public async Task<(int Code, Account? Account)> CheckAsync(string email, string[] digests)
    {
        quotas.Consume(QuotaKind.Logins);
        var passwords = (DigestPasswordHasher)hasher;
        Account? account = await users.FindByEmailAsync(email.Trim());

        // Counted before it is looked at: of many guesses at the same moment no more are checked than of those one after another. And counted
        // also if nobody has the e-mail, or the answers would tell who has an account here.
        string who = KeyOf(email);
        ulong sender = requests.HttpContext is { } context ? WebLimits.SubnetOf(context) : 0;
        bool isKnown = tries.IsKnown(who, sender);
        if (!tries.TryBeginAttempt(who, sender) || account is not null && !isKnown && !await CountTryAsync(account.Id))
            return (WebCode.LockedOut, null);
        if (passwords.VerifyDigests(account!, account?.PasswordHash ?? (_someHash ??= passwords.HashPassword(null!, Tickets.NewRandomId())), digests) == PasswordVerificationResult.Failed || account is null)
            return (WebCode.WrongPassword, null);

        tries.RecordSuccess(who, sender);
        if (!isKnown)
            await db.Set<Account>().Where(other => other.Id == account.Id).ExecuteUpdateAsync(static set => set.SetProperty(other => other.AccessFailedCount, 0).SetProperty(other => other.LockoutEnd, (DateTimeOffset?)null));
        return account.BannedUntil > time.GetUtcNow().ToUnixTimeMilliseconds() ? (WebCode.AccountBanned, null) : (WebCode.Ok, account);
    }

    /// <summary>Signs out whatever knew the old password. Guessing that one is counted as at the sign-in.</summary>
    public async Task<IdentityResult> ChangePasswordAsync(Account account, string old, string password) =>
        (await CheckAsync(account.Email!, DigestPasswordHasher.Digests(old))).Account is null ? Failed("PasswordMismatch") : End(account, await users.ChangePasswordAsync(account, old, password));

    /// <param name="token">From <see cref="UserManager{T}.GeneratePasswordResetTokenAsync"/>.</param>
    public async Task<IdentityResult> ResetPasswordAsync(Account account, string token, string password)
    {
        IdentityResult result = await users.ResetPasswordAsync(account, token, password);
        if (result.Succeeded)
        {
            tries.Forget(KeyOf(account.Email!));
            await users.SetLockoutEndDateAsync(account, null);
        }

        return End(account, result);
    }

    /// <summary>Strangers choose how long it is, and it stays in memory.</summary>
    private string KeyOf(string email) => MessageBounds.Clamp(users.NormalizeEmail(email.Trim()), MessageBounds.EMAIL);

    /// <summary>
    /// The last try that is free closes the account for a while, until it turns out to be right. An end twice as far ahead is from before the
    /// clock was set back. One that is a little further comes from a guess at the same moment, and holds.
    /// </summary>
    /// <returns>Whether the account is open.</returns>
    private async Task<bool> CountTryAsync(string id)
    {
        LockoutOptions lockout = users.Options.Lockout;
        DateTimeOffset? now = time.GetUtcNow(), end = now + lockout.DefaultLockoutTimeSpan, tooFar = end + lockout.DefaultLockoutTimeSpan;
        int most = lockout.MaxFailedAccessAttempts * SendersAtOnce;
        return await db.Set<Account>().Where(account => account.Id == id && (account.LockoutEnd == null || account.LockoutEnd <= now || account.LockoutEnd > tooFar)).ExecuteUpdateAsync(set => set
            .SetProperty(account => account.LockoutEnd, account => account.AccessFailedCount + 1 < most ? null : end)
            .SetProperty(account => account.AccessFailedCount, account => account.AccessFailedCount + 1 < most ? account.AccessFailedCount + 1 : 0)) > 0;
    }

    private IdentityResult End(Account account, IdentityResult result)
    {
        if (result.Succeeded)
            sessions.End(account.Id);
        return result;
    }

    private static IdentityResult Failed(string code) => IdentityResult.Failed(new IdentityError { Code = code });
}
