namespace Vantrel.Server;

/// <summary>
/// Whoever sent a request from the game, told by the access token alone. An endpoint that takes a <c>Player</c> refuses everybody else; one
/// that takes a <c>Player?</c> also serves guests, and those whose token has ended.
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

    /// <summary>Whether the request was refused for want of a player.</summary>
    public static bool IsMissing(HttpContext context) => context.Items.TryGetValue(typeof(Player), out object? account) && account is null;
}
