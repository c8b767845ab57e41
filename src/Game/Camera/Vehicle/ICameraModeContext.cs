namespace Vantrel.Core;

/// <summary>What the camera modes of a ground vehicle or ship can access.</summary>
public interface ICameraModeContext
{
    Transform CameraTransform { get; }

    /// <summary>The point that the guns are aimed at.</summary>
    Transform cameraTarget { get; }
    VehicleInitSystem VehicleInitSystem { get; }
    float FrameDeltaTime { get; }
    bool IsPlaybackControlled { get; }

    /// <summary>The present direction of view, through an optic or around the vehicle.</summary>
    CameraInputCache CurrentInput { get; set; }

    /// <summary>The direction of the view around the vehicle, also while the player looks through an optic.</summary>
    ref CameraInputCache commonInput { get; }

    /// <summary>Limits of the distance that the wheel changes.</summary>
    float minDistance { get; }
    float maxDistance { get; }

    /// <summary>The transform that the view follows.</summary>
    Transform curTargetTrans { get; }

    float cameraHorizontalSmoothMoveMagnitude { get; }
    bool inZoomState { get; }
    ECameraZoomType cameraZoomType { get; }
    bool IsInSight { get; }
    bool IsInBinocular { get; }
    event Action<CameraState>? OnZoomStateChanged;
    void ToggleZoomState();

    /// <summary>Whether an aim aid keeps the view on a target. The player may aim beside that target.</summary>
    bool isAutoAimLock { get; }
    Transform? autoAimLockTarget { get; }
    Vector3 autoAimLockDelta { get; }

    /// <summary>Whether the player looks around while the gun keeps its aim.</summary>
    PropValue<bool> isViewLock { get; }

    /// <summary>The aim point that the gun keeps while <see cref="isViewLock"/> is set.</summary>
    Vector3 GetHeldPoint(EViewLockType type, Transform hull);

    /// <summary>A point far ahead of the gun in its present direction. Aimed at it, the gun does not move.</summary>
    Vector3 GunPoint { get; }

    /// <summary>The camera's distance from its pivot when the player has chosen this distance; 0 for views through the eyes of the crew.</summary>
    float GetCurrentTargetDistance(float distance);

    /// <summary>The pivot of the view.</summary>
    Vector3 GetCurrentTargetPosition(float distance);
    float ClampAngle(float angle, float min, float max);

    /// <summary>Whether the mode is the newest one, and not only fading out.</summary>
    bool IsCameraControllerActive(IPlayerCameraMode mode);

    /// <summary>Returns to the view around the vehicle.</summary>
    void ResetToDefaultCameraController();
}

/// <summary>A mode that can take player input.</summary>
public interface IGroundCameraControllerModule
{
    bool SupportsZoom => true;

    /// <summary>Handles player input, in degrees.</summary>
    void HandleDelta(float deltaX, float deltaY);

    /// <summary>Keeps the view within bounds.</summary>
    void ClampInputs(ref CameraInputCache commonInput, ref CameraInputCache zoomInput);
}

/// <summary>A mode that flies with a projectile. Replays record which one.</summary>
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

/// <summary>A mode in which the gun may lag behind the view: displays show where the player wants the gun to point.</summary>
public interface IDirectionIndicator
{
    /// <param name="zoomType">The optic.</param>
    /// <param name="isTurretTarget">True for the direction wanted for the gun, false for that of the view.</param>
    Quaternion GetTargetRot(ECameraZoomType zoomType, bool isTurretTarget);
}

/// <summary>A mode in which the binoculars can tell the gun where to point.</summary>
public interface ISetSightDirection
{
    void SetSightDirection();
}
