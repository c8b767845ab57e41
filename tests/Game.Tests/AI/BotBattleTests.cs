using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Tests.GameMode;
using Xunit;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.AI;

/// <summary>Battles that bots fight among themselves, while the player only watches. They take long, but no other test shows as much.</summary>
public sealed class BotBattleTests
{
    private const int BattleTimeout = 30 * 60;

    [Fact]
    public void Battles_are_fought_to_their_end_nobody_stands_about_and_one_seed_always_brings_the_same()
    {
        Battle[] battles = [Play(seed: 1), Play(seed: 2), Play(seed: 3)];
        Assert.All(battles, static battle => Assert.True(battle.IsOver));
        Assert.All(battles.SelectMany(static battle => battle.Diaries), static diary => Assert.True(diary is { Way: > 200, LongestStand: < 60 }, diary.ToString()));

        // All battles together, since a single one may be won without a loss.
        Assert.Equal([Team.red, Team.blue], battles.SelectMany(static battle => battle.Diaries).Where(static diary => diary.Deaths > 0).Select(static diary => diary.Team).Distinct().Order());

        // 100 seconds are enough to compare: by the first shots, even the smallest difference between the two battles would have grown.
        Battle again = Play(seed: 1, seconds: 100);
        Assert.All(again.Diaries, (diary, i) => Assert.Equal(battles[0].Diaries[i].Track.Take(diary.Track.Count), diary.Track));
    }

    [Fact]
    public void Twenty_a_side_all_get_out_of_their_base()
    {
        Battle battle = Play(seed: 1, tanks: 20, seconds: 90);
        Assert.Equal(40, battle.Diaries.Length);
        Assert.All(battle.Diaries, static diary => Assert.True(diary is { Way: > 50, LongestStand: < 60 }, diary.ToString()));
    }

    private static Battle Play(ulong seed, int tanks = 5, int seconds = BattleTimeout)
    {
        using var field = new Battlefield(seed);
        BattleSteps.Choose("capturezone", ("FriendTankNum", tanks), ("EnemyTankNum", tanks));
        field.Game.OpenForm(new CaptureZoneGameMode());
        field.Game.Confirm();

        bool isOver = false;
        EventDispatcherDelegate<ModeShowVictoryOrDefeatEvent> note = _ => isOver = true;
        VtrEventManager.AddListener(note);
        Diary[] diaries = [.. BattleSteps.Players.Where(static player => !player.IsLocalPlayer()).Select(static bot => new Diary(bot))];
        for (int second = 0; !isOver && second < seconds; second++)
        {
            foreach (Diary diary in diaries)
                diary.Follow();
            field.Game.Run(1);
        }

        VtrEventManager.RemoveListener(note);
        Assert.Empty(field.Game.Errors);
        return new Battle(isOver, diaries);
    }

    private sealed record Battle(bool IsOver, Diary[] Diaries);

    /// <summary>Follows one bot, second by second.</summary>
    private sealed class Diary(AbstractBattlePlayer bot)
    {
        private int _stood;
        private bool _wasAlive;

        public Team Team { get; } = bot.GetTeam();
        public List<Vector3> Track { get; } = [];
        public float Way { get; private set; }
        public int Deaths { get; private set; }

        /// <summary>Longest halt in seconds. Standing counts neither for a bot that cannot drive nor for one that captures a zone.</summary>
        public int LongestStand { get; private set; }

        public void Follow()
        {
            if (!bot.IsAlive)
            {
                Deaths += _wasAlive ? 1 : 0;
                _wasAlive = false;
                return;
            }

            Vector3 place = bot.Vehicle!.GetPosition();
            float moved = _wasAlive ? Vector3.Distance(place, Track[^1]) : 0;
            bool isStanding = _wasAlive && moved < 0.5f && ((VehicleInitSystem)bot.Vehicle).vehicleComponents.trackController!.CanDrive && !IsTakingZone(place);
            _stood = isStanding ? _stood + 1 : 0;
            LongestStand = Math.Max(LongestStand, _stood);
            Way += moved;
            Track.Add(place);
            _wasAlive = true;
        }

        public override string ToString() => $"A {Team} bot drove {Way:0} m and stood for {LongestStand} s at a time; it was last at {Track.LastOrDefault():0}.";

        private bool IsTakingZone(Vector3 place) => CaptureZoneManager.Instance.GetZoneComponents().Exists(zone => zone.ContainsPoint(place) && !zone.Info.IsHeldBy(Team));
    }
}
