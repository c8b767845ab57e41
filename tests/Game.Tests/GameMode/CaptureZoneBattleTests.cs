using System.Diagnostics;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Screens;
using Xunit;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.GameMode;

public sealed class CaptureZoneBattleTests : IDisposable
{
    private readonly Battlefield _field = new();
    private readonly List<(bool IsVictory, int Kills)> _results = [];

    public CaptureZoneBattleTests() => VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);

    public void Dispose()
    {
        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        _field.Dispose();
    }

    [Fact]
    public void The_side_that_holds_more_zones_wins()
    {
        var clock = Stopwatch.StartNew();
        Begin(scoreToEnd: 60);
        double loaded = _field.Game.Host.Now;
        AbstractBattlePlayer[] red = [.. GameModeManager.Instance.GetBattlePlayerList().Where(player => !player.IsLocalPlayer() && player.GetTeam() == Team.red)];
        Assert.Equal(5, red.Length);

        CaptureZoneInfo[] open = [.. CaptureZoneAPI.GetCaptureZoneInfos().Where(zone => !zone.IsComplete())];
        for (int i = 0; i < open.Length; i++)
            red[i].Vehicle!.Transform.Position = open[i].point + Vector3.UnitY;

        _field.Game.RunUntil(() => _results.Count > 0, atMostSeconds: 50);
        Assert.Equal([(true, 0)], _results);
        Assert.Equal(4, CaptureZoneAPI.GetCaptureZoneInfos().Count(zone => zone.IsHeldBy(Team.red)));
        Assert.True(_field.Game.Host.Now - loaded < 50 && clock.Elapsed.TotalSeconds < 10, $"{_field.Game.Host.Now - loaded} s of the game took {clock.Elapsed.TotalSeconds:0.0} s");

        // Nobody returns after the result.
        _field.Game.Run(20);
        Assert.Empty(Identity.GlobalTeamList);
        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>Opens the form, confirms it as it is, and waits for the battle.</summary>
    private void Begin(int scoreToEnd)
    {
        StorageAPI.SetNumberValue("capturezone", "ScoreToEnd", scoreToEnd);
        GameModeManager.Instance.StartGameMode(new CaptureZoneGameMode());
        _field.Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        _field.Game.Click(_field.Game.View<BattleConfig_ViewBinding>().ConfirmButton);
        _field.Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.CAPTURE_ZONE_PANEL) && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
        _field.Game.RunUntil(() => GameModeManager.Instance.GetBattlePlayerList().All(player => player.IsAlive || player.IsLocalPlayer()), atMostSeconds: 60);
    }

    private void Note(ModeShowVictoryOrDefeatEvent result) => _results.Add((result.IsVictory, result.Kills));
}
