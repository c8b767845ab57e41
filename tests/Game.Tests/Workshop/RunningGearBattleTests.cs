/*
 * Drives vehicles with held keys through a simulated field and reads the outcome from their
 * position, velocity and orientation. The constructor prepares a design of hull, turret and gun; a
 * test may change the hull's rule in _gear, but has to do so before it registers and spawns the
 * design.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>Vehicles with a player's own running gear, in motion.</summary>
public sealed class RunningGearBattleTests : IDisposable
{
    /// <summary>
    /// Field initialisers run in this order and before the constructor body, so the field's game
    /// exists by the time the constructor asks DIYDataManager for the hull.
    /// </summary>
    private readonly TestField _field = new();
    private readonly DesignBuilder _design = new();
    private readonly DIYUserDefined.Rule _gear;

    public RunningGearBattleTests()
    {
        _gear = _design.Add(DIYDataManager.Instance.GetData(PartsHome.Hull)!.Name, null, isMain: true);
        _design.Add("t34_85-gun", _design.Add("t34_85-turret", _gear, isMain: true), isMain: true);
    }

    public void Dispose() => _field.Dispose();

    [Fact]
    public void An_untouched_gear_drives_turns_and_stops()
    {
        VehicleInitSystem tank = _field.Spawn(_design.Register(), isPlayer: true);
        _field.Game.Run(2);
        Assert.InRange(tank.GetPosition().Y, -0.1f, 0.1f);
        Assert.True(tank.GetPosition().Length() < 0.2f, "It does not stand still.");

        RigidBody body = tank.GetRigidbody()!;
        _field.Game.Hold(Key.W);
        _field.Game.Run(12);
        // Velocity is in metres per second; the factor 3.6 makes it km/h, so the bounds equal
        // about 8.3 to 16.7 m/s.
        Assert.InRange(body.Velocity.Length() * 3.6f, 30, 60);
        Assert.Equal(0, tank.GetPosition().X, 0.5f);

        _field.Game.Hold(Key.D);
        _field.Game.Run(3);
        // On level ground, 0.5 is the sine of 30 degrees: the nose has swung at least that far
        // from the Z axis towards positive X.
        Assert.InRange(body.Transform.Forward.X, 0.5f, 1);
        _field.Game.LetGo(Key.D);
        _field.Game.LetGo(Key.W);
        _field.Game.Run(5);
        Assert.Equal(0, body.Velocity.Length(), 0.1f);
        Assert.InRange(body.Transform.Up.Y, 0.99f, 1);
        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>
    /// The scale has to be a tenth of the belt's length. With any other factor, the links would slide over the ground.
    /// </summary>
    [Theory]
    [InlineData(4)]
    [InlineData(9)]
    public void A_belt_runs_as_far_as_the_vehicle_drives_however_long_it_is(int wheels)
    {
        DesignBuilder.Set<DIYUserCustomizeProceduralTrackProperty>(_gear, gear => gear.roadWheelNumber.SetValue(wheels));
        VehicleInitSystem tank = _field.Spawn(_design.Register());
        const int spareLinks = 3;
        // The renderer holds three links more than the belt's length accounts for, so they are
        // taken off before measuring.
        int links = tank.vehicleComponents.tracksControllers[0].Renderers.First().Links.Length - spareLinks;
        // For a belt 12 m long, the scale has to lie between 1.14 and 1.26.
        Assert.InRange(tank.CurEngineParam.trackDeltaMetreScale * 10 / (links * tank.CurEngineParam.TrackData!.TrackDistance), 0.95f, 1.05f);
    }

    [Fact]
    public void Tyres_alone_drive_and_steer()
    {
        DesignBuilder.Set<DIYUserCustomizeProceduralTrackProperty>(_gear, static gear =>
        {
            gear.trackEnable.SetValue(false);
            // Makes two axles, at 1.8 and -1.8, of which only the front one steers.
            foreach (float z in new[] { 1.8f, -1.8f })
            {
                var tire = new TireProperty();
                tire.radius.SetValue(0.5f);
                tire.isSteerable.SetValue(z > 0);
                tire.position.SetValue(new SerializeVector3(1.4f, 0, z));
                gear.tireProperties.Add(tire);
            }
        });
        VehicleInitSystem car = _field.Spawn(_design.Register(), isPlayer: true);
        _field.Game.Run(2);
        _field.Game.Hold(Key.W);
        _field.Game.Run(6);
        Assert.InRange(car.GetPosition().Z, 8, 60);
        _field.Game.Hold(Key.D);
        _field.Game.Run(3);
        Assert.InRange(car.GetRigidbody()!.Transform.Forward.X, 0.3f, 1);
        Assert.Empty(_field.Game.Errors);
    }
}
