namespace Vantrel.Server.Pages;

public sealed class IndexModel(ServerAddress address) : SitePage
{
    /// <summary>
    /// The address that friends enter: usually that of this request, since it can evidently be reached, with the fingerprint and ports from
    /// <c>ForFriends</c>.
    /// </summary>
    public string Address => address.ForOthers(HttpContext) + (address.ForFriends.Split('#') is [_, var ending] ? $"#{ending}" : "");
}
