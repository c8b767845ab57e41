namespace Vantrel.Server.Pages;

public sealed class IndexModel(ServerAddress address) : SitePage
{
    /// <summary>The address that friends enter: the one of this request, since it has worked, with the ending of <c>ForFriends</c>.</summary>
    public string Address => address.ForOthers(HttpContext) + (address.ForFriends.Split('#') is [_, var ending] ? $"#{ending}" : "");
}
