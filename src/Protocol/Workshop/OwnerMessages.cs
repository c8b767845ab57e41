/*
 * Defines the requests by which owners upload, list and delete their packages. Each command
 * carries the UserAccount itself, and each response starts with an ErrorCode; only the listing
 * returns more than that.
 */
using ProtoBuf;
using WorkshopNetwork.Common;

namespace WorkshopNetwork.Lobby;

[ProtoContract]
public sealed class CmdUploadModPackage : WireRecord
{
    [ProtoMember(1)] public UserAccount? UserAccount { get; set; }
    [ProtoMember(2)] public SharedModPackageInfoConfig? Config { get; set; }
    /// <summary>
    /// The whole package file in one piece, so it is in memory at once on both ends. Its
    /// description travels separately, in Config.
    /// </summary>
    [ProtoMember(3)] public byte[]? ModPackageBuffer { get; set; }
}

[ProtoContract]
public sealed class RspUploadModPackage : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
}

[ProtoContract]
public sealed class CmdQueryOwnerModPackage : WireRecord
{
    [ProtoMember(1)] public UserAccount? UserAccount { get; set; }
}

[ProtoContract]
public sealed class RspQueryOwnerModPackage : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public List<ModPackageQueryInfo> ModPackageInfos { get; } = [];
}

[ProtoContract]
public sealed class CmdDeleteOwnerModPackage : WireRecord
{
    [ProtoMember(1)] public UserAccount? UserAccount { get; set; }
    [ProtoMember(2)] public string Guid { get; set; } = "";
    /// <summary>
    /// Together with the GUID this selects what to delete. There is no version, so a request cannot
    /// name a single one.
    /// </summary>
    [ProtoMember(3)] public Platform Platform { get; set; }
}

[ProtoContract]
public sealed class RspDeleteOwnerModPackage : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
}
