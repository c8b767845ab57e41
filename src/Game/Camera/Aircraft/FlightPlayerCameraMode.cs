namespace Vantrel.Core;

/// <summary>Flies behind the aircraft and looks where the player points, not where the nose does.</summary>
/// <param name="stack">Knows the aircraft and the clock.</param>
/// <param name="camera">It hangs on a pivot, which hangs on the root of the rig.</param>
/// <param name="localPosition">Where on that pivot.</param>
public sealed class FlightPlayerCameraMode(PlayerCameraModeStack stack, Camera camera, Vector3 localPosition) : IPlayerCameraMode
{
    public EPlayerCameraMode Mode => EPlayerCameraMode.FlightFollow;
    public bool CanUserTrigger => true;

    /// <summary>Where the player wants to fly.</summary>
    public Vector3 ControlDirection { get; set; } = Vector3.UnitZ;

    /// <summary>Where the view is, as the rig stands now.</summary>
    public (Vector3 Position, Quaternion Rotation) Pose => (camera.Transform.Parent!.ToWorld(localPosition), camera.Transform.Parent.Rotation);

    public void Update() => MoveRig(stack.FrameContext.DeltaTime, stack.FrameContext.IsCut);

    public void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view)
    {
        view.Mode = Mode;
        (view.Position, view.Rotation) = Pose;
        view.NearClipPlane = camera.Near;
    }

    public void FixedUpdate() { }
    public void OnEnter() { }
    public void OnExit() { }

    public void MoveRig(float deltaTime, bool isCut)
    {
        if (stack.Target?.PoseRoot is not { Object.IsGone: false } aircraft)
            return;

        float sensitivity = CommonDataManager.Instance.GetControlSetting().aviationDirectionIndicatorSensitive;
        FlightAutopilot.UpdateCamera(camera.Transform, aircraft, ControlDirection, sensitivity, deltaTime, isCut);
    }
}
