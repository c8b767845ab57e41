/*
 * Lets a game sign in through a player's browser, with QrLogins holding the state between
 * requests. The game creates a login, shows the picture and polls the status with its token. The
 * picture carries only the code, with which the signed-in player scans and then confirms. The next
 * status request after that collects the login and gets the tokens.
 */
using QRCoder;

namespace Vantrel.Server;

public static class QrEndpoints
{
    private const int MaxCodeLength = 64, MaxAddressLength = 260;

    public static void MapQrLogin(this IEndpointRouteBuilder endpoints)
    {
        endpoints.MapPost(WebPaths.QrCreate, static (HttpContext context, QrLogins logins, ServerAddress address, TimeProvider time) =>
            logins.Create() is not { } login ? Reply.Refuse(WebCode.LimitReached) : Reply.Of(new QrCreateContent
            {
                qrToken = login.Token,
                expiresAt = (time.GetUtcNow() + QrLogins.Lifetime).ToUnixTimeMilliseconds(),
                qrImageUrl = $"{address.For(context)}/{WebPaths.QrPicture}?code={login.Code}"
            }));

        endpoints.MapGet(WebPaths.QrPicture, static (string code, HttpContext context, ServerAddress address) =>
        {
            // A QR code has no room for a long text, and the client chooses the host name.
            string server = address.ForOthers(context);
            if (code.Length > MaxCodeLength || server.Length > MaxAddressLength)
                return Results.NotFound();
            using QRCodeData data = QRCodeGenerator.GenerateQrCode($"{server}/{WebPaths.QrPage}?code={Uri.EscapeDataString(code)}", QRCodeGenerator.ECCLevel.M);
            using var picture = new PngByteQRCode(data);
            // The picture contains the code of a single short-lived login, so no cache may keep
            // it.
            context.Response.Headers.CacheControl = "no-store";
            return Results.Bytes(picture.GetGraphic(pixelsPerModule: 8), "image/png");
        });

        endpoints.MapGet(WebPaths.QrStatus, static async (string token, QrLogins logins, ServerDb db, AccessTokens tokens) =>
        {
            if (logins.Find(token) is not { } login)
                return Reply.Refuse(WebCode.NotFound, "not found");

            // Send no names before the player has confirmed: the QR code may be a stranger's.
            var content = new QrStatusContent { status = logins.StatusOf(login) };
            // StatusOf reports only pending and scanned logins as expired. A confirmed one can
            // still be collected until Find drops it, six minutes after its creation.
            if (login.Status != QrStatus.Confirmed)
                return Reply.Of(content);
            // Removal decides who wins: of two parallel requests, one gets the tokens and the
            // other "not found". A refusal below uses up the login too.
            if (!logins.Collect(login))
                return Reply.Refuse(WebCode.NotFound, "not found");

            // Read the current account: it may have been banned since.
            Account? account = await db.Set<Account>().FindAsync(login.Account!.Id);
            if (account?.SecurityStamp != login.Account.SecurityStamp)
                return Reply.Refuse(WebCode.AccountBanned);
            (content.nickName, content.emailMasked) = (account!.NickName, Masked(account));
            content.tokens = tokens.Issue(account);
            return Reply.Of(content);
        });

        // The field qrToken carries the code from the picture here, not the game's token: Scan
        // looks it up among the codes.
        endpoints.MapPost(WebPaths.QrScan, static (Player me, QrScanRequest scan, QrLogins logins) =>
            logins.Scan(scan.qrToken, me.Account)
                ? Reply.Of(new QrScanContent { nickName = me.Account.NickName, emailMasked = Masked(me.Account) })
                : Reply.Refuse(WebCode.NotFound, "not found"));

        // Also works without an earlier scan request, since Confirm scans first. A second answer
        // gets "not found".
        endpoints.MapPost(WebPaths.QrConfirm, static (Player me, QrConfirmRequest answer, QrLogins logins) =>
            logins.Confirm(answer.qrToken, me.Account, answer.accept) ? Reply.Done : Reply.Refuse(WebCode.NotFound, "not found"));
    }

    /// <summary>
    /// The name "anna" becomes "a***", while the host stays readable. Without an e-mail, or unless
    /// exactly one @ follows a non-empty name, the result is empty.
    /// </summary>
    private static string Masked(Account? account) =>
        account?.Email?.Split('@') is [{ Length: > 0 } name, var host] ? $"{name[0]}***@{host}" : "";
}
