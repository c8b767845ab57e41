/*
 * Signs a device in with a QR code that a second, signed-in device approves. The new device calls
 * CreateQrSessionAsync, then asks PollQrStatusAsync about the qrToken it got, while the other
 * device passes the same token to ScanQrAsync and ConfirmQrAsync. Each method turns the server's
 * reply into a result and keeps nothing between calls, so the caller has to hold the token and
 * repeat the poll. The session tokens of a confirmed login are only returned here, not stored.
 */
namespace Vantrel.Core;

/// <summary>
/// Unknown also stands for a poll that failed, so check the result's ok before the status.
/// </summary>
public enum EQrLoginStatus { Unknown = 0, Pending = 1, Scanned = 2, Confirmed = 3, Rejected = 4, Expired = 5, NotFound = 6 }

/// <param name="expiresAt">In milliseconds since 1970.</param>
/// <param name="error">Short, for the log and in brackets for the player.</param>
public sealed record QrCreateResult(bool ok, string qrToken = "", long expiresAt = 0, string qrImageUrl = "", string error = "");

/// <param name="accessToken">This token and the refresh token are sent once, with <see cref="EQrLoginStatus.Confirmed"/>.</param>
public sealed record QrStatusResult(
    bool ok, EQrLoginStatus status, string nickName = "", string emailMasked = "", string accessToken = "", string refreshToken = "", string error = "");

public sealed record QrScanResult(bool ok, string nickName = "", string emailMasked = "", string error = "");

// Login by QR code, which another device that is signed in scans. A failed request does not throw: every result says whether it succeeded.
public sealed partial class AccountManager
{
    /// <summary>
    /// Reasons for failures that bring no message from the server: no token given, no reply text, a
    /// reply without a usable reason, and a successful status reply without content.
    /// </summary>
    private const string EmptyToken = "empty-token", NoReply = "network", BadReply = "parse", EmptyReply = "empty-content";

    public async Task<QrCreateResult> CreateQrSessionAsync()
    {
        string? text = await SendJsonAsync($"{backendUrl}/{WebPaths.QrCreate}", "{}");
        if (string.IsNullOrEmpty(text))
            return new QrCreateResult(false, error: NoReply);

        ServerResponse<QrCreateContent>? reply = ReadQuietly<ServerResponse<QrCreateContent>>("POST", WebPaths.QrCreate, text);
        if (reply is { state: true, content: { } made })
            return new QrCreateResult(true, made.qrToken, made.expiresAt, made.qrImageUrl);

        // A reply with state true but no content ends here too, and gives its message or "parse"
        // as the reason.
        string reason = ReasonOf(reply);
        GameLog.Error(LogModule.System, $"[QR] create failed: {reason}");
        return new QrCreateResult(false, error: reason);
    }

    public async Task<QrStatusResult> PollQrStatusAsync(string qrToken)
    {
        if (string.IsNullOrEmpty(qrToken))
            return new QrStatusResult(false, EQrLoginStatus.Unknown, error: EmptyToken);

        // The token is escaped because it stands in a query: "a+b" goes out as "a%2Bb", while a
        // bare plus could be read as a space. The request is unsigned, since the polling device is
        // still waiting for its session.
        string? text = await GetRawAsync($"{backendUrl}/{WebPaths.QrStatus}?token={Uri.EscapeDataString(qrToken)}", isSigned: false);
        if (string.IsNullOrEmpty(text))
            return new QrStatusResult(false, EQrLoginStatus.Unknown, error: NoReply);

        if (ReadQuietly<ServerResponse<QrStatusContent>>("GET", WebPaths.QrStatus, text) is not { } reply)
            return new QrStatusResult(false, EQrLoginStatus.Unknown, error: BadReply);

        if (!reply.state)
        {
            GameLog.Error(LogModule.System, $"[QR] status state=false code={reply.code} message={reply.message}");
            // The message alone separates a missing code from other refusals here; the reply's
            // code is only logged.
            return new QrStatusResult(false, IsNotFoundMessage(reply.message) ? EQrLoginStatus.NotFound : EQrLoginStatus.Unknown, error: reply.message ?? "");
        }

        if (reply.content is not { } content)
            return new QrStatusResult(false, EQrLoginStatus.Unknown, error: EmptyReply);

        EQrLoginStatus status = ParseStatus(content.status);
        // Tokens that come with any other status are dropped. ok is true for Rejected and Expired
        // as well, since it only says that the status was read.
        TokenPairContent? tokens = status == EQrLoginStatus.Confirmed ? content.tokens : null;
        return new QrStatusResult(true, status, content.nickName, content.emailMasked, tokens?.accessToken ?? "", tokens?.refreshToken ?? "");
    }

