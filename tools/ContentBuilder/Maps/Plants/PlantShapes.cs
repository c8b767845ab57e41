namespace Vantrel.ContentBuilder;

/// <param name="Levels">From near to far; the last one is flat.</param>
/// <param name="TrunkRadius">For a plant one metre high.</param>
public sealed record PlantModel(string Name, Mesh[] Levels, float TrunkRadius);

/// <summary>The plants of the temperate zone.</summary>
public static class PlantShapes
{
    private static readonly int[] OakCards = [64, 30], BushCards = [26, 12], FirTiers = [13, 8], BirchCards = [52, 24];

    public static (IReadOnlyList<PlantModel> Plants, Picture Picture) Build()
    {
        var picture = new FoliagePicture();
        PlantModel[] plants =
        [
            Model("fir", 0, 0.018f, level => Fir(picture, level)),
            Model("oak", 1, 0.03f, level => Crown(picture, level, OakCards, new Vector3(0, 0.63f, 0), new Vector3(0.36f, 0.36f, 0.36f), 0.028f, 0.27f)),
            Model("birch", 2, 0.014f, level => Crown(picture, level, BirchCards, new Vector3(0, 0.6f, 0), new Vector3(0.2f, 0.39f, 0.2f), 0.014f, 0.2f)),
            Model("bush", 3, 0, level => Crown(picture, level, BushCards, new Vector3(0, 0.48f, 0), new Vector3(0.6f, 0.5f, 0.6f), 0.01f, 0.5f))
        ];
        return (plants, picture.ToPicture());
    }

    private static PlantModel Model(string name, int kind, float trunkRadius, Func<int, PlantShape> build)
    {
        PlantShape full = build(0);
        Mesh[] levels = [full.ToMesh(name), build(1).ToMesh(name + "1"), full.Flattened(kind).ToMesh(name + "2")];
        return new PlantModel(name, levels, trunkRadius);
    }

    /// <summary>A round crown on a trunk with a few boughs.</summary>
    private static PlantShape Crown(FoliagePicture picture, int level, int[] cards, Vector3 middle, Vector3 size, float trunk, float cardSize)
    {
        var random = new Rand(11);
        var tree = new PlantShape(picture);
        tree.AddStem(Vector3.Zero, middle with { Y = middle.Y * 0.95f }, trunk, trunk * 0.45f, level == 0 ? 6 : 4);
        int boughs = level == 0 ? 5 : 0;
        for (int i = 0; i < boughs; i++)
        {
            float angle = i * 2.4f;
            Vector3 end = middle + new Vector3(Cos(angle), 0.15f * i - 0.2f, Sin(angle)) * size * 0.6f;
            tree.AddStem(new Vector3(0, middle.Y * (0.5f + 0.06f * i), 0), end, trunk * 0.4f, trunk * 0.15f, 3);
        }

        // Fewer cards are larger ones.
        float side = cardSize * Sqrt(cards[0] / (float)cards[level]);
        for (int i = 0; i < cards[level]; i++)
        {
            float height = 1 - 2 * (i + 0.5f) / cards[level], angle = i * 2.399963f, ring = Sqrt(1 - height * height);
            var outwards = new Vector3(Cos(angle) * ring, height, Sin(angle) * ring);
            Vector3 place = middle + outwards * size * random.Range(0.55f, 0.9f);
            Vector3 facing = Vector3.Normalize(outwards + random.InSphere() * 0.8f);
            (Vector3 right, Vector3 up) = Poses.Along(facing);
            float turn = random.Range(0, Tau);
            Vector3 across = right * Cos(turn) + up * Sin(turn), above = up * Cos(turn) - right * Sin(turn);
            tree.AddCard(FoliagePicture.Twig, place - above * side / 2, across * side, above * side, NormalAt, LightAt);
        }

        return tree;

        Vector3 NormalAt(Vector3 place) => Vector3.Normalize((place - middle) / size + new Vector3(0, 0.15f, 0));

        // Less light gets to the inside and below.
        float LightAt(Vector3 place)
        {
            Vector3 off = (place - middle) / size;
            return Math.Clamp(0.45f + 0.4f * off.Length() + 0.2f * off.Y, 0.35f, 1.1f);
        }
    }

    /// <summary>Tiers of drooping branches, shorter towards the top.</summary>
    private static PlantShape Fir(FoliagePicture picture, int level)
    {
        const float lowest = 0.16f, longest = 0.25f;
        var random = new Rand(12);
        var tree = new PlantShape(picture);
        tree.AddStem(Vector3.Zero, new Vector3(0, 0.97f, 0), 0.018f, 0.002f, level == 0 ? 6 : 4);
        int tiers = FirTiers[level], branches = level == 0 ? 7 : 5;
        for (int tier = 0; tier < tiers; tier++)
        {
            float share = (tier + 0.3f) / tiers, height = lowest + (0.98f - lowest) * share, length = longest * (1.05f - share) + 0.02f;
            for (int i = 0; i < branches; i++)
            {
                float angle = (i + 0.5f * (tier % 2)) * Tau / branches + random.Range(-0.2f, 0.2f);
                var outwards = new Vector3(Cos(angle), 0, Sin(angle));
                Vector3 way = (outwards - new Vector3(0, random.Range(0.75f, 1.05f), 0)) * length * random.Range(0.85f, 1.05f);
                Vector3 across = Vector3.Cross(Vector3.UnitY, outwards) * length * (level == 0 ? 1.5f : 2f);
                tree.AddCard(FoliagePicture.Branch, new Vector3(0, height, 0), across, way, NormalAt, place => LightAt(place, length));
            }
        }

        // The tip.
        foreach (Vector3 across in new[] { Vector3.UnitX, Vector3.UnitZ })
            tree.AddCard(FoliagePicture.Branch, new Vector3(0, 0.88f, 0), across * 0.07f, new Vector3(0, 0.12f, 0), NormalAt, _ => 1);
        return tree;

        static Vector3 NormalAt(Vector3 place) => Vector3.Normalize(new Vector3(place.X, 0.06f, place.Z) + new Vector3(0, 0.02f, 0));

        static float LightAt(Vector3 place, float length) =>
            Math.Clamp(0.4f + 0.7f * new Vector2(place.X, place.Z).Length() / length, 0.35f, 1.1f);
    }
}
