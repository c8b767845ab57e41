using System.Text;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>What this game knows of a room's map and vehicles. Other versions than the room's count as missing.</summary>
public readonly struct OneRoomClientInfo
{
    /// <summary>All that a search may find, in small letters.</summary>
    public readonly string indexContent;
    public readonly bool isMapInstalled;
    public readonly string mapDisplayName;

    /// <summary>In any version; its picture is good enough.</summary>
    public readonly MapData? installedMapData;
    public readonly bool isAnyVehicleInstalled, isAllVehicleInstalled;

    /// <summary>Of the vehicles that are there; 0 without any.</summary>
    public readonly int minRank, MaxRank;

    public OneRoomClientInfo(IndexOneRoom room)
    {
        var search = new StringBuilder($"#{room.RoomUid}").Append(room.RoomInfo?.RoomName).Append(room.RoomInfo?.RoomDescription);
        isAllVehicleInstalled = true;
        foreach (VehicleMiscInfo asked in room.VehicleInfos)
        {
            VehicleInfo? vehicle = VehicleInfoManager.Instance.GetVehicleInfoByGuid(asked.Guid, checkKey: true);
            search.Append(vehicle?.GetDisplayName() ?? asked.DefaultDisplayName);
            if (vehicle?.GetVersion() != asked.Version)
            {
                isAllVehicleInstalled = false;
                continue;
            }

            int rank = vehicle.GetRank();
            minRank = isAnyVehicleInstalled ? Math.Min(minRank, rank) : rank;
            MaxRank = Math.Max(MaxRank, rank);
            isAnyVehicleInstalled = true;
        }

        indexContent = search.ToString().ToLowerInvariant();
        installedMapData = MapDataManager.Instance.GetMapDataByGuid(room.MapInfo?.Guid ?? "");
        isMapInstalled = installedMapData is not null && installedMapData.version == room.MapInfo!.Version;
        mapDisplayName = installedMapData is null ? room.MapInfo?.DefaultDisplayName ?? ""
            : isMapInstalled ? installedMapData.GetDisplayName() : $"{installedMapData.GetDisplayName()} {installedMapData.version}:{room.MapInfo!.Version}";
    }

    public string RankText => isAnyVehicleInstalled ? $"{minRank}-{MaxRank}" : "";
}
