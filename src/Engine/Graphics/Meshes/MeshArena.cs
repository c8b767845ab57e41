/*
 * Packs meshes into large shared pages, with separate pages for skinned ones; a dynamic mesh gets
 * a page to itself. Find reserves the ranges at once and queues a MeshUpload that fills them
 * later, so a returned resource may not be ready to draw yet. Shared ranges go back to their page
 * when the MeshResource is freed.
 */
namespace Vantrel.Engine;

/// <summary>Allocates GPU memory for meshes and uploads them.</summary>
internal sealed class MeshArena(GraphicsDevice device) : IDisposable
{
    private const int PageVertices = 2 << 20;
    private const int PageIndices = 6 << 20;
    private const int ArrivesFirst = 10;

    /// <summary>Few meshes are skinned, so their pages are smaller by this factor.</summary>
    private const int SkinPageShare = 8;

    private readonly List<GeometryPage> _pages = [];

    /// <summary>Returns the mesh's GPU memory. The first call starts the mesh's upload.</summary>
    public MeshResource Find(Mesh mesh)
    {
        if (mesh.DeviceData is { } known && known.IsFrom(device))
        {
            if (known is { IsReady: true, Rewritten: { HasChanges: true } rewritten })
                rewritten.SendChanges(known);
            return known;
        }

        int vertices = Math.Max(1, mesh.Positions.Length);
        int indices = Math.Max(1, mesh.Indices.Length);
        MeshResource resource = mesh is DynamicMesh changing ? PlaceAlone(changing, vertices, indices) : Place(vertices, indices, mesh.Bones.Length > 0);
        // Set before the job is queued: a repeated Find returns this resource, and the upload
        // compares against it.
        mesh.DeviceData = resource;
        device.Uploads.Add(new MeshUpload(mesh, resource), ArrivesFirst);
        return resource;
    }

    public void Dispose() => _pages.ForEach(static page => page.Dispose());

    /// <summary>Gives a dynamic mesh buffers of its own.</summary>
    private MeshResource PlaceAlone(DynamicMesh mesh, int vertices, int indices)
    {
        // Not added to _pages, so Place cannot put other meshes here; the resource disposes this
        // page, not the arena.
        var page = new GeometryPage(device, vertices, indices, mesh.Name, mesh.Bones.Length > 0);
        page.TryTake(vertices, indices, out int firstVertex, out int firstIndex);
        return new MeshResource(device, page, firstVertex, vertices, firstIndex, indices) { Rewritten = mesh };
    }

    private MeshResource Place(int vertices, int indices, bool hasSkin)
    {
        foreach (GeometryPage page in _pages)
        {
            if (page.Skins is not null == hasSkin && page.TryTake(vertices, indices, out int firstVertex, out int firstIndex))
                return new MeshResource(device, page, firstVertex, vertices, firstIndex, indices);
        }

        int share = hasSkin ? SkinPageShare : 1;
        // An oversized mesh sets the page size itself: 300,000 skinned vertices exceed 2,097,152 /
        // 8 = 262,144, so the page holds 300,000 and the repeated search finds room.
        _pages.Add(new GeometryPage(device, Math.Max(PageVertices / share, vertices), Math.Max(PageIndices / share, indices), $"meshes {_pages.Count}", hasSkin));
        return Place(vertices, indices, hasSkin);
    }
}
