namespace Vantrel.Protocol;

/// <summary>Paths of a server's web side, below its base address and without a leading slash. <see cref="At"/> fills in the parameters in braces.</summary>
public static class WebPaths
{
    public const string
        Login = "User/Login/",
        SafeLogin = "User/SafeLogin/",
        AccessLogin = "User/AccessLogin/",
        RefreshToken = "User/RefreshToken/",
        UserInfo = "User/Info/",

        // One-time tickets of the signed-in player, where no token may be sent: to the lobby, and in a browser's address.
        LobbyTicket = "User/LobbyTicket",
        PageTicket = "User/PageTicket",
        AccessPage = "access",

        QrCreate = "auth/qr/create",
        QrStatus = "auth/qr/status",
        QrScan = "auth/qr/scan",
        QrConfirm = "auth/qr/confirm",
        QrPage = "auth/qr/page",
        QrPicture = "auth/qr/picture",

        OnlinePing = "online/ping",
        OnlineStatus = "online/status",
        Region = "cart/country-code/",
        SupervisedUpgrade = "Account/SupervisedUpgradeConfig",

        Stats = "BattleStats/",
        StatsOfUser = "BattleStats/{userId}",
        StatsActivity = "BattleStats/activity",
        StatsSummary = "BattleStats/{userId}/summary",
        StatsVehicles = "BattleStats/{userId}/vehicles",
        StatsVehicleRow = "BattleStats/{userId}/vehicles/{vehicleGuid}",
        StatsWeekly = "BattleStats/leaderboard/players/me",
        StatsVehicle = "BattleStats/vehicle/{vehicleGuid}",
        ReportBattle = "BattleStats/report",
        ReportMatchResult = "BattleStats/report-result",

        Friends = "friends/list",
        FriendsPending = "friends/pending",
        FriendsSent = "friends/requests",
        FriendRequest = "friends/request",
        FriendAccept = "friends/accept",
        FriendDelete = "friends/delete",
        FriendSearch = "friends/search",

        MyClan = "clan/my",
        ClanSearch = "clan/search",
        ClanRecommend = "clan/recommend",
        ClanJoin = "clan/join",
        ClanLeave = "clan/leave",
        ClanMembers = "clan/{clanId}/members",

        ForumList = "forum/list-v2",
        TranslatePostTitle = "translate-post-title",

        CheckInStatus = "check-in/status",
        CheckIn = "check-in/check-in",
        ShopItems = "token-shop/items",
        ShopExchange = "token-shop/exchange",
        Campaigns = "sns-campaign/active",
        CampaignDetail = "sns-campaign/detail/{slug}",
        GameStatus = "GameStatus/",
        MxGameStatus = "MXGameStatus/",
        ReviewScore = "reviews/score",

        UploadDesign = "userDefine/Upload_v2/",
        SearchDesign = "userDefine/Search_v2/",
        UploadMap = "mapUserDefine/Upload_v2/",
        SearchMap = "mapUserDefine/Search_v2/",
        NewestMaps = "mapUserDefine/Newest",
        SearchMapsByName = "mapUserDefine/SearchByName",
        NavmeshStatus = "training-data/navmesh-status",
        Navmesh = "training-data/navmesh",
        BattleTraining = "training-data/battle",

        Files = "gcs/{resourceId}",
        PromoFeed = "promo/feed",
        PromoClick = "go/{promotionId}",
        AnalyticsStatus = "analytics/status",
        AnalyticsEvent = "analytics/event",
        Achievement = "achievements/sync",

        SkinPacks = "skin-pack/list",

        PackagesPreinstall = "workshop-pack/preinstall",
        PackageDetail = "workshop-pack/public/{guid}",
        PackageShowcases = "workshop-pack/public/showcases-batch",
        PackagesFeatured = "workshop-pack/public/featured",
        PackagesBlocked = "workshop-pack/block-list",
        PackageDownload = "workshop-pack/download-url/{guid}/{version}/{platform}",
        PackageListVersion = "workshop-pack/list-version",
        PackageListFull = "workshop-pack/list-full",

        // More paths for shared designs. Their commands are bare records instead of JSON.
        UgcUpload = "UploadUgc",
        UgcQuery = "QueryUgc",
        UgcVote = "VoteUgc",
        UgcRemotePath = "QueryUgcRemotePath",
        UgcFile = "ugc/{shareCode}",

        ChatSocket = "socket.io/";

    /// <summary>Pages that games open in a browser, and the release notes, which they read themselves.</summary>
    public const string
        RegisterPage = "register",
        ForgotPasswordPage = "ForgetPass",
        DeletePage = "delete",
        AgreementPage = "agreement",
        PrivacyPage = "privacy",
        StatsPage = "stats",
        ForumPage = "forum",
        PostPage = "forum/post/{id}",
        EventsPage = "events",
        EventPage = "events/{slug}",
        PackagePage = "workshop-pack/{guid}",
        NewSkinPage = "skin-pack/new",
        DesignsPage = "UserDefine",
        ReleaseNote = "release-note/{file}.xml";

    /// <summary>Replaces the parameters in braces by the given values, in order, each escaped.</summary>
    public static string At(string path, params ReadOnlySpan<string> values)
    {
        int next = 0;
        foreach (string value in values)
        {
            int open = path.IndexOf('{', next);
            string escaped = Uri.EscapeDataString(value);
            path = $"{path[..open]}{escaped}{path[(path.IndexOf('}', open) + 1)..]}";
            next = open + escaped.Length;
        }

        return path;
    }
}
