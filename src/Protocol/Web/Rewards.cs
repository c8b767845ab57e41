namespace Vantrel.Protocol;

public sealed class CheckInStatus
{
    public bool hasCheckedInToday;
    public int consecutiveDays, monthlyCheckIns;
    public string lastCheckInDate = "";
    public CheckInTokenBalance? todayTokens;
    public CheckInConfig? config;
}

public sealed class CheckInTokenBalance
{
    public float totalReward, totalSpend, netTokens;
}

public sealed class CheckInConfig
{
    /// <summary>A player with this balance or more earns nothing.</summary>
    public float maxTokens;
    public float tokenPerCheckin;
}

public sealed class CheckInResult
{
    public bool success;
    public float tokenReward, tokenSpend, netTokens;
    public int consecutiveDays;
}

public class TokenShopItem
{
    public string _id = "", name = "", description = "";

    /// <summary>The package that the buyer gets.</summary>
    public string modPackUid = "";
    public float tokenCost;
    public int expireDurationInHours;
}

public sealed class TokenShopItemsContent
{
    public List<TokenShopItem> items = [];
    public int totalItems, currentPage, totalPages;
}

public sealed class TokenExchangeRequest
{
    public string itemId = "";
}

public sealed class TokenExchangeResult
{
    public bool success;
    public float tokenCost;
    public string itemName = "";
}

public static class TokenErrorCode
{
    public const int
        CheckInAlreadyCheckedIn = 4501,
        CheckInTokenLimitReached = 4503,
        ExchangeItemInactive = 4602,
        ExchangeInsufficientTokens = 4603,
        ExchangeDailyLimitExceeded = 4604,
        ExchangeMaxLimitExceeded = 4605;
}

public sealed class SnsCampaignPlatform
{
    public string platform = "", officialHandle = "", hashtag = "";
}

public sealed class SnsRewardPack
{
    public string uid = "", packName = "";
    public List<string> workshopPackGuids = [];
}

public sealed class SnsCampaignItem
{
    public string id = "", slug = "", title = "", description = "", coverImageId = "";
    public List<SnsCampaignPlatform> platforms = [];

    /// <summary>Approved links that earn the reward.</summary>
    public int requiredCount;
    public bool rewardIsExpirable;
    public int rewardExpireDurationInHours;

    /// <summary>0 for no limit.</summary>
    public int maxRewards;
    public int rewardsGranted;

    /// <summary>In ISO 8601.</summary>
    public string startAt = "", endAt = "";
    public string status = "";
    public SnsRewardPack? rewardPack;
}

public sealed class SnsActiveContent
{
    public List<SnsCampaignItem> items = [];
}

public sealed class SnsMyState
{
    public bool agreed;
    public int approvedCount;
    public bool rewardGranted;
}

public sealed class SnsCampaignDetail
{
    public SnsCampaignItem? campaign;
    public SnsRewardPack? rewardPack;
    public int participantCount;

    /// <summary>Null for guests.</summary>
    public SnsMyState? myState;
}
