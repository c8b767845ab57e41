/*
 * Wraps a lobby room, which may be null, for protobuf.
 */
using ProtoBuf;

namespace Network.Robot;

[ProtoContract]
public sealed class RobotData : WireRecord
{
    [ProtoMember(1)] public Lobby.OneRoom? RoomInfo { get; set; }
}
