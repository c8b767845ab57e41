/*
 * Defines the messages for sharing designs: uploading, searching, fetching and voting, together
 * with the limits for their size. An upload is answered with a share code, which a later request
 * exchanges for the address of the file. Searches return UgcInfo records, whose GUID is what a
 * vote refers to. Most commands implement IUserAccountCommand and most responses
 * IErrorCodeResponse, so that common code can reach the account and the outcome without knowing
 * the message.
 */
using ProtoBuf;
using WorkshopNetwork.Common;

namespace WorkshopNetwork.Lobby;

/// <summary>
/// 0 is what a message holds if the type was not set. It differs from Any, which is a choice of its
/// own.
/// </summary>
public enum EUgcType
{
    EUgcTypeUnspecified = 0,
    EUgcTypeAny = 1,
    EUgcTypeVehicle = 2,
    EUgcTypeMap = 3
}

public enum EVoteType
{
    EVoteTypeUnspecified = 0,
    EVoteTypeLike = 1,
    EVoteTypeDislike = 2
}

public enum EUgcQueryType
{
    EUgcQueryTypeUnspecified = 0,
    EUgcQueryTypeTopLikes = 1,
    EUgcQueryTypeNewest = 2,
    EUgcQueryTypeOwn = 3,
    EUgcQueryTypeSearch = 4,
    EUgcQueryTypeHome = 5
}

/// <summary>Size limits of designs, which both games and servers check.</summary>
public static class DesignLimits
{
    /// <summary>
    /// DesignPart.FindFault checks the GUIDs and the depth but not these counts, so they need a
    /// check of their own.
    /// </summary>
    public const int VehicleParts = 5000, MapItems = 20_000;

    /// <summary>Depth of the part hierarchy. Games walk it recursively, and on Windows their stack has room for twice this depth.</summary>
    public const int MaxPartDepth = 2000;

    /// <summary>In characters.</summary>
    public const int Description = 10_000;
}

/// <summary>A design that somebody has shared.</summary>
[ProtoContract]
public sealed class UgcInfo : WireRecord
{
    /// <summary>
    /// A design has two identifiers that are not interchangeable: CmdVote takes this GUID, and
    /// CmdQueryUgcRemotePath takes the share code.
    /// </summary>
    [ProtoMember(1)] public string Guid { get; set; } = "";
    [ProtoMember(2)] public string ShareCode { get; set; } = "";
    [ProtoMember(3)] public string DefinedName { get; set; } = "";
    [ProtoMember(4)] public string Description { get; set; } = "";
    [ProtoMember(5)] public string Author { get; set; } = "";
    [ProtoMember(6)] public int LikeCount { get; set; }
    [ProtoMember(7)] public int DislikeCount { get; set; }
    [ProtoMember(8)] public int DownloadCount { get; set; }
}

[ProtoContract]
public sealed class CmdUploadUgc : WireRecord, IUserAccountCommand
{
    /// <summary>
    /// In bytes: 16 times 1048576, which is 16777216.
    /// </summary>
    public const int LargestFile = 16 << 20;

    /// <summary>
    /// Null, not empty, if no file was sent, so test for that before reading its length.
    /// </summary>
    [ProtoMember(1)] public byte[]? BinaryFile { get; set; }
    [ProtoMember(2)] public EUgcType UgcType { get; set; }
    [ProtoMember(3)] public string AuthorNickName { get; set; } = "";
    [ProtoMember(4)] public UserAccount? UserAccount { get; set; }
}

[ProtoContract]
public sealed class RspUploadUgc : WireRecord, IErrorCodeResponse
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    /// <summary>
    /// Starts empty, so look at ErrorCode before showing it to the player.
    /// </summary>
    [ProtoMember(2)] public string ShareCode { get; set; } = "";
}

[ProtoContract]
public sealed class CmdQueryUgc : WireRecord, IUserAccountCommand
{
    [ProtoMember(1)] public EUgcQueryType QueryType { get; set; }
    [ProtoMember(2)] public EUgcType UgcType { get; set; }
    [ProtoMember(3)] public string Keyword { get; set; } = "";
    [ProtoMember(4)] public UserAccount? UserAccount { get; set; }
}

[ProtoContract]
public sealed class RspQueryUgc : WireRecord, IErrorCodeResponse
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public List<UgcInfo> UgcInfos { get; } = [];
}

/// <summary>Requests the address of a shared design.</summary>
[ProtoContract]
public sealed class CmdQueryUgcRemotePath : WireRecord, IUserAccountCommand
{
    [ProtoMember(1)] public string ShareCode { get; set; } = "";
    [ProtoMember(2)] public string Email { get; set; } = "";
    [ProtoMember(3)] public UserAccount? UserAccount { get; set; }
}

[ProtoContract]
public sealed class RspQueryUgcRemotePath : WireRecord, IErrorCodeResponse
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public string RemotePath { get; set; } = "";
    [ProtoMember(3)] public string Url { get; set; } = "";
    /// <summary>
    /// The request names only a share code, so this is where the caller learns whether to treat the
    /// file as a vehicle or a map.
    /// </summary>
    [ProtoMember(4)] public EUgcType UgcType { get; set; }
}

[ProtoContract]
public sealed class CmdVote : WireRecord, IUserAccountCommand
{
    [ProtoMember(1)] public string Guid { get; set; } = "";
    /// <summary>
    /// Only like and dislike can be expressed. 0 is merely the value of a vote that was not set.
    /// </summary>
    [ProtoMember(2)] public EVoteType VoteType { get; set; }
    [ProtoMember(3)] public string Email { get; set; } = "";
    [ProtoMember(4)] public UserAccount? UserAccount { get; set; }
}

[ProtoContract]
public sealed class RspVote : WireRecord, IErrorCodeResponse
{
    /// <summary>
    /// The new counts are not returned. To show them, query the design again and read its UgcInfo.
    /// </summary>
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
}

/// <summary>
/// Has an ErrorCode but does not implement IErrorCodeResponse, so code that works through that
/// interface does not see this response. The same holds for RspListDefinedNameUgc.
/// </summary>
[ProtoContract]
public sealed class RspListOwnUgc : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public List<UgcInfo> UgcInfos { get; } = [];
}

/// <summary>
/// Carries no account and does not implement IUserAccountCommand, unlike CmdQueryUgc, so the
/// design's name is all that the receiver learns from it.
/// </summary>
[ProtoContract]
public sealed class CmdListDefinedNameUgc : WireRecord
{
    [ProtoMember(1)] public string DefinedName { get; set; } = "";
}

[ProtoContract]
public sealed class RspListDefinedNameUgc : WireRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    /// <summary>
    /// A list, as several designs can have the same DefinedName; their GUIDs and share codes tell
    /// them apart.
    /// </summary>
    [ProtoMember(2)] public List<UgcInfo> UgcInfos { get; } = [];
}
