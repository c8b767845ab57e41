/*
 * Decides whether a player has earned a title, by testing the player's statistics against a
 * condition. An AvatarTitle points to its condition through conditionRef, and whoever checks it
 * passes in a filled AvatarTitleProcessedData. A condition stores only its own threshold or year
 * and keeps no result, so the same statistics give the same answer until that number changes.
 * Conditions with steps take their progress from the statistic that they also test, so that the
 * two agree. The others inherit zero for both step methods.
 */
namespace Vantrel.Core;

/// <summary>The player's statistics, as needed for titles.</summary>
public struct AvatarTitleProcessedData
{
    /// <summary>
    /// All counts start at 0 in a default value, which meets no condition that has a threshold
    /// above 0.
    /// </summary>
    public int battleCount;
    public int totalKills;
    public int winCount;
    public int survivedBattleCount;
    public int maxWinStreak;
    /// <summary>
    /// In whole minutes, the unit of AvatarTitlePlayTimeCondition.minutes, since the two are
    /// compared without conversion.
    /// </summary>
    public int totalPlayTimeMinutes;
    public int loginDays;
    public int uniqueVehicleCount;
}

/// <summary>A condition for earning a title.</summary>
public abstract class AbstractAvatarTitleCondition
{
    /// <summary>
    /// Overrides with a number put it into the localized text, so the wording follows a changed
    /// threshold without a new text key.
    /// </summary>
    public abstract string GetConditionDescription();

    /// <summary>
    /// Thresholds are inclusive: with a battleCount of 50, 49 battles fail and 50 pass.
    /// </summary>
    public abstract bool IsConditionAchieved(AvatarTitleProcessedData processedData);

    /// <summary>The player's progress, for conditions with steps.</summary>
    public virtual int GetCurrentSteps(AvatarTitleProcessedData processedData) => 0;

    /// <summary>
    /// Zero means that the condition has no steps. Check for it before dividing the current steps
    /// by the total.
    /// </summary>
    public virtual int GetTotalSteps() => 0;
}

/// <summary>
/// Met after a number of battles, whatever their outcome.
/// </summary>
[StoredName("Vantrel.Core.AvatarTitleBattleCountCondition")]
public sealed class AvatarTitleBattleCountCondition : AbstractAvatarTitleCondition
{
    public int battleCount = 50;

    public override string GetConditionDescription() => LocalizationManager.Format("BattleCountCondition", battleCount);
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => processedData.battleCount >= battleCount;
    /// <summary>
    /// Not capped at the total: after 73 battles with a threshold of 50, this gives 73 of 50. A
    /// display that must stop at full has to limit it itself.
    /// </summary>
    public override int GetCurrentSteps(AvatarTitleProcessedData processedData) => processedData.battleCount;
    public override int GetTotalSteps() => battleCount;
}

/// <summary>The condition that the player has joined the game in a certain year. It always counts as met.</summary>
[StoredName("Vantrel.Core.AvatarTitleJoinGameYearCondition")]
public sealed class AvatarTitleJoinGameYearCondition : AbstractAvatarTitleCondition
{
    /// <summary>
    /// Only fills in the description. Changing it alters the text, but not who meets the condition.
    /// </summary>
    public int gameYear = 2014;

    public override string GetConditionDescription() => LocalizationManager.Format("JoinGameYearCondition", gameYear);
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => true;
}

[StoredName("Vantrel.Core.AvatarTitleKillCountCondition")]
public sealed class AvatarTitleKillCountCondition : AbstractAvatarTitleCondition
{
    /// <summary>
    /// Compared with the kills of all battles together, not with those of a single battle.
    /// </summary>
    public int killCount = 50;

    public override string GetConditionDescription() => LocalizationManager.Format("KillCountCondition", killCount);
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => processedData.totalKills >= killCount;
    public override int GetCurrentSteps(AvatarTitleProcessedData processedData) => processedData.totalKills;
    public override int GetTotalSteps() => killCount;
}

