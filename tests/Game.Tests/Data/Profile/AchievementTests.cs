/*
 * Checks what AchievementManager keeps between sessions: coins, experience, commanders, battle
 * results and the career figures per vehicle. A session is a HeadlessGame in a using block; what
 * it leaves in the file is read by the next one. The tests either play such sessions in turn or
 * write files as older games left them and look at what a start makes of them. The storage path
 * and the manager are static, so each test works in a new home folder.
 */
using System.Text;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.Data.Profile;

public sealed class AchievementTests : IDisposable
{
    /// <summary>
    /// xUnit creates the class for each test, so none sees the progress of another; Dispose leads
    /// back to the shared folder.
    /// </summary>
    public AchievementTests() => GamePaths.Configure(["--home", TestHome.NewFolder()]);

    /// <summary>
    /// Asked for anew at each use, so that after a restart the tests do not hold on to the manager
    /// of the previous session.
    /// </summary>
    private static AchievementManager Achievements => AchievementManager.Instance;

    public void Dispose() => GamePaths.Configure(["--home", TestHome.Folder]);

    [Fact]
    public void Progress_and_time_of_a_session_are_there_next_time()
    {
        using (HeadlessGame game = HeadlessGame.Start(1))
        {
            game.Run(60);
            // Two victories, a defeat and a victory leave a running streak of 1.
            End(isVictory: true);
            End(isVictory: true);
            End(isVictory: false);
            End(isVictory: true);

            // Online, a defeat does not count for a player who has not fought.
            GameDataManager.OfflineMode.Set(false);
            End(isVictory: false);
            GameDataManager.OfflineMode.Set(true);
            Achievements.SetCommander("panther_g", "hans");
            Achievements.SetCommanderSkillIndex("hans", 2, 5);
            Achievements.AddVehicleExp(100, "panther_g");
            Achievements.AddVehicleExp(48, "panther_g");

            // A fast replay counts with its real duration, and a pause with the menu open does not count.
            GameTime.Scale = 8;
            game.Run(30);
            GameTime.Scale = 0;
            game.Run(30);
            Assert.Empty(game.Errors);
        }

        using (HeadlessGame.Start(1))
        {
            End(isVictory: true);
            End(isVictory: true);
            // The two victories here continue the streak of 1 from the last session to 3, which
            // would be 2 if the online defeat had counted. Two starts on one day are one login
            // day, and the experience is 100 + 48.
            Assert.Equal((5, 3, 1, 148), (Achievements.GetWinCount(), Achievements.GetMaxWinStreak(), Achievements.GetLoginDays(), Achievements.GetVehicleExp("panther_g")));
            // 60 seconds and the 30 at eightfold speed make 90; the 30 paused seconds add nothing.
            // The range leaves room for starting and loading.
            Assert.InRange(Achievements.GetTotalPlayedTimeInMileSecond(), 89_000, 93_000);
            Assert.True(Achievements.TryGetCommander("panther_g", out string hans));
            // A skill that was never set reads as 0, and a commander without a chosen skin as
            // NoSkin.
            Assert.Equal((5, 0, CommanderState.NoSkin), (Achievements.GetCommanderSkillIndex(hans, 2), Achievements.GetCommanderSkillIndex(hans, 1), Achievements.GetCommanderSkinIndex(hans)));
        }

        // A game in which nothing happens must not write the file, or another open game could no longer save.
        byte[] saved = File.ReadAllBytes(AchievementManager.Storage);
        using (HeadlessGame look = HeadlessGame.Start(1))
            look.Run(30);
        Assert.Equal(saved, File.ReadAllBytes(AchievementManager.Storage));

        static void End(bool isVictory)
        {
            VtrEventManager.DispatchEvent(new ModeShowVictoryOrDefeatEvent { IsVictory = isVictory });
        }
    }

