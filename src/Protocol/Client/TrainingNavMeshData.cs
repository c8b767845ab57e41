/*
 * Carries a map's drivable surface as triangles with a bounding box, which is stored as given and
 * not recomputed when triangles change.
 */
using ProtoBuf;

namespace Network.Client;

/// <summary>Where vehicles can drive on a map.</summary>
[ProtoContract]
public sealed class TrainingNavMeshData : WireRecord
{
    [ProtoMember(1)] public List<TrainingNavMeshTriangle> Triangles { get; } = [];
    [ProtoMember(2)] public Battle.Vector3? BoundsMin { get; set; }
    [ProtoMember(3)] public Battle.Vector3? BoundsMax { get; set; }
}

/// <summary>
/// Holds its corners itself instead of indices, so neighbours repeat shared ones: two triangles
/// with a common edge store six corners for four points.
/// </summary>
[ProtoContract]
public sealed class TrainingNavMeshTriangle : WireRecord
{
    [ProtoMember(1)] public Battle.Vector3? V0 { get; set; }
    [ProtoMember(2)] public Battle.Vector3? V1 { get; set; }
    [ProtoMember(3)] public Battle.Vector3? V2 { get; set; }
    [ProtoMember(4)] public int Area { get; set; }
}
