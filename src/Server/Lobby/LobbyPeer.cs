using Network.Common;

namespace Vantrel.Server;

/// <summary>A connection to the lobby: unknown at first, then a player or a battle server.</summary>
internal sealed class LobbyPeer(IPeer link)
{
    public IPeer Link => link;
    public LobbyUser? User { get; set; }
    public BattleNode? Node { get; set; }

    /// <summary>The last room to which the player was sent. Their game requests the designs for it.</summary>
    public LobbyRoom? Room { get; set; }

    /// <summary>Whether a login on this connection is being checked.</summary>
    public bool IsLoggingIn { get; set; }
    public bool IsGone { get; set; }

    /// <summary>Whether the client connected after the server began to stop.</summary>
    public bool IsLate { get; init; }

    /// <summary>Whether a request about reviews is being handled.</summary>
    public bool IsReviewing { get; set; }
    public bool IsInChat { get; set; }
    public TimeSpan NextChatAt { get; set; }

    public void Send(PackedMessage message) => link.Send(message);
}

/// <param name="Key">Identifies the player in lobby, battles and reports: the account's ID, or a digest of a guest's device.</param>
internal sealed record LobbyUser(string Key, string NickName, UserRole Role)
{
    public const string AccountPrefix = "account:";

    /// <summary>When the account was created.</summary>
    public DateTimeOffset Since { get; init; }

    /// <summary>Digest of the device.</summary>
    public string Device { get; init; } = "";

    public AvatarInfo Avatar { get; set; } = new();

    /// <summary>Subnet of the login, see <see cref="IPeer.Subnet"/>.</summary>
    public ulong Subnet { get; set; }

    /// <summary>The account's ID in a player's key. Null for a guest.</summary>
    public static string? AccountIdOf(string key) => key.StartsWith(AccountPrefix, StringComparison.Ordinal) ? key[AccountPrefix.Length..] : null;
}
