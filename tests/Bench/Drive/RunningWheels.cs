/*
 * Pairs each visible road wheel with a WheelCollider made from Template, then copies position and
 * spin from the collider to the visible wheel in each late frame. Template has to be set before
 * OnCreated runs.
 */
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Drive;

/// <summary>Hangs a physical wheel at each road wheel of a model and lets the visible one follow it.</summary>
public sealed class RunningWheels : SceneComponent
{
    private readonly List<(Transform Shown, WheelCollider Wheel, float Angle)> _wheels = [];

    public SceneObject Template = null!;

    protected override void OnCreated()
    {
        foreach (string side in (string[])["LeftWheels", "RightWheels"])
        {
            foreach (Transform shown in Transform.Find("VehicleDynamics/" + side)!.Children)
            {
                SceneObject wheel = Scene.Instantiate(Template, shown.Position, Transform.Rotation, Transform);
                _wheels.Add((shown, wheel.Get<WheelCollider>()!, 0));
            }
        }
    }

    protected override void OnLateFrame(float dt)
    {
        for (int i = 0; i < _wheels.Count; i++)
        {
            (Transform shown, WheelCollider wheel, float angle) = _wheels[i];
            // One turn a minute is 6 degrees a second, so 100 rpm over 0.02 s adds 12 degrees. The
            // remainder keeps the angle small on long drives.
            angle = (angle + wheel.Rpm * 6 * dt) % 360;
            wheel.GetWorldPose(out Vector3 position, out _);
            shown.SetPose(position, Transform.Rotation * Turn.Euler(angle, 0, 0));
            // The tuple was a copy, so the new angle has to be stored back.
            _wheels[i] = (shown, wheel, angle);
        }
    }
}
