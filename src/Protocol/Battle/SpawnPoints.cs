using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

/// <summary>A spawn point.</summary>
[ProtoContract]
public sealed class Point : WireRecord
{
    [ProtoMember(1)] public Transform? Transform { get; set; }
    [ProtoMember(2)] public List<Lobby.ESpawnPointType> SpawnPointTypes { get; } = [];

    public Point()
    {
    }

    public Point(Transform transform) => Transform = transform;
}

/// <summary>The spawn points of both teams on a map. Servers have no maps, so a player's game sends them.</summary>
[ProtoContract]
public sealed class BattleScenePoint : WireRecord
{
    [ProtoMember(1)] public List<Point> TeamAPoints { get; } = [];
    [ProtoMember(2)] public List<Point> TeamBPoints { get; } = [];
}

[ProtoContract]
public sealed class BattleScene : WireRecord
{
    [ProtoMember(1)] public BattleScenePoint? BattleScenePoint { get; set; }
}

[ProtoContract]
public sealed class RpcCollectBattleScene : WireRecord, INonRecyclableMessage;

[ProtoContract]
public sealed class CmdUploadBattleScene : WireRecord, INonRecyclableMessage
{
    [ProtoMember(1)] public BattleScenePoint? BattleScenePoint { get; set; }
}
