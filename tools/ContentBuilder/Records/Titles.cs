/*
 * Lists the earnable titles, each made of a name and the condition that unlocks it. Make derives
 * the identifiers from the name and stores the condition in the title. Table builds new objects on
 * every call.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>The titles that players can earn. Everybody has the first one.</summary>
public static class Titles
{
    public static AvatarTitle[] Table() =>
    [
        Make("Recruit", new AvatarTitleNonCondition()),
        Make("Regular", new AvatarTitleBattleCountCondition { battleCount = 20 }),
        Make("Marksman", new AvatarTitleKillCountCondition { killCount = 50 }),
        Make("Victor", new AvatarTitleWinCountCondition { winCount = 20 }),
        Make("Unbeaten", new AvatarTitleWinStreakCondition { streakCount = 5 }),
        Make("Mechanic", new AvatarTitleUniqueVehicleCondition { count = 8 }),
        Make("Faithful", new AvatarTitleLoginDaysCondition { days = 30 }),
        Make("Veteran", new AvatarTitlePlayTimeCondition { minutes = 3000 }),
        Make("Ace", new AvatarTitleKillCountCondition { killCount = 1000 })
    ];

    private static AvatarTitle Make(string name, AbstractAvatarTitleCondition condition)
    {
        // "Ace" becomes the guid "title-ace" and the text key "TitleAce", so renaming a title
        // changes its identity as well as its text.
        var title = new AvatarTitle
        {
            guid = $"title-{name.ToLowerInvariant()}",
            title = TextKey.Of($"Title{name}")
        };
        title.conditionRef.SetValue(condition);

        // The account lists only titles that have a condition.
        title.syncToGooglePlay = condition is not AvatarTitleNonCondition;
        // The achievement shares the guid, even for the title that is not synchronised.
        title.googlePlayAchievementId = title.guid;
        return title;
    }
}
