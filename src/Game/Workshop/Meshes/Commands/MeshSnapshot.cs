namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>The state of a mesh at one time, for undo.</summary>
internal sealed class MeshSnapshot(PolyMesh mesh)
{
    private readonly Vector3[] _positions = [.. mesh.Positions];
    private readonly PolyFace[] _faces = [.. mesh.Faces.Select(static face => face.Copy())];

    /// <summary>The original face objects. Undo restores them, so that the selection stays valid.</summary>
    private readonly PolyFace[] _originals = [.. mesh.Faces];

    /// <summary>Creates a new mesh with this state, which the caller may change.</summary>
    public PolyMesh ToMesh() => new(_positions, _faces.Select(static face => face.Copy()));

    public bool ContentEquals(MeshSnapshot other) => _positions.AsSpan().SequenceEqual(other._positions) && _faces.Length == other._faces.Length && _faces.Zip(other._faces).All(static pair =>
        (pair.First.SmoothingGroup, pair.First.SubMesh, pair.First.UvScale) == (pair.Second.SmoothingGroup, pair.Second.SubMesh, pair.Second.UvScale) &&
        pair.First.Indexes.AsSpan().SequenceEqual(pair.Second.Indexes));

    public void ApplyTo(PlyformMesh target) => target.Rebuild(_positions, _originals.Zip(_faces, static (original, face) => original.CopyFrom(face)));
}
