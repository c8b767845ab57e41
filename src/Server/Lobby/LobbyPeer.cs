using Network.Common;

namespace Vantrel.Server;

/// <summary>Whoever has called the lobby's port: a stranger at first, then a player or a battle server.</summary>
internal sealed class LobbyPeer(IPeer link)
{
    public IPeer Link => link;
    public LobbyUser? User { get; set; }
    public BattleNode? Node { get; set; }

    /// <summary>Where they were sent last. Their game asks for the designs that it needs there.</summary>
    public LobbyRoom? Room { get; set; }

    /// <summary>A login of theirs is being checked.</summary>
    public bool IsLoggingIn { get; set; }
    public bool IsGone { get; set; }

    /// <summary>They have come since the server began to stop.</summary>
    public bool IsLate { get; init; }

    /// <summary>Something of theirs about reviews is being looked up.</summary>
    public bool IsReviewing { get; set; }
    public bool IsInChat { get; set; }
    public TimeSpan NextChatAt { get; set; }

    public void Send(PackedMessage message) => link.Send(message);
}

/// <param name="Key">By which lobby, battle servers and reports know the player: the account's id, or a digest of a guest's device.</param>
internal sealed record LobbyUser(string Key, string NickName, UserRole Role)
{
    public const string AccountPrefix = "account:";

    /// <summary>When the account was made.</summary>
    public DateTimeOffset Since { get; init; }

    /// <summary>A digest of what they play on.</summary>
    public string Device { get; init; } = "";

    public AvatarInfo Avatar { get; set; } = new();

    /// <summary>Where they have logged in, see <see cref="IPeer.Subnet"/>.</summary>
    public ulong Subnet { get; set; }

    /// <summary>Null for a guest.</summary>
    public static string? AccountIdOf(string key) => key.StartsWith(AccountPrefix, StringComparison.Ordinal) ? key[AccountPrefix.Length..] : null;
}
