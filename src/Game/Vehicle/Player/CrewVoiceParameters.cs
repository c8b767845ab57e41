using Vantrel.Core.Data;

namespace Vantrel.Core;

/// <summary>Indices of recordings for lines of the crew. Null if there is none.</summary>
public static class CrewVoiceParameters
{
    public const int LandBattle = 0, AirBattle = 1, SeaBattle = 2;
    public const int RadarLockGained = 2, RadarLockLost = 3, RadarWarning = 4, ChaffDeployed = 5;
    public const int LockFailed = 2;

    /// <summary>Lower ends of the long ranges that the crew can name, in metres. Below them, ranges are in steps of 50.</summary>
    private static readonly float[] s_longRanges = [975, 1250, 1750, 2250, 2750, 3500, 4500, 6250, 8750];

    /// <summary>Index of the recording for a state such as on, open, locked or burning, or for its opposite.</summary>
    public static int OnOff(bool isOn) => isOn ? 0 : 1;

    public static int? MapCrewRoleToSndxIndex(InternalModule crew) => crew switch
    {
        { isCommander: true } => 0,
        { isDriver: true } => 1,
        { isGunner: true } => 2,
        { isRadioer: true } => 3,
        { isReloader: true } => 4,
        _ => null
    };

    public static int? MapModuleTypeToSndxIndex(EInternalModuleType type) => type switch
    {
        EInternalModuleType.Engine => 0,
        EInternalModuleType.Transmission => 1,
        EInternalModuleType.Traversing => 2,
        EInternalModuleType.Elevator => 3,
        EInternalModuleType.Sighting => 4,
        EInternalModuleType.Barrel => 5,
        EInternalModuleType.Breech => 6,
        _ => null
    };

    public static int? MapBulletWarHeadToSndxIndex(BulletWarHead? warHead) => warHead switch
    {
        BulletWarHead.APFSDS => 0,
        BulletWarHead.APDS => 1,
        BulletWarHead.APDSFSLONG => 2,
        BulletWarHead.AP => 3,
        BulletWarHead.APHE => 4,
        BulletWarHead.APHEBC => 5,
        BulletWarHead.APC => 6,
        BulletWarHead.APCBC => 7,
        BulletWarHead.APBC => 8,
        BulletWarHead.APCR => 9,
        BulletWarHead.AC => 10,
        BulletWarHead.HEAT => 11,
        BulletWarHead.HEAT_FS => 12,
        BulletWarHead.HE => 13,
        BulletWarHead.HESH => 14,
        BulletWarHead.ROCKET or BulletWarHead.ATGM => 15,
        BulletWarHead.Smoke => 16,
        BulletWarHead.MG => 17,
        BulletWarHead.NUCLEAR => 18,
        BulletWarHead.TORPEDO => 19,
        _ => null
    };

    /// <summary>Index of the recording for a hit from the front, rear, left or right. The point is in the vehicle's space.</summary>
    public static int BodyHitLocation(Vector3 local) => MathF.Abs(local.Z) >= MathF.Abs(local.X) ? (local.Z >= 0 ? 0 : 1) : (local.X < 0 ? 2 : 3);

    public static int BucketTargetDistance(float metres)
    {
        int shortRange = (int)MathF.Ceiling((Math.Clamp(metres, 0, s_longRanges[0]) - 25) / 50);
        return shortRange + s_longRanges.Count(range => metres > range);
    }
}
