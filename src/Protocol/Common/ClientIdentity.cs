/*
 * Describes who connects and with which software: versions, account and avatar, each a flat
 * protobuf contract without logic or checks. Member numbers identify the fields between client and
 * server, so both sides must agree on them. Strings start out empty, so an absent one reads as
 * empty and not as null.
 */
using ProtoBuf;

namespace Network.Common;

/// <summary>Versions of the client and its protocols.</summary>
[ProtoContract]
public sealed class AppVerInfo : WireRecord
{
    [ProtoMember(1)] public int BattleLibVersion { get; set; }
    [ProtoMember(2)] public int LobbyLibVersion { get; set; }
    /// <summary>
    /// Text, unlike the other versions, so an ordinal comparison would put "1.10" before "1.9".
    /// </summary>
    [ProtoMember(3)] public string AppVersion { get; set; } = "";
    [ProtoMember(4)] public int AuthVersion { get; set; }
}

/// <summary>A player's identity. From a client, it is only a claim.</summary>
[ProtoContract]
public sealed class AccountInfo : WireRecord
{
    [ProtoMember(1)] public string DeviceUid { get; set; } = "";
    [ProtoMember(2)] public string Email { get; set; } = "";
    [ProtoMember(3)] public string NickName { get; set; } = "";
    /// <summary>Whether the player is a bot. Not used.</summary>
    [ProtoMember(4)] public bool IsRobot { get; set; }
    [ProtoMember(5), Hidden] public string AccessToken { get; set; } = "";
}

/// <summary>
/// Contains no account or device ID, so whatever carries it must also say whose avatar it is.
/// </summary>
[ProtoContract]
public sealed class AvatarInfo : WireRecord
{
    [ProtoMember(1)] public string Avatar { get; set; } = "";
    [ProtoMember(2)] public int AvatarSkinIndex { get; set; }
    [ProtoMember(3)] public string AvatarFrame { get; set; } = "";
    [ProtoMember(4)] public string AvatarBackground { get; set; } = "";
    [ProtoMember(5)] public string AvatarTitle { get; set; } = "";
    [ProtoMember(6)] public string Motto { get; set; } = "";
    [ProtoMember(7)] public string NationFlag { get; set; } = "";
}
