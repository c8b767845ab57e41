namespace Vantrel.ContentBuilder;

/// <summary>The plants of the temperate zone. A grove is a piece of a distant wood.</summary>
public enum Plant { Fir, OldFir, Oak, Lime, Ash, Birch, Poplar, Willow, Apple, Bush, Hawthorn, Reed, Weeds, FirGrove, OakGrove }

/// <summary>Grows each <see cref="Plant"/>.</summary>
public static class PlantShapes
{
    private const float GoldenAngle = 2.399963f;

    /// <summary>A crown is a heap of lobes. Lengths are fractions of the plant's height.</summary>
    /// <param name="Foot">Height at which the crown begins.</param>
    /// <param name="Reach">Distance from the trunk to the edge of the crown.</param>
    /// <param name="Lobe">Radius of a lobe.</param>
    private sealed record Crown(Foliage Foliage, Vector3 Tint, float Trunk, float Foot, float Reach, int Lobes, float Lobe);

    /// <param name="isFine">Whether a single plant has all its twigs; otherwise fewer ones give a similar outline.</param>
    public static PlantShape Grow(Plant plant, bool isFine) => plant switch
    {
        Plant.Fir => Fir(new Rand(12), isFine, lowest: 0.14f, longest: 0.24f),
        Plant.OldFir => Fir(new Rand(13), isFine, lowest: 0.34f, longest: 0.19f),
        Plant.Reed => Tussock(Foliage.Reed, isFine ? 7 : 4, spread: 0.7f),
        Plant.Weeds => Tussock(Foliage.Weeds, isFine ? 6 : 4, spread: 0.5f),
        Plant.FirGrove => Grove([Plant.Fir, Plant.Fir, Plant.OldFir]),
        Plant.OakGrove => Grove([Plant.Oak, Plant.Lime, Plant.Ash]),
        _ => Broadleaf(new Rand(40 + (ulong)plant), isFine, CrownOf(plant), plant == Plant.Birch)
    };

    /// <summary>Factor that turns a plant's green of spring into that of a season.</summary>
    public static Vector3 TintOf(Plant plant, Core.MapData.Season season) => (season, plant) switch
    {
        (_, Plant.Fir or Plant.OldFir or Plant.FirGrove) => Vector3.One,
        (Core.MapData.Season.Summer, Plant.Weeds) => new(1.45f, 1.15f, 1),
        (Core.MapData.Season.Summer, _) => new(0.85f, 0.88f, 0.8f),
        (Core.MapData.Season.Autumn, Plant.Lime or Plant.Birch or Plant.Poplar) => new(3.2f, 1.45f, 0.5f),
        (Core.MapData.Season.Autumn, Plant.Oak or Plant.OakGrove) => new(2.7f, 0.85f, 0.45f),
        (Core.MapData.Season.Autumn, Plant.Ash or Plant.Hawthorn) => new(2.6f, 0.5f, 0.4f),
        (Core.MapData.Season.Autumn, _) => new(1.6f, 0.95f, 0.7f),
        _ => Vector3.One
    };

    private static Crown CrownOf(Plant plant) => plant switch
    {
        Plant.Oak => new(Foliage.Broad, new(0.9f, 0.88f, 0.8f), Trunk: 0.042f, Foot: 0.2f, Reach: 0.5f, Lobes: 22, Lobe: 0.125f),
        Plant.Lime => new(Foliage.Broad, new(0.95f, 1, 0.85f), Trunk: 0.03f, Foot: 0.14f, Reach: 0.35f, Lobes: 20, Lobe: 0.115f),
        Plant.Ash => new(Foliage.Small, new(0.66f, 0.74f, 0.8f), Trunk: 0.024f, Foot: 0.28f, Reach: 0.36f, Lobes: 16, Lobe: 0.105f),
        Plant.Birch => new(Foliage.Small, Vector3.One, Trunk: 0.015f, Foot: 0.24f, Reach: 0.22f, Lobes: 15, Lobe: 0.08f),
        Plant.Poplar => new(Foliage.Small, new(0.68f, 0.78f, 0.7f), Trunk: 0.02f, Foot: 0.08f, Reach: 0.125f, Lobes: 22, Lobe: 0.068f),
        Plant.Willow => new(Foliage.Narrow, Vector3.One, Trunk: 0.055f, Foot: 0.12f, Reach: 0.56f, Lobes: 18, Lobe: 0.16f),
        Plant.Apple => new(Foliage.Blossom, Vector3.One, Trunk: 0.035f, Foot: 0.26f, Reach: 0.56f, Lobes: 11, Lobe: 0.17f),
        Plant.Bush => new(Foliage.Broad, new(0.85f, 0.9f, 0.8f), Trunk: 0.02f, Foot: -0.2f, Reach: 0.85f, Lobes: 7, Lobe: 0.34f),
        _ => new(Foliage.Small, new(0.75f, 0.8f, 0.7f), Trunk: 0.02f, Foot: -0.15f, Reach: 0.7f, Lobes: 6, Lobe: 0.32f)
    };

