namespace Vantrel.Server.Pages;

public sealed class IndexModel(ServerAddress address) : SitePage
{
    /// <summary>The one that led here: it works. Its ending is the same for all.</summary>
    public string Address => address.ForOthers(HttpContext) + (address.ForFriends.Split('#') is [_, var ending] ? $"#{ending}" : "");
}