[StoredName("Vantrel.Core.AvatarTitleLoginDaysCondition")]
public sealed class AvatarTitleLoginDaysCondition : AbstractAvatarTitleCondition
{
    public int days = 7;

    public override string GetConditionDescription() => LocalizationManager.Format("LoginDaysCondition", days);
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => processedData.loginDays >= days;
    public override int GetCurrentSteps(AvatarTitleProcessedData processedData) => processedData.loginDays;
    public override int GetTotalSteps() => days;
}

/// <summary>The condition of titles that every player has.</summary>
[StoredName("Vantrel.Core.AvatarTitleNonCondition")]
public sealed class AvatarTitleNonCondition : AbstractAvatarTitleCondition
{
    public override string GetConditionDescription() => LocalizationManager.Get("NonCondition");
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => true;
}

[StoredName("Vantrel.Core.AvatarTitlePlayTimeCondition")]
public sealed class AvatarTitlePlayTimeCondition : AbstractAvatarTitleCondition
{
    /// <summary>
    /// The description receives this number as it is, so a threshold of two hours is stored and
    /// shown as 120.
    /// </summary>
    public int minutes = 60;

    public override string GetConditionDescription() => LocalizationManager.Format("PlayTimeCondition", minutes);
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => processedData.totalPlayTimeMinutes >= minutes;
    public override int GetCurrentSteps(AvatarTitleProcessedData processedData) => processedData.totalPlayTimeMinutes;
    public override int GetTotalSteps() => minutes;
}

[StoredName("Vantrel.Core.AvatarTitleSurviveCondition")]
public sealed class AvatarTitleSurviveCondition : AbstractAvatarTitleCondition
{
    /// <summary>
    /// At the default of 1, the first battle survived is enough, and progress goes from 0 of 1 to 1
    /// of 1.
    /// </summary>
    public int count = 1;

    public override string GetConditionDescription() => LocalizationManager.Format("SurviveCondition", count);
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => processedData.survivedBattleCount >= count;
    public override int GetCurrentSteps(AvatarTitleProcessedData processedData) => processedData.survivedBattleCount;
    public override int GetTotalSteps() => count;
}

[StoredName("Vantrel.Core.AvatarTitleUniqueVehicleCondition")]
public sealed class AvatarTitleUniqueVehicleCondition : AbstractAvatarTitleCondition
{
    /// <summary>
    /// Compared with uniqueVehicleCount, not battleCount, so the number of battles does not matter
    /// here.
    /// </summary>
    public int count = 5;

    public override string GetConditionDescription() => LocalizationManager.Format("UniqueVehicleCondition", count);
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => processedData.uniqueVehicleCount >= count;
    public override int GetCurrentSteps(AvatarTitleProcessedData processedData) => processedData.uniqueVehicleCount;
    public override int GetTotalSteps() => count;
}

[StoredName("Vantrel.Core.AvatarTitleWinCountCondition")]
public sealed class AvatarTitleWinCountCondition : AbstractAvatarTitleCondition
{
    public int winCount = 20;

    public override string GetConditionDescription() => LocalizationManager.Format("WinCountCondition", winCount);
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => processedData.winCount >= winCount;
    public override int GetCurrentSteps(AvatarTitleProcessedData processedData) => processedData.winCount;
    public override int GetTotalSteps() => winCount;
}

/// <summary>
/// Has a threshold but no steps: both step methods keep their inherited 0, so only met or not met
/// can be shown.
/// </summary>
[StoredName("Vantrel.Core.AvatarTitleWinStreakCondition")]
public sealed class AvatarTitleWinStreakCondition : AbstractAvatarTitleCondition
{
    public int streakCount = 3;

    public override string GetConditionDescription() => LocalizationManager.Format("WinStreakCondition", streakCount);
    /// <summary>
    /// Tests the longest streak, so a later defeat does not undo the condition. With a threshold of
    /// 3, a best streak of 2 fails and 3 passes.
    /// </summary>
    public override bool IsConditionAchieved(AvatarTitleProcessedData processedData) => processedData.maxWinStreak >= streakCount;
}
