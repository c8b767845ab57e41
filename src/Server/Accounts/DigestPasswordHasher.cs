using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Identity;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Keeps the slow hash of a password's digest, so that a game may send either the password or just its digest.</summary>
public sealed class DigestPasswordHasher(IOptions<PasswordHasherOptions> options) : PasswordHasher<Account>(options)
{
    public static string Digest(string password) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(password)));

    /// <summary>
    /// What may be kept of a password. Some keyboards type the marks of letters by themselves, so new ones are kept with whole letters; those
    /// that were set on older servers are as they were typed.
    /// </summary>
    public static string[] Digests(string password) => Diacritics.Compose(password) is var composed && composed == password ? [Digest(password)] : [Digest(composed), Digest(password)];

    public override string HashPassword(Account account, string password) => base.HashPassword(account, Digests(password)[0]);

    public override PasswordVerificationResult VerifyHashedPassword(Account account, string hash, string password) => VerifyDigests(account, hash, Digests(password));

    public PasswordVerificationResult VerifyDigests(Account account, string hash, string[] digests) =>
        digests.Select(digest => base.VerifyHashedPassword(account, hash, digest)).FirstOrDefault(static result => result != PasswordVerificationResult.Failed);
}
