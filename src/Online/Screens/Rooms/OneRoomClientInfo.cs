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

    /// <summary>What players have built comes with the room.</summary>
    /// <param name="asked">As the room tells it.</param>
    /// <param name="known">What this game has under its GUID.</param>
    public static bool IsMissing(VehicleMiscInfo asked, VehicleInfo? known) => !asked.IsDiy && known?.GetVersion() != asked.Version;

    public string RankText => !isAnyVehicleInstalled ? "" : minRank == MaxRank ? $"{minRank}" : $"{minRank}-{MaxRank}";
}
