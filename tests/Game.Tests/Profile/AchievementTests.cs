/*
 * Checks that the achievements of one game session are still there in the next, and that a debt is
 * turned into a small balance. Each test gets a new home folder in the constructor, so it starts
 * without saved progress, and Dispose points the static paths back to the shared test folder.
 * Within a test, disposing one game and starting another on the same home stands for a restart.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Profile;

public sealed class AchievementTests : IDisposable
{
    public AchievementTests() => GamePaths.Configure(["--home", TestHome.NewFolder()]);

    private static AchievementManager Achievements => AchievementManager.Instance;

    public void Dispose() => GamePaths.Configure(["--home", TestHome.Folder]);

    [Fact]
    public void Progress_and_time_of_a_session_are_there_next_time()
    {
        using (HeadlessGame game = HeadlessGame.Start(1))
        {
            game.Run(60);
            // Two wins, a defeat and a win make three wins in all, with a longest streak of two.
            End(isVictory: true);
            End(isVictory: true);
            End(isVictory: false);
            End(isVictory: true);
            Achievements.SetCommander("panther_g", "hans");
            Achievements.SetCommanderSkillIndex("hans", 2, 5);
            Achievements.AddVehicleExp(100, "panther_g");
            // Experience adds up per vehicle: 100 and 48 give the 148 expected after the restart.
            Achievements.AddVehicleExp(48, "panther_g");
            game.Run(30);
            Assert.Empty(game.Errors);
        }

        using (HeadlessGame.Start(1))
        {
            Assert.Equal((3, 2, 1, 148), (Achievements.GetWinCount(), Achievements.GetMaxWinStreak(), Achievements.GetLoginDays(), Achievements.GetVehicleExp("panther_g")));
            // The session ran for 60 and then 30 seconds, 90,000 milliseconds, with some tolerance
            // for starting up.
            Assert.InRange(Achievements.GetTotalPlayedTimeInMileSecond(), 89_000, 93_000);
            Assert.True(Achievements.TryGetCommander("panther_g", out string hans));
            Assert.Equal((5, 0, CommanderState.NoSkin), (Achievements.GetCommanderSkillIndex(hans, 2), Achievements.GetCommanderSkillIndex(hans, 1), Achievements.GetCommanderSkinIndex(hans)));
        }

        static void End(bool isVictory)
        {
            ModeShowVictoryOrDefeatEvent end = RecyclableVtrEvent.Get<ModeShowVictoryOrDefeatEvent>();
            end.IsVictory = isVictory;
            VtrEventManager.DispatchEvent(end);
        }
    }

    [Fact]
    public void Debts_end_with_enough_for_repairs()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        Achievements.AddEco(-49_000, 3);
        Assert.Equal((1000, 3), Achievements.GetEco());
        Achievements.AddEco(-1900, 0);
        // Taking 1900 from 1000 would leave -900, and the balance becomes 1500 instead. The 1000
        // before it shows that a positive balance below 1500 is not raised.
        Assert.Equal((1500, 3), Achievements.GetEco());
    }
}
