/*
 * Sets aircraft of opposite teams against each other and checks what their radars find, lock and
 * lose, and what the victim is told. xUnit builds the fixture anew for each case, and its
 * constructor waits for the runtime data before a test launches anything. Most of the duels come
 * from Hunt, which returns a radar already in the wanted signal mode and a prey placed relative to
 * it. Tests then lock through the radar, run the game and read contacts, illumination and
 * warnings.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Core.TeamManager;

namespace Vantrel.Tests.Aircraft;

public sealed class FlightRadarTests : IDisposable
{
    private static readonly Vector3 Start = Vector3.UnitY * 3000;

    private readonly Airspace _air = new();

    public FlightRadarTests() => _air.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);

    public void Dispose() => _air.Dispose();

    [Theory]
    [InlineData("f4f")]
    [InlineData("mig29")]
    public void The_player_searches_locks_and_launches_and_the_missile_finds_its_warned_victim(string id)
    {
        // The bandit starts 7 km ahead on the opposite heading, so the two close on each other and
        // it also comes into missile range.
        Flight bandit = _air.Enlist("f4f", Start + new Vector3(650, 500, 7000), Team.blue, heading: 180);
        BaseRadarSystem radar = RadarOf(_air.Fly(id, Start.Y));
        radar.SetWorkMode(ERadarWorkMode.SRC);
        MouseLockManager.Instance.AddLock(this);
        var warnings = new List<ERWRThreatType>();
        // Listens from before the first contact, because the final comparison demands the three
        // warnings in this order and without repetition.
        RadarOf(bandit).OnRWRThreatReceived.AddListener((threat, _) => warnings.Add(threat));

        _air.Game.RunUntil(() => radar.Contacts.Count == 1, atMostSeconds: 4);
        radar.LockTarget();
        _air.Game.Press(Key.R);
        _air.Game.RunUntil(() => !bandit.Unit.IsAlive, atMostSeconds: 15);

        Assert.Equal([ERWRThreatType.Search, ERWRThreatType.Lock, ERWRThreatType.Missile], warnings);
        _air.Game.Run(1);
        // With its victim gone, the radar must have returned to searching by itself; the test does
        // not reset it.
        Assert.Equal(ERadarWorkMode.SRC, radar.WorkMode);
        Assert.Empty(_air.Game.Errors);
    }

    [Fact]
    public void A_player_who_is_locked_hears_it_and_sees_from_where_though_his_radar_is_silent()
    {
        BaseRadarSystem hunter = RadarOf(_air.Enlist("mig29", Start + new Vector3(14000, 0, 4000), Team.blue, heading: -90));
        Flight prey = _air.Fly("f4f", Start.Y + 500);
        hunter.SetWorkModeOff();
        RadarOf(prey).SetWorkModeOff();
        // The listener is added after these 15 s, so crew lines from the start of the flight do
        // not count as the warning.
        _air.Game.Run(15);
        var heard = new List<(CrewVoiceManager.CrewVoiceType, float)>();
        CrewVoiceManager.Instance.OnLineStarted.AddListener(line => heard.Add((line.Type, line.ParamValue)));

        Assert.True(hunter.TryLockTarget(prey.Unit));
        _air.Game.RunUntil(() => heard.Count > 0, atMostSeconds: 5);

        Assert.Contains((CrewVoiceManager.CrewVoiceType.Radar, CrewVoiceParameters.RadarWarning), heard);
        RWRThreat threat = Assert.Single(RadarOf(prey).RWRThreats, static threat => threat.threatType == ERWRThreatType.Lock);
        // The hunter starts 14 km along X and 4 km ahead, about 16 degrees off X, and the prey's
        // flight along Z narrows that angle. The warning must therefore point roughly along X.
        Assert.InRange(Turn.Between(threat.direction, Vector3.UnitX), 0, 20);
        Assert.True(_air.Game.IsSeen(_air.Game.View<FlightRadar_ViewBinding>().RWRCanvas));
    }

    [Theory]
    [InlineData(ERadarSignalMode.Pulse, 180, false)]
    [InlineData(ERadarSignalMode.PD, 180, true)]
    [InlineData(ERadarSignalMode.PD, 0, false)]
    public void Chaff_breaks_a_pulse_lock_but_a_doppler_lock_only_on_what_keeps_its_distance(ERadarSignalMode signal, float heading, bool holds)
    {
        (BaseRadarSystem radar, Flight prey) = Hunt(signal, new Vector3(0, 300, 6000));
        Assert.True(radar.TryLockTarget(prey.Unit));
        // Gives the prey the radar aircraft's own speed. With heading 0 it keeps its distance, and
        // with 180 the two approach at twice that speed, which lets the Doppler lock tell it from
        // chaff.
        prey.Put(prey.Body.Position, Turn.About(Vector3.UnitY, heading), radar.InitSystem.GetRigidbody()!.Velocity.Length());
        _air.Game.Run(0.5f);
        // Proves that the lock survived the change of course, so that a loss after this point is
        // due to the chaff.
        Assert.True(radar.IsIlluminating(prey.Unit));

        RadarOf(prey).DeployChaff();
        _air.Game.Run(0.5f);
        Assert.Equal(holds, radar.IsIlluminating(prey.Unit));
    }

    [Fact]
    public void Chaff_is_seen_where_it_was_thrown_for_as_long_as_it_lasts()
    {
        PoolManager.Initialize();
        Flight flight = _air.Fly("f4f");
        // Waits until prewarming is done, as the pool of clouds is looked up next and its active
        // count has to reflect the thrown chaff alone.
        _air.Game.RunUntil(static () => PoolManager.ResidentPackCount > 0 && !PoolManager.IsPrewarmPending, atMostSeconds: 10);
        Assert.True(PoolManager.Catalog!.TryGet(ChaffEffect.Key, out SpawnPool? clouds));

        RadarOf(flight).DeployChaff();
        // One cloud after 7 s and none after 9 s bounds its life from both sides.
        _air.Game.Run(7);
        Assert.Equal(1, clouds.ActiveCount);
        _air.Game.Run(2);
        Assert.Equal(0, clouds.ActiveCount);
        Assert.Empty(_air.Game.Errors);
    }

    [Theory]
    [InlineData(ERadarSignalMode.Pulse, 500, true)]
    [InlineData(ERadarSignalMode.Pulse, -1500, false)]
    [InlineData(ERadarSignalMode.PD, -1500, true)]
    public void Plain_pulses_lose_what_flies_lower_far_away(ERadarSignalMode signal, float above, bool isFound)
    {
        (BaseRadarSystem radar, Flight prey) = Hunt(signal, new Vector3(0, above, 45000));
        Assert.Equal(isFound, radar.TryLockTarget(prey.Unit));
    }

    [Fact]
    public void A_hill_hides()
    {
        // Stands 4 km ahead, between the radar and a prey at 9 km, and on the terrain layer.
        BotField.AddBlock(Start + Vector3.UnitZ * 4000, new Vector3(2000, 4000, 100)).Layer = SceneLayers.TerrainLayer;
        (BaseRadarSystem radar, Flight prey) = Hunt(ERadarSignalMode.Pulse, new Vector3(0, 300, 9000));
        _air.Game.Run(4);

        Assert.Empty(radar.Contacts);
        Assert.False(radar.TryLockTarget(prey.Unit));
    }

    [Fact]
    public void A_search_for_heat_finds_and_locks_and_warns_nobody()
    {
        (BaseRadarSystem radar, Flight prey) = Hunt(ERadarSignalMode.IRST, new Vector3(1500, 300, 6000));
        _air.Game.RunUntil(() => radar.Contacts.Count == 1, atMostSeconds: 4);
        radar.LockTarget();
        _air.Game.Run(2);

        Assert.True(radar.IsIlluminating(prey.Unit));
        // The prey is illuminated at this moment and still has no threat listed, because a heat
        // search sends nothing out.
        Assert.Empty(RadarOf(prey).RWRThreats);
    }

    private static BaseRadarSystem RadarOf(Flight flight) => flight.Unit.GetRadarSystem()!;

    /// <summary>Launches two aircraft of opposite sides, with opposite headings.</summary>
    private (BaseRadarSystem Radar, Flight Prey) Hunt(ERadarSignalMode signal, Vector3 way)
    {
        BaseRadarSystem radar = RadarOf(_air.Enlist("mig29", Start, Team.red));
        // Steps through the radar's signal modes until the wanted one comes up. The loop has no
        // other exit, so the launched aircraft must offer that mode.
        while (radar.SignalMode != signal)
            radar.SwitchSignalMode();
        return (radar, _air.Enlist("f4f", radar.InitSystem.GetPosition() + way, Team.blue, heading: 180));
    }
}
