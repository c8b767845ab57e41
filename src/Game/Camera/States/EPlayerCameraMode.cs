/*
 * Keys under which PlayerCameraModeStack registers its modes, one mode for each value; Unknown is
 * what its ActiveMode reports while the stack is empty.
 */
namespace Vantrel.Core;

/// <summary>The views that a player can have.</summary>
public enum EPlayerCameraMode
{
    Unknown = 0,
    GroundThirdPerson = 1,
    GroundSight = 2,
    GroundBinocular = 3,
    GroundInterior = 4,
    GroundGodView = 5,
    GroundTopOrbit = 6,
    GroundFollowBullet = 7,
    Death = 8,
    Intro = 9,
    GroundFollow = 10,
    FlightFollow = 11,
    FlightZoom = 12,
    ArmyHip = 13,
    ArmyAim = 14,
    ArmySprint = 15,
    ArmyDead = 16,
    Free = 17,
    FlightFollowBullet = 18
}
