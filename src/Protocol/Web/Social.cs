namespace Vantrel.Protocol;

public sealed class FriendUser
{
    public string id = "", nickName = "";
}

/// <summary>Tells which page of a list this is. Pages count from 1.</summary>
public sealed class FriendPagination
{
    public int page, pages, limit, total;
    public bool hasNext, hasPrev;
}

public sealed class FriendListContent
{
    public List<FriendUser> friends = [];
    public FriendPagination pagination = new();
}

public sealed class FriendRequestsContent
{
    /// <summary>The other player of each request.</summary>
    public List<FriendUser> requests = [];
}

public sealed class FriendSearchContent
{
    public List<FriendUser> users = [];
}

public sealed class TargetIdRequest
{
    public string targetId = "";
}

public sealed class RequesterIdRequest
{
    public string requesterId = "";
}

public sealed class KeywordRequest
{
    public string keyword = "";
}

public sealed class OnlineStatusRequest
{
    public List<string> userIds = [];
}

public sealed class OnlineStatusEntry
{
    public string userId = "";
    public bool online;

    /// <summary>The activity, as the key of a text.</summary>
    public string source = "";

    /// <summary>The room that the player is in; -1 for none.</summary>
    public int roomId = -1;
}

public sealed class OnlineStatusContent
{
    public List<OnlineStatusEntry> results = [];
}

public enum ClanRole { Member = 0, Officer = 1, Leader = 2 }

public static class ClanRoleUtil
{
    public static ClanRole Parse(string? role) => role switch
    {
        "leader" => ClanRole.Leader,
        "officer" => ClanRole.Officer,
        _ => ClanRole.Member
    };
}

public sealed class MyClanContent
{
    public MyClanInfo? clan;
}

public class ClanSearchItem
{
    public string id = "", name = "", description = "";

    /// <summary>In the form #rrggbb.</summary>
    public string color = "";
    public int memberCount;
}

public sealed class MyClanInfo : ClanSearchItem
{
    public int maxMembers;
    public string leaderId = "", leaderName = "", myRole = "";

    public ClanRole Role => ClanRoleUtil.Parse(myRole);
}

public sealed class ClanSearchContent
{
    public List<ClanSearchItem> clans = [];
}

public sealed class ClanRecommendContent
{
    public List<ClanSearchItem> clans = [];
}

public sealed class ClanMemberItem
{
    public string id = "", nickName = "", role = "";

    public ClanRole ClanRole => ClanRoleUtil.Parse(role);
}

public sealed class ClanMembersPagination
{
    public int page, pages, limit, total;
    public bool hasNext, hasPrev;
}

public sealed class ClanMembersContent
{
    public List<ClanMemberItem> members = [];
    public ClanMembersPagination pagination = new();
}

public sealed class ClanIdRequest
{
    public string clanId = "";
}

public sealed class ClanJoinRequest
{
    public string clanId = "";

    /// <summary>Message to the clan from the new player.</summary>
    public string message = "";
}
