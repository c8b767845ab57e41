/*
 * Tests the capture zone plugin by itself, in a plain mode without score or respawns of its own.
 * Each test adds zones at fixed places, spawns idle bots in or near them and lets time pass. Spawn
 * waits until the bot is alive, and capturing goes on meanwhile, so tests that measure time set
 * the zone's status anew after the last spawn.
 */
using System.Numerics;
using Vantrel.Core;
using Xunit;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.GameMode;

public sealed class CaptureZoneTests : IDisposable
{
    /// <summary>
    /// The neighbours lie about 117 and 120 units apart, so a tank at one place does not count for
    /// another.
    /// </summary>
    private static readonly Vector3[] Places = [new(-120, 41, -430), new(-60, 42, -330), new(60, 40, -330)];

    private readonly Battlefield _field = new();
    /// <summary>
    /// At 0.1 a second, one tank fills a zone from 0 to 1 in 10 seconds.
    /// </summary>
    private readonly CaptureZonePlugin _plugin = new(captureSpeed: 0.1f, requireConnected: false);
    private readonly List<string> _captured = [];

    public CaptureZoneTests()
    {
        // The plugin joins the mode first and is started last, with the listener already attached.
        _field.Enter(new PlainMode()).AddPlugin(_plugin);
        _plugin.OnZoneCaptured += (zone, team) => _captured.Add($"{zone.zoneName} {team}");
        _plugin.Start();
    }

    public void Dispose() => _field.Dispose();

    /// <summary>
    /// Two tanks bring 0.2 a second: after 4.5 seconds the zone stands at 0.9 and is not complete,
    /// after 5.5 it is taken.
    /// </summary>
    [Theory]
    [InlineData(1, 10)]
    [InlineData(2, 5)]
    public void Each_tank_adds_its_share(int tanks, float seconds)
    {
        CaptureZoneInfo zone = AddZone(0);
        for (int i = 0; i < tanks; i++)
            _field.Spawn(i, Team.red, GroundAt(Places[0] + new Vector3(i * 12, 0, 0)));

        zone.SetZoneStatus(0, Team.none, ECaptureStage.None);
        _field.Game.Run(seconds - 0.5f);
        Assert.False(zone.IsComplete());
        _field.Game.Run(1);
        Assert.Equal((ECaptureStage.Own, Team.red), (zone.captureStage, zone.capturingTeam));
        // Distinct allows the event to come more than once, as long as it names the same zone and
        // team.
        Assert.Equal(["0 red"], _captured.Distinct());
    }

    [Fact]
    public void A_wreck_takes_no_zone()
    {
        CaptureZoneInfo zone = AddZone(0);
        OfflineBotBattlePlayer victim = _field.Spawn(0, Team.red, GroundAt(Places[0]));
        BaseInitSystem wreck = victim.Vehicle!;
        _field.Game.Run(1);
        // Proves that the tank counted while alive; otherwise the zero at the end would show
        // nothing.
        Assert.True(zone.currentCaptureProgress > 0, "it never stood in the zone");

        victim.Kill();
        zone.SetZoneStatus(0, Team.none, ECaptureStage.None);
        _field.Game.Run(2);
        // The wreck is still there, so the missing progress is not due to its removal.
        Assert.False(wreck.IsGone);
        Assert.Equal(0, zone.currentCaptureProgress);
    }

    [Fact]
    public void An_enemy_wears_a_zone_down_before_taking_it()
    {
        CaptureZoneInfo zone = AddZone(0);
        zone.SetZoneStatus(1, Team.blue, ECaptureStage.Own);
        _field.Spawn(0, Team.red, GroundAt(Places[0]));
        // Undoes what the red tank wore down while it was spawning.
        zone.SetZoneStatus(1, Team.blue, ECaptureStage.Own);

        // Blue's hold ends between 19 and 21 seconds, about twice the time that a free zone takes.
        // Filling it for red needs another 10, so red holds it at 31.
        _field.Game.Run(19);
        Assert.Equal((ECaptureStage.Own, Team.blue), (zone.captureStage, zone.capturingTeam));
        _field.Game.Run(2);
        Assert.Equal((ECaptureStage.Capturing, Team.red), (zone.captureStage, zone.capturingTeam));
        _field.Game.Run(10);
        Assert.True(zone.IsHeldBy(Team.red));
    }

    [Fact]
    public void Zones_are_taken_along_their_chain()
    {
        CaptureZoneInfo home = AddZone(0), near = AddZone(1), far = AddZone(2);
        // Each key is a zone and its list names the zones from which it can be reached. The first
        // zone has no entry.
        _plugin.SetZoneConnections(new Dictionary<long, List<long>> { [near.GetIndex()] = [home.GetIndex()], [far.GetIndex()] = [near.GetIndex()] });
        home.SetZoneStatus(1, Team.red, ECaptureStage.Own);
        for (int i = 0; i < 3; i++)
            _field.Spawn(i, i == 0 ? Team.blue : Team.red, GroundAt(Places[i]));

        // Red holds the first zone of the chain and takes the other two, which are free. Blue cannot take the first one, since no connection leads
        // to it.
        near.SetZoneStatus(0, Team.none, ECaptureStage.None);
        far.SetZoneStatus(0, Team.none, ECaptureStage.None);
        _field.Game.Run(11);
        // At 0.1 a second, the far zone can pass 0.9 in 11 seconds only if it fills alongside the
        // near one, not after it.
        Assert.Equal((1, true, true), (home.currentCaptureProgress, near.IsHeldBy(Team.red), far.currentCaptureProgress > 0.9f));

        CaptureZoneManager.Instance.Clear();
        // Clear starts the numbering again at 1, although three zones had been added.
        Assert.Equal(1, AddZone(1).GetIndex());
    }

    [Fact]
    public void Each_bot_gets_a_zone_of_its_own()
    {
        for (int i = 0; i < 2; i++)
            AddZone(i);
        CaptureZoneTask[] tasks = [.. Enumerable.Range(0, 3).Select(i =>
        {
            // No zone has the number 7, so a value left untouched would show up below.
            var task = new CaptureZoneTask { ZoneId = 7 };
            _plugin.RegisterBot(_field.Spawn(i, Team.red, GroundAt(Places[2] + new Vector3(0, 0, i * 15))), task);
            return task;
        })];

        _field.Game.Run(11);
        // Two zones for three bots: one bot each for zones 1 and 2, and 0 with no weight for the
        // one left over.
        Assert.Equal([0, 1, 2], tasks.Select(task => task.ZoneId).Order());
        Assert.All(tasks, task => Assert.True(task.ZoneId == 0 ? task.Weight == 0 : task.Weight is >= 0.3f and <= 0.6f));
    }

    private CaptureZoneInfo AddZone(int place)
    {
        // The index becomes the zone's name, which is why the captured entry reads "0 red".
        long id = CaptureZoneManager.Instance.AddCaptureZone($"{place}", GroundAt(Places[place]), 30);
        _plugin.ArmZoneDetection(id);
        return CaptureZoneManager.Instance.GetCaptureZone(id)!;
    }

    /// <summary>
    /// Casts a ray down from height 500 and falls back to the given place when it hits nothing.
    /// </summary>
    private static Vector3 GroundAt(Vector3 place) =>
        Vantrel.Engine.Physics.Raycast(place with { Y = 500 }, -Vector3.UnitY, out Vantrel.Engine.RayHit hit, 1000, SceneLayers.NonWaterEnvironmentMasks) ? hit.Point : place;
}
