using System.Diagnostics.CodeAnalysis;
using Network.Lobby;
using EDamageMode = Network.Lobby.EDamageMode;

namespace Frontend.Runtime.Impl.GameImpl.AutoOB;

/// <summary>Chooses the best room to watch.</summary>
public static class AutoOBRoomFinder
{
    /// <summary>
    /// Finds the fullest room that this client can join: with module rules, players, a free slot and no password, and with map and vehicles
    /// that are installed.
    /// </summary>
    public static bool TrySelectBest(IReadOnlyList<IndexOneRoom>? rooms, [NotNullWhen(true)] out IndexOneRoom? best)
    {
        best = null;
        foreach (IndexOneRoom room in rooms ?? [])
        {
            if (!room.HasPassword && room.DamageMode == EDamageMode.EDamageModeModuleBase && room.PlayerNumber > (best?.PlayerNumber ?? 0)
                && room.PlayerNumber < room.MaxPlayerNumber && IsAllModsInstalled(room))
                best = room;
        }

        return best is not null;
    }

    public static bool IsAllModsInstalled(IndexOneRoom room) =>
        room.MapInfo is { } map && MapDataManager.Instance.GetMapDataByGuid(map.Guid)?.version == map.Version
        && room.VehicleInfos.TrueForAll(static vehicle => VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicle.Guid, checkKey: true)?.version == vehicle.Version);
}
