namespace Vantrel.Server.Pages;

public sealed class IndexModel(ServerAddress address) : SitePage
{
    public string Address => address.ForFriends;
}
