namespace Vantrel.Server;

/// <summary>Tells lobby and chat to end an account's connections: it is banned or deleted, or its password or role has changed.</summary>
public sealed class AccountSessions
{
    /// <summary>Raised with the account's ID, and whether the reason is a ban.</summary>
    public event Action<string, bool>? Ended;

    public void End(string userId, bool isBanned = false) => Ended?.Invoke(userId, isBanned);
}
