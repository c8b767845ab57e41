using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Pictures of what can be put on maps, for the catalogue, as large as fits.</summary>
public static class ItemPicture
{
    private const int Pixels = 192, Finer = 2, Side = Pixels * Finer;

    private static readonly Vector3 Towards = Vector3.Normalize(new(-0.7f, 0.5f, 1)), Sun = Vector3.Normalize(new(-0.15f, 1, 0.55f));

    /// <summary>Draws a model in the colours of its materials.</summary>
    public static PngTexture Draw(string name, StructureMeshBuilder model)
    {
        Mesh mesh = model.Build(name);
        Vector3 right = Vector3.Normalize(Vector3.Cross(Vector3.UnitY, -Towards)), up = Vector3.Cross(-Towards, right);

        // What lies deep in the ground is not part of the picture.
        Vector3[] seen = [.. mesh.Positions.Select(static at => at with { Y = Max(at.Y, -0.3f) })
            .Select(at => new Vector3(Vector3.Dot(at, right), Vector3.Dot(at, up), Vector3.Dot(at, Towards)))];
        Bounds room = Bounds.Of(seen);
        float scale = Side * 0.94f / Max(room.Size.X, room.Size.Y);
        var colours = new Vector4[Side * Side];
        float[] depths = new float[Side * Side];
        Array.Fill(depths, float.MinValue);
        foreach ((SubMesh part, BuildingMaterial material) in mesh.SubMeshes.Zip(model.Materials))
        {
            for (int i = part.Start; i < part.Start + part.Count; i += 3)
            {
                (int a, int b, int c) = (mesh.Indices[i], mesh.Indices[i + 1], mesh.Indices[i + 2]);
                float light = 0.45f + 0.75f * Max(0, Vector3.Dot(mesh.Normals![a], Sun));
                Fill(a, b, c, material, light);
            }
        }

        return Reduced(name, colours);

        Vector3 InPicture(int corner) => (seen[corner] - room.Center) * scale + new Vector3(Side / 2f, Side / 2f, 0);

        void Fill(int first, int second, int third, BuildingMaterial material, float light)
        {
            Vector3 a = InPicture(first), b = InPicture(second), c = InPicture(third),
                tint = new Vector3(mesh.Colors![first].R, mesh.Colors[first].G, mesh.Colors[first].B) * light;
            Vector2 uv = mesh.Uv![first], uvB = mesh.Uv[second] - uv, uvC = mesh.Uv[third] - uv;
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
                    colours[y * Side + x] = new Vector4(tint * BuildingTextures.ColourAt(material, uv + uvB * u + uvC * v), 1);
                }
            }
        }
    }

    /// <summary>
    /// Draws plants as cards, as the game shows them from afar. The view is from a little above, so that plants behind others are visible too.
    /// </summary>
    public static PngTexture Draw(string name, (PlantShape Card, Vector3 Foot, float Height)[] plants, PlantBillboards cards)
    {
        const float fromAbove = 0.35f, brightness = 2;
        (Vector2 Low, Vector2 High, PlantShape Card)[] seen = [.. plants.OrderByDescending(static plant => plant.Foot.Z).Select(plant =>
        {
            Vector2 foot = new(plant.Foot.X, Max(0, plant.Foot.Y) + plant.Foot.Z * fromAbove), low = Corner(plant.Card, 0), high = Corner(plant.Card, 2);
            return (foot + low * plant.Height, foot + high * plant.Height, plant.Card);
        })];
        Vector2 least = seen.Select(static card => card.Low).Aggregate(Vector2.Min), most = seen.Select(static card => card.High).Aggregate(Vector2.Max);
        float scale = Side * 0.94f / Max(most.X - least.X, most.Y - least.Y);
        var colours = new Vector4[Side * Side];
        for (int i = 0; i < colours.Length; i++)
        {
            Vector2 at = (new Vector2(i % Side + 0.5f, i / Side + 0.5f) - new Vector2(Side / 2f)) / scale + (least + most) / 2;
            foreach ((Vector2 low, Vector2 high, PlantShape card) in seen)
            {
                Vector2 share = (at - low) / (high - low);
                if (share.X is < 0 or >= 1 || share.Y is < 0 or >= 1)
                    continue;

                Vector2 texel = (card.Vertices[0].Uv + (card.Vertices[2].Uv - card.Vertices[0].Uv) * share) * cards.Colours.Width;
                Vector4 colour = cards.Colours[(int)texel.X, (int)texel.Y];
                if (colour.W > 0.5f)
                    colours[i] = new Vector4(colour.AsVector3() * brightness, 1);
            }
        }

        return Reduced(name, colours);

        static Vector2 Corner(PlantShape card, int number) => new(card.Vertices[number].Position.X, card.Vertices[number].Position.Y);
    }

    private static PngTexture Reduced(string name, Vector4[] colours) => PngTexture.Of(name, Picture.Of(Pixels, Pixels, (x, y) =>
    {
        Vector4 sum = Vector4.Zero;
        for (int i = 0; i < Finer * Finer; i++)
            sum += colours[(y * Finer + i / Finer) * Side + x * Finer + i % Finer];
        return Shown(sum.W == 0 ? sum : new Vector4(sum.AsVector3() / sum.W, sum.W / (Finer * Finer)));
    }));

    /// <summary>Converts linear light to the colours of an image file.</summary>
    private static Vector4 Shown(Vector4 light)
    {
        Color color = Color.FromLinear(Vector3.Min(light.AsVector3() * 1.5f, Vector3.One));
        return new Vector4(color.R, color.G, color.B, light.W);
    }
}
