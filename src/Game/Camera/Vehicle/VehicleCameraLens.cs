namespace Vantrel.Core;

/// <summary>Field of view and distance of the camera. Players may change both for each vehicle.</summary>
public sealed class VehicleCameraLens(VehicleCameraPlugin camera)
{
    public const float defaultFov = 60;

    /// <summary>Horizontal field of view of an optic without magnification.</summary>
    public const float defaultHozFov = 73.5f;
    private const float defaultCommonFov = 55;
    private const float crossHairNearClip = 0.1f;
    private const float nonCrosshairNearClip = 0.125f;

    /// <summary>Near plane of the view from the commander's eyes: beyond his own nose and helmet.</summary>
    private const float crewEyeNearClip = 0.25f;

    /// <summary>Smoothing rate (1/s).</summary>
    private const float FovSpeed = 10;

    public float commonCameraFov { get; private set; } = defaultCommonFov;

    /// <summary>The field of view that the camera approaches.</summary>
    public float currentCameraFov { get; set; } = defaultCommonFov;
    public float minDistance { get; private set; }
    public float maxDistance { get; private set; } = 15;
    public float cameraHorizontalSmoothMoveMagnitude { get; set; } = 0.3f;
    private float _defaultMaxDistance = 15;

    /// <summary>Converts a horizontal field of view to a vertical one, in degrees.</summary>
    public static float ToVertical(float across, Int2 size) =>
        2 * MathF.Atan(MathF.Tan(across * Turn.ToRadians / 2) * size.Y / size.X) * Turn.ToDegrees;

    public void TickFrame(float deltaTime)
    {
        Camera lens = camera.mainCamera!;
        float fovDelta = currentCameraFov - lens.FieldOfView;
        if (MathF.Abs(fovDelta) <= 0.01f)
            return;

        bool isSmooth = CommonDataManager.Instance.GetControlSetting().dynamicCameraFOV.ToBool();
        lens.FieldOfView = isSmooth ? lens.FieldOfView + fovDelta * Math.Clamp(FovSpeed * deltaTime, 0, 1) : currentCameraFov;
    }

    public void RefreshCameraClipPlane() => camera.mainCamera!.Near =
        camera.fpCameraType.Get() == EFpCameraType.CrewEye ? crewEyeNearClip : camera.inZoomState ? crossHairNearClip : nonCrosshairNearClip;

    public void RefreshFov()
    {
        if (FindConfigure() is { } own)
            SetCommonCameraFov(own.isOverrideFov.ToBool() ? own.fov : defaultCommonFov);
    }

    public void SetCommonCameraFov(float value)
    {
        commonCameraFov = value;
        if (!camera.inZoomState)
            currentCameraFov = value;
    }

    public void RefreshDefaultDistance()
    {
        if (FindConfigure() is { } own && own.isOverrideDefaultCameraDistance.ToBool())
            camera.Input!.commonInput.distance = own.defaultCameraDistance;
    }

    /// <summary>Updates the limits of the distance. A negative minimum lets the camera move in front of its pivot.</summary>
    public void RefreshExtraDistances()
    {
        if (FindConfigure() is not { } own)
            return;

        maxDistance = _defaultMaxDistance + (own.isOverrideExtraDistance.ToBool() ? own.extraDistance : 0);
        minDistance = own.isOverrideNegativeExtraDistance.ToBool() ? -own.negativeExtraDistance : 0;
    }

    public void SetDefaultCameraMaxDistance(float value)
    {
        maxDistance = _defaultMaxDistance = value;
        RefreshExtraDistances();
    }

    /// <summary>The player's settings for this vehicle, or null.</summary>
    public CommonData.CameraConfigure? FindConfigure()
    {
        string guid = camera.VehicleInitSystem.VehicleInfo!.GetLoadGUID();
        return CommonDataManager.Instance.GetCameraConfigure().Find(own => own.vehicleGuid == guid);
    }
}
