namespace Vantrel.Core;

/// <summary>Tells the account which titles its player has earned, and how far the others are.</summary>
public sealed class PlatformAchievementService : IManager<PlatformAchievementService>
{
    /// <summary>The latest news of each. Titles are looked at before anybody can have signed in, so it waits here.</summary>
    private readonly Dictionary<string, AchievementRequest> _news = [];
    private readonly HashSet<string> _untold = [];
    private bool _isTelling;

    protected override void OnFirstFrame()
    {
        Hear<AvatarTitleAchievementSyncEvent>(OnAchievementSync);
        Hear(AccountManager.Instance.SessionRevision, OnSessionChanged);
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
            totalSteps = news.TotalSteps,
            isIncremental = news.IsIncremental
        };
        _untold.Add(id);
        TellAsync().Forget("Telling the account of an achievement");
    }

    private void OnSessionChanged(int before, int now)
    {
        _untold.UnionWith(_news.Keys);
        TellAsync().Forget("Telling the account of the achievements");
    }

    /// <summary>One after another: there are dozens after each login, and the server has other things to answer then.</summary>
    private async Task TellAsync()
    {
        if (_isTelling)
            return;

        _isTelling = true;
        while (AccountManager.IsHttpLoginSucceed && _untold.FirstOrDefault() is { } id)
        {
            _untold.Remove(id);
            await AccountManager.Instance.PostAsync(WebPaths.Achievement, _news[id]);
        }

        _isTelling = false;
    }
}
