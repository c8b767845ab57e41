namespace Vantrel.Core;

/// <summary>A camera's view, and the player's input that led to it. Written by the modes, blended between rigs, and stored in replays.</summary>
public struct PlayerCameraControlState
{
    public EPlayerCameraMode Mode;

    /// <summary>The input while looking around, and while looking through an optic.</summary>
    public CameraInputCache PrimaryInput;
    public CameraInputCache SecondaryInput;
    public ECameraZoomType ZoomType;
    public EZoomPointOption ZoomPointType;
    public bool IsZoomed;
    public bool IsViewLocked;
    public bool IsThermalVisionActive;
    public Vector3 ShakeOffset;

    /// <summary>In degrees, from the lower to the upper edge. 0 leaves the camera's own.</summary>
    public float FieldOfView;

    /// <summary>Distance of the near plane; 0 leaves the camera's own.</summary>
    public float NearClipPlane;

    /// <summary>Elevation of the gun for the range, in degrees.</summary>
    public float FireAngle;

    /// <summary>Index of the main gun to which the sight belongs.</summary>
    public int MainGunIndex;

    /// <summary>The id of the projectile that the camera follows, or 0.</summary>
    public long FollowTargetId;
    public Vector3 Position;
    public Quaternion Rotation;
}

/// <summary>The direction in which the player looks, with zoom and distance.</summary>
public struct CameraInputCache
{
    /// <summary>In degrees about the world's vertical axis.</summary>
    public float x;

    /// <summary>In degrees; down is positive.</summary>
    public float y;
    public float zoom;

    /// <summary>Distance from the orbited point.</summary>
    public float distance;
}

/// <summary>Whether the player looks through an optic, and through which. Displays follow it.</summary>
public readonly record struct CameraState(bool isInZoom, ECameraZoomType zoomType)
{
    public bool IsInSight => isInZoom && zoomType == ECameraZoomType.Sight;
    public bool IsInBinocular => isInZoom && zoomType == ECameraZoomType.Binocular;
}

/// <summary>The clock of one frame.</summary>
/// <param name="TimeMs">Game time in milliseconds; in a replay, the time since the start of the recording.</param>
/// <param name="DeltaTime">Seconds since the last frame.</param>
/// <param name="FixedDeltaTime">Seconds of a physics step.</param>
/// <param name="IsCut">The view must not blend from the last frame, as after a jump in a replay.</param>
public readonly record struct PlayerCameraFrameContext(double TimeMs, float DeltaTime, float FixedDeltaTime, bool IsCut);