    private static PlantShape Broadleaf(Rand random, bool isFine, Crown crown, bool isBirch)
    {
        var tree = new PlantShape();
        Vector3 middle = new(0, (1 + crown.Foot) / 2, 0), size = new(crown.Reach, (1 - crown.Foot) / 2, crown.Reach), lean = random.InSphere() * 0.03f;
        Vector3 TrunkAt(float height) => new(lean.X * Sin(height * 6), height, lean.Z * Sin(height * 5));
        tree.AddStem([TrunkAt(-0.04f), TrunkAt(0.06f), TrunkAt(0.25f), TrunkAt(0.5f), TrunkAt(0.82f)], crown.Trunk * 1.5f, crown.Trunk * 0.15f, isFine ? 7 : 4, isBirch);

        for (int i = 0; i < crown.Lobes; i++)
        {
            // A Fibonacci sphere over the crown's hull, but no two lobes are equally far out: that makes the outline ragged.
            float height = 1 - 1.75f * (i + 0.3f) / crown.Lobes, angle = i * GoldenAngle + random.Range(-0.4f, 0.4f), ring = Sqrt(1 - height * height);
            float radius = crown.Lobe * random.Range(0.75f, 1.25f), brightness = random.Range(0.82f, 1);
            Vector3 lobe = middle + new Vector3(Cos(angle) * ring, height, Sin(angle) * ring) * (size - new Vector3(crown.Lobe * 0.8f)) * random.Range(0.62f, 1.08f);
            if (isFine || i % 3 == 0)
            {
                Vector3 fork = TrunkAt(Max(Max(0, crown.Foot - 0.04f), lobe.Y - 0.05f - (lobe with { Y = 0 }).Length() * 1.1f));
                tree.AddStem([fork, Vector3.Lerp(fork, lobe, 0.55f) - new Vector3(0, 0.03f, 0), lobe], crown.Trunk * 0.55f * (1 - fork.Y), crown.Trunk * 0.08f, 3, isBirch);
            }

            AddLobe(tree, new Rand(random.Next()), crown.Foliage, lobe, radius, isFine, place =>
            {
                // Ambient occlusion: less light reaches the inside and the underside, of the crown and of each lobe.
                Vector3 inCrown = (place - middle) / size, inLobe = (place - lobe) / radius;
                float light = (0.25f + 0.7f * Min(inCrown.Length(), 1) + 0.12f * inCrown.Y) * (0.82f + 0.2f * Math.Clamp(inLobe.Y, -1, 1));
                return (inCrown + inLobe * 0.55f + new Vector3(0, 0.3f, 0), crown.Tint * Min(light * brightness, 1));
            });
        }

        return tree;
    }

