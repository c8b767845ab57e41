namespace Vantrel.Server.Pages;

public sealed class IndexModel(ServerAddress address) : SitePage
{
    /// <summary>The address for friends: that of this request, since it works, with the usual ending.</summary>
    public string Address => address.ForOthers(HttpContext) + (address.ForFriends.Split('#') is [_, var ending] ? $"#{ending}" : "");
}
