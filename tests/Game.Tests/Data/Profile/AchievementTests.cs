using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.Data.Profile;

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
            End(isVictory: true);
            End(isVictory: true);
            End(isVictory: false);
            End(isVictory: true);
            Achievements.SetCommander("panther_g", "hans");
            Achievements.SetCommanderSkillIndex("hans", 2, 5);
            Achievements.AddVehicleExp(100, "panther_g");
            Achievements.AddVehicleExp(48, "panther_g");

            // A fast replay counts for as long as it takes, a coffee with the menu open for nothing.
            GameTime.Scale = 8;
            game.Run(30);
            GameTime.Scale = 0;
            game.Run(30);
            Assert.Empty(game.Errors);
        }

        using (HeadlessGame.Start(1))
        {
            Assert.Equal((3, 2, 1, 148), (Achievements.GetWinCount(), Achievements.GetMaxWinStreak(), Achievements.GetLoginDays(), Achievements.GetVehicleExp("panther_g")));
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

    /// <summary>The repair of a vehicle of rank 5 costs 4750, if its record does not make it free.</summary>
    [Theory]
    [InlineData("no such vehicle", new[] { 200, 150 }, 1, 55_000, 55_000, 148)]
    [InlineData("t34_85", new int[0], 0, 0, -4750, 0)]
    [InlineData("t34_85", new[] { 10 }, 0, 1500, -3250, 1)]
    [InlineData("no such vehicle", new[] { 2_000_000_000 }, 1, int.MaxValue, int.MaxValue, 133_333_464)]
    public void A_battle_pays_for_damage_and_costs_repairs(string vehicle, int[] damage, int destroyed, int earned, int left, int experience)
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => VehicleInfoManager.Instance.GetVehicleInfoByGuid("t34_85", checkKey: true) is not null, atMostSeconds: 60);
        TestField.Info("t34_85").extraRepairCost = 0;
        var battle = new BattleResult(vehicle) { damageList = [.. damage], destroyVehicleList = [.. Enumerable.Repeat("KV-2", destroyed)] };
        game.Run(63);
        GameTime.Scale = 0;
        game.Run(30);

        var reward = new BattleRewardData(battle, new BattleTemporarilyResult(Scene.Create("tank").Add<VehicleInitSystem>()) { isCalculateRewards = true });
        Assert.Equal((earned, left, experience, damage.Length), (reward.rawCoin, reward.coin, reward.exp, reward.hitCount));
        Assert.Equal(63 / 20f + destroyed * 0.5f, reward.friendShip, 0.06f);
        Assert.Equal((Math.Min(50_000L + left, int.MaxValue), experience), (Achievements.GetEco().Coin, Achievements.GetVehicleExp(vehicle)));
        Assert.Same(battle, Assert.Single(Achievements.GetBattleResult()));
    }

    [Fact]
    public void A_window_closed_in_a_battle_keeps_what_the_present_life_has_brought()
    {
        using (HeadlessGame game = HeadlessGame.Start(1))
        {
            game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
            TestField.Info("t34_85").extraRepairCost = 0;
            game.Fight(new TotalWarGameMode());
            Assert.Empty(Achievements.GetBattleResult());
        }

        using (HeadlessGame.Start(1))
        {
            Assert.Single(Achievements.GetBattleResult());
            Assert.NotEqual(50_000, Achievements.GetEco().Coin);
        }
    }

    [Fact]
    public void Debts_end_with_enough_for_repairs()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        Achievements.AddEco(-49_000, 3);
        Assert.Equal((1000, 3), Achievements.GetEco());
        Achievements.AddEco(-1900, 0);
        Assert.Equal((1500, 3), Achievements.GetEco());
    }
}
