using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Services;

public sealed class StatisticsTests : IDisposable
{
    private readonly OnlineHome _home = new();

    private static AvatarPanel_ViewBinding View => PlayerHands.OpenView<AvatarPanel_ViewBinding>();

    public void Dispose() => _home.Dispose();

    [Fact]
    public void What_was_fought_stands_in_the_profile()
    {
        using HeadlessGame game = _home.Start(_home.Register("Ana"));
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 120);
        VtrEventManager.FastDispatchEvent<LoginPlayEvent>();
        game.RunUntil(() => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, atMostSeconds: 60);

        // The bonus for a run of waves is no battle: its lives have been reported already.
        _ = new BattleRewardData(new WaveDefenceMissionResult(TestField.Info("is3")) { isWin = true }, new BattleTemporarilyResult(GarageWork.Vehicle));
        var battle = new BattleResult(TestField.Info("t34_85").GetLoadGUID()) { damageList = [200, 150], destroyVehicleList = ["Tiger"] };
        _ = new BattleRewardData(battle, new BattleTemporarilyResult(GarageWork.Vehicle) { isCalculateRewards = true });
        VtrEventManager.DispatchEvent(new ModeShowVictoryOrDefeatEvent { IsVictory = true });

        // Wait until the reports have reached the server.
        game.RunUntil(() => game.ResultOf(AccountManager.Instance.GetBattleStats()) is { battles: 1, matches: 1 }, atMostSeconds: 20);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.AVATAR_PANEL);
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.AVATAR_PANEL) && View.StatsBattlesValueLabel.Text != "-", atMostSeconds: 20);
        Assert.Equal(("1", "100.0%", "350", "1.0"), (View.StatsBattlesValueLabel.Text, View.StatsWinRateValueLabel.Text, View.StatsDamageValueLabel.Text, View.StatsAvgKillsValueLabel.Text));
        game.RunUntil(() => View.StatsHeatmapContainer.Children.Count == 53, atMostSeconds: 20);
        game.Click(View.VehicleTabButton);
        game.RunUntil(() => View.VehicleContainer.Children.Count == 1, atMostSeconds: 20);
        game.Run(0.1f);
        Assert.Empty(game.Errors);

        // If sorting fails, the list stays as it was, and the player can try again.
        _home.StopServer();
        game.Click(View.VehicleSortKillsButton);
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG) && game.IsSeen(game.View<GameDialog_ViewBinding>().Toast), atMostSeconds: 60);
        Assert.Equal((true, true, false), (View.VehicleSortKillsButton.IsEnabled, View.VehicleSortBattlesButton.Classes.Contains("g-selected"), View.VehicleSortKillsButton.Classes.Contains("g-selected")));
        game.Click(View.VehicleContainer.Children[0]);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.AVATAR_PANEL));
    }

    [Fact]
    public void A_battle_counts_even_if_the_game_was_closed_before_the_server_was_back()
    {
        TestPlayer ana = _home.Register("Ana");
        using (HeadlessGame game = _home.Start(ana))
        {
            game.RunUntil(static () => AccountManager.CachedUserId is not null, atMostSeconds: 20);
            _home.StopServer();
            AccountManager.Instance.ReportBattle(new ReportBattleRequest { vehicleGuid = "t34_85", kills = 2 }).Forget("Reporting a battle");
        }

        _home.RestartServer();
        using HeadlessGame next = _home.Start(ana);
        next.RunUntil(() => next.ResultOf(AccountManager.Instance.GetBattleStats()) is { battles: 1, totalKills: 2 }, atMostSeconds: 20);
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 1)]
    [InlineData(5, 1)]
    [InlineData(6, 2)]
    [InlineData(15, 3)]
    [InlineData(16, 4)]
    [InlineData(400, 4)]
    public void A_day_has_one_of_five_shades(int battles, int level) => Assert.Equal(level, AvatarStatsXmlComponent.GetHeatmapLevel(battles, scale: 20));
}
