using ProtoBuf;

namespace Network.Replay;

public enum ReplayCameraMode
{
    ReplayCameraModeUnknown = 0,
    ReplayCameraModeGroundThirdPerson = 1,
    ReplayCameraModeGroundSight = 2,
    ReplayCameraModeGroundBinocular = 3,
    ReplayCameraModeGroundInterior = 4,
    ReplayCameraModeGroundGodView = 5,
    ReplayCameraModeGroundTopOrbit = 6,
    ReplayCameraModeGroundFollowBullet = 7,
    ReplayCameraModeGroundDeath = 8,
    ReplayCameraModeGroundIntro = 9,
    ReplayCameraModeFlightFollow = 10,
    ReplayCameraModeFlightZoom = 11,
    ReplayCameraModeArmyHip = 12,
    ReplayCameraModeArmyAim = 13,
    ReplayCameraModeArmySprint = 14,
    ReplayCameraModeArmyDead = 15,
    ReplayCameraModeFree = 16,
    ReplayCameraModeGroundFollow = 17
}

/// <summary>The player's view: the camera's pose, and the values of its controls.</summary>
[ProtoContract]
public sealed class ReplayCameraControlFrame : WireRecord
{
    /// <summary>-1 if the camera belongs to no recorded vehicle.</summary>
    [ProtoMember(1)] public int ViewTargetEntityId { get; set; }
    [ProtoMember(2)] public ReplayCameraMode Mode { get; set; }
    [ProtoMember(3)] public float PrimaryX { get; set; }
    [ProtoMember(4)] public float PrimaryY { get; set; }
    [ProtoMember(5)] public float PrimaryZoom { get; set; }
    [ProtoMember(6)] public float PrimaryDistance { get; set; }
    [ProtoMember(7)] public float SecondaryX { get; set; }
    [ProtoMember(8)] public float SecondaryY { get; set; }
    [ProtoMember(9)] public float SecondaryZoom { get; set; }
    [ProtoMember(10)] public float SecondaryDistance { get; set; }
    /// <summary>Value of the game's enum <c>ECameraZoomType</c>.</summary>
    [ProtoMember(11)] public int ZoomType { get; set; }
    /// <summary>Value of the game's enum <c>EZoomPointOption</c>.</summary>
    [ProtoMember(12)] public int ZoomPointType { get; set; }
    [ProtoMember(13)] public bool IsZoomed { get; set; }
    [ProtoMember(14)] public bool IsViewLocked { get; set; }
    [ProtoMember(15)] public bool ThermalVision { get; set; }
    [ProtoMember(16)] public Battle.Vector3? ShakeOffset { get; set; }
    [ProtoMember(17)] public float FieldOfView { get; set; }
    [ProtoMember(18)] public float NearClipPlane { get; set; }
    /// <summary>The projectile that the camera follows, or 0.</summary>
    [ProtoMember(19)] public long FollowTargetId { get; set; }
    /// <summary>Whether this frame must not be blended with the one before.</summary>
    [ProtoMember(20)] public bool Cut { get; set; }
    /// <summary>Relative to the camera's pose root if it has one; otherwise, and for soldiers, in world space.</summary>
    [ProtoMember(21)] public Battle.Vector3? WorldPosition { get; set; }
    /// <summary>In the same space as <see cref="WorldPosition"/>.</summary>
    [ProtoMember(22)] public Battle.Quaternion? WorldRotation { get; set; }
    /// <summary>Elevation of the gun for the range, in degrees.</summary>
    [ProtoMember(23)] public float FireAngle { get; set; }
    /// <summary>Index of the main gun to which the sight belongs.</summary>
    [ProtoMember(24)] public int MainGunIndex { get; set; }
}
