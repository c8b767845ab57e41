using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Pictures of what can be put on maps, for the catalogue: all from the same side, and as large as fits.</summary>
public static class ItemPicture
{
    private const int Pixels = 192, Finer = 2, Side = Pixels * Finer;

    private static readonly Vector3 Towards = Vector3.Normalize(new(-0.7f, 0.5f, 1)), Sun = Vector3.Normalize(new(-0.15f, 1, 0.55f));

    /// <summary>Draws a model in the colours of what it is built of.</summary>
    public static DrawnPicture Draw(string name, Mason model)
    {
        Mesh mesh = model.Build(name);
        Vector3 right = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, -Towards)), up = Vector3.Cross(-Towards, right);
        Vector3[] seen = [.. mesh.Positions.Select(at => new Vector3(Vector3.Dot(at, right), Vector3.Dot(at, up), Vector3.Dot(at, Towards)))];

        // What lies in the ground is not part of the picture.
        Bounds room = Bounds.Of([.. seen.Where((_, i) => mesh.Positions[i].Y > -0.3f)]);
        float scale = Side * 0.94f / Max(room.Size.X, room.Size.Y);
        var colours = new Vector4[Side * Side];
        float[] depths = new float[Side * Side];
        Array.Fill(depths, float.MinValue);
        foreach ((SubMesh part, Stuff stuff) in mesh.SubMeshes.Zip(model.Stuffs))
        {
            Vector3 colour = StuffPictures.Typical(stuff);
            for (int i = part.Start; i < part.Start + part.Count; i += 3)
            {
                (int a, int b, int c) = (mesh.Indices[i], mesh.Indices[i + 1], mesh.Indices[i + 2]);
                float light = 0.45f + 0.75f * Max(0, Vector3.Dot(mesh.Normals![a], Sun));
                Fill(InPicture(a), InPicture(b), InPicture(c), new Vector3(mesh.Colors![a].R, mesh.Colors[a].G, mesh.Colors[a].B) * colour * light);
            }
        }

        return Reduced(name, colours);

        Vector3 InPicture(int corner) => (seen[corner] - room.Center) * scale + new Vector3(Side / 2f, Side / 2f, 0);

        void Fill(Vector3 a, Vector3 b, Vector3 c, Vector3 colour)
        {
            Vector2 ab = new(b.X - a.X, b.Y - a.Y), ac = new(c.X - a.X, c.Y - a.Y);
            float space = ab.X * ac.Y - ab.Y * ac.X;
            if (Abs(space) < 1e-5f)
                return;

            Vector3 low = Vector3.Min(a, Vector3.Min(b, c)), high = Vector3.Max(a, Vector3.Max(b, c));
            for (int y = Math.Max(0, (int)low.Y); y <= Math.Min(Side - 1, (int)high.Y); y++)
            {
                for (int x = Math.Max(0, (int)low.X); x <= Math.Min(Side - 1, (int)high.X); x++)
                {
                    Vector2 off = new(x + 0.5f - a.X, y + 0.5f - a.Y);
                    float u = (off.X * ac.Y - off.Y * ac.X) / space, v = (ab.X * off.Y - ab.Y * off.X) / space, depth = a.Z + u * (b.Z - a.Z) + v * (c.Z - a.Z);
                    if (u < 0 || v < 0 || u + v > 1 || depth <= depths[y * Side + x])
                        continue;

                    depths[y * Side + x] = depth;
                    colours[y * Side + x] = new Vector4(colour, 1);
                }
            }
        }
    }

    /// <summary>The side view that distant plants are shown with.</summary>
    public static DrawnPicture Draw(Plant plant, PlantCards cards)
    {
        const int card = PlantCards.Side;
        (int left, int bottom) = ((int)plant % PlantCards.Across * card, (int)plant / PlantCards.Across * card);
        return DrawnPicture.Of($"{plant}", Picture.Of(Pixels, Pixels, (x, y) => Shown(cards.Colours[left + x * card / Pixels, bottom + y * card / Pixels] * new Vector4(2, 2, 2, 1))));
    }

    private static DrawnPicture Reduced(string name, Vector4[] colours) => DrawnPicture.Of(name, Picture.Of(Pixels, Pixels, (x, y) =>
    {
        Vector4 sum = Vector4.Zero;
        for (int i = 0; i < Finer * Finer; i++)
            sum += colours[(y * Finer + i / Finer) * Side + x * Finer + i % Finer];
        return Shown(sum.W == 0 ? sum : new Vector4(sum.AsVector3() / sum.W, sum.W / (Finer * Finer)));
    }));

    /// <summary>From linear light to what pictures hold.</summary>
    private static Vector4 Shown(Vector4 light)
    {
        Color color = Color.FromLinear(Vector3.Min(light.AsVector3() * 1.5f, Vector3.One));
        return new Vector4(color.R, color.G, color.B, light.W);
    }
}
