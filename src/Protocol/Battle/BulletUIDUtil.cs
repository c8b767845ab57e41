namespace Vantrel.Core.Utils;

/// <summary>
/// The ID of a projectile. It encodes the shooter, the weapon, the shot and the kind of shell, so that these can be found without the
/// projectile. Games, servers and replays share it.
/// </summary>
public static class BulletUIDUtil
{
    /// <summary>Used in place of a projectile's ID for damage by fire.</summary>
    public const long FIRE_BURN_UID = -1001;

    /// <summary>Weapon index of shells from an artillery strike.</summary>
    public const long ARTILLERY_FIRE_INDEX = 9001;

    /// <summary>Highest vehicle ID that fits into a projectile's ID.</summary>
    public const int LastVehicle = ShotRange - 1;

    /// <summary>After this many shots of a weapon, their numbers in the IDs start from 0 again.</summary>
    public const int ShotRange = 1 << FieldBits;

    private const int FieldBits = 16;
    private const long FieldMask = ShotRange - 1;

    /// <summary>
    /// Combines the values into an ID. Each value keeps its 16 lowest bits: one that has grown too large must not change its neighbour.
    /// </summary>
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

        // The shift keeps the sign, so that the negative IDs for damage without a projectile give a negative kind.
        bulletTypeIndex = bulletUid >> 3 * FieldBits;
    }

    public static bool IsBullet(long bulletUid) => bulletUid != FIRE_BURN_UID;
}
