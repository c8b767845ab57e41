using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the remains of buildings: ruins, debris, and the clips of collapsing.</summary>
public static class Wreckage
{
    /// <summary>Height of a ruin in metres: it covers much of a tank's hull, but leaves the turret free to fire.</summary>
    private const float CoverHeight = 1.25f;

    public static ConvexBody RuinSolid(Blueprint kind) => ConvexBody.Box(new(0, CoverHeight / 2 - 1, 0), kind.Size with { Y = CoverHeight + 2 });

    /// <summary>Stumps of walls, highest at the corners, around a heap of stones, tiles and charred beams.</summary>
    public static StructureMeshBuilder Ruin(Blueprint kind)
    {
        const float thickness = 0.45f;
        var random = new Rand((ulong)(kind.Size.X * 100 + kind.Size.Y * 10));
        var ruin = new StructureMeshBuilder();
        Finish walls = kind.Walls * 0.7f, rubble = new(BuildingMaterial.Brick, new(0.75f, 0.85f, 0.9f)), charred = new(BuildingMaterial.Concrete, new(0.06f, 0.05f, 0.045f));
        for (int side = 0; side < 4; side++)
        {
            (float length, float depth) = side % 2 == 0 ? (kind.Size.X, kind.Size.Z) : (kind.Size.Z, kind.Size.X);
            int parts = (int)(length / 1.3f);
            float corner = random.Range(0.3f, 1.7f), before = CoverHeight + corner;
            ruin.Pose = Matrices.TurnY(side * 90);
            for (int i = 0; i < parts; i++)
            {
                float from = length * ((float)i / parts - 0.5f), to = from + length / parts,
                    after = CoverHeight + random.Range(-0.35f, 0.3f) + corner * Noise.SmoothStep(2.5f, 0, i + 1);
                ConvexBody stump = ConvexBody.Box(new((from + to) / 2, 1, (depth - thickness) / 2), new(to - from, 6, thickness));
                ruin.Solid(random.Chance(0.3f) ? rubble : walls, new ConvexBody([.. stump.Plates,
                    new Plate("", HalfSpace.Through(new(from, before, depth / 2), new(before - after, to - from, 0.2f)), 0)]));
                before = after + random.Range(-0.2f, 0.2f);
            }
        }

        ruin.Pose = Matrix4x4.CreateScale(kind.Size.X / 2, 1, kind.Size.Z / 2);
        ruin.Round(new Finish(BuildingMaterial.Rock, new(1, 0.85f, 0.75f)), Vector3.Zero, 9, (1.4f, -1), (1.05f, 0.45f), (0.5f, 1.1f), (0, 1.35f));
        for (int i = 0; i < kind.Size.X * kind.Size.Z * 0.5f; i++)
        {
            var at = new Vector2(random.Range(-0.56f, 0.56f), random.Range(-0.56f, 0.56f));
            ruin.Pose = Matrix4x4.CreateFromYawPitchRoll(random.Range(0, Tau), random.Range(-0.45f, 0.45f), random.Range(-0.4f, 0.4f))
                * Matrices.At(at.X * kind.Size.X, 1.35f * Noise.SmoothStep(0.75f, 0.05f, at.Length()), at.Y * kind.Size.Z);
            (Finish finish, Vector3 size) = (i % 7) switch
            {
                0 => (charred, new Vector3(0.2f, 0.2f, 3.6f)),
                1 or 2 => (kind.Roof * 0.75f, new Vector3(1.7f, 0.12f, 1.3f)),
                3 or 4 => (walls, new Vector3(1.2f, 0.35f, 0.9f)),
                _ => (rubble, new Vector3(0.7f, 0.5f, 0.6f))
            };
            ruin.Box(finish, Vector3.Zero, size * random.Range(0.6f, 1.2f));
        }

        return ruin;
    }

    /// <summary>Panels of the walls and of the roof, each a box at its original position.</summary>
    public static IEnumerable<(Finish Finish, Vector3 Position, Vector3 Turn, Vector3 Size)> Pieces(Blueprint kind)
    {
        const float widest = 3.6f, gap = 0.25f;

        // The ridges of village houses run along Z, not along X.
        float turn = kind.Model is null ? 90 : 0;
        Vector3 size = kind.Model is null ? new(kind.Size.Z, kind.Size.Y, kind.Size.X) : kind.Size;
        for (int side = 0; side < 4; side++)
        {
            (float length, float depth) = side % 2 == 0 ? (size.X, size.Z) : (size.Z, size.X);
            foreach ((float x, float width) in Split(length - 2 * gap))
                yield return Piece(kind.Walls, new(x, size.Y / 2, depth / 2), 0, turn + side * 90, new(width, size.Y - 2 * gap, 0.16f));
        }

        foreach ((Vector3 middle, float pitch, Vector3 slab) in Blueprint.RoofHalves(size, kind.Model is null ? 0.85f : 0.5f, 0))
        {
            foreach ((float x, float width) in Split(slab.X))
                yield return Piece(kind.Roof, middle with { X = x }, pitch, turn, new(width, slab.Y, slab.Z - 3 * gap));
        }

        static IEnumerable<(float Middle, float Width)> Split(float length)
        {
            int parts = Math.Max(2, (int)Ceiling(length / widest));
            return Enumerable.Range(0, parts).Select(i => (length * ((i + 0.5f) / parts - 0.5f), length / parts - 0.06f));
        }

        static (Finish, Vector3, Vector3, Vector3) Piece(Finish finish, Vector3 at, float pitch, float facing, Vector3 size) =>
            (finish, Vector3.Transform(at, Matrices.TurnY(facing)), new Vector3(pitch, facing, 0), size);
    }

    /// <summary>Clips that tip a node "MainModel" over about its foot: slowly or fast, forwards or backwards.</summary>
    public static GlbModel Falls() => new()
    {
        Roots = [new GlbNode("MainModel")],
        Clips = [Fall("NatureCollapse", 2, 1), Fall("FastCollapse", 0.9f, 1), Fall("ReverseNatureCollapse", 2, -1), Fall("ReverseFastCollapse", 0.9f, -1)]
    };

    /// <summary>A state for each clip of <see cref="Falls"/>.</summary>
    public static JsonObject Controller(string clips) => new()
    {
        ["$type"] = TypeNames.NameOf(typeof(AnimatorController)),
        ["Layers"] = new JsonArray(new JsonObject
        {
            ["States"] = new JsonArray([.. Falls().Clips.Select(clip => new JsonObject { ["Name"] = clip.Name, ["Clip"] = new JsonObject { ["$ref"] = $"#{clips}/{clip.Name}" } })])
        })
    };

    /// <summary>A fall that gets ever faster, and rebounds once from the ground.</summary>
    private static AnimationClip Fall(string name, float seconds, int way)
    {
        const int keys = 20;
        const float lying = 87, hit = 0.75f;
        float[] shares = [.. Enumerable.Range(0, keys + 1).Select(key => (float)key / keys)];
        float AngleAt(float share) => share <= hit ? lying * (0.3f * share / hit + 0.7f * Pow(share / hit, 3)) : lying - 5 * Sin((share - hit) / (1 - hit) * PI);
        return new AnimationClip(name, seconds)
        {
            Nodes = [new NodeTrack("MainModel") { Rotation = new([.. shares.Select(share => share * seconds)],
                [.. shares.Select(share => Turn.Euler(way * AngleAt(share), 0, 0))]) }]
        };
    }
}
