namespace Vantrel.Engine;

/// <summary>An edge between two corners, given by their numbers. Equality ignores its direction.</summary>
public readonly record struct PolyEdge(int A, int B)
{
    public bool Equals(PolyEdge other) => A == other.A && B == other.B || A == other.B && B == other.A;
    public override int GetHashCode() => HashCode.Combine(Math.Min(A, B), Math.Max(A, B));
}

/// <summary>One polygon of a <see cref="PolyMesh"/>. It stays the same object while its neighbours are cut and moved.</summary>
/// <param name="indexes">Its triangles: three numbers of positions for each, clockwise seen from the front.</param>
public sealed class PolyFace(int[] indexes)
{
    public int[] Indexes { get; internal set; } = indexes;

    /// <summary>Faces with the same number are shaded as one smooth surface. 0 leaves the face flat with hard edges.</summary>
    public int SmoothingGroup { get; set; }

    /// <summary>Index of the face's material in the renderer.</summary>
    public int SubMesh { get; set; }

    /// <summary>How often the texture repeats in a metre.</summary>
    public float UvScale { get; set; } = 1;

    /// <summary>Every corner once, in the order in which the triangles name them.</summary>
    public IEnumerable<int> DistinctIndexes => Indexes.Distinct();

    /// <summary>The first side of each outline of the face. There are several if the face has holes.</summary>
    internal List<HalfEdge> Outlines { get; } = [];

    public PolyFace Copy() => With([.. Indexes]);

    /// <summary>Copies shape and look of another face into this one, which stays the same object, so that selections remain valid.</summary>
    public PolyFace CopyFrom(PolyFace other)
    {
        (Indexes, SmoothingGroup, SubMesh, UvScale) = ([.. other.Indexes], other.SmoothingGroup, other.SubMesh, other.UvScale);
        return this;
    }

    /// <summary>Returns a face with these triangles and the look of this one.</summary>
    internal PolyFace With(int[] indexes) => new(indexes) { SmoothingGroup = SmoothingGroup, SubMesh = SubMesh, UvScale = UvScale };
}
