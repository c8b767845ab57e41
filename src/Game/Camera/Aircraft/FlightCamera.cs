namespace Vantrel.Core;

/// <summary>The pilot's camera: zoom and thermal vision.</summary>
public sealed class FlightCamera(FlightInitSystem flightInitSystem, Camera mainCamera)
{
    /// <summary>Fields of view in degrees, without and with the zoom.</summary>
    public const float maxZoom = 55, minZoom = 15;

    /// <summary>Smoothing rate (1/s).</summary>
    private const float ZoomRate = 4;

    private readonly CameraThermalState _thermal = new();

    public event Action<bool>? OnThermalVisionChanged { add => _thermal.OnThermalVisionChanged += value; remove => _thermal.OnThermalVisionChanged -= value; }
    public event Action<bool>? OnUserToggleThermalVision { add => _thermal.OnUserToggleThermalVision += value; remove => _thermal.OnUserToggleThermalVision -= value; }

    public Camera mainCamera { get; } = mainCamera;
    public PropValue<bool> isZoom { get; } = new();
    public float CurrentFieldOfView { get; private set; } = maxZoom;
    public bool inThermalVisionState => _thermal.IsActive;

    public void ToggleZoom() => isZoom.Set(!isZoom.Get());

    public void ResetZoom()
    {
        isZoom.Set(false);
        CurrentFieldOfView = maxZoom;
    }

    /// <summary>Returns the new field of view.</summary>
    public float AdvanceZoom(float deltaTime) =>
        CurrentFieldOfView = float.Lerp(CurrentFieldOfView, isZoom.Get() ? minZoom : maxZoom, Math.Clamp(ZoomRate * deltaTime, 0, 1));

    public void ApplyPlaybackZoom(bool zoomed, float deltaTime)
    {
        isZoom.Set(zoomed);
        mainCamera.FieldOfView = AdvanceZoom(deltaTime);
    }

    public void ChangeThermalVision(bool on) => _thermal.Change(mainCamera, flightInitSystem.PlayerThermalVisionProfile, on);
    public void ToggleThermalVision() => _thermal.UserToggle(mainCamera, flightInitSystem.PlayerThermalVisionProfile);
    public void ClearThermalVision() => _thermal.Clear();
}

/// <summary>Sets the field of view in all views of an aircraft except behind a missile. It advances the zoom only behind the aircraft.</summary>
public sealed class FlightCameraLensModifier(FlightCamera camera) : IPlayerCameraModifier
{
    public void Modify(ref PlayerCameraControlState view, in PlayerCameraFrameContext frame)
    {
        if (view.Mode != EPlayerCameraMode.FlightFollowBullet)
            view.FieldOfView = view.Mode == EPlayerCameraMode.FlightFollow ? camera.AdvanceZoom(frame.DeltaTime) : camera.CurrentFieldOfView;
    }
}
