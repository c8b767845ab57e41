namespace Vantrel.Core;

/// <summary>Tells the account which titles its player has earned, and how far the others are.</summary>
public sealed class PlatformAchievementService : IManager<PlatformAchievementService>
{
    /// <summary>The latest news of each. Titles are looked at before anybody can have signed in, so it waits here.</summary>
    private readonly Dictionary<string, AchievementRequest> _news = [];

    protected override void OnFirstFrame()
    {
        VtrEventManager.AddListener<AvatarTitleAchievementSyncEvent>(OnAchievementSync);
        AccountManager.Instance.SessionRevision.OnValueChanged += OnSessionChanged;
    }

    protected override void OnRemoved()
    {
        VtrEventManager.RemoveListener<AvatarTitleAchievementSyncEvent>(OnAchievementSync);
        if (AccountManager.IsValid)
            AccountManager.Instance.SessionRevision.OnValueChanged -= OnSessionChanged;
        base.OnRemoved();
    }

    private void OnAchievementSync(AvatarTitleAchievementSyncEvent news)
    {
        string id = news.GooglePlayAchievementId;
        if (_news.TryGetValue(id, out AchievementRequest? known) && known.steps == news.CurrentSteps)
            return;

        _news[id] = new AchievementRequest
        {
            achievementId = id,
            title = AvatarTitleManager.Instance.TryGetTitle(id, out AvatarTitle? title) ? title.title.GetDisplayName() : id,
            steps = news.IsIncremental ? news.CurrentSteps : 0,
            isIncremental = news.IsIncremental
        };
        Send(_news[id]);
    }

    private void OnSessionChanged(int before, int now)
    {
        foreach (AchievementRequest news in _news.Values)
            Send(news);
    }

    private static void Send(AchievementRequest news)
    {
        if (AccountManager.IsHttpLoginSucceed)
            AccountManager.Instance.PostAsync(WebPaths.Achievement, news).Forget("Telling the account of an achievement");
    }
}
