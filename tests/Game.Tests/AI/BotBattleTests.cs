using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Screens;
using Xunit;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.AI;

/// <summary>Whole battles that bots fight among themselves, while the player only watches.</summary>
public sealed class BotBattleTests
{
    [Fact]
    public void A_battle_is_fought_to_its_end_and_nobody_stands_about()
    {
        using var field = new Battlefield(seed: 3);
        Begin(field, tanks: 5, scoreToEnd: 200);
        var results = new List<bool>();
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);
        Dictionary<AbstractBattlePlayer, Diary> diaries = Bots().ToDictionary(static bot => bot, static _ => new Diary());
        for (float seconds = 0; results.Count == 0 && seconds < 30 * 60; seconds++)
        {
            field.Game.Run(1);
            foreach ((AbstractBattlePlayer bot, Diary diary) in diaries)
                diary.Follow(bot);
        }

        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        Assert.Single(results);
        Assert.All(diaries.Values, static diary => Assert.True(diary is { Way: > 200, LongestStand: < 60 }, $"{diary.Way:0} m, {diary.LongestStand} s"));
        Assert.Equal([Team.red, Team.blue], diaries.Where(static pair => pair.Value.Deaths > 0).Select(static pair => pair.Key.GetTeam()).Distinct().Order());
        Assert.Empty(field.Game.Errors);

        void Note(ModeShowVictoryOrDefeatEvent result) => results.Add(result.IsVictory);
    }

    private static void Begin(Battlefield field, int tanks, int scoreToEnd)
    {
        foreach (string key in (string[])["FriendTankNum", "EnemyTankNum"])
            StorageAPI.SetNumberValue("capturezone", key, tanks);
        StorageAPI.SetNumberValue("capturezone", "ScoreToEnd", scoreToEnd);
        GameModeManager.Instance.StartGameMode(new CaptureZoneGameMode());
        field.Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        field.Game.Click(field.Game.View<BattleConfig_ViewBinding>().ConfirmButton);
        field.Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.CAPTURE_ZONE_PANEL) && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
    }

    private static IEnumerable<AbstractBattlePlayer> Bots() => GameModeManager.Instance.GetBattlePlayerList().Where(static player => !player.IsLocalPlayer());

    /// <summary>What becomes of one bot.</summary>
    private sealed class Diary
    {
        private Vector3 _place;
        private float _stood;
        private bool _wasAlive;

        public float Way { get; private set; }
        public int Deaths { get; private set; }

        /// <summary>In seconds. Who cannot drive is excused.</summary>
        public float LongestStand { get; private set; }

        public void Follow(AbstractBattlePlayer bot)
        {
            if (!bot.IsAlive)
            {
                Deaths += _wasAlive ? 1 : 0;
                _wasAlive = false;
                return;
            }

            Vector3 place = bot.Vehicle!.GetPosition();
            float moved = _wasAlive ? Vector3.Distance(place, _place) : 0;
            bool isStanding = _wasAlive && moved < 0.5f && CanDrive((VehicleInitSystem)bot.Vehicle);
            _stood = isStanding ? _stood + 1 : 0;
            LongestStand = MathF.Max(LongestStand, _stood);
            Way += moved;
            (_place, _wasAlive) = (place, true);
        }

        private static bool CanDrive(VehicleInitSystem vehicle)
        {
            TrackController drive = vehicle.vehicleComponents.trackController!;
            return drive.EnginePowerBuffedCoff.GetBuffValue(1) > 0 && drive.TransmissionPowerBuffedCoff.GetBuffValue(1) > 0 && drive.TrackDamagedBuffedCoff.GetBuffValue(1) > 0;
        }
    }
}
