using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Identity;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Stores the slow hash (PBKDF2) of a password's SHA-256 digest, so that a game can send either the password or just its digest.</summary>
public sealed class DigestPasswordHasher(IOptions<PasswordHasherOptions> options) : PasswordHasher<Account>(options)
{
    public static string Digest(string password) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(password)));

    /// <summary>
    /// Digests under which a password may be stored: of its composed form (NFC), as some keyboards type diacritics separately, and as typed,
    /// which older servers stored.
    /// </summary>
    public static string[] Digests(string password) =>
        Diacritics.Compose(password) is var composed && composed == password ? [Digest(password)] : [Digest(composed), Digest(password)];

    public override string HashPassword(Account account, string password) => base.HashPassword(account, Digests(password)[0]);

    public override PasswordVerificationResult VerifyHashedPassword(Account account, string hash, string password) => VerifyDigests(account, hash, Digests(password));

    public PasswordVerificationResult VerifyDigests(Account account, string hash, string[] digests) =>
        digests.Select(digest => base.VerifyHashedPassword(account, hash, digest)).FirstOrDefault(static result => result != PasswordVerificationResult.Failed);
}
