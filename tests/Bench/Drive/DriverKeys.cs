/*
 * Copies the held keys into the TrackedDrive of the same object in each frame, so that drive has
 * to exist by the first frame.
 */
using Vantrel.Engine;

namespace Vantrel.Bench.Drive;

/// <summary>Drives with W, A, S, D and Space.</summary>
public sealed class DriverKeys : SceneComponent
{
    private TrackedDrive _drive = null!;
    private Keyboard _keys = null!;

    protected override void OnFirstFrame()
    {
        _drive = Object.Get<TrackedDrive>()!;
        _keys = SceneHost.Current.Service<InputDevices>().Keyboard;
    }

    protected override void OnFrame(float dt)
    {
        _drive.Throttle = Axis(Key.S, Key.W);
        _drive.Steer = Axis(Key.A, Key.D);
        _drive.Brake = _keys.IsDown(Key.Space);
    }

    /// <summary>
    /// Two opposite keys held together cancel out to 0.
    /// </summary>
    private float Axis(Key less, Key more) => (_keys.IsDown(more) ? 1 : 0) - (_keys.IsDown(less) ? 1 : 0);
}
