using System.Buffers;
using GServerSharedLibs.Text;
using Microsoft.AspNetCore.Identity;

namespace Vantrel.Server;

/// <summary>Registration and password checks, for games and browsers. Scoped to the request.</summary>
public sealed class SignInService(
    UserManager<Account> users, IPasswordHasher<Account> hasher, ServerDb db, AccountSessions sessions, LoginThrottle tries,
    SubnetQuotas quotas, CensorService censor, IHttpContextAccessor requests, TimeProvider time)
{
    /// <summary>
    /// Limits guessing from many addresses: unknown senders together may make this many times the attempts of a single one. After that, none of
    /// them can log in for a while.
    /// </summary>
    private const int SendersAtOnce = 10;

    /// <summary>Characters with a special meaning in RFC 5322. They can only stand in an address within quotes, comments and the like.</summary>
    private static readonly SearchValues<char> SpecialInAddresses = SearchValues.Create(" \"\\<>()[],;:");

    // A hash that is checked if no account has the e-mail: a faster answer than for a wrong password would reveal that.
    private static string? _someHash;

    public async Task<IdentityResult> RegisterAsync(string email, string nickName, string password)
    {
        nickName = PlayerText.CleanLine(nickName);
        if (!Account.IsNickName(nickName))
            return Failed("InvalidNickName");

        // Refuse other spellings of an address, such as with a comment or in wide letters: one person could have many accounts, and get the
        // letters of all.
        email = email.Trim();
        if (email.AsSpan().ContainsAny(SpecialInAddresses) || email.EndsWith('.') || email != Confusables.Fold(email))
            return Failed("InvalidEmail");

        var account = new Account
        {
            UserName = email,
            Email = email,
            NickName = nickName,
            NickKey = Account.KeyOf(nickName),
            CreatedAt = time.GetUtcNow().ToUnixTimeMilliseconds()
        };
        // Refuse rude names, which everybody would read, and the name under which the server itself posts. In that name, a capital i would
        // pass for an l.
        if (censor.HasCensorWord(nickName) || Account.KeyOf(Confusables.Fold(nickName).Replace('I', 'l')) == Account.KeyOf(Forum.Operator)
            || await db.Set<Account>().AnyAsync(other => other.NickKey == account.NickKey))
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
            // Another registration was faster.
            result = Failed("DuplicateNickName");
        }

        // Clear the failed sign-ins from before the account existed.
        if (result.Succeeded)
            tries.Forget(KeyOf(account.Email));
        else
            quotas.Refund(QuotaKind.Accounts);
        return result;
    }

    /// <param name="digests">Candidates, see <see cref="DigestPasswordHasher"/>.</param>
    /// <returns>The account with <see cref="WebCode.Ok"/>, or the reason for the refusal.</returns>
    public async Task<(int Code, Account? Account)> CheckAsync(string email, string[] digests)
    {
        quotas.Consume(QuotaKind.Logins);
        var passwords = (DigestPasswordHasher)hasher;
        Account? account = await users.FindByEmailAsync(email.Trim());

        // Count the attempt before the check, or parallel guesses would get more attempts than sequential ones. Count it also without an
        // account, or the answers would reveal who has one.
        string who = KeyOf(email);
        ulong sender = requests.HttpContext is { } context ? WebLimits.SubnetOf(context) : 0;
        bool isKnown = tries.IsKnown(who, sender);
        if (!tries.TryBeginAttempt(who, sender) || account is not null && !isKnown && !await CountTryAsync(account.Id))
            return (WebCode.LockedOut, null);
        string hash = account?.PasswordHash ?? (_someHash ??= passwords.HashPassword(null!, Tickets.NewRandomId()));
        if (passwords.VerifyDigests(account!, hash, digests) == PasswordVerificationResult.Failed || account is null)
            return (WebCode.WrongPassword, null);

        tries.RecordSuccess(who, sender);
        if (!isKnown)
            await db.Set<Account>().Where(other => other.Id == account.Id).ExecuteUpdateAsync(static set =>
                set.SetProperty(other => other.AccessFailedCount, 0).SetProperty(other => other.LockoutEnd, (DateTimeOffset?)null));
        return account.BannedUntil > time.GetUtcNow().ToUnixTimeMilliseconds() ? (WebCode.AccountBanned, null) : (WebCode.Ok, account);
    }

    /// <summary>
    /// Changes the password, which ends all sessions with the old one. Wrong guesses at the old password count like those at the sign-in.
    /// </summary>
    public async Task<IdentityResult> ChangePasswordAsync(Account account, string old, string password) =>
        (await CheckAsync(account.Email!, DigestPasswordHasher.Digests(old))).Account is null
            ? Failed("PasswordMismatch")
            : End(account, await users.ChangePasswordAsync(account, old, password));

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

    /// <summary>
    /// The key under which attempts for an e-mail are counted. Clamped, since strangers choose its length and it stays in memory.
    /// </summary>
    private string KeyOf(string email) => MessageBounds.Clamp(users.NormalizeEmail(email.Trim()), MessageBounds.EMAIL);

    /// <summary>
    /// Counts an attempt from an unknown sender. The last free attempt locks the account for a while, unless it succeeds. A lockout of more than
    /// twice the usual time dates from before the clock was set back, and is ignored. If a lockout ends slightly later than a new one would, it
    /// comes from a parallel guess, and holds.
    /// </summary>
    /// <returns>Whether the account is open.</returns>
    private async Task<bool> CountTryAsync(string id)
    {
        LockoutOptions lockout = users.Options.Lockout;
        DateTimeOffset? now = time.GetUtcNow(), end = now + lockout.DefaultLockoutTimeSpan, tooFar = end + lockout.DefaultLockoutTimeSpan;
        int most = lockout.MaxFailedAccessAttempts * SendersAtOnce;
        return await db.Set<Account>()
            .Where(account => account.Id == id && (account.LockoutEnd == null || account.LockoutEnd <= now || account.LockoutEnd > tooFar))
            .ExecuteUpdateAsync(set => set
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
