namespace Vantrel.Core;

/// <summary>Tells the account which titles its player has earned, and how far the others are.</summary>
public sealed class PlatformAchievementService : IManager<PlatformAchievementService>
{
    /// <summary>The latest news of each. Titles are looked at before anybody can have signed in, so it waits here.</summary>
    private readonly Dictionary<string, AchievementRequest> _latest = [];
    private readonly HashSet<string> _unsent = [];
    private bool _isSending;

    protected override void OnFirstFrame()
    {
        Listen<AvatarTitleAchievementSyncEvent>(OnAchievementSync);
        Listen(AccountManager.Instance.SessionRevision, OnSessionChanged);
    }

    private void OnAchievementSync(AvatarTitleAchievementSyncEvent news)
    {
        string id = news.GooglePlayAchievementId;
        if (_latest.TryGetValue(id, out AchievementRequest? known) && known.steps == news.CurrentSteps)
            return;

        _latest[id] = new AchievementRequest
        {
            achievementId = id,
            title = AvatarTitleManager.Instance.TryGetTitle(id, out AvatarTitle? title) ? title.title.GetDisplayName() : id,
            steps = news.IsIncremental ? news.CurrentSteps : 0,
            totalSteps = news.TotalSteps,
            isIncremental = news.IsIncremental
        };
        _unsent.Add(id);
        SendPendingAsync().Forget("Telling the account of an achievement");
    }

    private void OnSessionChanged(int before, int now)
    {
        _unsent.UnionWith(_latest.Keys);
        SendPendingAsync().Forget("Telling the account of the achievements");
    }

    /// <summary>One after another: there are dozens after each login, and the server has other things to answer then.</summary>
    private async Task SendPendingAsync()
    {
        if (_isSending)
            return;

        _isSending = true;
        while (AccountManager.IsHttpLoginSucceed && _unsent.FirstOrDefault() is { } id)
        {
            _unsent.Remove(id);
            await AccountManager.Instance.PostAsync(WebPaths.Achievement, _latest[id]);
        }

        _isSending = false;
    }
}
