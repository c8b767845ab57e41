using Wire = Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Extension;

// Conversions of rules, vehicles and maps for rooms.
public static partial class LobbyExtension
{
    public static Wire.EDamageMode ToLobby(this EDamageMode value) => Same<EDamageMode, Wire.EDamageMode>(value);
    public static Wire.EShellStrength ToLobby(this ShellStrength value) => Same<ShellStrength, Wire.EShellStrength>(value);
    public static Wire.EGameDifficult ToLobby(this EGameDifficult value) => Same<EGameDifficult, Wire.EGameDifficult>(value);
    public static EDamageMode ToQuelt(this Wire.EDamageMode value) => Same<Wire.EDamageMode, EDamageMode>(value);
    public static ShellStrength ToQuelt(this Wire.EShellStrength value) => Same<Wire.EShellStrength, ShellStrength>(value);
    public static EGameDifficult ToQuelt(this Wire.EGameDifficult value) => Same<Wire.EGameDifficult, EGameDifficult>(value);

    public static Wire.GameModeInfo ToLobby(this GameData rules) => new()
    {
        DamageMode = rules.damageMode.ToLobby(),
        ShellStrength = rules.shellStrength.ToLobby(),
        RepairTimeCoff = rules.repairTimeCoff,
        IsAllowAutoAim = rules.isAllowAutoAim,
        IsMoonGravity = rules.isMoonGravity,
        IsDisplayPenetration = rules.displayPenetration,
        DispersionMode = rules.dispersionMode,
        RangeFinder = rules.rangeFinder.ToLobby(),
        ZoomRatio = rules.zoomRatio.ToLobby(),
        BotSmoke = rules.botSmoke
    };

    /// <summary>Converts the rules of a room. The moon's gravity gets its default strength, since messages do not contain it.</summary>
    public static GameData ToQuelt(this Wire.GameModeInfo rules) => new()
    {
        damageMode = rules.DamageMode.ToQuelt(),
        shellStrength = rules.ShellStrength.ToQuelt(),
        repairTimeCoff = rules.RepairTimeCoff,
        isAllowAutoAim = rules.IsAllowAutoAim,
        isMoonGravity = rules.IsMoonGravity,
        displayPenetration = rules.IsDisplayPenetration,
        dispersionMode = rules.DispersionMode,
        rangeFinder = rules.RangeFinder.ToQuelt(),
        zoomRatio = rules.ZoomRatio.ToQuelt(),
        botSmoke = rules.BotSmoke
    };

    /// <param name="isDiy">True if the room transmits the vehicle's design.</param>
    public static Wire.VehicleMiscInfo ToLobby(this VehicleInfo vehicle, bool isDiy) => new()
    {
        Guid = vehicle.GetLoadGUID(),
        Version = vehicle.GetVersion(),
        DefaultDisplayName = vehicle.GetDisplayName(),
        IsDiy = isDiy,
        DiyShareCode = "",
        Rank = vehicle.GetMakersRank(),
        VehicleType = vehicle.type.ToBattle(),
        PreferSpawnPointType = vehicle.GetPreferSpawnPointType().ToBattle()
    };

    /// <param name="isDiy">True if the room transmits the map's design.</param>
    public static Wire.MapMiscInfo ToLobby(this MapData map, bool isDiy) => new()
    {
        Guid = map.GetGuid(),
        Version = map.GetVersion(),
        DefaultDisplayName = map.GetDisplayName(),
        IsDiy = isDiy,
        DiyShareCode = ""
    };

    /// <summary>The installed vehicle; null if it is missing or has another version.</summary>
    public static VehicleInfo? FindInstalled(this Wire.VehicleMiscInfo entry) =>
        VehicleInfoManager.Instance.GetVehicleInfoByGuid(entry.Guid, checkKey: true) is { } vehicle && vehicle.version == entry.Version ? vehicle : null;

    /// <summary>The installed map; null if it is missing or has another version.</summary>
    public static MapData? FindInstalled(this Wire.MapMiscInfo entry) =>
        MapDataManager.Instance.GetMapDataByGuid(entry.Guid) is { } map && map.version == entry.Version ? map : null;

    /// <summary>Converts between enums with the same numbers.</summary>
    private static TTo Same<TFrom, TTo>(TFrom value) where TFrom : struct, Enum where TTo : struct, Enum =>
        Enum.IsDefined(value) ? (TTo)Enum.ToObject(typeof(TTo), value) : throw new ArgumentOutOfRangeException(nameof(value), value, null);
}
