using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Identity;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Keeps the slow hash of a password's digest, so that a game may send either the password or just its digest.</summary>
public sealed class DigestedPasswords(IOptions<PasswordHasherOptions> options) : PasswordHasher<Account>(options)
{
    public static string Digest(string password) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(password)));

    public override string HashPassword(Account account, string password) => base.HashPassword(account, Digest(password));

    public override PasswordVerificationResult VerifyHashedPassword(Account account, string hash, string password) => VerifyDigest(account, hash, Digest(password));

    public PasswordVerificationResult VerifyDigest(Account account, string hash, string digest) => base.VerifyHashedPassword(account, hash, digest);
}
