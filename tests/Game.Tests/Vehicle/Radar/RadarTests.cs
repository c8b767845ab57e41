/*
 * Checks what a ground radar sees, how it holds and loses a lock, and how the vehicle on the other
 * end is warned. Radar refits the t34_85 before it spawns one, and Flying hangs a target in the
 * air, so a test only has to place both and let the game run. The time that passes between steps
 * is part of what is tested, because sweeps, slipping locks and warnings all depend on it.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Tests.AI;
using Xunit;

namespace Vantrel.Tests.Vehicle.Radar;

public sealed class RadarTests : IDisposable
{
    private readonly WeaponFixture _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void A_turning_radar_finds_enemies_in_the_air_all_around_but_none_on_the_ground_or_behind_a_house()
    {
        BaseRadarSystem radar = Radar(Vector3.Zero, TeamManager.Team.red, static data => data.isFullRotation = true);
        VehicleInitSystem[] seen = [Flying(new Vector3(-500, 100, -500)), Flying(new Vector3(0, 200, 900))];
        // At a height of 5 metres this one counts as being on the ground. The next is high enough
        // but hidden: the sight line to it crosses the block at about 11 metres, and the block
        // reaches up to 50.
        Flying(new Vector3(900, 5, 0));
        Flying(new Vector3(-900, 100, 0));
        BotField.AddBlock(new Vector3(-100, 0, 0), new Vector3(10, 100, 30));

        _field.Game.Run(6.2f);
        // The expected targets are listed by azimuth, -135 degrees before 0.
        Assert.Equal(seen, radar.Contacts.OrderBy(static contact => contact.azimuth).Select(static contact => contact.target));

        var chosen = new List<BaseInitSystem?>();
        for (int press = 0; press < 3; press++)
        {
            radar.CycleSelectTarget();
            chosen.Add(radar.PDT?.target);
        }

        // Two contacts and three presses: the last press goes past the end and leaves nothing
        // selected.
        Assert.Equal([.. seen, null], chosen);
    }

    [Fact]
    public void A_lock_slips_for_two_seconds_before_it_is_lost_and_the_radar_searches_as_before()
    {
        BaseRadarSystem radar = Radar(Vector3.Zero, TeamManager.Team.red);
        VehicleInitSystem target = Flying(new Vector3(0, 200, 900));
        radar.SwitchWorkMode();
        Assert.True(radar.TryLockTarget(target));

        // The target jumps a quarter turn aside. The lock must still hold, degraded, after 1.8
        // seconds and be gone after 2.2.
        WeaponFixture.Hold(target, new Vector3(900, 200, 0));
        _field.Game.Run(1.8f);
        Assert.True(radar.IsLockDegraded && radar.IsIlluminating(target));
        _field.Game.Run(0.4f);
        Assert.Equal(ERadarWorkMode.TWS, radar.WorkMode);
    }

    [Fact]
    public void Even_a_silent_radar_warns_of_each_new_lock_and_its_chaff_breaks_it()
    {
        BaseRadarSystem hunter = Radar(Vector3.Zero, TeamManager.Team.red, static data => (data.detectGroundTargets, data.chaffCount) = (true, 1));
        // The prey is spawned from the same refitted t34_85, which gives it a radar and its single
        // chaff.
        BaseRadarSystem prey = _field.Bot("t34_85", new Vector3(0, 0, 500)).GetRadarSystem()!;
        prey.SetWorkModeOff();
        int locks = 0;
        prey.OnRWRThreatReceived.AddListener((threat, _) => locks += threat == ERWRThreatType.Lock ? 1 : 0);

        hunter.TryLockTarget(prey.InitSystem);
        _field.Game.Run(3);
        hunter.SetWorkModeOff();
        _field.Game.Run(6);
        // The old warning must have run out first, so that the second lock counts as a new one.
        Assert.Empty(prey.RWRThreats);

        hunter.TryLockTarget(prey.InitSystem);
        _field.Game.Run(1);
        Assert.Equal(2, locks);

        prey.DeployChaff();
        _field.Game.Run(3);
        Assert.Null(hunter.LockedTarget);
        Assert.Single(hunter.Contacts, static contact => contact.isChaffBlip);
        Assert.Equal(0, prey.ChaffRemaining);
    }

    private BaseRadarSystem Radar(Vector3 at, TeamManager.Team team, Action<GroundAARadarData>? change = null)
    {
        // The refit goes by the vehicle's name and has to come before the spawn. Vehicles of that
        // name spawned later in the test get it too.
        _field.Refit("t34_85", numbers =>
        {
            numbers.groundAARadarData.hasRadar = true;
            change?.Invoke(numbers.groundAARadarData);
        });
        return _field.Bot("t34_85", at, team).GetRadarSystem()!;
    }

    private VehicleInitSystem Flying(Vector3 at)
    {
        VehicleInitSystem target = _field.Bot("pt76", at);
        WeaponFixture.Hold(target, at);
        return target;
    }
}
