using ProtoBuf;
using Vantrel.Engine;

namespace Network.Client;

/// <summary>A mesh that a player has modelled, as designs hold it.</summary>
[ProtoContract]
public sealed class PlyformData : WireRecord
{
    [ProtoMember(1)] public List<Battle.Vector3> Vertices { get; } = [];
    [ProtoMember(2)] public List<Face> Faces { get; } = [];
}

/// <summary>One of its polygons.</summary>
[ProtoContract]
public sealed class Face : WireRecord
{
    /// <summary>The corners of its triangles.</summary>
    [ProtoMember(1)] public int[] Indexes { get; set; } = [];
    [ProtoMember(2)] public int SmoothingGroup { get; set; }
}
