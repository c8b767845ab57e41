/*
 * Defines the chat messages of a battle, as sent by a player and as broadcast. ChatType tells
 * which kind of content a message has, and the optional fields carry it. Text, tactic action and
 * player ID have nullable backing fields, so that "not set" stays distinct from an empty or zero
 * value. The ShouldSerialize methods pass that distinction on to protobuf-net, and the getters
 * hide it by returning a default instead of null.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

public enum EChatReceiver
{
    EChatReceiverUnspecified = 0,
    EChatReceiverAll = 1,
    EChatReceiverTeamMates = 2
}

public enum EChatType
{
    EChatTypeUnspecified = 0,
    EChatTypeText = 1,
    EChatTypePosition = 2,
    EChatTypePopText = 3,
    EChatTypeTacticAction = 4,
    EChatTypeKillInfo = 5
}

/// <summary>Predefined short messages to the team.</summary>
public enum ETacticAction
{
    ETacticActionUnspecified = 0,
    ETacticActionAttack = 1,
    ETacticActionDefence = 2,
    ETacticActionAgree = 3,
    ETacticActionNegative = 4,
    ETacticActionHelp = 5,
    ETacticActionCaptureBase = 6,
    ETacticActionFollowMe = 7,
    ETacticActionAttackAPoint = 8,
    ETacticActionAttackBPoint = 9,
    ETacticActionAttackCPoint = 10,
    ETacticActionAttackDPoint = 11,
    ETacticActionWellDone = 12,
    ETacticActionAttackBwd = 13
}

/// <summary>
/// The field numbers differ from those of RspBroadcastChat: ChatType is 2 here and 1 there. A
/// broadcast must therefore be filled field by field, not read from the bytes of a command. The
/// command names no author.
/// </summary>
[ProtoContract]
public sealed class CmdChat : PooledRecord
{
    private string? _text;
    private ETacticAction? _tacticAction;

    [ProtoMember(1)] public EChatReceiver ChatReceiver { get; set; }
    [ProtoMember(2)] public EChatType ChatType { get; set; }
    [ProtoMember(3)] public string Text { get => _text ?? ""; set => _text = value; }
    [ProtoMember(4)] public Vector3? TargetPosition { get; set; }
    [ProtoMember(5)] public ETacticAction TacticAction { get => _tacticAction.GetValueOrDefault(); set => _tacticAction = value; }

    /// <summary>
    /// Found by protobuf-net through its name, so it must be renamed together with the property.
    /// Setting Text to "" still writes the field; after ResetText it is left out.
    /// </summary>
    public bool ShouldSerializeText() => _text != null;
    public void ResetText() => _text = null;

    /// <summary>
    /// Tests for null, not for 0, so an explicitly set ETacticActionUnspecified is still written.
    /// </summary>
    public bool ShouldSerializeTacticAction() => _tacticAction != null;
    public void ResetTacticAction() => _tacticAction = null;

    public override void OnRecycled(bool isNested)
    {
        // Do not keep the position: the next message may have none.
        TargetPosition = null;
        base.OnRecycled(isNested);
    }
}

/// <summary>
/// Has no receiver field, so the choice between all players and team mates must be applied before
/// this is sent.
/// </summary>
[ProtoContract]
public sealed class RspBroadcastChat : PooledRecord
{
    private string? _text;
    private ETacticAction? _tacticAction;
    private uint? _playerId;

    [ProtoMember(1)] public EChatType ChatType { get; set; }
    [ProtoMember(2)] public string Text { get => _text ?? ""; set => _text = value; }
    [ProtoMember(3)] public Vector3? TargetPosition { get; set; }
    [ProtoMember(4)] public ETacticAction TacticAction { get => _tacticAction.GetValueOrDefault(); set => _tacticAction = value; }
    /// <summary>The author of the message; for a kill, the killer.</summary>
    [ProtoMember(5)] public uint PlayerId { get => _playerId.GetValueOrDefault(); set => _playerId = value; }

    public bool ShouldSerializeText() => _text != null;
    public void ResetText() => _text = null;

    public bool ShouldSerializeTacticAction() => _tacticAction != null;
    public void ResetTacticAction() => _tacticAction = null;

    /// <summary>
    /// An ID of 0 that was set is written, while one never set is left out. The getter returns 0 in
    /// both cases.
    /// </summary>
    public bool ShouldSerializePlayerId() => _playerId != null;
    public void ResetPlayerId() => _playerId = null;

    public override void OnRecycled(bool isNested)
    {
        // Do not keep the position: the next message may have none.
        TargetPosition = null;
        base.OnRecycled(isNested);
    }
}
