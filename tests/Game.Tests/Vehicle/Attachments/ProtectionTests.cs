using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Attachments;

public sealed class ProtectionTests : IDisposable
{
    private readonly TestField _field = new();
    private readonly VehicleInitSystem _tank;
    private readonly TankFire _enemy;
    private readonly List<APSInterceptInfo> _shots = [];
    private int _launched;

    public ProtectionTests()
    {
        _tank = _field.Spawn("t34_85");
        _tank.GetRigidbody()!.Position += new Vector3(-80, 0, 60);
        _enemy = _field.Spawn("is3", new Vector3(300, 0, -300), TeamManager.Team.red).vehicleComponents.mainTankFire!;
    }

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData(5)]
    [InlineData(240)]
    public void Nearly_all_missiles_burst_forty_metres_out_at_any_frame_rate(int framesPerSecond)
    {
        VehicleApsAttachmentComponent launcher = Fit(new APSProfile { cooldown = 0.1f });
        for (int i = 0; i < 200; i++)
        {
            launcher.GetConsumeItem().Replenish();
            long missile = Launch(bearing: i - 100, distance: 150 + i % 7 * 3);
            while (BulletManager.Instance.TryGetBulletComponent(missile, out _))
                Game.Host.StepFrame(1f / framesPerSecond);
        }

        APSInterceptInfo[] kills = [.. _shots.Where(static shot => shot.isSuccessful)];
        Assert.InRange(kills.Length, 180, 199);
        Assert.InRange(kills.Count(shot => MathF.Abs(Vector3.Distance(shot.interceptPoint, _tank.GetPosition()) - 40) < 1), 180, 198);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void The_fifth_in_a_row_one_from_the_blind_side_and_a_fast_one_get_through()
    {
        VehicleApsAttachmentComponent launcher = Fit(new APSProfile { interceptProbability = 1 });
        Assert.True(GetsThrough(bearing: 180));
        Assert.True(GetsThrough(bearing: 0, speed: 1500));
        Assert.Equal([false, false, false, false, true], Enumerable.Range(0, 5).Select(_ => GetsThrough(bearing: 20)));

        _tank.vehicleComponents.battleVehiclePawn!.SupplyAmmunition(SupplyState.Complete, 0);
        Assert.Equal(4, launcher.GetAmmoRemaining());
        _tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Assert.True(GetsThrough(bearing: 20));
    }

    [Fact]
    public void A_turning_launcher_follows_the_threat_faces_its_shot_for_a_while_and_then_looks_about_again()
    {
        Transform mount = Scene.Create("Mount", _tank.Body).Transform, tube = Scene.Create("Tube", mount).Transform;
        var drive = new TurretParameter { maxTurretAngle = 180, turretDegreesPerSecond = 400, gunDegreesPerSecond = 200 };
        _tank.AddProtection(new APSProfile { interceptProbability = 1 }, new APSTurretProfile { isEnabled = true, turret = mount, gun = tube, turretParameter = drive });
        ApsTurretComponent turret = _tank.Entity!.Get<ApsTurretComponent>()!;

        Launch(bearing: 70, distance: 150);
        Game.RunUntil(() => turret.State == EApsTurretState.Tracking, atMostSeconds: 1);
        Game.Run(2);
        Assert.Equal(EApsTurretState.Hold, turret.State);
        Assert.Equal(70, Turn.Angles(mount.Rotation).Y, tolerance: 2);
        Game.RunUntil(() => turret.State == EApsTurretState.Patrol, atMostSeconds: 4);
    }

    [Theory]
    [InlineData("t55", 2)]
    [InlineData("m1a1", 1)]
    public void Those_that_have_launchers_fire_at_what_comes_from_ahead_and_from_either_side(string vehicle, int count)
    {
        VehicleInitSystem tank = _field.Spawn(vehicle, new Vector3(-500, 0, 0));
        List<VehicleApsAttachment> launchers = tank.vehicleComponents.GetAttachments<VehicleApsAttachment>();
        launchers.ForEach(launcher => launcher.Component!.OnIntercepted.AddListener(_shots.Add));
        foreach (float bearing in (float[])[0, 90, -90])
        {
            long missile = _enemy.LaunchAt(tank, bearing, distance: 200, ++_launched);
            Game.RunUntil(() => tank.Entity!.Get<ApsProjectileFlightComponent>() is not null, atMostSeconds: 1);
            Game.Run(2);
            Assert.Contains(_shots, shot => shot.bulletUid == missile);
        }

        Assert.Equal((count, count == 1), (launchers.Count, tank.Entity!.Get<ApsTurretComponent>() is not null));
        Assert.Null(tank.Entity.Get<ApsProjectileFlightComponent>());
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void The_guided_missile_of_a_tank_destroyer_is_shot_down_too()
    {
        Fit(new APSProfile { interceptProbability = 1, coverageAngle = 360 });
        TankFire launcher = _field.Spawn("m901", _tank.GetPosition() with { Y = 0 } - Vector3.UnitZ * 200, TeamManager.Team.red).vehicleComponents.mainTankFire!;
        Game.RunUntil(launcher.IsReloaded, atMostSeconds: 30);
        launcher.Fire();
        Assert.IsType<RocketBulletComponent>(Assert.Single(BulletManager.Instance.GetBulletComponents()), exactMatch: false);

        Game.RunUntil(() => _shots.Count > 0, atMostSeconds: 5);
        Assert.True(_shots[0].isSuccessful);
        Assert.Equal(40, Vector3.Distance(_shots[0].interceptPoint, _tank.GetPosition()), tolerance: 1);
        Assert.False(BulletManager.Instance.TryGetBulletComponent(_shots[0].bulletUid, out _));
    }

    private VehicleApsAttachmentComponent Fit(APSProfile profile)
    {
        VehicleApsAttachmentComponent launcher = _tank.AddProtection(profile).Component!;
        launcher.OnIntercepted.AddListener(_shots.Add);
        return launcher;
    }

    private long Launch(float bearing, float distance, float speed = 300) => _enemy.LaunchAt(_tank, bearing, distance, ++_launched, speed);

    private bool GetsThrough(float bearing, float speed = 300)
    {
        long missile = Launch(bearing, distance: 200, speed);
        Game.Run(2.5f);
        return !_shots.Exists(shot => shot.bulletUid == missile);
    }
}
