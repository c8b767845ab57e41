/*
 * Places its own object behind Target after the frame's other movement, so that the view does not
 * trail the tank. Target has to be set before the first late frame.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Drive;

/// <summary>Looks at the tank from behind; the mouse turns the view, the wheel brings it nearer.</summary>
public sealed class ChaseView : SceneComponent
{
    private const float DegreesPerPixel = 0.15f;
    private Mouse _mouse = null!;
    private Keyboard _keys = null!;
    private IDisplay _display = null!;
    /// <summary>
    /// X is the pitch and Y the heading, in degrees.
    /// </summary>
    private Vector2 _angles = new(14, 0);
    private float _distance = 13;

    public Transform Target = null!;

    protected override void OnFirstFrame()
    {
        InputDevices devices = SceneHost.Current.Service<InputDevices>();
        _mouse = devices.Mouse;
        _keys = devices.Keyboard;
        _display = SceneHost.Current.Service<DisplayService>().Display;
    }

    protected override void OnLateFrame(float dt)
    {
        if (_mouse.WasPressed(MouseButton.Left))
            _display.Cursor = CursorMode.Locked;
        if (_keys.WasPressed(Key.Escape))
            _display.Cursor = CursorMode.Free;
        if (_display.Cursor == CursorMode.Locked)
        {
            _angles.Y += _mouse.Delta.X * DegreesPerPixel;
            // The limits keep the view from tipping over the top, where it would turn upside down.
            _angles.X = Math.Clamp(_angles.X - _mouse.Delta.Y * DegreesPerPixel, -10, 80);
        }

        _distance = Math.Clamp(_distance - _mouse.Scroll.Y, 6, 60);

        Vector3 center = Target.Position + Vector3.UnitY * 2;
        Quaternion turn = Turn.Euler(_angles.X, _angles.Y, 0);
        Vector3 back = Vector3.Transform(-Vector3.UnitZ, turn);
        // The ray reaches half a unit past the wanted distance and a hit is shortened by as much,
        // which keeps the camera off the obstacle: at distance 13, a hit at 8 gives 7.5 and one at
        // 13.2 gives 12.7.
        float distance = Physics.Raycast(center, back, out RayHit hit, _distance + 0.5f, SceneLayers.NonWaterEnvironmentMasks)
            ? hit.Distance - 0.5f : _distance;
        Transform.SetPose(center + back * distance, turn);
    }
}
