/*
 * Defines the requests for finding and fetching packages, each a Cmd record that is answered by
 * the Rsp record of the same name. A client gets builds from a search, recommendations or shared
 * items, and then asks for the address or the torrent of one build by its ModPackageFileMeta. Each
 * response has its ErrorCode as member 1. The member numbers identify the fields in the serialized
 * data, so both ends must agree on them. Lists have no setter and start empty, so a list that was
 * not sent looks like an empty one.
 */
using ProtoBuf;
using WorkshopNetwork.Common;

namespace WorkshopNetwork.Lobby;

[ProtoContract]
public sealed class CmdQueryModPackage : WireRecord
{
    [ProtoMember(1)] public ClientMeta? ClientMeta { get; set; }
    /// <summary>
    /// Counted from 0 like MaxPage in the response: if there are three pages, MaxPage is 2 and the
    /// valid pages are 0, 1 and 2.
    /// </summary>
    [ProtoMember(2)] public int Page { get; set; }
    [ProtoMember(3)] public string Keyword { get; set; } = "";
}

[ProtoContract]
public sealed class RspQueryModPackage : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public List<ModPackageQueryInfo> ModPackageInfos { get; } = [];
    /// <summary>The last page, counted from 0.</summary>
    [ProtoMember(3)] public int MaxPage { get; set; }
}

/// <summary>Requests the details of the listed packages.</summary>
[ProtoContract]
public sealed class CmdQueryModPackageFromMetas : WireRecord
{
    [ProtoMember(1)] public ClientMeta? ClientMeta { get; set; }
    [ProtoMember(2)] public List<ModPackageFileMeta> FileMetas { get; } = [];
}

[ProtoContract]
public sealed class RspQueryModPackageFromMetas : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public List<ModPackageQueryInfo> ModPackageInfos { get; } = [];
}

/// <summary>
/// Has neither keyword nor page, and the response has no MaxPage, so the recommendations come in a
/// single answer.
/// </summary>
[ProtoContract]
public sealed class CmdQueryRecommendModPackage : WireRecord
{
    [ProtoMember(1)] public ClientMeta? ClientMeta { get; set; }
}

[ProtoContract]
public sealed class RspQueryRecommendModPackage : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public List<ModPackageQueryInfo> ModPackageInfos { get; } = [];
}

/// <summary>Requests the packages that contain the listed items.</summary>
[ProtoContract]
public sealed class CmdQuerySharedContent : WireRecord
{
    [ProtoMember(1)] public ClientMeta? ClientMeta { get; set; }
    [ProtoMember(2)] public List<SharedContent> SharedContents { get; } = [];
}

[ProtoContract]
public sealed class RspQuerySharedContent : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public List<ModPackageQueryInfo> ModPackageInfos { get; } = [];
}

/// <summary>Requests newer builds of the listed packages.</summary>
[ProtoContract]
public sealed class CmdQueryUpgrade : WireRecord
{
    /// <summary>
    /// No ClientMeta is needed here, since each entry names its own platform.
    /// </summary>
    [ProtoMember(1)] public List<ModPackageFileMeta> FileMetas { get; } = [];
}

[ProtoContract]
public sealed class RspQueryUpgrade : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    /// <summary>
    /// Gives only GUID, version and platform. Names and sizes of these builds take a
    /// CmdQueryModPackageFromMetas.
    /// </summary>
    [ProtoMember(2)] public List<ModPackageFileMeta> FileMetas { get; } = [];
}

/// <summary>Requests the list of blocked packages.</summary>
[ProtoContract]
public sealed class CmdQueryBlockModPackage : WireRecord
{
    [ProtoMember(1)] public ClientMeta? ClientMeta { get; set; }
}

[ProtoContract]
public sealed class RspQueryBlockModPackage : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    /// <summary>
    /// GUIDs without version or platform, so an entry cannot single out one build of a package.
    /// </summary>
    [ProtoMember(2)] public List<string> Guids { get; } = [];
}

/// <summary>Requests the address of a build's file.</summary>
[ProtoContract]
public sealed class CmdQueryModPackageUrl : WireRecord
{
    [ProtoMember(1)] public ModPackageFileMeta? FileMeta { get; set; }
}

[ProtoContract]
public sealed class RspQueryModPackageUrl : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    /// <summary>
    /// Null if it was not sent, so check it before taking it for the build to which the address and
    /// the hash belong.
    /// </summary>
    [ProtoMember(2)] public ModPackageFileMeta? FileMeta { get; set; }
    [ProtoMember(3)] public string Url { get; set; } = "";
    /// <summary>The xxHash32 of the file.</summary>
    [ProtoMember(4)] public uint Hash { get; set; }
}

[ProtoContract]
public sealed class CmdQueryModPackageTorrent : WireRecord
{
    [ProtoMember(1)] public ModPackageFileMeta? FileMeta { get; set; }
}

[ProtoContract]
public sealed class RspQueryModPackageTorrent : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public ModPackageFileMeta? FileMeta { get; set; }
    /// <summary>
    /// Null, not empty, if no torrent was sent.
    /// </summary>
    [ProtoMember(3)] public byte[]? Torrent { get; set; }
}
