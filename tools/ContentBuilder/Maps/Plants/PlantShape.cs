namespace Vantrel.ContentBuilder;

/// <param name="Normal">On a card of twigs, the normal of the crown.</param>
/// <param name="Tint">The plant's own hue, and how much light reaches this depth.</param>
public readonly record struct PlantVertex(Vector3 Position, Vector3 Normal, Vector2 Uv, Vector3 Tint);

/// <summary>A plant one metre high, made of stems and cards that are seen from both sides.</summary>
public sealed class PlantShape
{
    public List<PlantVertex> Vertices { get; } = [];
    public List<int> Indices { get; } = [];

    /// <summary>A stem along some points that tapers from the first to the last.</summary>
    public void AddStem(ReadOnlySpan<Vector3> path, float radius, float radiusAbove, int sides, bool isBirch = false)
    {
        (Vector3 right, Vector3 up) = Matrices.Along(Vector3.Normalize(path[^1] - path[0]));
        for (int ring = 0; ring < path.Length; ring++)
        {
            float share = ring / (path.Length - 1f), thickness = float.Lerp(radius, radiusAbove, Sqrt(share));
            for (int i = 0; i <= sides; i++)
            {
                Vector3 outwards = right * Cos(i * Tau / sides) + up * Sin(i * Tau / sides);
                Vector2 uv = FoliagePicture.UvOf(Foliage.Bark, new Vector2((isBirch ? 0.55f : 0) + 0.45f * i / sides, ring % 2));
                int at = Vertices.Count, below = at - sides - 1;
                Vertices.Add(new PlantVertex(path[ring] + outwards * thickness, outwards, uv, new Vector3(0.85f - 0.35f * share)));
                if (ring > 0 && i > 0)
                    Indices.AddRange([below - 1, below, at, below - 1, at, at - 1]);
            }
        }
    }

    /// <param name="foot">The middle of the card's lower edge.</param>
    /// <param name="across">From the left to the right edge.</param>
    /// <param name="up">From the lower to the upper edge.</param>
    /// <param name="lookAt">Normal and tint at a position.</param>
    public void AddCard(Foliage foliage, Vector3 foot, Vector3 across, Vector3 up, Func<Vector3, (Vector3 Normal, Vector3 Tint)> lookAt)
    {
        int first = Vertices.Count;
        foreach (Vector2 uv in new[] { Vector2.Zero, Vector2.UnitX, Vector2.One, Vector2.UnitY })
        {
            Vector3 place = foot + across * (uv.X - 0.5f) + up * uv.Y;
            (Vector3 normal, Vector3 tint) = lookAt(place);
            Vertices.Add(new PlantVertex(place, Vector3.Normalize(normal), FoliagePicture.UvOf(foliage, uv), tint));
        }

        Indices.AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
    }

    public void Add(PlantShape other, Matrix4x4 pose)
    {
        Indices.AddRange(other.Indices.Select(index => index + Vertices.Count));
        Vertices.AddRange(other.Vertices.Select(corner => corner with
        {
            Position = Vector3.Transform(corner.Position, pose),
            Normal = Vector3.Normalize(Vector3.TransformNormal(corner.Normal, pose))
        }));
    }

    public Mesh ToMesh(string name) => new([.. Vertices.Select(corner => corner.Position)], [.. Indices])
    {
        Name = name,
        Normals = [.. Vertices.Select(corner => corner.Normal)],
        Uv = [.. Vertices.Select(corner => corner.Uv)],
        Colors = [.. Vertices.Select(corner => new Color(corner.Tint.X, corner.Tint.Y, corner.Tint.Z))]
    };
}
