using Microsoft.AspNetCore.Identity;
using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>A player who has registered. The user name is the e-mail; other players see <see cref="NickName"/>.</summary>
public sealed class Account : IdentityUser
{
    public const int MinNickNameLength = 2, MaxNickNameLength = 20;

    public required string NickName { get; set; }

    /// <summary><see cref="KeyOf"/> of the nickname, for searches and the unique index.</summary>
    public string NickKey { get; set; } = "";

    public UserRole Role { get; set; } = UserRole.Player;

    /// <summary>The account is banned until this time, in milliseconds since 1970.</summary>
    public long BannedUntil { get; set; }

    /// <summary>Digest of the device last played on, so that a banned player cannot return as a guest.</summary>
    public string Device { get; set; } = "";
    public long CreatedAt { get; set; }

    /// <summary>
    /// Key by which names are searched, unique among players and among clans. Its first line is <see cref="WordOf"/>, for searches; the second keeps
    /// the diacritics, if there are any, since Lukasz and Łukasz are two players.
    /// </summary>
    public static string KeyOf(string name)
    {
        string word = WordOf(name), marked = Confusables.Fold(name).ToUpperInvariant();
        return word == marked ? word : $"{word}\n{marked}";
    }

    /// <summary>The text that a search looks for in the keys: "lukasz" finds both Lukasz and Łukasz.</summary>
    public static string WordOf(string search) => Diacritics.Fold(Confusables.Fold(search)).ToUpperInvariant();

    /// <summary>Letters and digits of any language with blanks and some punctuation, but no <see cref="Confusables"/>.</summary>
    public static bool IsNickName(string text) =>
        text.Length is >= MinNickNameLength and <= MaxNickNameLength && text.All(static c => char.IsLetterOrDigit(c) || c is ' ' or '_' or '-' or '.')
        && text.Any(char.IsLetterOrDigit) && !Confusables.AreIn(text);
}

public sealed class AccountTable : IEntityTypeConfiguration<Account>
{
    public void Configure(EntityTypeBuilder<Account> accounts)
    {
        accounts.ToTable("Accounts");
        accounts.Property(account => account.NickName).HasMaxLength(Account.MaxNickNameLength);
        accounts.HasIndex(account => account.NickKey).IsUnique();
        accounts.HasIndex(account => account.NormalizedEmail).IsUnique();
        accounts.HasIndex(account => account.Device);
        accounts.Property(account => account.LockoutEnd).HasConversion(time => time!.Value.ToUnixTimeMilliseconds(), time => DateTimeOffset.FromUnixTimeMilliseconds(time));
    }
}
