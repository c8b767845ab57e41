namespace Vantrel.Protocol;

/// <summary>
/// The reply to nearly all JSON requests of games to a server's web side. Refusals are replies, too: <see cref="state"/> is false and <see
/// cref="code"/> tells why.
/// </summary>
public class ServerResponse
{
    public bool state;
    public int code;
    public string? message;
}

public sealed class ServerResponse<T> : ServerResponse
{
    /// <summary>Valid only if <see cref="ServerResponse.state"/> is true.</summary>
    public T? content;
}

/// <summary>Body of requests that need no data: an empty object.</summary>
public sealed class EmptyRequestBody;

/// <summary>Reasons for refusals, in <see cref="ServerResponse.code"/>.</summary>
public static class WebCode
{
    public const int Ok = 0;

    /// <summary>The request is invalid.</summary>
    public const int BadRequest = 1001;

    /// <summary>Unknown e-mail or wrong password.</summary>
    public const int WrongPassword = 1002;

    /// <summary>The request is not allowed, for example since the item belongs to another player.</summary>
    public const int Forbidden = 1003;

    public const int AccountBanned = 1004;

    /// <summary>Too many wrong passwords; temporary.</summary>
    public const int LockedOut = 1005;

    public const int NotFound = 1006;

    /// <summary>The item exists already, or its name cannot be used.</summary>
    public const int Exists = 1007;

    /// <summary>The request would exceed a limit.</summary>
    public const int LimitReached = 1008;

    /// <summary>The token is missing, invalid or expired. If it is an access token, a refresh may help.</summary>
    public const int Unauthorized = 1012;

    public const int PackageNotFound = 5601;
}
