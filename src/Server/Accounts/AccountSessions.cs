namespace Vantrel.Server;

/// <summary>Tells lobby and chat that an account may no longer have anything open: it is banned or gone, or its password or role has changed.</summary>
public sealed class AccountSessions
{
    /// <summary>With the account's id, and whether it is banned.</summary>
    public event Action<string, bool>? Ended;

    public void End(string userId, bool isBanned = false) => Ended?.Invoke(userId, isBanned);
}
