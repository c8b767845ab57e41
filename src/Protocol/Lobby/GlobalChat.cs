/*
 * Defines the messages for joining, leaving and using the global chat, and the records that
 * describe a link's target. A line goes out as CmdGlobalChat and is delivered as RspGlobalChat,
 * which adds a line number and details of the sender. Some members keep a nullable backing field,
 * so that protobuf-net can tell a value that was never set from one set to its default, through
 * the ShouldSerialize and Reset methods.
 */
using GServerSharedLibs.Message.Recycle;
using Network.Common;
using ProtoBuf;

namespace Network.Lobby;

public enum EChatOperateType
{
    EChatOperateTypeUnspecified = 0,
    EChatOperateTypeJoin = 1,
    EChatOperateTypeLeave = 2
}

public enum EGlobalChatType
{
    EGlobalChatTypeUnspecified = 0,
    EGlobalChatTypeText = 1,
    EGlobalChatTypeMagicLink = 2
}

/// <summary>The target of a link in the chat.</summary>
public enum EMagicLinkType
{
    EMagicLinkTypeUnspecified = 0,
    EMagicLinkTypeRoom = 1,
    EMagicLinkTypeShareCode = 2
}

[ProtoContract]
public sealed class CmdOperateGlobalChat : PooledRecord
{
    [ProtoMember(1)] public EChatOperateType OperateType { get; set; }
    /// <summary>Number of the last line that the player has.</summary>
    [ProtoMember(2)] public int LastRecUid { get; set; }
}

[ProtoContract]
public sealed class RspOperateGlobalChat : PooledRecord
{
    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    [ProtoMember(2)] public EChatOperateType OperateType { get; set; }
}

[ProtoContract]
public sealed class CmdGlobalChat : PooledRecord
{
    /// <summary>
    /// Null means not set, which the property hides by returning an empty string. After Text = "",
    /// ShouldSerializeText returns true and the empty field is written; while this is null, the
    /// field is left out.
    /// </summary>
    private string? _text;
    private EMagicLinkType? _magicLinkType;

    [ProtoMember(1)] public EGlobalChatType ChatType { get; set; }
    [ProtoMember(2)] public string Text { get => _text ?? ""; set => _text = value; }
    [ProtoMember(3)] public EMagicLinkType MagicLinkType { get => _magicLinkType.GetValueOrDefault(); set => _magicLinkType = value; }
    /// <summary>The target of the link: a serialized record, whose class depends on the type of the link.</summary>
    [ProtoMember(4)] public byte[]? MagicLinkContent { get; set; }

    /// <summary>
    /// protobuf-net finds this method by its name, ShouldSerialize plus the property's name, so
    /// renaming only one of the two silently ends the check.
    /// </summary>
    public bool ShouldSerializeText() => _text != null;
    public void ResetText() => _text = null;

    public bool ShouldSerializeMagicLinkType() => _magicLinkType != null;
    /// <summary>
    /// Goes back to not set, which assigning EMagicLinkTypeUnspecified would not do: that stores 0,
    /// and the field would still be written.
    /// </summary>
    public void ResetMagicLinkType() => _magicLinkType = null;
}

[ProtoContract]
public sealed class RspGlobalChat : PooledRecord
{
    private string? _text;
    private EMagicLinkType? _magicLinkType;
    private string? _senderAvatar;
    /// <summary>
    /// Nullable because 0 is a value that can be sent: setting 0 writes the field, while null omits
    /// it, though the property reads 0 in both cases.
    /// </summary>
    private int? _senderAvatarSkinIndex;
    private string? _nationFlag;

    [ProtoMember(1)] public ErrorCode ErrorCode { get; set; }
    /// <summary>Number of the line in the channel.</summary>
    [ProtoMember(2)] public int Uid { get; set; }
    [ProtoMember(3)] public string SenderNickName { get; set; } = "";
    /// <summary>
    /// Numbers differ from those of CmdGlobalChat, where the chat type is 1 and the text 2, so copy
    /// a line member by member, not as serialized bytes.
    /// </summary>
    [ProtoMember(5)] public EGlobalChatType ChatType { get; set; }
    [ProtoMember(6)] public string Text { get => _text ?? ""; set => _text = value; }
    [ProtoMember(7)] public EMagicLinkType MagicLinkType { get => _magicLinkType.GetValueOrDefault(); set => _magicLinkType = value; }
    [ProtoMember(8)] public byte[]? MagicLinkContent { get; set; }
    [ProtoMember(9)] public string SenderAvatar { get => _senderAvatar ?? ""; set => _senderAvatar = value; }
    [ProtoMember(10)] public int SenderAvatarSkinIndex { get => _senderAvatarSkinIndex.GetValueOrDefault(); set => _senderAvatarSkinIndex = value; }
    [ProtoMember(11)] public string NationFlag { get => _nationFlag ?? ""; set => _nationFlag = value; }

    public bool ShouldSerializeText() => _text != null;
    public void ResetText() => _text = null;

    public bool ShouldSerializeMagicLinkType() => _magicLinkType != null;
    public void ResetMagicLinkType() => _magicLinkType = null;

    public bool ShouldSerializeSenderAvatar() => _senderAvatar != null;
    public void ResetSenderAvatar() => _senderAvatar = null;

    public bool ShouldSerializeSenderAvatarSkinIndex() => _senderAvatarSkinIndex != null;
    public void ResetSenderAvatarSkinIndex() => _senderAvatarSkinIndex = null;

    public bool ShouldSerializeNationFlag() => _nationFlag != null;
    public void ResetNationFlag() => _nationFlag = null;
}

[ProtoContract]
public sealed class RoomMagicLinkContent : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public uint RoomUid { get; set; }
    [ProtoMember(2)] public RoomMiscInfo? RoomMiscInfo { get; set; }
}

[ProtoContract]
public sealed class ShareCodeMagicLinkContent : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public string ShareCode { get; set; } = "";
}
