namespace Vantrel.ContentBuilder;

/// <summary>Billboards of whole plants, for the distance. They hold colours and normals; the game lights them.</summary>
public sealed class PlantBillboards(FoliagePicture foliage)
{
    public const int Side = 256, Across = 4;

    private const int Rim = 6, Inner = Side - 2 * Rim;

    /// <summary>Self-shadowing of a plant. A card casts no shadow on itself, so its colour has to include it.</summary>
    private const float OwnShadow = 0.8f;

    public Picture Colours { get; } = new(Side * Across, Side * Across, isCutOut: true);
    public Picture Normals { get; } = new(Side * Across, Side * Across);

    /// <summary>Renders a plant from the side.</summary>
    /// <returns>The card that shows the plant.</returns>
    public PlantShape Add(Plant plant, PlantShape shape)
    {
        var corner = new Int2((int)plant % Across * Side + Rim, (int)plant / Across * Side + Rim);
        var size = new Vector2(2 * shape.Vertices.Max(at => Abs(at.Position.X)), shape.Vertices.Max(at => at.Position.Y));
        float[] depths = new float[Inner * Inner];
        Array.Fill(depths, float.MaxValue);
        for (int i = 0; i < shape.Indices.Count; i += 3)
            Draw(shape.Vertices[shape.Indices[i]], shape.Vertices[shape.Indices[i + 1]], shape.Vertices[shape.Indices[i + 2]], corner, size, depths);

        var card = new PlantShape();
        foreach (Vector2 at in new[] { Vector2.Zero, Vector2.UnitX, Vector2.One, Vector2.UnitY })
        {
            Vector2 uv = (new Vector2(corner.X, corner.Y) + at * Inner) / Colours.Width;
            card.Vertices.Add(new PlantVertex(new Vector3((at - new Vector2(0.5f, 0)) * size, 0), -Vector3.UnitZ, uv, Vector3.One));
        }

        card.Indices.AddRange([0, 1, 2, 0, 2, 3]);
        return card;
    }

    private void Draw(PlantVertex a, PlantVertex b, PlantVertex c, Int2 corner, Vector2 size, float[] depths)
    {
        Vector2 PixelOf(PlantVertex at) => (new Vector2(at.Position.X, at.Position.Y) / size + new Vector2(0.5f, 0)) * Inner;
        Vector2 first = PixelOf(a), ab = PixelOf(b) - first, ac = PixelOf(c) - first;
        float space = ab.X * ac.Y - ab.Y * ac.X;
        if (Abs(space) < 1e-4f)
            return;

        Vector2 low = Vector2.Min(first, first + Vector2.Min(ab, ac)), high = Vector2.Max(first, first + Vector2.Max(ab, ac));
        for (int y = Math.Max(0, (int)low.Y); y <= Math.Min(Inner - 1, (int)high.Y); y++)
        {
            for (int x = Math.Max(0, (int)low.X); x <= Math.Min(Inner - 1, (int)high.X); x++)
            {
                Vector2 off = new Vector2(x + 0.5f, y + 0.5f) - first;
                float u = (off.X * ac.Y - off.Y * ac.X) / space, v = (ab.X * off.Y - ab.Y * off.X) / space, rest = 1 - u - v;
                if (u < 0 || v < 0 || rest < 0)
                    continue;
                float depth = a.Position.Z * rest + b.Position.Z * u + c.Position.Z * v;
                Vector4 colour = foliage.At(a.Uv * rest + b.Uv * u + c.Uv * v);
                if (colour.W < 0.5f || depth >= depths[y * Inner + x])
                    continue;

                depths[y * Inner + x] = depth;
                Vector3 normal = Vector3.Normalize(a.Normal * rest + b.Normal * u + c.Normal * v);
                Colours.Set(corner.X + x, corner.Y + y, colour * new Vector4(OwnShadow * (a.Tint * rest + b.Tint * u + c.Tint * v), 1));
                Normals.Set(corner.X + x, corner.Y + y, new Vector4(normal * 0.5f + new Vector3(0.5f), 1));
            }
        }
    }
}
