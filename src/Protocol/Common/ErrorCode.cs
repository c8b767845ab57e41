namespace Network.Common;

/// <summary>Result of a request to the lobby or a battle server. The names are also the keys of the texts for players.</summary>
public enum ErrorCode
{
    ErrorCodeUnspecified = 0,
    ErrorCodeSuccess = 1,
    ErrorCodeUnknown = 2,
    ErrorCodeFrequentRequest = 3,
    ErrorCodeRoomNotFound = 4,
    ErrorCodeDuplicateBattleRoom = 5,
    ErrorCodeExistingVehicle = 6,
    ErrorCodeCensorWord = 7,
    ErrorCodeInvalidVersion = 8,
    ErrorCodeInvalidUser = 9,
    ErrorCodeInvalidParam = 10,
    ErrorCodeBanUser = 11,
    ErrorCodeBattleDown = 12,
    ErrorCodeNotSpawned = 13,
    ErrorCodeNoUseTime = 14,
    ErrorCodeRoomFull = 15,
    ErrorCodeGameModeReject = 16,
    ErrorCodeLimitRoomCreation = 17,
    ErrorCodeServerMaintain = 18,
    ErrorCodeInvalidRoomPassword = 19,
    ErrorCodeInvalidReplay = 20,
    ErrorCodeLoginAlready = 21,
    ErrorCodeInvalidData = 22,
    ErrorCodeAviationCd = 23,
    ErrorCodeKillForAviationUnsatisfied = 24,
    ErrorCodeRateLimitExceeded = 25,
    ErrorCodeAccountOrPasswordError = 26,
    ErrorCodeInvalidAuthTicket = 27
}
