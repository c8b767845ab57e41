/*
 * Checks the flight screen from both sides: what it shows for a given state of the aircraft, and
 * what touches on its controls do to the aircraft. The tests share the fixture's Airspace, which
 * xUnit creates anew for each case and Dispose closes. They launch with Fly, run the game briefly
 * so that the screen can open, and then reach its controls through Hud. Input goes through Touch,
 * which sends events at a control's present place.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Aircraft;

using Trigger = FlightFireData.KeyType;

public sealed class FlightHudTests : IDisposable
{
    private readonly Airspace _air = new();

    /// <summary>
    /// Looks the view up at each access and relies on its existence, so use it after Fly and a
    /// short run, while the flight screen is open.
    /// </summary>
    private FlightUISystem_UIViewResource Hud => _air.Game.Screen<FlightUICtrl>().GetView()!;

    public void Dispose() => _air.Dispose();

    [Fact]
    public void The_figures_are_the_aircrafts_and_a_row_counts_all_weapons_of_its_kind()
    {
        Flight flight = _air.Fly("il2");
        int rockets = flight.Weapons(Trigger.Rocket).Sum(static rail => rail.fireData.capacity);
        _air.Game.Run(0.5f);
        // One launcher fires one rocket, yet the row must show the sum over the launchers, one
        // below the full total.
        flight.Weapons(Trigger.Rocket)[0].FireMethod(createBullet: true);
        _air.Game.Run(1);

        // Speed is in metres per second and the dial in km/h, hence the 3.6. The tolerance of 10
        // allows for rounding and for a display that lags.
        Assert.Equal(flight.Speed * 3.6f, float.Parse(Hud.iasValue.Text!), 10f);
        Assert.Equal(flight.Body.Position.Y, float.Parse(Hud.alt.Text!), 10f);
        Assert.Contains($"{rockets - 1}/{rockets}", Hud.mobileBar.GetVisualParent()!.GetVisualDescendants().OfType<TextBlock>().Select(static text => text.Text));
        Assert.False(_air.Game.IsSeen(Hud.mainFire));

        flight.Unit.ManualDestroy();
        _air.Game.Run(0.5f);
        Assert.False(_air.Game.IsOpen<FlightUICtrl>());
        Assert.Empty(_air.Game.Errors);
    }

    [Fact]
    public void The_circle_for_rockets_is_away_while_the_player_looks_back()
    {
        Flight flight = _air.Fly("il2");
        _air.Game.Run(0.5f);
        Vector2 screen = new(flight.Parts.mainCamera!.PixelSize.X, flight.Parts.mainCamera.PixelSize.Y);
        Assert.InRange(Vector2.Distance(_air.Game.MiddleOf(Hud.rocketCircle), screen / 2), 0, screen.Y / 4);

        flight.Aim = -Vector3.UnitZ;
        _air.Game.Run(1.5f);
        // No point on the screen is farther from its middle than half the diagonal, so a greater
        // distance proves that the circle lies outside.
        Assert.True(Vector2.Distance(_air.Game.MiddleOf(Hud.rocketCircle), screen / 2) > screen.Length() / 2);
    }

    [Fact]
    public void The_stall_warning_blinks_until_a_while_after_the_danger()
    {
        Flight flight = _air.Fly("bf109g");
        _air.Game.Run(1);
        TextBlock warning = _air.Game.View<FlightEffect_ViewBinding>().StallWarningLabel;
        Assert.Equal(0, warning.Opacity);

        // Sinking at 15 while moving forward at 30 brings the air from about 27 degrees below a
        // level nose, which has to raise the warning.
        flight.Body.Velocity = new Vector3(0, -15, 30);
        _air.Game.RunUntil(() => warning.Opacity == 1, atMostSeconds: 1);
        // The aircraft is back in clean flight from here. The warning must still go out and light
        // up once more before it ends, which tells blinking from a plain switch-off.
        flight.Put(flight.Body.Position, Quaternion.Identity, 130);
        _air.Game.RunUntil(() => warning.Opacity == 0, atMostSeconds: 0.5f);
        _air.Game.RunUntil(() => warning.Opacity == 1, atMostSeconds: 0.5f);
        _air.Game.Run(3);
        Assert.Equal(0, warning.Opacity);
    }

    [Fact]
    public void Fingers_steer_and_fire_at_once_and_set_throttle_and_gear()
    {
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        (settings.InputDeviceType, settings.CasualJoystick_v2) = (InputDeviceType.ForceTouchScreen, true.ToOption());
        Flight flight = _air.Fly("il2");
        _air.Game.Run(0.5f);
        int rounds = Left(Trigger.Cannon), bombs = Left(Trigger.Bomb);

        // Finger 1 stays on the stick, 80 to the right, while finger 2 holds the trigger. Their
        // separate numbers let both act during the same 0.7 s.
        Touch(InputEventKind.TouchDown, 1, Hud.joystick);
        Touch(InputEventKind.TouchMove, 1, Hud.joystick, Vector2.UnitX * 80);
        Touch(InputEventKind.TouchDown, 2, Hud.mainFire);
        _air.Game.Run(0.7f);
        // A right axis that points downwards means that the right wing is low, so the stick has
        // rolled the aircraft to the right.
        Assert.InRange(flight.Body.Transform.Right.Y, -1, -0.2f);
        Assert.InRange(Left(Trigger.Cannon), 1, rounds - 5);
        Touch(InputEventKind.TouchUp, 1, Hud.joystick);
        Touch(InputEventKind.TouchUp, 2, Hud.mainFire);

        bool wasGearDown = flight.Sim.isGearDown.Get();
        // One tap on the middle of each control drops one bomb, sets the throttle to about half,
        // which the range of 40 to 60 checks, and toggles the gear.
        foreach (Control control in (Control[])[Hud.bomb, Hud.throttle, Hud.gear])
        {
            Touch(InputEventKind.TouchDown, 1, control);
            Touch(InputEventKind.TouchUp, 1, control);
        }

        _air.Game.Run(0.5f);
        Assert.Equal((bombs - 1, !wasGearDown), (Left(Trigger.Bomb), flight.Sim.isGearDown.Get()));
        Assert.InRange(flight.Sim.throttle, 40, 60);
        Assert.Empty(_air.Game.Errors);

        int Left(Trigger trigger) => flight.Weapons(trigger).Sum(static weapon => weapon.GetCurrentCapacity());
    }

    [Fact]
    public void A_device_that_is_held_askew_steers_nowhere_once_it_has_been_calibrated()
    {
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        (settings.InputDeviceType, settings.GravityAssist_v2) = (InputDeviceType.ForceTouchScreen, true.ToOption());
        Flight flight = _air.Fly("bf109g");
        _air.Game.Run(0.5f);
        // The direction lies midway between X and -Z, a tilt of 45 degrees, which is enough for
        // full roll.
        _air.Devices.Accelerometer.Injected = Vector3.Normalize(new Vector3(1, 0, -1));
        _air.Game.Run(0.2f);
        Assert.Equal(1, flight.Sim.roll);

        // Calibrating makes the tilted attitude the neutral one, so the wings level out. Holding
        // the device straight afterwards is then a tilt of 45 degrees the other way and gives -1.
        Touch(InputEventKind.TouchDown, 1, Hud.calibrate);
        Touch(InputEventKind.TouchUp, 1, Hud.calibrate);
        _air.Game.Run(5);
        Assert.InRange(flight.Body.Transform.Right.Y, -0.1f, 0.1f);

        _air.Devices.Accelerometer.Injected = -Vector3.UnitZ;
        _air.Game.Run(0.2f);
        Assert.Equal(-1, flight.Sim.roll);
    }

    [Theory]
    [InlineData(EDamageMode.HealthBased, true)]
    [InlineData(EDamageMode.ModuleBased, false)]
    public void Hit_points_are_shown_where_the_rules_know_any(EDamageMode rules, bool isShown)
    {
        GameDataManager.DamageMode = rules;
        Flight flight = _air.Fly("il2");
        _air.Game.Run(0.5f);
        flight.Pawn.hp.Set(flight.Pawn.defaultHP / 4);

        Assert.Equal(isShown, _air.Game.IsSeen(Hud.health));
        // The bar's value is checked under both rules: it follows the hit points even where the
        // bar is hidden.
        Assert.Equal(0.25, Hud.healthFill.Value, 0.01);
    }

    /// <summary>
    /// Finds the control's middle at the moment of the call and adds the offset. The finger number
    /// travels as Device, so a down, its moves and its up must use the same one.
    /// </summary>
    private void Touch(InputEventKind kind, int finger, Control control, Vector2 aside = default) =>
        _air.Send(new InputEvent(kind) { Device = finger, Position = _air.Game.MiddleOf(control) + aside });
}
