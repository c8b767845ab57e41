using GServerSharedLibs.Message.Recycle;
using ProtoBuf;

namespace Network.Client;

/// <summary>A mesh that a player has modelled, as it is stored in designs.</summary>
[ProtoContract]
public sealed class PlyformData : PooledRecord
{
    [ProtoMember(1)] public List<Battle.Vector3> Vertices { get; } = [];
    [ProtoMember(2)] public List<Face> Faces { get; } = [];
    [ProtoMember(3)] public List<Battle.Vector2> Uvs { get; } = [];

    public override void OnRecycled(bool isNested)
    {
        // Do not return the vertices and faces to their pools: a mesh can have thousands, more than any pool keeps.
        Vertices.Clear();
        Faces.Clear();
        Uvs.Clear();
        base.OnRecycled(isNested);
    }
}

/// <summary>A polygon of the mesh.</summary>
[ProtoContract]
public sealed class Face : PooledRecord
{
    /// <summary>Vertex indices of the triangles that make up the polygon.</summary>
    [ProtoMember(1)] public int[] Indexes { get; set; } = [];
    [ProtoMember(2)] public int SmoothingGroup { get; set; }
}
