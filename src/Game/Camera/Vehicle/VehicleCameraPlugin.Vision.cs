using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

// Thermal vision, x-ray and camera shake.
public sealed partial class VehicleCameraPlugin
{
    /// <summary>Maximum shake through an optic, in metres. With more, the player could see nothing.</summary>
    private const float MaxShakeInZoom = 0.025f;

    /// <summary>Offset of the camera to the right and upwards, so that the commander's head is not in the way.</summary>
    private static readonly Vector3 ShoulderOffset = new(0.4f, 0.6f, 0);

    /// <summary>Calibres in millimetres: machine guns are below the first, heavy guns start at the second.</summary>
    private const int MachineGun = 20, HeavyGun = 130;

    private readonly CameraThermalState _thermal = new();
    private CameraShakeProvider? _shakes;
    private Vector3 _shakeDelta;
    private bool _inThermalState;

    public event Action<bool>? OnThermalVisionChanged { add => _thermal.OnThermalVisionChanged += value; remove => _thermal.OnThermalVisionChanged -= value; }
    public event Action<bool>? OnUserToggleThermalVision { add => _thermal.OnUserToggleThermalVision += value; remove => _thermal.OnUserToggleThermalVision -= value; }

    /// <summary>Whether thermal vision should be on: the player wants it, and the optic has it.</summary>
    public bool ShouldInThermalVision => _inThermalState && inZoomState && HasThermalVision;

    /// <summary>The shake of this frame, to the right and upwards.</summary>
    public Vector3 ShakeDelta => _shakeDelta;
    private bool HasThermalVision => VehicleInitSystem.vehicleComponents.baseVehiclePawn is { } pawn && pawn.HasThermalVision(cameraZoomType);

    public void ToggleThermalVision()
    {
        if (!inZoomState || !HasThermalVision)
            return;

        _thermal.UserToggle(mainCamera, VehicleInitSystem.PlayerThermalVisionProfile);
        _inThermalState = _thermal.IsActive;
    }

    public void ChangeThermalVision(bool state) => _thermal.Change(mainCamera, VehicleInitSystem.PlayerThermalVisionProfile, state);

    public void SetXRayLayerVisible(int layer, bool visible) => XRayLayerVisibility.Set(mainCamera, layer, visible);

    public void StartShake(float duration, float magnitude, float dampingSpeed) => _shakes?.StartShake(duration, magnitude, dampingSpeed);

    /// <summary>The offset of the camera by shakes and by the view over the shoulder. Returns false if there is none.</summary>
    public bool TryGetCameraOffset(out Vector3 offset)
    {
        offset = _shakeDelta;
        float length = offset.Length();
        if (inZoomState && length > MaxShakeInZoom)
            offset *= MaxShakeInZoom / length;
        if (fpCameraType.Get() == EFpCameraType.CrewPelvis)
            offset += ShoulderOffset;
        return offset != Vector3.Zero;
    }

    protected override void ResetSharedCameraState()
    {
        base.ResetSharedCameraState();
        _thermal.Clear();
    }

    private void HandleZoomStateChanged(CameraState state)
    {
        if (state.IsInSight)
            FireCrossEffect!.OnUseFireCross();
        else
            FireCrossEffect!.OnStopUsingFireCross();

        if (state.isInZoom)
            VehicleInitSystem.ApplyPlayerViewPresentation(new PlayerViewPresentationState(!ShouldHideExterior(), interiorAllowed: false));
        else
            VehicleInitSystem.ResetPlayerViewPresentation();
    }

    /// <summary>Whether to hide the vehicle's exterior: from the barrel, the player would see the vehicle from inside.</summary>
    private bool ShouldHideExterior() => VehicleInitSystem.vehicleTextData!.zoomObjectVisibilityType switch
    {
        EZoomObjectVisibilityType.ForceHidden => true,
        EZoomObjectVisibilityType.ForceShown => false,
        _ => ZoomPointType == EZoomPointOption.BarrelPoint || VehicleInitSystem.vehicleTextData.zoomPointType == EMainZoomPointType.FirePoint
    };

    /// <summary>Shakes the view when the player's own guns fire.</summary>
    private void OnBulletFired(BulletFiredInfo shot)
    {
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        BulletUIDUtil.DecodeUID(shot.bulletUID, out _, out long gun, out _, out long kind);
        if (!settings.shakeCameraOnFire.ToBool() || !VehicleInitSystem.vehicleComponents.indexTankFireMap.TryGetValue(gun, out TankFire? weapon) ||
            weapon.GetBulletAtIndex((int)kind)?.GetActualBullet(shot.bulletUID) is not { } shell)
            return;

        (float duration, float magnitude, float damping) = shell.caliber switch
        {
            _ when shell.isOverrideCameraShakeIntensity => (shell.cameraShakeDuration, shell.cameraShakeMagnitude, 3),
            < MachineGun when settings.shakeCameraOnFireFilter == EShakeCameraOnFireFilter.MainWeaponOnly => default,
            < MachineGun => (0.1f, shell.caliber / 20f * 0.025f, 5),
            < HeavyGun => (0.25f, (shell.caliber - 20) / 110f * 0.2f, 2.5f),
            _ => (0.35f, 0.35f, 3f)
        };
        StartShake(duration, magnitude * settings.shakeCameraOnFireIntensity, damping);
    }
}
