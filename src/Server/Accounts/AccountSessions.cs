namespace Vantrel.Server;

/// <summary>Tells lobby and chat that an account may no longer have anything open: it is banned, gone, or its password has changed.</summary>
public sealed class AccountSessions
{
    public event Action<string>? Ended;

    public void End(string userId) => Ended?.Invoke(userId);
}
