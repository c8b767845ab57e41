using Microsoft.AspNetCore.Identity;
using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>A player who has registered. The user name is the e-mail; others only ever see <see cref="NickName"/>.</summary>
public sealed class Account : IdentityUser
{
    public const int MinNickNameLength = 2, MaxNickNameLength = 20;

    public required string NickName { get; set; }

    /// <summary>The nickname as searches and the rule that each is unique see it.</summary>
    public string NickKey { get; set; } = "";

    public UserRole Role { get; set; } = UserRole.Player;

    /// <summary>In milliseconds since 1970, as all times here. 0 for never.</summary>
    public long BannedUntil { get; set; }

    /// <summary>A digest of what they have played on last: whoever is banned does not come back as a guest.</summary>
    public string Device { get; set; } = "";
    public long CreatedAt { get; set; }

    /// <summary>
    /// By which a name is found and told from others. Its first line is <see cref="WordOf"/>, for searches; the second one has the marks, if
    /// there are any, since Lukasz and Łukasz are two players.
    /// </summary>
    public static string KeyOf(string name)
    {
        string word = WordOf(name), marked = Confusables.Fold(name).ToUpperInvariant();
        return word == marked ? word : $"{word}\n{marked}";
    }

    /// <summary>What a search looks for in the keys: "lukasz" finds both.</summary>
    public static string WordOf(string search) => Diacritics.Fold(Confusables.Fold(search)).ToUpperInvariant();

    /// <summary>Letters and figures of any language, and what may stand between them.</summary>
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
