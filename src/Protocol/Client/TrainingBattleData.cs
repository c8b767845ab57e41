/*
 * Records a battle as a tree: the battle holds one session per recorded vehicle, and a session
 * pairs the vehicle's description with its frames over time. The map's GUID and version say which
 * terrain the positions belong to. These are plain protobuf contracts, so the order of frames is
 * just the order in which they were added.
 */
using ProtoBuf;

namespace Network.Client;

/// <summary>How vehicles were driven in a battle, for bots to learn from.</summary>
[ProtoContract]
public sealed class TrainingBattleData : WireRecord
{
    [ProtoMember(1)] public string MapGuid { get; set; } = "";
    [ProtoMember(2)] public uint MapVersion { get; set; }
    [ProtoMember(3)] public string GameMode { get; set; } = "";
    [ProtoMember(4)] public float Duration { get; set; }
    [ProtoMember(5)] public List<TrainingVehicleSession> Sessions { get; } = [];
}

[ProtoContract]
public sealed class TrainingVehicleSession : WireRecord
{
    /// <summary>
    /// Null if the data lacks it; the frames then cannot be tied to a vehicle.
    /// </summary>
    [ProtoMember(1)] public TrainingVehicleEntry? Entry { get; set; }
    [ProtoMember(2)] public List<TrainingVehicleFrame> Frames { get; } = [];
}

[ProtoContract]
public sealed class TrainingVehicleEntry : WireRecord
{
    [ProtoMember(1)] public uint Id { get; set; }
    [ProtoMember(2)] public string Guid { get; set; } = "";
    [ProtoMember(3)] public uint Type { get; set; }
    [ProtoMember(4)] public Battle.ETeam Team { get; set; }
    [ProtoMember(5)] public bool Bot { get; set; }
    /// <summary>Radius of the vehicle for pathfinding, in metres.</summary>
    [ProtoMember(6)] public float Radius { get; set; }
}

/// <summary>
/// Position and Rotation are null if absent, but absent numbers read as 0, so a missing speed looks
/// like a vehicle standing still.
/// </summary>
[ProtoContract]
public sealed class TrainingVehicleFrame : WireRecord
{
    [ProtoMember(1)] public float Time { get; set; }
    [ProtoMember(2)] public Battle.Vector3? Position { get; set; }
    [ProtoMember(3)] public Battle.Quaternion? Rotation { get; set; }
    [ProtoMember(4)] public float Speed { get; set; }
    [ProtoMember(5)] public float Accel { get; set; }
    [ProtoMember(6)] public float Steer { get; set; }
}
