using GServerSharedLibs.Message.Recycle;
using Network.Common;
using ProtoBuf;

namespace Network.Lobby;

[ProtoContract]
public sealed class CmdLogIn : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public AppVerInfo? AppVerInfo { get; set; }
    [ProtoMember(2)] public LogInAccount? LoginLogInAccount { get; set; }
    [ProtoMember(3)] public Region Region { get; set; }
    [ProtoMember(4)] public bool IsOverseaClient { get; set; }
    [ProtoMember(5)] public AvatarInfo? AvatarInfo { get; set; }
    /// <summary>Whether this is an automatic login after a lost connection. It does not log out the same player on another device.</summary>
    [ProtoMember(6)] public bool IsReturning { get; set; }
}

[ProtoContract]
public sealed class LogInAccount : WireRecord
{
    /// <summary>Digest by which the lobby recognizes guests.</summary>
    [ProtoMember(1)] public string DeviceUid { get; set; } = "";
    [ProtoMember(2)] public string DeviceMeta { get; set; } = "";
    [ProtoMember(3)] public string Email { get; set; } = "";
    [ProtoMember(4), Hidden] public string Password { get; set; } = "";
    /// <summary>Ticket for a single login.</summary>
    [ProtoMember(5), Hidden] public string AccessToken { get; set; } = "";
}

[ProtoContract]
public sealed class RspLogIn : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public UserProfile? UserProfile { get; set; }
    /// <summary>Names of the optional features that this lobby supports.</summary>
    [ProtoMember(3)] public List<string> EnableLobbyFeatures { get; } = [];
}

[ProtoContract]
public sealed class UserProfile : WireRecord
{
    [ProtoMember(1)] public bool IsLogIn { get; set; }
    [ProtoMember(2)] public string NickName { get; set; } = "";
}

/// <summary>The player's avatar has changed.</summary>
[ProtoContract]
public sealed class CmdRefreshAvatar : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public AvatarInfo? AvatarInfo { get; set; }
}
