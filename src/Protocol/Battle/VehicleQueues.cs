/*
 * Records which vehicles a user can bring and how often. UserVehicleQueue lists them under the
 * user's token, and RspVehicleQueueUseNumber gives the number for one vehicle by GUID, without the
 * list.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

[ProtoContract]
public sealed class UserVehicleQueue : WireRecord
{
    [ProtoMember(1)] public string UserToken { get; set; } = "";
    [ProtoMember(2)] public List<VehicleQueue> Vehicles { get; } = [];
}

[ProtoContract]
public sealed class VehicleQueue : WireRecord
{
    [ProtoMember(1)] public Lobby.VehicleMiscInfo? VehicleInfo { get; set; }
    /// <summary>How many times the vehicle may still be used.</summary>
    [ProtoMember(2)] public int UseNumber { get; set; }
}

[ProtoContract]
public sealed class RspVehicleQueueUseNumber : PooledRecord
{
    [ProtoMember(1)] public string VehicleGuid { get; set; } = "";
    /// <summary>
    /// A count to store as it is, not a difference.
    /// </summary>
    [ProtoMember(2)] public int UseNumber { get; set; }
}
