namespace Vantrel.Server;

/// <summary>
/// The signed-in sender of a request from the game, known by the access token alone. An endpoint with a <c>Player</c> parameter refuses everybody
/// else; with a <c>Player?</c> it gets null for guests, and for senders whose token has ended.
/// </summary>
public sealed class Player(Account account)
{
    private const string Scheme = "Bearer ";

    public Account Account => account;
    public string Id => account.Id;

    public static async ValueTask<Player?> BindAsync(HttpContext context)
    {
        string header = context.Request.Headers.Authorization.ToString();
        Account? account = !header.StartsWith(Scheme, StringComparison.OrdinalIgnoreCase) ? null
            : await context.RequestServices.GetRequiredService<AccessTokens>().ReadAsync(header[Scheme.Length..], context.RequestServices.GetRequiredService<ServerDb>());
        context.Items[typeof(Player)] = account;
        return account is null ? null : new Player(account);
    }

    /// <summary>Whether the endpoint has a player as a parameter, and the request had no valid access token.</summary>
    public static bool IsMissing(HttpContext context) => context.Items.TryGetValue(typeof(Player), out object? account) && account is null;
}
