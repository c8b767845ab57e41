namespace Vantrel.Engine;

/// <summary>Packs a mesh and sends it in one piece.</summary>
internal sealed class MeshUpload(Mesh mesh, MeshResource resource) : UploadJob
{
    public override int Advance()
    {
        IsDone = true;
        if (mesh.IsGone || mesh.DeviceData != resource)
            return 0;

        MeshVertex[] vertices = Pack(mesh);
        resource.Page.Vertices.Write<MeshVertex>(resource.FirstVertex * 32, vertices);
        resource.Page.Indices.Write<int>(resource.FirstIndex * sizeof(int), mesh.Indices);
        resource.IsReady = true;
        return vertices.Length * 32 + mesh.Indices.Length * sizeof(int);
    }

    private static MeshVertex[] Pack(Mesh mesh)
    {
        var vertices = new MeshVertex[mesh.Positions.Length];
        bool hasNormals = mesh.Normals.Length > 0;
        bool hasTangents = mesh.Tangents.Length > 0;
        bool hasUv = mesh.Uv.Length > 0;
        bool hasColors = mesh.Colors.Length > 0;
        for (int i = 0; i < vertices.Length; i++)
        {
            Vector4 tangent = hasTangents ? mesh.Tangents[i] : default;
            vertices[i] = new MeshVertex
            {
                Position = mesh.Positions[i],
                Normal = MeshVertex.PackDirection(hasNormals ? mesh.Normals[i] : Vector3.UnitY),
                Tangent = MeshVertex.PackDirection(tangent.AsVector3(), tangent.W),
                Uv = hasUv ? mesh.Uv[i] : default,
                Color = hasColors ? MeshVertex.PackColor(mesh.Colors[i]) : uint.MaxValue
            };
        }

        return vertices;
    }
}
