/*
 * Decides which titles the player has earned, by testing each title's condition against one
 * snapshot of his statistics. The first frame fills the catalogue from the global configuration
 * and runs the first check; AchievementManager asks for another after each battle that counts.
 * Earned titles are held only in memory and worked out again from the statistics at each start.
 * Progress for titles with a Google Play achievement goes out as events.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>The catalogue of titles, and those that the player has earned.</summary>
public sealed class AvatarTitleManager : IManager<AvatarTitleManager>
{
    private const double MillisecondsPerMinute = 60_000;

    private readonly List<AvatarTitle> _titles = [];
    private readonly Dictionary<string, AvatarTitle> _titleMap = [];
    private readonly HashSet<string> _unlocked = [];

    public List<AvatarTitle> GetAvatarTitles() => _titles;

    public bool IsAvatarTitleUnlocked(string guid) => _unlocked.Contains(guid);

    public bool TryGetTitle(string guid, [NotNullWhen(true)] out AvatarTitle? title)
    {
        // Needed because an empty GUID skips the lookup, which would otherwise set the result.
        title = null;
        return !string.IsNullOrEmpty(guid) && _titleMap.TryGetValue(guid, out title);
    }

    /// <summary>Checks the conditions of all titles. Earned titles stay.</summary>
    public void RefreshConditions()
    {
        AvatarTitleProcessedData done = CollectStatistics(AchievementManager.Instance);
        foreach (AvatarTitle title in _titles)
        {
            if (!title.conditionRef.TryGetStatic(out AbstractAvatarTitleCondition? condition))
                continue;

            bool isAchieved = condition.IsConditionAchieved(done);
            // Add returns false for a title already in the set, so a title is new once per
            // session, including at the first check after a start.
            bool isNew = isAchieved && _unlocked.Add(title.guid);
            // A title with 10 steps is reported at every check until it is achieved, then once
            // more; one without steps only when achieved.
            if (title.syncToGooglePlay && title.googlePlayAchievementId.Length > 0 && (isNew || !isAchieved && condition.GetTotalSteps() > 0))
                ReportProgress(title, condition, done);
        }
    }

    protected override void OnFirstFrame()
    {
        foreach (AvatarTitle title in GameRoot.GlobalCoreConfig.avatarTitles)
        {
            if (!title.conditionRef.TryGetStatic(out _))
                continue;

            _titles.Add(title);
            // If two titles share a GUID, both stay in the list, but the lookup finds the later
            // one.
            _titleMap[title.guid] = title;
        }

        RefreshConditions();
    }

    /// <summary>
    /// Lives and kills come from the career, because the list of recent lives is cut to the newest
    /// 100. Minutes are rounded down: 119,999 milliseconds give 1.
    /// </summary>
    private static AvatarTitleProcessedData CollectStatistics(AchievementManager achievements)
    {
        List<VehicleFigures> vehicles = achievements.GetVehicleFigures();
        return new AvatarTitleProcessedData
        {
            battleCount = vehicles.Sum(static vehicle => vehicle.lives),
            totalKills = vehicles.Sum(static vehicle => vehicle.kills),
            winCount = achievements.GetWinCount(),
            maxWinStreak = achievements.GetMaxWinStreak(),
            totalPlayTimeMinutes = (int)(achievements.GetTotalPlayedTimeInMileSecond() / MillisecondsPerMinute),
            loginDays = achievements.GetLoginDays(),
            uniqueVehicleCount = vehicles.Count
        };
    }

    /// <summary>Reports that a title was earned, or the progress towards it.</summary>
    private static void ReportProgress(AvatarTitle title, AbstractAvatarTitleCondition condition, AvatarTitleProcessedData done) =>
        VtrEventManager.DispatchEvent(new AvatarTitleAchievementSyncEvent
        {
            GooglePlayAchievementId = title.googlePlayAchievementId,
            IsIncremental = condition.GetTotalSteps() > 0,
            CurrentSteps = condition.GetCurrentSteps(done),
            TotalSteps = condition.GetTotalSteps()
        });
}
