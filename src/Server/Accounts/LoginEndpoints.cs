/*
 * Maps the web routes for signing in, renewing tokens and fetching tickets. Both password routes
 * turn their input into a list of candidate digests and meet in LogInAsync, which leaves the check
 * to SignInService and lets AccessTokens issue the tokens. Routes with a Player parameter rely on
 * Player.BindAsync, which reads the access token before the handler runs.
 */
namespace Vantrel.Server;

public static class LoginEndpoints
{
    public static void MapLogin(this IEndpointRouteBuilder endpoints)
    {
        endpoints.MapPost(WebPaths.Login, (LoginRequest login, SignInService signIn, AccessTokens tokens) =>
            LogInAsync(login.email, DigestPasswordHasher.Digests(login.password), signIn, tokens));

        // Here the password field already holds the digest, so it is the sole candidate. Digesting
        // it again would match no stored hash.
        endpoints.MapPost(WebPaths.SafeLogin, (LoginRequest login, SignInService signIn, AccessTokens tokens) =>
            LogInAsync(login.email, [login.password], signIn, tokens));

        endpoints.MapPost(WebPaths.AccessLogin, async (AccessLoginRequest login, ServerDb db, AccessTokens tokens) =>
            await tokens.ReadAsync(login.accessToken, db) is null ? Reply.Refuse(WebCode.Unauthorized) : Reply.Done);

        endpoints.MapPost(WebPaths.RefreshToken, async (RefreshTokenRequest request, ServerDb db, AccessTokens tokens) =>
        {
            (Account? account, bool isBanned) = await tokens.ReadRefreshAsync(request.refreshToken, db);
            return account is not null ? Reply.Of(tokens.Issue(account)) : Reply.Refuse(isBanned ? WebCode.AccountBanned : WebCode.Unauthorized);
        });

        endpoints.MapGet(WebPaths.UserInfo, static (Player me) => Reply.Of(new UserInfo { id = me.Id, nickName = me.Account.NickName }));
        endpoints.MapPost(WebPaths.LobbyTicket, static (Player me, Tickets tickets) => Reply.Of(new TicketContent { ticket = tickets.Issue(me.Account, TicketUse.Lobby) }));
        endpoints.MapPost(WebPaths.PageTicket, static (Player me, Tickets tickets) => Reply.Of(new TicketContent { ticket = tickets.Issue(me.Account, TicketUse.Page) }));

        // Answer with an empty text: this server knows no countries.
        endpoints.MapGet(WebPaths.Region, static () => Results.Text(""));
    }

    private static async Task<Reply> LogInAsync(string email, string[] digests, SignInService signIn, AccessTokens tokens)
    {
        (int code, Account? account) = await signIn.CheckAsync(email, digests);
        // CheckAsync returns an account only together with WebCode.Ok, so a null account means
        // that the code is the reason for the refusal.
        return account is null ? Reply.Refuse(code) : Reply.Of(tokens.Issue(account));
    }
}
