using System.Runtime.InteropServices;

namespace Vantrel.Core;

// Ammo racks. Only the groups of shells that are left are shown and can be hit. The mesh is cut into these groups once.
public sealed partial class InternalModule
{
    /// <summary>Margin of a box around the shells, in metres.</summary>
    private const float BoxMargin = 0.1f;

    private static readonly List<int> Triangles = [];
    private Mesh? _shownShells;

    /// <summary>Puts a box around the whole rack.</summary>
    public void AddNewBound()
    {
        if (Object.Get<MeshRenderer>() is not { } renderer)
            return;

        bounds.Add(BoundsUtil.WorldBoundsToLocal(renderer.Bounds.Grown(BoxMargin), Transform));
        isLocalBounds = true;
    }

    /// <summary>Cuts the mesh into groups: a triangle belongs to every box that contains one of its corners.</summary>
    public void CrateAmmoCache()
    {
        separateMeshCache = [];
        ammoSharedVerts = [];
        if (Object.Get<MeshRenderer>()?.Mesh is not { } mesh || bounds.Count == 0)
            return;

        if (bounds.Count == 1)
        {
            ammoSharedVerts = mesh.Positions;
            separateMeshCache.Add(new SeparateMeshCache { triangles = mesh.Indices });
            return;
        }

        var numbers = new Dictionary<Vector3, int>();
        foreach (Vector3 position in mesh.Positions)
            numbers.TryAdd(position, numbers.Count);
        ammoSharedVerts = [.. numbers.Keys];

        Vector3[] places = [.. mesh.Positions.Select(Transform.ToWorld)];
        foreach (Bounds box in bounds)
        {
            // Use a new list, not a static one: the content builder cuts several racks in parallel.
            var triangles = new List<int>();
            Bounds around = BoundsUtil.LocalBoundsToWorld(box, Transform);
            for (int i = 0; i < mesh.Indices.Length; i += 3)
            {
                ReadOnlySpan<int> corners = mesh.Indices.AsSpan(i, 3);
                if (!around.Contains(places[corners[0]]) && !around.Contains(places[corners[1]]) && !around.Contains(places[corners[2]]))
                    continue;

                foreach (int corner in corners)
                    triangles.Add(numbers[mesh.Positions[corner]]);
            }

            separateMeshCache.Add(new SeparateMeshCache { triangles = [.. triangles] });
        }
    }

    /// <summary>Converts the groups of older packages, which have vertices of their own, to shared vertices.</summary>
    internal void ShareCorners()
    {
        if (ammoSharedVerts.Length > 0 || !separateMeshCache.Exists(static group => group.verts.Length > 0))
            return;

        var numbers = new Dictionary<Vector3, int>();
        separateMeshCache = [.. separateMeshCache.Select(group => new SeparateMeshCache { triangles = [.. group.triangles.Select(corner => NumberOf(group.verts[corner]))] })];
        ammoSharedVerts = [.. numbers.Keys];

        int NumberOf(Vector3 corner)
        {
            numbers.TryAdd(corner, numbers.Count);
            return numbers[corner];
        }
    }

    /// <summary>Shows the first groups, and lets shells pass where the others were.</summary>
    internal void ShowShellGroups(int count)
    {
        Triangles.Clear();
        foreach (SeparateMeshCache group in CollectionsMarshal.AsSpan(separateMeshCache)[..Math.Clamp(count, 0, separateMeshCache.Count)])
            Triangles.AddRange(group.triangles);

        // The old mesh is not disposed of: a damage replay may still show it.
        _shownShells = Triangles.Count > 0 ? new Mesh(ammoSharedVerts, [.. Triangles]) { Name = "AmmoRackDynamicMesh", Normals = MeshNormals.Smooth(ammoSharedVerts, CollectionsMarshal.AsSpan(Triangles)) } : null;
        if (Object.Get<MeshRenderer>() is { } renderer)
            renderer.Mesh = _shownShells;
        if (IsVisualOnly)
            return;

        if (Object.Get<MeshCollider>() is { } collider)
            collider.Mesh = _shownShells;
        else if (_shownShells is not null)
            Register(Object.Add<MeshCollider>(added => added.Mesh = _shownShells));
    }
}