    /// <summary>Offline, the repair of a vehicle of rank 5 costs 4750, if its record does not change the price.</summary>
    [Theory]
    [InlineData("no such vehicle", new[] { 200, 150 }, 1, 55_000, 55_000, 148)]
    [InlineData("t34_85", new int[0], 0, 0, -4750, 0)]
    [InlineData("t34_85", new[] { 10 }, 0, 1500, -3250, 1)]
    [InlineData("no such vehicle", new[] { 2_000_000_000 }, 1, int.MaxValue, int.MaxValue, 133_333_464)]
    public void A_battle_pays_for_damage_and_costs_repairs(string vehicle, int[] damage, int destroyed, int earned, int left, int experience)
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => VehicleInfoManager.Instance.GetVehicleInfoByGuid("t34_85", checkKey: true) is not null, atMostSeconds: 60);
        // Removes the vehicle's own surcharge, so that the price depends on the rank alone.
        TestField.Info("t34_85").extraRepairCost = 0;
        var battle = new BattleResult(vehicle) { damageList = [.. damage], destroyVehicleList = [.. Enumerable.Repeat("KV-2", destroyed)] };
        game.Run(63);
        // The pause must not count as time in battle, so the reward is based on 63 seconds and not
        // 93.
        GameTime.Scale = 0;
        game.Run(30);

        // Creating the reward data also books it: the balance and the battle list checked below
        // change without a further call.
        var reward = new BattleRewardData(battle, new BattleTemporarilyResult(Scene.Create("tank").Add<VehicleInitSystem>()) { isCalculateRewards = true });
        // In the first row 350 damage at 150 coins gives 52,500, and the destroyed vehicle adds
        // 2500. An unknown vehicle costs no repair, while the t34_85 pays 4750: 1500 - 4750 =
        // -3250. Earnings beyond the range of int stop at its maximum.
        Assert.Equal((earned, left, experience, damage.Length), (reward.rawCoin, reward.coin, reward.exp, reward.hitCount));
        // Friendship grows by one for 20 seconds and by a half for each destroyed vehicle: 3.15 +
        // 0.5 in the first row. The tolerance covers the length of single frames.
        Assert.Equal(63 / 20f + destroyed * 0.5f, reward.friendShip, 0.06f);
        // A new player has 50,000 coins. The sum is formed as long because the last row would
        // overflow an int, and the balance has to stop at the same maximum.
        Assert.Equal((Math.Min(50_000L + left, int.MaxValue), experience), (Achievements.GetEco().Coin, Achievements.GetVehicleExp(vehicle)));
        BattleResult kept = Assert.Single(Achievements.GetBattleResult());
        // The hits are compared by their sum, since the kept result need not list them one by one.
        Assert.Equal((battle.vehicleGuid, battle.txtStartDate, battle.usedSeconds, damage.Sum(), destroyed), (kept.vehicleGuid, kept.txtStartDate, kept.usedSeconds, kept.damageList.Sum(), kept.destroyVehicleList.Count));
    }

    /// <summary>
    /// Older games kept every hit, and could read no more than two million of them. The player may return to an old version for a battle, or try the
    /// new game before he copies his files there.
    /// </summary>
    [Theory]
    [InlineData("", false, false, 2500, 70_000)]
    [InlineData("", false, true, 2501, 70_000)]
    [InlineData(".unreadable", false, false, 2500, 70_000)]
    [InlineData(".unreadable", true, false, 2503, 70_130)]
    [InlineData(".unreadable", true, true, 2504, 70_130)]
    [InlineData(".bak.unreadable", true, false, 2503, 70_130)]
    public void A_long_career_in_a_file_of_an_older_game_is_all_there(string suffix, bool hasBegunAnew, bool hasTried, int lives, int coins)
    {
        // Template of one life: the percent sign stands for the vehicle, the hash for the day, and
        // HITS for the hit list, which is used twice.
        const string life = """{"vehicleGuid":"%","txtStartDate":"2026-01-0# 20:15","usedSeconds":60,"damageList":[HITS],"blockDamageList":[HITS],"destroyVehicleList":["KV-2","Tiger"]}""";
        string hits = string.Join(',', Enumerable.Repeat(10, 450));
        // Here the new game has already run in this home and recorded a life before the older file
        // arrives. That life must be added to the career, hence 2501 and not 2500.
        if (hasTried)
        {
            using (HeadlessGame.Start(1))
                Achievements.AddCommonBattleResult(RecordJson.Read<BattleResult>(Life(4, 9)));
        }

        // 2500 lives with two lists of 450 hits make 2,250,000 numbers, more than the older games
        // could read.
        Write(suffix, $$"""{"coin":70000,"winCount":1200,"loginDays":300,"totalPlayTime":360000,"vehicleExpList_v2":[{"vehicleGuid":"kv_2","exp":5000}],"camoDataList":[{"vehicleName":"kv_2","summerCamo":"dots"}],"battleResultData_v2":[{{string.Join(',', Enumerable.Range(0, 2500).Select(i => Life(i % 5, 1)))}}]}""");
        if (hasBegunAnew)
        {
            // The same file under a second name must not be counted twice.
            File.Copy(AchievementManager.Storage + suffix, AchievementManager.Storage + suffix + "2");
            // An earlier new beginning with one life and 30 coins above the starting sum. With the
            // 100 in the present file the balance becomes 70,000 + 30 + 100 = 70,130, as the
            // starting 50,000 counts only once. The lives are 2500 + 1 + 2 = 2503.
            Write(".unreadable3", $$"""{"coin":50030,"battleResultData_v2":[{{Life(0, 0)}}]}""");
            Write("", $$"""{"coin":50100,"winCount":3,"loginDays":2,"totalPlayTime":60,"vehicleExpList_v2":[{"vehicleGuid":"kv_2","exp":7}],"camoDataList":[{"vehicleName":"kv_2"}],"battleResultData_v2":[{{Life(1, 2)}},{{Life(2, 2)}}]}""");
        }

        for (int start = 1; start <= 2; start++)
        {
            if (start == 2)
            {
                // Before the second start the file is treated as an older game would: read,
                // extended by one battle and written back without the career. The next start must
                // add this one life and count none of the others again.
                AchievementData older = RecordJson.Read<AchievementData>(ProfileFormat.Unpack(File.ReadAllBytes(AchievementManager.Storage)));
                older.battleResultData_v2.Add(RecordJson.Read<BattleResult>(Life(3, 3)));
                Write("", RecordJson.Write(older));
                lives++;
            }

            using HeadlessGame game = HeadlessGame.Start(1);
            game.Run(0.1f);
            Assert.Empty(game.Errors);
            List<VehicleFigures> vehicles = Achievements.GetVehicleFigures();
            // A life brings 2 kills, 450 hits and 4500 blocked damage, so a life that is lost or
            // counted twice shows in all the sums.
            Assert.Equal((lives, lives * 2, lives * 450L, lives * 4500L, 5), (vehicles.Sum(static one => one.lives), vehicles.Sum(static one => one.kills), vehicles.Sum(static one => one.hits), vehicles.Sum(static one => one.blockedDamage), vehicles.Count));
            // Victories and experience of the beginnings are added up, 1200 + 3 and 5000 + 7. The
            // camouflage comes from the old file because the newer entry names none.
            Assert.Equal((coins, hasBegunAnew ? 1203 : 1200, hasBegunAnew ? 5007 : 5000, "dots"), (Achievements.GetEco().Coin, Achievements.GetWinCount(), Achievements.GetVehicleExp("kv_2"), Achievements.GetVehicleCamoData("kv_2").summerCamo));
            Assert.All(Achievements.GetBattleResult(), static one => Assert.Equal((4500, 2), (one.damageList.Sum(), one.destroyVehicleList.Count)));
        }

        // The packed file stays small although it stands for more than two million hits, so these
        // cannot have been kept singly.
        Assert.InRange(new FileInfo(AchievementManager.Storage).Length, 1, 50_000);

        string Life(int vehicle, int day) => life.Replace("%", $"vehicle {vehicle}", StringComparison.Ordinal).Replace("#", $"{day}", StringComparison.Ordinal).Replace("HITS", hits, StringComparison.Ordinal);
        static void Write(string suffix, string json) => File.WriteAllBytes(AchievementManager.Storage + suffix, ProfileFormat.Pack(Encoding.UTF8.GetBytes(json)));
    }

    [Fact]
    public void A_file_that_was_damaged_once_is_not_counted_again_beside_its_spare_copy()
    {
        using (HeadlessGame.Start(1))
            Achievements.AddCommonBattleResult(new BattleResult("kv_2"));
        // An exact copy stands for a damaged file whose content was already restored from the
        // spare copy; its life and its coins must not be added again.
        File.Copy(AchievementManager.Storage, AchievementManager.Storage + ".unreadable");
        using (HeadlessGame.Start(1))
            Assert.Equal((1, 50_000), (Achievements.GetVehicleFigures().Sum(static vehicle => vehicle.lives), Achievements.GetEco().Coin));
    }

    [Fact]
    public void After_twenty_thousand_lives_the_file_is_as_long_as_after_a_few_hundred()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        // The 500 lives are spread over 250 vehicles, so the table of figures already has its
        // final number of rows. Afterwards just the digits of the sums may grow, for which 5000
        // bytes are allowed.
        long early = LengthAfter(500);
        Assert.InRange(LengthAfter(19_500), early, early + 5000);
        Assert.Equal(20_000, Achievements.GetVehicleFigures().Sum(static vehicle => vehicle.lives));

        long LengthAfter(int lives)
        {
            for (int i = 0; i < lives; i++)
                Achievements.AddCommonBattleResult(new BattleResult($"vehicle {i % 250}") { damageList = [.. Enumerable.Repeat(120, 30)], destroyVehicleList = ["KV-2"] });
            // Measures the unpacked JSON of the battle list and the career together, so
            // compression cannot hide a growing list.
            return RecordJson.WriteBytes(new AchievementData { battleResultData_v2 = Achievements.GetBattleResult() }).Length + RecordJson.WriteBytes(new CareerData { vehicles = Achievements.GetVehicleFigures() }).Length;
        }
    }

    [Fact]
    public void A_window_closed_in_a_battle_keeps_what_the_present_life_has_brought()
    {
        using (HeadlessGame game = HeadlessGame.Start(1))
        {
            game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
            TestField.Info("t34_85").extraRepairCost = 0;
            game.Fight(new TotalWarGameMode());
            // The life is still going on, so nothing is recorded yet. Only the end of the using
            // block, which closes the game, may write it down.
            Assert.Empty(Achievements.GetBattleResult());
        }

        using (HeadlessGame.Start(1))
        {
            Assert.Single(Achievements.GetBattleResult());
            // The balance differs from the starting sum, so the result was also paid for and not
            // just listed.
            Assert.NotEqual(50_000, Achievements.GetEco().Coin);
        }
    }

    [Fact]
    public void Debts_end_with_enough_for_repairs()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        // 50,000 - 49,000 leaves 1000, which is little but no debt and therefore stays as it is.
        Achievements.AddEco(-49_000, 3);
        Assert.Equal((1000, 3), Achievements.GetEco());
        // 1000 - 1900 would be -900; a balance below zero is replaced by 1500. The second currency
        // is not touched.
        Achievements.AddEco(-1900, 0);
        Assert.Equal((1500, 3), Achievements.GetEco());
    }
}
