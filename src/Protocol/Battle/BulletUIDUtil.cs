namespace Vantrel.Core.Utils;

/// <summary>
/// The id that every projectile of a battle carries. It names the shooter, the weapon, the shot and the kind of shell, so that
/// whoever sees the id can find them without the projectile. Replays, servers and other players' games know it too.
/// </summary>
public static class BulletUIDUtil
{
    /// <summary>Damage by fire: no projectile did it.</summary>
    public const long FIRE_BURN_UID = -1001;

    /// <summary>In place of a weapon: the shell came from an artillery strike.</summary>
    public const long ARTILLERY_FIRE_INDEX = 9001;

    /// <summary>There is no room for a vehicle with a larger number.</summary>
    public const int LastVehicle = ShotRange - 1;

    /// <summary>Shots of one weapon are counted up to here, then from 0 again.</summary>
    public const int ShotRange = 1 << FieldBits;

    private const int FieldBits = 16;
    private const long FieldMask = ShotRange - 1;

    /// <summary>Each value keeps its 16 lowest bits: one that has grown too large must not change its neighbour.</summary>
    public static long EncodeUID(long vehicleId, long tankFireIndex, long fireIndex, long bulletTypeIndex) =>
        vehicleId & FieldMask |
        (tankFireIndex & FieldMask) << FieldBits |
        (fireIndex & FieldMask) << 2 * FieldBits |
        (bulletTypeIndex & FieldMask) << 3 * FieldBits;

    public static void DecodeUID(long bulletUid, out long vehicleId, out long tankFireIndex, out long fireIndex, out long bulletTypeIndex)
    {
        vehicleId = bulletUid & FieldMask;
        tankFireIndex = bulletUid >> FieldBits & FieldMask;
        fireIndex = bulletUid >> 2 * FieldBits & FieldMask;

        // With its sign: ids that no projectile has give a negative kind.
        bulletTypeIndex = bulletUid >> 3 * FieldBits;
    }

    public static bool IsBullet(long bulletUid) => bulletUid != FIRE_BURN_UID;
}
