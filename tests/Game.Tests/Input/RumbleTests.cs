/*
 * Adds overlapping rumble effects to a plugged-in gamepad and checks that each motor follows the
 * strongest running effect, that a pause silences both without using up their time, and that the
 * player's setting turns rumble off.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Input;

public sealed class RumbleTests
{
    [Fact]
    public void The_strongest_effect_drives_each_motor_and_in_a_pause_both_rest()
    {
        using HeadlessGame game = HeadlessGame.Start(seed: 1);
        InputDevices devices = game.Host.Service<InputDevices>();
        devices.Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 7, Text = "Pad" });
        game.Run(0.1f);
        // The values are low motor, high motor and seconds. After 0.04 seconds low is the larger
        // of 0.8 and 0.3; after 0.24 the first effect is over and 0.3 remains.
        GamePadMotorManager.Instance.AddFeedback(0.8f, 0, 0.1f);
        GamePadMotorManager.Instance.AddFeedback(0.3f, 0.3f, 1);
        ExpectAfter(0.04f, 0.8f, 0.3f);
        ExpectAfter(0.2f, 0.3f, 0.3f);

        GameTime.Scale = 0;
        ExpectAfter(5, 0, 0);
        // The second effect had run 0.24 of its 1 second before the pause, so it still runs after
        // 0.1 more.
        GameTime.Scale = 1;
        ExpectAfter(0.1f, 0.3f, 0.3f);
        ExpectAfter(1, 0, 0);

        CommonDataManager.Instance.GetControlSetting().GamePadRumble = EToggleOption.closed;
        GamePadMotorManager.Instance.AddFeedback(1, 1, 1);
        ExpectAfter(0.1f, 0, 0);

        void ExpectAfter(float seconds, float low, float high)
        {
            game.Run(seconds);
            // A running motor may differ slightly, but a resting one must be exactly 0.
            Assert.Equal(low, devices.CurrentGamepad!.Motors.Low, low > 0 ? 0.011f : 0);
            Assert.Equal(high, devices.CurrentGamepad.Motors.High, high > 0 ? 0.011f : 0);
        }
    }
}
