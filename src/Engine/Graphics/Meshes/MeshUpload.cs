/*
 * Fills the ranges that MeshArena reserved for a mesh. One call of Advance does all the work and
 * marks the resource ready last, which permits drawing. Pack converts the vertices and can also
 * handle just a part of a mesh.
 */
namespace Vantrel.Engine;

/// <summary>Packs a mesh and uploads it in one piece.</summary>
internal sealed class MeshUpload(Mesh mesh, MeshResource resource) : UploadJob
{
    public override int Advance()
    {
        IsDone = true;
        // While the job waited, the mesh may have gone or received another resource; the old
        // ranges must not be written then.
        if (mesh.IsGone || mesh.DeviceData != resource)
            return 0;

        MeshVertex[] vertices = new MeshVertex[mesh.Positions.Length];
        Pack(mesh, 0, vertices);
        resource.Page.Vertices.Write<MeshVertex>(resource.FirstVertex * 32, vertices);
        // Indices are copied unchanged and count from the mesh's own first vertex, so drawing has
        // to add FirstVertex.
        resource.Page.Indices.Write<int>(resource.FirstIndex * sizeof(int), mesh.Indices);
        resource.Page.Skins?.Write<SkinVertex>(resource.FirstVertex * SkinVertex.Bytes, SkinVertex.Of(mesh));
        resource.IsReady = true;
        return vertices.Length * 32 + mesh.Indices.Length * sizeof(int);
    }

    /// <summary>Packs as many vertices as the span has room for.</summary>
    public static void Pack(Mesh mesh, int first, Span<MeshVertex> vertices)
    {
        // An empty attribute gets a default for each vertex; one that is not empty must reach as
        // far as the vertices packed, or indexing throws.
        bool hasNormals = mesh.Normals.Length > 0;
        bool hasTangents = mesh.Tangents.Length > 0;
        bool hasUv = mesh.Uv.Length > 0;
        bool hasColors = mesh.Colors.Length > 0;
        for (int i = 0; i < vertices.Length; i++)
        {
            int at = first + i;
            Vector4 tangent = hasTangents ? mesh.Tangents[at] : default;
            vertices[i] = new MeshVertex
            {
                Position = mesh.Positions[at],
                Normal = MeshVertex.PackDirection(hasNormals ? mesh.Normals[at] : Vector3.UnitY),
                Tangent = MeshVertex.PackDirection(tangent.AsVector3(), tangent.W),
                Uv = hasUv ? mesh.Uv[at] : default,
                Color = hasColors ? MeshVertex.PackColor(mesh.Colors[at]) : uint.MaxValue
            };
        }
    }
}
