/*
 * Describes capture zones in two ways: the fixed layout of a map and the changing state of a zone
 * during battle. The layout holds zones, their spawn places and the links between them. Zones
 * refer to each other by name, not by index, so a state or a link is matched to its zone through
 * PointName. Changes travel as a complete CaptureZoneState, which Set copies into a kept record.
 */
using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Battle;

public enum ECaptureStage
{
    ECaptureStageUnspecified = 0,
    /// <summary>
    /// Differs from 0, which a reader gets when the field is absent, so an explicit "no capture"
    /// can be told from missing data.
    /// </summary>
    ECaptureStageNone = 1,
    ECaptureStageCapturing = 2,
    ECaptureStageOwn = 3
}

[ProtoContract]
public sealed class CaptureZoneState : PooledRecord
{
    /// <summary>The <see cref="ZoneCapturePoint.PointName"/> of the zone.</summary>
    [ProtoMember(1)] public string ZoneName { get; set; } = "";
    [ProtoMember(2)] public float Progress { get; set; }
    [ProtoMember(3)] public ETeam CapturingTeam { get; set; }
    [ProtoMember(4)] public ECaptureStage CaptureStage { get; set; }

    /// <summary>
    /// Overwrites the name along with the rest, so the caller must already have picked the record
    /// of the same zone. Copying lets the received pooled record be reused without changing the
    /// kept one.
    /// </summary>
    public void Set(CaptureZoneState other) => (ZoneName, Progress, CapturingTeam, CaptureStage) =
        (other.ZoneName, other.Progress, other.CapturingTeam, other.CaptureStage);
}

[ProtoContract]
public sealed class RspBroadcastCaptureZoneState : PooledRecord
{
    [ProtoMember(1)] public CaptureZoneState? CaptureZoneState { get; set; }
}

/// <summary>The zone where the player wants their next vehicle.</summary>
[ProtoContract]
public sealed class CmdPlayerPickCaptureZone : PooledRecord
{
    [ProtoMember(1)] public string ZoneName { get; set; } = "";
}

/// <summary>The capture zones of a map, as part of a room's description.</summary>
[ProtoContract]
public sealed class CaptureZoneConfig : WireRecord
{
    [ProtoMember(1)] public string ConfigGuid { get; set; } = "";
    [ProtoMember(2)] public List<CaptureZone> CaptureZones { get; } = [];
    [ProtoMember(3)] public List<ZoneChain> ZoneChains { get; } = [];
}

[ProtoContract]
public sealed class CaptureZone : WireRecord
{
    [ProtoMember(1)] public ZoneCapturePoint? ZoneCapturePoint { get; set; }
    [ProtoMember(2)] public List<Transform> SpawnTransforms { get; } = [];
}

[ProtoContract]
public sealed class ZoneCapturePoint : WireRecord
{
    [ProtoMember(1)] public ETeam DefaultOwner { get; set; }
    [ProtoMember(2)] public string PointName { get; set; } = "";
    [ProtoMember(3)] public Vector3? Position { get; set; }
    [ProtoMember(4)] public float Radius { get; set; }
}

/// <summary>A link between two zones: a side that owns the first can capture the second.</summary>
[ProtoContract]
public sealed class ZoneChain : WireRecord
{
    /// <summary>
    /// Must equal the PointName of a zone, as must ToZone. The order matters: from "A" to "B" lets
    /// the owner of A capture B, and says nothing about the opposite way.
    /// </summary>
    [ProtoMember(1)] public string FromZone { get; set; } = "";
    [ProtoMember(2)] public string ToZone { get; set; } = "";
}