    private static void AddLobe(PlantShape tree, Rand random, Foliage foliage, Vector3 middle, float radius, bool isFine, Func<Vector3, (Vector3, Vector3)> lookAt)
    {
        (int cards, float side, float outside) = isFine ? (9, radius * 1.9f, 0.62f) : (4, radius * 2.6f, 0.3f);
        for (int i = 0; i < cards; i++)
        {
            float height = 1 - 2 * (i + 0.5f) / cards, ring = Sqrt(1 - height * height), turn = random.Range(0, Tau);
            var outwards = new Vector3(Cos(i * GoldenAngle) * ring, height * 0.8f, Sin(i * GoldenAngle) * ring);
            (Vector3 right, Vector3 up) = Matrices.Along(Vector3.Normalize(outwards + random.InSphere() * 0.7f));
            Vector3 across = (right * Cos(turn) + up * Sin(turn)) * side, above = (up * Cos(turn) - right * Sin(turn)) * side;
            tree.AddCard(foliage, middle + outwards * radius * outside - above / 2, across, above, lookAt);
        }
    }

    /// <summary>Drooping branches all round the stem, shorter towards the top.</summary>
    private static PlantShape Fir(Rand random, bool isFine, float lowest, float longest)
    {
        var tree = new PlantShape();
        tree.AddStem([new(0, -0.04f, 0), new(0, 0.2f, 0), new(0, 0.55f, 0), new(0, 0.97f, 0)], 0.024f, 0.002f, isFine ? 7 : 4);
        int branches = isFine ? 130 : 54;
        for (int i = 0; i < branches; i++)
        {
            float share = (i + 0.5f) / branches, length = (longest * Pow(1 - share, 0.85f) + 0.025f) * random.Range(0.75f, 1.15f), angle = i * GoldenAngle;
            var outwards = new Vector3(Cos(angle), 0, Sin(angle));
            Vector3 way = (outwards - new Vector3(0, random.Range(0.5f, 0.9f) - 0.35f * share, 0)) * length;
            Vector3 across = (Vector3.Cross(Vector3.UnitY, outwards) + new Vector3(0, random.Range(-0.5f, 0.5f), 0)) * length * (isFine ? 1.05f : 1.6f);
            tree.AddCard(Foliage.Needles, new Vector3(0, float.Lerp(lowest + 0.06f, 0.97f, share), 0), across, way, place =>
                (outwards + new Vector3(0, 0.55f, 0), new Vector3(Min(0.3f + 0.2f * share + 0.6f * (place with { Y = 0 }).Length() / length, 1))));
        }

        foreach (Vector3 across in new[] { Vector3.UnitX, Vector3.UnitZ })
            tree.AddCard(Foliage.Needles, new Vector3(0, 0.88f, 0), across * 0.06f, new Vector3(0, 0.12f, 0), _ => (Vector3.UnitY, Vector3.One));
        return tree;
    }

    /// <summary>Upright cards, lit like the ground that they stand on. Their feet are lowered for slopes.</summary>
    private static PlantShape Tussock(Foliage foliage, int cards, float spread)
    {
        var random = new Rand(7);
        var plant = new PlantShape();
        for (int i = 0; i < cards; i++)
        {
            float angle = i * GoldenAngle, size = i == 0 ? 1 : random.Range(0.45f, 0.9f);
            Vector3 foot = new Vector3(Cos(angle), 0, Sin(angle)) * spread * random.Value() - new Vector3(0, 0.12f, 0);
            plant.AddCard(foliage, foot, new Vector3(Cos(angle * 1.7f), 0, Sin(angle * 1.7f)) * size * 1.3f, new Vector3(0, size, 0), _ => (Vector3.UnitY, new Vector3(0.9f)));
        }

        return plant;
    }

    private static PlantShape Grove(Plant[] kinds)
    {
        const int trees = 9;
        var random = new Rand(9);
        var grove = new PlantShape();
        for (int i = 0; i < trees; i++)
        {
            Vector3 foot = new Vector3(Cos(i * GoldenAngle), 0, Sin(i * GoldenAngle)) * 0.8f * Sqrt((float)i / trees);
            grove.Add(Grow(kinds[i % kinds.Length], isFine: false), Matrix4x4.CreateScale(i == 0 ? 1 : random.Range(0.65f, 0.95f)) * Matrices.TurnY(i * 77) * Matrices.At(foot));
        }

        return grove;
    }
}
