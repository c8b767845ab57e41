/*
 * Two modes that copy a soldier's view into the shared camera state. The living one advances the
 * plugin's Driver in Update and copies its results in UpdateView; the dead one works out a fixed
 * view on entry and repeats it.
 */
namespace Vantrel.Core.FPS;

/// <summary>The view over the shoulder of a living soldier.</summary>
public sealed class ArmyPlayerCameraMode(ArmyCameraPlugin plugin, PlayerCameraModeStack stack) : IPlayerCameraMode
{
    public EPlayerCameraMode Mode => EPlayerCameraMode.ArmyHip;
    public bool CanUserTrigger => false;

    public void OnEnter() { }
    public void OnExit() { }
    public void FixedUpdate() { }

    public void Update()
    {
        // During playback the plugin's ApplyPlaybackControl ticks the Driver; a second tick here
        // would advance smoothing and recoil twice.
        if (!plugin.IsPlaybackControlled)
            plugin.Driver!.TickLate(stack.FrameContext.DeltaTime);
    }

    public void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view)
    {
        ArmyThirdPersonCamera camera = plugin.Driver!;
        (view.Mode, view.Position, view.Rotation, view.FieldOfView) = (Mode, camera.ViewPosition, camera.ViewRotation, camera.ViewFieldOfView);
    }
}

/// <summary>Looks down on a dead soldier from a random side, and does not move.</summary>
public sealed class ArmyDeathCameraMode(Transform body) : IPlayerCameraMode
{
    /// <summary>Horizontal and vertical distance from the point that it looks at.</summary>
    private const float Distance = 10;

    private Vector3 _viewPosition;
    private Quaternion _viewRotation = Quaternion.Identity;

    public EPlayerCameraMode Mode => EPlayerCameraMode.ArmyDead;
    public bool CanUserTrigger => false;

    public void OnEnter()
    {
        // A sideways direction of (1, 0, 0) gives the offset (10, 10, 0), which looks down at 45
        // degrees. The point looked at is 1 m above the body's position at entry.
        Vector3 offset = (VectorMath.NormalizeOrZero(Rand.Cosmetic.InSphere() with { Y = 0 }) + Vector3.UnitY) * Distance;
        (_viewPosition, _viewRotation) = (body.Position + Vector3.UnitY + offset, Turn.Look(-offset));
    }

    public void OnExit() { }
    public void Update() { }
    public void FixedUpdate() { }

    /// <summary>
    /// The field of view is left as the caller passed it.
    /// </summary>
    public void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view) => (view.Mode, view.Position, view.Rotation) = (Mode, _viewPosition, _viewRotation);
}
