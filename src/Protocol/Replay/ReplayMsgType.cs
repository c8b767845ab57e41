namespace Network.Replay;

/// <summary>Type of the record in an envelope of a replay file.</summary>
public enum ReplayMsgType
{
    ReplayMsgTypeUnspecified = 0,
    ReplayMsgTypeHeader = 1,
    ReplayMsgTypeVehicleSpawned = 2,
    ReplayMsgTypeVehicleRemoved = 3,
    ReplayMsgTypeTankPose = 4,
    ReplayMsgTypeFlightPose = 5,
    ReplayMsgTypeFire = 6,
    ReplayMsgTypeBulletSpawned = 7,
    ReplayMsgTypeDamage = 8,
    ReplayMsgTypeAmmoSwitched = 9,
    ReplayMsgTypeSuspensionState = 10,
    ReplayMsgTypeTrailerEvent = 11,
    ReplayMsgTypePlaneKeyEvent = 12,
    ReplayMsgTypeBuffApplied = 13,
    ReplayMsgTypeBuffRemoved = 14,
    ReplayMsgTypeSkillActivated = 15,
    ReplayMsgTypeModeScore = 16,
    ReplayMsgTypeCaptureZoneState = 17,
    ReplayMsgTypeBattleEnd = 18,
    ReplayMsgTypeKeyframe = 19,
    ReplayMsgTypeCameraControl = 20,
    ReplayMsgTypeModuleStateChanged = 21,
    ReplayMsgTypeProjectilePose = 22,
    ReplayMsgTypeProjectileRemoved = 23,
    ReplayMsgTypeDamageReplay = 24,
    /// <summary>The map of the battle, if players have built it: a <see cref="Lobby.RoomMapUserDefined"/>.</summary>
    ReplayMsgTypeMapDesign = 25,
    /// <summary>A player-built vehicle, a <see cref="Lobby.RoomUserDefined"/>. Spawned vehicles refer to it by its position among these designs.</summary>
    ReplayMsgTypeVehicleDesign = 26,
    ReplayMsgTypeCrater = 27,
    ReplayMsgTypeFall = 28,
    ReplayMsgTypeSmoke = 29,
    ReplayMsgTypeSmokeThrown = 30,
    ReplayMsgTypeSky = 31
}
