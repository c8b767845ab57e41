using Network.Common;

namespace Vantrel.Server;

public enum UserRole : byte { Guest = 0, Player = 1, Moderator = 2 }

/// <param name="Refusal"><see cref="ErrorCode.ErrorCodeSuccess"/> if the ticket was valid; otherwise the other fields are empty.</param>
public readonly record struct LoginCheck(ErrorCode Refusal, string UserId, string NickName, UserRole Role)
{
    /// <summary>When the account was created.</summary>
    public DateTimeOffset Since { get; init; }
}

/// <summary>Account operations for the lobby.</summary>
public interface IAccounts
{
    /// <summary>Redeems a login ticket, which works only once.</summary>
    /// <param name="device">See <see cref="Account.Device"/>.</param>
    Task<LoginCheck> CheckLoginAsync(string ticket, string device = "");

    /// <summary>Bans the account from lobby and services, and ends its connections there. A time in the past lifts the ban.</summary>
    /// <param name="keepLonger">A ban that lasts longer stays as it is.</param>
    Task BanAsync(string userId, DateTimeOffset until, bool keepLonger = false);
}
