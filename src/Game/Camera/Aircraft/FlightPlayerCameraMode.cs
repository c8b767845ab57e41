namespace Vantrel.Core;

/// <summary>Flies behind the aircraft and looks where the player points, not where the nose does.</summary>
/// <param name="stack">Provides the frame's clock and the aircraft.</param>
/// <param name="camera">A child of a pivot, which is a child of the rig's root.</param>
/// <param name="localPosition">The camera's position relative to that pivot.</param>
public sealed class FlightPlayerCameraMode(PlayerCameraModeStack stack, Camera camera, Vector3 localPosition) : IPlayerCameraMode
{
    /// <summary>Smoothing rate (1/s) of the camera's return after an obstacle.</summary>
    private const float ReturnSpeed = 5;

    /// <summary>Distance from the pivot to the camera after the last frame.</summary>
    private float _distance = float.PositiveInfinity;

    public EPlayerCameraMode Mode => EPlayerCameraMode.FlightFollow;
    public bool CanUserTrigger => true;

    /// <summary>The direction in which the player wants to fly.</summary>
    public Vector3 ControlDirection { get; set; } = Vector3.UnitZ;

    /// <summary>The camera's pose for the present pose of the rig.</summary>
    public (Vector3 Position, Quaternion Rotation) Pose => (Pivot + GetCameraOffset(), Rig.Rotation);

    private Transform Rig => camera.Transform.Parent!;
    private Vector3 Pivot => Rig.ToWorld(localPosition with { Z = 0 });

    public void Update() => MoveRig(stack.FrameContext.DeltaTime, stack.FrameContext.IsCut);

    public void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view)
    {
        Vector3 offset = GetCameraOffset();
        float free = offset.Length();
        _distance = free < _distance ? free : float.Lerp(_distance, free, MathF.Min(ReturnSpeed * frame.DeltaTime, 1));
        view.Mode = Mode;
        view.Position = Pivot + VectorMath.NormalizeOrZero(offset) * _distance;
        view.Rotation = Rig.Rotation;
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

    /// <summary>
    /// Offset from the pivot to the camera, clear of ground and walls. When the player looks up near the ground, the camera is
    /// pushed down to the ground, and then back along it: nearer to the pivot, it would be inside the aircraft.
    /// </summary>
    private Vector3 GetCameraOffset()
    {
        float wanted = -localPosition.Z;
        Vector3 back = -Rig.Forward, level = VectorMath.NormalizeOrZero((back + Rig.Up) with { Y = 0 });
        Vector3 offset = back * GetClearDistance(Pivot, back, wanted);
        return back.Y < 0 ? offset + level * GetClearDistance(Pivot + offset, level, wanted - offset.Length()) : offset;
    }

    private float GetClearDistance(Vector3 from, Vector3 direction, float distance) =>
        CameraClearance.GetClearDistance(from, direction, distance, SceneLayers.NonWaterEnvironmentMasks, stack.Target!.PoseRoot!);
}
