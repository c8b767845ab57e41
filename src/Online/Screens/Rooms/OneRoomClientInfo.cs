using System.Text;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>Compares a room's map and vehicles with those that are installed on this client.</summary>
public readonly struct OneRoomClientInfo
{
    /// <summary>The text that the search looks through.</summary>
    public readonly string indexContent;
    public readonly bool isMapInstalled;
    public readonly string mapDisplayName;

    /// <summary>The room's map if it is installed, in any version.</summary>
    public readonly MapData? installedMapData;
    public readonly bool isAnyVehicleInstalled, isAllVehicleInstalled;

    /// <summary>Lowest and highest rank of the vehicles that are not missing; 0 if all are.</summary>
    public readonly int minRank, MaxRank;

    public OneRoomClientInfo(IndexOneRoom room)
    {
        var search = new StringBuilder($"#{room.RoomUid}").Append(room.RoomInfo?.RoomName).Append(room.RoomInfo?.RoomDescription);
        isAllVehicleInstalled = true;
        foreach (VehicleMiscInfo asked in room.VehicleInfos)
        {
            VehicleInfo? vehicle = VehicleInfoManager.Instance.GetVehicleInfoByGuid(asked.Guid, checkKey: true);
            search.Append(vehicle?.GetDisplayName() ?? asked.DefaultDisplayName);
            if (IsMissing(asked, vehicle))
            {
                isAllVehicleInstalled = false;
                continue;
            }

            int rank = Math.Clamp(vehicle?.GetRank() ?? asked.Rank, VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank);
            minRank = isAnyVehicleInstalled ? Math.Min(minRank, rank) : rank;
            MaxRank = Math.Max(MaxRank, rank);
            isAnyVehicleInstalled = true;
        }

        indexContent = search.ToString();
        installedMapData = MapDataManager.Instance.GetMapDataByGuid(room.MapInfo?.Guid ?? "");
        isMapInstalled = room.MapInfo is { IsDiy: true } || installedMapData is not null && installedMapData.version == room.MapInfo!.Version;
        mapDisplayName = installedMapData is null ? room.MapInfo?.DefaultDisplayName ?? ""
            : isMapInstalled ? installedMapData.GetDisplayName() : $"{installedMapData.GetDisplayName()} {installedMapData.version}:{room.MapInfo!.Version}";
    }

    /// <summary>Whether the room's version of a vehicle is missing. Players' designs are downloaded with the room.</summary>
    /// <param name="asked">The room's description of the vehicle.</param>
    /// <param name="known">The installed vehicle with this GUID.</param>
    public static bool IsMissing(VehicleMiscInfo asked, VehicleInfo? known) => !asked.IsDiy && known?.GetVersion() != asked.Version;

    public string RankText => !isAnyVehicleInstalled ? "" : minRank == MaxRank ? $"{minRank}" : $"{minRank}-{MaxRank}";
}
