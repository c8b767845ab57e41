namespace Vantrel.Core;

/// <summary>What the modes of a ground vehicle's camera know of it.</summary>
public interface ICameraModeContext
{
    Transform CameraTransform { get; }

    /// <summary>The point that the guns are aimed at.</summary>
    Transform cameraTarget { get; }
    VehicleInitSystem VehicleInitSystem { get; }
    float FrameDeltaTime { get; }
    bool IsPlaybackControlled { get; }

    /// <summary>Where the player looks, through the sight or around the vehicle.</summary>
    CameraInputCache CurrentInput { get; set; }

    /// <summary>Where the player looks around the vehicle, in whatever view.</summary>
    ref CameraInputCache commonInput { get; }

    /// <summary>How near and how far the wheel takes the view.</summary>
    float minDistance { get; }
    float maxDistance { get; }

    /// <summary>What the view follows.</summary>
    Transform curTargetTrans { get; }

    float cameraHorizontalSmoothMoveMagnitude { get; }
    bool inZoomState { get; }
    ECameraZoomType cameraZoomType { get; }
    bool IsInSight { get; }
    bool IsInBinocular { get; }
    event Action<CameraState>? OnZoomStateChanged;
    void ToggleZoomState();

    /// <summary>An aid keeps the view on this target, beside which the player may aim.</summary>
    bool isAutoAimLock { get; }
    Transform? autoAimLockTarget { get; }
    Vector3 autoAimLockDelta { get; }

    /// <summary>The player looks around while the gun stays where it is.</summary>
    PropValue<bool> isViewLock { get; }

    /// <summary>What the gun stays on meanwhile.</summary>
    Vector3 GetHeldPoint(EViewLockType type, Transform hull);

    /// <summary>Far ahead of the gun as it points now: aimed there, it stays.</summary>
    Vector3 GunPoint { get; }

    /// <summary>How far from its pivot the camera stands, if the player asks for this much.</summary>
    float GetCurrentTargetDistance(float distance);

    /// <summary>What the view turns about.</summary>
    Vector3 GetCurrentTargetPosition(float distance);
    float ClampAngle(float angle, float min, float max);

    /// <summary>The mode is the newest one, and not only fading out.</summary>
    bool IsCameraControllerActive(IPlayerCameraMode mode);

    /// <summary>Back to the view around the vehicle.</summary>
    void ResetToDefaultCameraController();
}

/// <summary>A mode that takes player input.</summary>
public interface IGroundCameraControllerModule
{
    bool SupportsZoom => true;

    /// <summary>Handles the input of this frame, in degrees.</summary>
    void HandleDelta(float deltaX, float deltaY);

    /// <summary>Keeps the view within bounds.</summary>
    void ClampInputs(ref CameraInputCache commonInput, ref CameraInputCache zoomInput);
}

/// <summary>A mode that flies with a projectile. Replays remember with which.</summary>
public interface IReplayFollowTargetCamera
{
    long FollowTargetId { get; }

    void SetReplayFollowTarget(long targetId);
}

/// <summary>A mode that says where the guns aim.</summary>
public interface IVehicleAimTargetDriver
{
    void DriveAimTarget(Vector3 cameraPosition, Quaternion cameraRotation);
}

/// <summary>A mode in which gun and view are two things: displays show where the player wants the gun.</summary>
public interface IDirectionIndicator
{
    /// <param name="zoomType">The optic.</param>
    /// <param name="isTurretTarget">True for the direction of the gun, false for that of the view.</param>
    Quaternion GetTargetRot(ECameraZoomType zoomType, bool isTurretTarget);
}

/// <summary>A mode in which the binoculars can tell the gun where to point.</summary>
public interface ISetSightDirection
{
    void SetSightDirection();
}
