namespace Vantrel.ContentBuilder;

/// <summary>
/// A tree or bush one metre high: stems, and cards with twigs on them. The cards are lit as parts of the whole crown, not as
/// the flat things they are.
/// </summary>
public sealed class PlantShape(FoliagePicture picture)
{
    /// <summary>Flat plants throw no shadow on themselves, so it is in their colour.</summary>
    private const float Shadow = 0.72f;

    private readonly record struct Corner(Vector3 Position, Vector3 Normal, Vector2 Uv, float Light);

    private readonly List<Corner> _corners = [];
    private readonly List<int> _indices = [];

    /// <summary>A tapering stem with bark.</summary>
    public void AddStem(Vector3 from, Vector3 to, float radius, float radiusAbove, int sides)
    {
        Vector3 along = Vector3.Normalize(to - from);
        (Vector3 right, Vector3 up) = Poses.Along(along);
        int first = _corners.Count;
        for (int i = 0; i <= sides; i++)
        {
            float angle = i * Tau / sides;
            Vector3 outwards = right * Cos(angle) + up * Sin(angle);
            Vector2 uv = new(i / (float)sides, 0);
            Add(from + outwards * radius, outwards, InArea(FoliagePicture.Bark, uv), 0.8f);
            Add(to + outwards * radiusAbove, outwards, InArea(FoliagePicture.Bark, uv with { Y = 1 }), 0.8f);
        }

        for (int i = 0; i < sides; i++)
        {
            int a = first + i * 2;
            _indices.AddRange([a, a + 2, a + 3, a, a + 3, a + 1]);
        }
    }

    /// <summary>A card seen from both sides.</summary>
    /// <param name="foot">The middle of its lower edge.</param>
    /// <param name="up">From the lower to the upper edge.</param>
    /// <param name="across">From the left to the right edge.</param>
    /// <param name="normalAt">How the crown faces at a place.</param>
    public void AddCard(RectF area, Vector3 foot, Vector3 across, Vector3 up, Func<Vector3, Vector3> normalAt, Func<Vector3, float> lightAt)
    {
        int first = _corners.Count;
        foreach (Vector2 uv in new[] { Vector2.Zero, Vector2.UnitX, Vector2.One, Vector2.UnitY })
        {
            Vector3 place = foot + across * (uv.X - 0.5f) + up * uv.Y;
            Add(place, normalAt(place), InArea(area, uv), lightAt(place));
        }

        _indices.AddRange([first, first + 1, first + 2, first, first + 2, first + 3]);
        _indices.AddRange([first, first + 2, first + 1, first, first + 3, first + 2]);
    }

    /// <summary>The whole plant on two crossed cards, for the distance; its picture is taken of the present shape.</summary>
    public PlantShape Flattened(int kind)
    {
        RectF area = FoliagePicture.WholePlant(kind);
        float half = _corners.Max(corner => new Vector2(corner.Position.X, corner.Position.Z).Length());
        TakePicture(area, half);
        var flat = new PlantShape(picture);
        foreach (Vector3 across in new[] { Vector3.UnitX, Vector3.UnitZ })
            flat.AddCard(area, Vector3.Zero, across * half * 2, Vector3.UnitY, place => Vector3.Normalize(place + new Vector3(0, 0.2f, 0)), _ => 1);
        return flat;
    }

    public Mesh ToMesh(string name) => new([.. _corners.Select(corner => corner.Position)], [.. _indices])
    {
        Name = name,
        Normals = [.. _corners.Select(corner => corner.Normal)],
        Uv = [.. _corners.Select(corner => corner.Uv)],
        Colors = [.. _corners.Select(corner => new Color(corner.Light, corner.Light, corner.Light))]
    };

    private void Add(Vector3 position, Vector3 normal, Vector2 uv, float light) => _corners.Add(new Corner(position, normal, uv, light));

    private static Vector2 InArea(RectF area, Vector2 uv)
    {
        // A little inside, so that filtering does not fetch the neighbour.
        const float rim = 2f / FoliagePicture.Size;
        return new Vector2(area.X + rim + uv.X * (area.Width - 2 * rim), area.Y + rim + uv.Y * (area.Height - 2 * rim));
    }

    /// <summary>Draws the plant from the side, nearest first, without light: that comes when it is drawn in the game.</summary>
    private void TakePicture(RectF area, float half)
    {
        int width = (int)(area.Width * FoliagePicture.Size), height = (int)(area.Height * FoliagePicture.Size);
        var depths = new float[width * height];
        Array.Fill(depths, float.MaxValue);
        for (int i = 0; i < _indices.Count; i += 3)
        {
            Corner a = _corners[_indices[i]], b = _corners[_indices[i + 1]], c = _corners[_indices[i + 2]];
            Vector2 At(Corner corner) => new((corner.Position.X / half * 0.5f + 0.5f) * width, corner.Position.Y * height);
            Vector2 pa = At(a), ab = At(b) - pa, ac = At(c) - pa;
            float space = ab.X * ac.Y - ab.Y * ac.X;
            if (Abs(space) < 1e-4f)
                continue;
            Vector2 low = Vector2.Min(pa, pa + Vector2.Min(ab, ac)), high = Vector2.Max(pa, pa + Vector2.Max(ab, ac));
            for (int y = Math.Max(0, (int)low.Y); y <= Math.Min(height - 1, (int)high.Y); y++)
            {
                for (int x = Math.Max(0, (int)low.X); x <= Math.Min(width - 1, (int)high.X); x++)
                {
                    Vector2 off = new Vector2(x + 0.5f, y + 0.5f) - pa;
                    float u = (off.X * ac.Y - off.Y * ac.X) / space, v = (ab.X * off.Y - ab.Y * off.X) / space;
                    if (u < 0 || v < 0 || u + v > 1)
                        continue;
                    float depth = a.Position.Z * (1 - u - v) + b.Position.Z * u + c.Position.Z * v;
                    Vector4 colour = picture[a.Uv * (1 - u - v) + b.Uv * u + c.Uv * v];
                    if (colour.W < 0.5f || depth >= depths[y * width + x])
                        continue;
                    depths[y * width + x] = depth;
                    float light = Shadow * (a.Light * (1 - u - v) + b.Light * u + c.Light * v);
                    picture.Set(area, new Vector2((x + 0.5f) / width, (y + 0.5f) / height), colour with { X = colour.X * light, Y = colour.Y * light, Z = colour.Z * light });
                }
            }
        }
    }
}
