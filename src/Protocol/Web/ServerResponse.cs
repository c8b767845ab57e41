namespace Vantrel.Protocol;

/// <summary>
/// What every request to a server's web side gets back. A refusal is an answer too: <see cref="state"/> is false and
/// <see cref="code"/> tells why.
/// </summary>
public class ServerResponse
{
    public bool state;
    public int code;
    public string? message;
}

public sealed class ServerResponse<T> : ServerResponse
{
    /// <summary>Means something only if <see cref="ServerResponse.state"/> is true.</summary>
    public T? content;
}

/// <summary>Sent where a request needs no more than an empty object.</summary>
public sealed class EmptyRequestBody;

/// <summary>Why a server refuses. Each has a text for the player.</summary>
public static class WebCode
{
    public const int Ok = 0;

    /// <summary>What was sent makes no sense.</summary>
    public const int BadRequest = 1001;

    /// <summary>E-mail and password do not go together.</summary>
    public const int WrongPassword = 1002;

    /// <summary>It is another's, or needs another role.</summary>
    public const int Forbidden = 1003;

    public const int AccountBanned = 1004;

    /// <summary>Too many wrong passwords; it passes.</summary>
    public const int LockedOut = 1005;

    public const int NotFound = 1006;

    /// <summary>There is one already.</summary>
    public const int Exists = 1007;

    /// <summary>The account, or the server, has as much of it as it may have.</summary>
    public const int LimitReached = 1008;

    /// <summary>The access token is none, or no longer. A refresh may help.</summary>
    public const int Unauthorized = 1012;

    public const int PackageNotFound = 5601;
}
