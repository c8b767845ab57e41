namespace Vantrel.Core;

/// <summary>Converts player input to angles, distance and zoom. The mouse wheel zooms from the widest view into the optic and back.</summary>
public sealed class VehicleCameraInput(VehicleCameraPlugin camera)
{
    /// <summary>Maximum angle downwards of the view from the commander's eyes, in degrees. Beyond it, he would see his own collar.</summary>
    private const float MaxCrewLookDownDegrees = 45;

    private const float DegreesPerUnit = 0.1f;
    private const float ZoomSensitivityShare = 0.5f;
    private const float MinZoomSpeedFactor = 0.025f;
    private const float TouchPitchShare = 0.75f;

    /// <summary>Change of the distance per notch of the wheel, as a fraction of the largest distance.</summary>
    private const float DistanceShareOfNotch = 0.1f;

    /// <summary>Input of the view around the vehicle.</summary>
    public CameraInputCache commonInput = new() { distance = 12 };

    /// <summary>Input of the view through the sight or the binoculars.</summary>
    public CameraInputCache zoomInput = new() { zoom = 2 };

    public CameraInputCache CurrentInput
    {
        get => camera.inZoomState ? zoomInput : commonInput;
        set
        {
            if (camera.inZoomState)
                zoomInput = value;
            else
                commonInput = value;
        }
    }

    private static ControlSetting Settings => CommonDataManager.Instance.GetControlSetting();

    /// <summary>Clamps an angle between two others, whatever number of full turns it includes.</summary>
    public static float ClampAngle(float angle, float min, float max)
    {
        float turns = 360 * MathF.Floor((angle - ((min + max) / 2 - 180)) / 360);
        return float.IsFinite(turns) ? Math.Clamp(angle, turns + min, turns + max) : Math.Clamp(angle, min, max);
    }

    public void TickFrame(bool readGameplayInput)
    {
        if (readGameplayInput && !InputActionManager.IsTouchScreen())
        {
            CompatibleInputManager hand = CompatibleInputManager.Instance;
            int wheel = camera.VehicleInitSystem.groundType == EGroundControlType.Aero ? 0 : hand.groundScroll;
            OnUserInput(GetZoomSpeed(hand.groundMouseDelta.X * DegreesPerUnit), -GetZoomSpeed(hand.groundMouseDelta.Y * DegreesPerUnit), wheel);
        }

        commonInput.y = ClampAngle(commonInput.y, -90, camera.fpCameraType.Get() == EFpCameraType.CrewEye ? MaxCrewLookDownDegrees : 90);
        if (camera.GetCurrentCameraModule() is { } mode)
            mode.ClampInputs(ref commonInput, ref zoomInput);
    }

    public void HandleVehicleCameraMoveEvent(VehicleCameraMoveEvent drag) =>
        OnUserInput(GetZoomSpeed(drag.Delta.X), GetZoomSpeed(drag.Delta.Y) * TouchPitchShare, mouseScrollWheel: 0);

    /// <summary>The narrower the view, the slower it turns.</summary>
    public float GetZoomSpeed(float val) => val * Math.Clamp(camera.Lens!.currentCameraFov / VehicleCameraLens.defaultFov, MinZoomSpeedFactor, 1);

    /// <param name="mouseX">In degrees, to the right.</param>
    /// <param name="mouseY">In degrees, downwards.</param>
    /// <param name="mouseScrollWheel">In notches; positive zooms in.</param>
    public void OnUserInput(float mouseX, float mouseY, float mouseScrollWheel)
    {
        if (MouseLockManager.Instance.IsPointing)
            return;

        float sensitivity = camera.inZoomState ? Settings.ZoomSensitivity * ZoomSensitivityShare : Settings.NormalSensitivity;
        float x = mouseX * sensitivity, y = mouseY * sensitivity;
        commonInput.x += x;
        commonInput.y += y;
        if (camera.isAutoAimLock)
            camera.AimLock!.AccumulateInput(x, y);

        if (camera.inZoomState)
            ChangeZoom(x, y, mouseScrollWheel);
        else
            ChangeDistance(mouseScrollWheel);
        camera.GetCurrentCameraModule()?.HandleDelta(x, y);
    }

    /// <summary>Turns the view to a position, in the sight too.</summary>
    public void SetCameraDirection(Vector3 pos)
    {
        LookAlong(ref commonInput, pos - camera.Zoom!.topTrans.Position);
        LookAlong(ref zoomInput, pos - camera.Zoom.GetGunner().Position);
    }

    /// <summary>Sets the direction of an input, and leaves its zoom and distance unchanged.</summary>
    public static void LookAlong(ref CameraInputCache input, Vector3 direction)
    {
        Vector3 angles = Turn.Angles(Turn.Look(direction));
        input.x = angles.Y;
        input.y = angles.X;
    }

    private void ChangeZoom(float x, float y, float wheel)
    {
        zoomInput.x += x;
        zoomInput.y += y;
        zoomInput.zoom = Math.Clamp(zoomInput.zoom + wheel, 0, VehicleCameraPlugin.MAX_FOV_INDEX);
        if (wheel < 0 && zoomInput.zoom == 0)
            camera.ToggleZoomState();
    }

    private void ChangeDistance(float wheel)
    {
        float nearest = camera.Lens!.minDistance, widest = camera.Lens.maxDistance;
        commonInput.distance = Math.Clamp(commonInput.distance - wheel * widest * DistanceShareOfNotch, nearest, widest);
        if (wheel > 0 && commonInput.distance <= nearest && camera.CanUseZoom)
            camera.ToggleZoomState();
    }
}
