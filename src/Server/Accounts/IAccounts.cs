using Network.Common;

namespace Vantrel.Server;

public enum UserRole : byte { Guest = 0, Player = 1, Moderator = 2 }

/// <param name="Refusal"><see cref="ErrorCode.ErrorCodeSuccess"/> if the ticket was good; the rest is empty otherwise.</param>
public readonly record struct LoginCheck(ErrorCode Refusal, string UserId, string NickName, UserRole Role)
{
    /// <summary>When the account was made.</summary>
    public DateTimeOffset Since { get; init; }
}

/// <summary>What the lobby asks of the accounts.</summary>
public interface IAccounts
{
    /// <summary>Uses up a login ticket: whoever shows it again is refused.</summary>
    /// <param name="device">See <see cref="Account.Device"/>.</param>
    Task<LoginCheck> CheckLoginAsync(string ticket, string device = "");

    /// <summary>Keeps the account out of lobby and services, and ends what it has open there. A time that has passed lets it in again.</summary>
    /// <param name="keepLonger">A ban that lasts longer stays as it is.</param>
    Task BanAsync(string userId, DateTimeOffset until, bool keepLonger = false);
}
