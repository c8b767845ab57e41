namespace Vantrel.Protocol;

public sealed class LoginRequest
{
    public string email = "";

    /// <summary>The password. For <see cref="WebPaths.SafeLogin"/>, the SHA-256 of its UTF-8 bytes, in lower-case hexadecimal.</summary>
    [Hidden]
    public string password = "";

    /// <summary>ID of the device, which differs from server to server.</summary>
    public string platformUid = "";
    public string deviceMeta = "";
}

public sealed class AccessLoginRequest
{
    [Hidden]
    public string accessToken = "";
    public string platformUid = "";
    public string deviceMeta = "";
}

public sealed class RefreshTokenRequest
{
    [Hidden]
    public string refreshToken = "";
}

public sealed class TokenPairContent
{
    [Hidden]
    public string accessToken = "", refreshToken = "";
}

public sealed class UserInfo
{
    public string id = "", nickName = "";
    [Hidden]
    public string accessToken = "";
}

/// <summary>A short-lived ticket for a single use.</summary>
public sealed class TicketContent
{
    [Hidden]
    public string ticket = "";
}

public sealed class QrScanRequest
{
    [Hidden]
    public string qrToken = "";
}

public sealed class QrConfirmRequest
{
    [Hidden]
    public string qrToken = "";
    public bool accept;
}

public sealed class QrCreateContent
{
    /// <summary>Code with which the game requests the status. The picture has another code, or anybody who sees it could collect the sign-in.</summary>
    [Hidden]
    public string qrToken = "";

    /// <summary>In milliseconds since 1970.</summary>
    public long expiresAt;
    public string qrImageUrl = "";
}

public sealed class QrStatusContent
{
    /// <summary>pending, scanned, confirmed, rejected or expired.</summary>
    public string status = "";
    public string nickName = "", emailMasked = "";
    public TokenPairContent? tokens;
}

public sealed class QrScanContent
{
    public string nickName = "", emailMasked = "";
}

public sealed class OnlinePingRequest
{
    public string userId = "";
    public bool online = true;

    /// <summary>The player's activity, as the key of a text.</summary>
    public string source = "game";

    /// <summary>-1 outside of rooms.</summary>
    public int roomId = -1;
}

/// <summary>The country of the request. The reply has no <see cref="ServerResponse"/> around it, and is empty if the server cannot tell.</summary>
public sealed class VerifyCountryCodeResponse
{
    public string countryCode = "";
}

public sealed class SupervisedUpgradeConfigRequest
{
    public string packageName = "";
}

public sealed class SupervisedUpgradeConfigResponse
{
    public bool enabled;
    public string windowToken = "", inviteMessage = "", restartMessage = "";
}