    /// <summary>Tells the server that this device, which is signed in, has scanned the code.</summary>
    public async Task<QrScanResult> ScanQrAsync(string qrToken)
    {
        if (string.IsNullOrEmpty(qrToken))
            return new QrScanResult(false, error: EmptyToken);

        string? text = await PostRawAsync(WebPaths.QrScan, new QrScanRequest { qrToken = qrToken });
        if (string.IsNullOrEmpty(text))
            return new QrScanResult(false, error: NoReply);

        ServerResponse<QrScanContent>? reply = ReadQuietly<ServerResponse<QrScanContent>>("POST", WebPaths.QrScan, text);
        if (reply is { state: true, content: { } content })
            return new QrScanResult(true, content.nickName, content.emailMasked);

        string reason = ReasonOf(reply);
        GameLog.Error(LogModule.System, $"[QR] scan failed code={reply?.code} message={reason}");
        return new QrScanResult(false, error: reason);
    }

    /// <summary>Lets the other device in, or refuses. Called on the signed-in device.</summary>
    public async Task<bool> ConfirmQrAsync(string qrToken, bool accept)
    {
        if (string.IsNullOrEmpty(qrToken))
            return false;

        string? text = await PostRawAsync(WebPaths.QrConfirm, new QrConfirmRequest { qrToken = qrToken, accept = accept });
        if (string.IsNullOrEmpty(text))
        {
            GameLog.Error(LogModule.System, "[QR] confirm network error");
            return false;
        }

        ServerResponse? reply = ReadQuietly<ServerResponse>("POST", WebPaths.QrConfirm, text);
        // True means that the server took the answer, so a refusal with accept false also returns
        // true.
        if (reply is { state: true })
            return true;

        GameLog.Error(LogModule.System, $"[QR] confirm failed code={reply?.code} message={reply?.message}");
        return false;
    }

    /// <summary>
    /// Ignores case, so "SCANNED" gives Scanned. Null or an unfamiliar word gives Unknown instead
    /// of an exception.
    /// </summary>
    internal static EQrLoginStatus ParseStatus(string? raw) => raw?.ToLowerInvariant() switch
    {
        "pending" => EQrLoginStatus.Pending,
        "scanned" => EQrLoginStatus.Scanned,
        "confirmed" => EQrLoginStatus.Confirmed,
        "rejected" => EQrLoginStatus.Rejected,
        "expired" => EQrLoginStatus.Expired,
        "not-found" or "notfound" => EQrLoginStatus.NotFound,
        _ => EQrLoginStatus.Unknown
    };

    /// <summary>
    /// Looks for parts of the text in any case: "Invalid token" counts as not found, and so does
    /// any other message that contains "invalid".
    /// </summary>
    private static bool IsNotFoundMessage(string? message) =>
        message is not null && ((string[])["not found", "not-found", "invalid"]).Any(part => message.Contains(part, StringComparison.OrdinalIgnoreCase));

    /// <summary>
    /// Gives "parse" for an unreadable reply, and also for a readable one whose message is null or
    /// empty.
    /// </summary>
    private static string ReasonOf(ServerResponse? reply) => string.IsNullOrEmpty(reply?.message) ? BadReply : reply.message;
}
