namespace Vantrel.Protocol;

public sealed class LoginRequest
{
    public string email = "";

    /// <summary>For <see cref="WebPaths.SafeLogin"/> the SHA-256 of its UTF-8 bytes, as small hexadecimal digits.</summary>
    [Hidden]
    public string password = "";

    /// <summary>The same for each start on one device, and another at every server.</summary>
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

/// <summary>Good for one minute and one use.</summary>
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
    /// <summary>To ask with how far it is. The picture holds another one, or whoever sees it could collect the sign-in.</summary>
    [Hidden]
    public string qrToken = "";

    /// <summary>In milliseconds since 1970.</summary>
    public long expiresAt;
    public string qrImageUrl = "";
}

public sealed class QrStatusContent
{
    /// <summary>pending, scanned, confirmed, rejected, expired or not-found.</summary>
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

    /// <summary>Where the player is, as the key of a text.</summary>
    public string source = "game";

    /// <summary>-1 outside.</summary>
    public int roomId = -1;
}

/// <summary>The country that the request came from. This reply comes bare, or empty from a server that cannot tell.</summary>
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
