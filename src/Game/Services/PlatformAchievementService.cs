namespace Vantrel.Core;

/// <summary>Reports the player's titles to the account server, earned ones and the progress of the others.</summary>
public sealed class PlatformAchievementService : IManager<PlatformAchievementService>
{
    /// <summary>The latest state of reported titles. Titles are checked before the player can have signed in, so reports wait here.</summary>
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

    /// <summary>Sends the reports one after the other: there may be dozens after a login, when the server is busy anyway.</summary>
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
