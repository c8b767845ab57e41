using Vantrel.Core;
using static Vantrel.ContentBuilder.Blueprint;

namespace Vantrel.ContentBuilder;

// Things that armies and farmers leave in the open.
public static partial class Blueprints
{
    private static Finish Sacking => new(BuildingMaterial.Plaster, new(0.36f, 0.29f, 0.18f));
    private static Finish Straw => new(BuildingMaterial.Boards, new(0.95f, 0.85f, 0.42f));

    /// <summary>Four layers of bags, each over the gaps of the one below.</summary>
    private static Blueprint MakeSandbags()
    {
        const float length = 4, bag = 0.62f, height = 0.24f;
        var random = new Rand(21);
        var wall = new StructureMeshBuilder { GrimeHeight = 1 };
        for (int layer = 0; layer < 4; layer++)
        {
            for (float x = (layer % 2 - 1) * bag / 2 - length / 2 + bag / 2; x < length / 2; x += bag)
            {
                wall.Pose = Matrix4x4.CreateFromYawPitchRoll(random.Range(-0.07f, 0.07f), random.Range(-0.05f, 0.05f), random.Range(-0.03f, 0.03f))
                    * Matrices.At(x, (layer + 0.4f) * height, random.Range(-0.04f, 0.04f));
                wall.Solid(Sacking * random.Range(0.75f, 1.1f), Bounded(
                    (Vector3.UnitX, new(bag / 2, 0, 0)), (-Vector3.UnitX, new(-bag / 2, 0, 0)), (Vector3.UnitY, new(0, height / 2, 0)), (-Vector3.UnitY, new(0, -height / 2, 0)),
                    (new(0, 0.6f, 1), new(0, 0, 0.27f)), (new(0, 0.6f, -1), new(0, 0, -0.27f)), (new(0, -0.6f, 1), new(0, 0, 0.27f)), (new(0, -0.6f, -1), new(0, 0, -0.27f)),
                    (new(1, 0.7f, 0), new(bag / 2 - 0.03f, 0.05f, 0)), (new(-1, 0.7f, 0), new(0.03f - bag / 2, 0.05f, 0))));
            }
        }

        Vector3 size = new(length, 4 * height, 0.55f);
        return new Blueprint("Sandbags", size, wall, Standing(size));
    }

    /// <summary>Three beams of steel, riveted crosswise.</summary>
    private static Blueprint MakeTankTrap()
    {
        var rust = new Finish(BuildingMaterial.Sheet, new(0.36f, 0.24f, 0.17f));
        var trap = new StructureMeshBuilder();
        foreach (Vector3 way in new Vector3[] { new(1, 0.75f, 0.3f), new(-0.75f, 0.75f, 0.75f), new(0, 0.75f, -1) })
            trap.Beam(rust, new Vector3(0, 0.62f, 0) - way * 0.75f, new Vector3(0, 0.62f, 0) + way * 0.75f, 0.17f);
        return new Blueprint("TankTrap", new(1.6f, 1.2f, 1.6f), trap, Standing(new(1.1f, 1.1f, 1.1f)));
    }

    private static Blueprint MakeHaystack() => new("Haystack", new(4.4f, 3.2f, 4.4f), new StructureMeshBuilder { GrimeHeight = 2 }
        .Round(Straw * 0.8f, Vector3.Zero, 14, (2, -0.2f), (2.25f, 0.8f), (2.1f, 1.6f)).Round(Straw, Vector3.Zero, 14, (2.1f, 1.6f), (1.5f, 2.5f), (0.5f, 3.3f), (0, 3.5f))
        .Beam(Timber, new(0, 3, 0), new(0, 4.1f, 0), 0.09f), Standing(new(3.2f, 2.6f, 3.2f)));

    /// <summary>A bunker whose slit faces ahead. No vehicle can break it.</summary>
    private static Blueprint MakeBunker()
    {
        var size = new Vector3(7, 2.9f, 6);
        ConvexBody body = Bounded((Vector3.UnitY, new(0, size.Y, 0)), (-Vector3.UnitY, new(0, -1.5f, 0)),
            (new(1, 0.18f, 0), new(size.X / 2, 0.6f, 0)), (new(-1, 0.18f, 0), new(-size.X / 2, 0.6f, 0)),
            (new(0, 0.3f, 1), new(0, 0.6f, size.Z / 2)), (new(0, 0.1f, -1), new(0, 0.6f, -size.Z / 2)));
        StructureMeshBuilder bunker = new StructureMeshBuilder { GrimeHeight = 2 }.Solid(BuildingMaterial.Concrete, body)
            .Block(new Finish(BuildingMaterial.Concrete, new(0.9f)), 0, size.Y - 0.1f, 0, new(size.X - 0.2f, 0.35f, size.Z - 0.2f))
            .Box(Iron * 0.15f, new(0, 1.75f, size.Z / 2 - 0.15f), new(3.6f, 0.34f, 0.3f)).Box(BuildingMaterial.Concrete, new(0, 2.05f, size.Z / 2 - 0.05f), new(4.1f, 0.2f, 0.6f))
            .Block(Iron, -1.8f, 0, -size.Z / 2 + 0.05f, new(1, 1.8f, 0.25f));
        return new Blueprint("Bunker", size, bunker, body);
    }

    private static Blueprint MakeWindmill()
    {
        var cap = new Vector3(0, 11.4f, 0);
        StructureMeshBuilder mill = new StructureMeshBuilder { GrimeHeight = 8 }
            .Round(BuildingMaterial.Stone, Vector3.Zero, 8, (4.1f, -1.5f), (4, 3.2f))
            .Round(new Finish(BuildingMaterial.Boards, new(0.95f, 0.9f, 0.8f)), Vector3.Zero, 8, (3.9f, 3.2f), (2.6f, 11))
            .Round(Timber, Vector3.Zero, 8, (5.2f, 3.2f), (5.2f, 3.35f), (3.5f, 3.35f))
            .Round(BuildingMaterial.Slate, Vector3.Zero, 8, (2.6f, 11), (3, 11.2f), (2.5f, 12.6f), (1.2f, 13.7f), (0, 14))
            .Block(BuildingMaterial.Boards, 0, 0, 3.65f, new(1.4f, 2.4f, 0.3f)).Beam(Timber, cap, cap + new Vector3(0, 0.25f, 4.3f), 0.45f);
        AddWindow(mill, new(0, 6.2f, 3.1f), 0.8f, 1.1f);
        for (int sail = 0; sail < 4; sail++)
        {
            mill.Pose = Matrices.TurnZ(sail * 90 + 28) * Matrices.At(0, 11.65f, 4.1f);
            mill.Beam(Timber, Vector3.Zero, new(0, 9, 0), 0.22f);
            for (float along = 1.6f; along < 9; along += 0.6f)
                mill.Box(Timber * 1.2f, new(0.75f, along, 0.04f), new(1.7f, 0.06f, 0.05f));
            mill.Box(Timber, new(1.58f, 5.3f, 0.04f), new(0.06f, 7.4f, 0.06f))
                .Box(new Finish(BuildingMaterial.Plaster, new(0.9f, 0.86f, 0.75f)), new(0.8f, 4.1f, 0.09f), new(1.5f, 4.9f, 0.02f));
        }

        var size = new Vector3(7.6f, 11, 7.6f);
        return new Blueprint("Windmill", size, mill, Standing(size with { X = 6, Z = 6 }))
        {
            Fall = BuildingDestroyType.ByModelReplace,
            Health = 1000,
            Walls = BuildingMaterial.Boards,
            Roof = BuildingMaterial.Slate
        };
    }

    /// <summary>A house that has burnt out: three walls with empty windows, and room for a tank where the fourth stood.</summary>
    private static Blueprint MakeRuin()
    {
        const float thickness = 0.5f, bay = 1.5f, sill = 1, lintel = 2.45f, corner = 4.1f;
        var size = new Vector3(12, 7, 9);
        var random = new Rand(34);
        var ruin = new StructureMeshBuilder { GrimeHeight = 7 };
        var solids = new List<ConvexBody>();
        foreach ((int turn, float length, float depth, float gable) in new[]
        {
            (180, size.X - 0.1f, size.Z, -0.6f), (90, size.Z - 0.1f, size.X, 4.2f), (-90, size.Z - 0.1f, size.X, 2.4f)
        })
        {
            Matrix4x4 pose = ruin.Pose = Matrices.TurnY(turn);
            int bays = (int)(length / bay);
            float[] tops = [.. Enumerable.Range(0, bays + 1).Select(i => corner + gable * (1 - Abs(2f * i / bays - 1)) + (i % bays == 0 ? 0 : random.Range(-1, 0.5f)))];
            for (int i = 0; i < bays; i++)
            {
                float from = length * ((float)i / bays - 0.5f), to = from + length / bays;
                Finish finish = (random.Chance(0.25f) ? new Finish(BuildingMaterial.Brick, new(0.65f)) : Whitewash * 0.4f) * random.Range(0.7f, 1);
                bool isWindow = i % 2 == 1;
                ruin.Solid(finish, Part(-1.5f, isWindow ? sill : 20));
                if (isWindow && Min(tops[i], tops[i + 1]) > lintel + 0.3f)
                    ruin.Solid(finish, Part(lintel, 20))
                        .Box(Timber * 0.35f, new((from + to) / 2, lintel, (depth - thickness) / 2), new(to - from + 0.3f, 0.18f, thickness + 0.06f));
                solids.Add(Part(-1.5f, isWindow ? sill : 20).Moved(pose));

                // The wall is broken off along a line from one bay to the next.
                ConvexBody Part(float bottom, float top) => new(
                [
                    .. ConvexBody.Box(new((from + to) / 2, (bottom + top) / 2, (depth - thickness) / 2), new(to - from, top - bottom, thickness)).Plates,
                    new Plate("", HalfSpace.Through(new(from, tops[i], 0), new(tops[i] - tops[i + 1], to - from, 0)), 0)
                ]);
            }
        }

        // The debris of roof and floor lies along the back wall.
        ruin.Pose = Matrix4x4.Identity;
        ConvexBody heap = Bounded((Vector3.UnitY, new(0, 1, 0)), (-Vector3.UnitY, new(0, -1, 0)), (new(0, 1, 0.5f), new(0, 0.75f, -3)), (-Vector3.UnitZ, new(0, 0, -4.2f)),
            (new(1, 1.6f, 0), new(3.2f, 0.5f, 0)), (new(-1, 1.2f, 0), new(-4, 0.6f, 0)));
        ruin.Solid(new Finish(BuildingMaterial.Rock, new(1, 0.82f, 0.7f)), heap).Block(BuildingMaterial.Brick, 4.4f, -1, -3.6f, new(1.1f, 9.6f, 0.9f))
            .Block(Dressed * 0.7f, 4.4f, 8.5f, -3.6f, new(1.3f, 0.15f, 1.1f))
            .Beam(Timber * 0.2f, new(-4.8f, 3.4f, -4), new(-0.6f, 0.6f, -1.4f), 0.24f).Beam(Timber * 0.2f, new(-1.4f, 3.8f, -4.1f), new(1.3f, 0.5f, -1.8f), 0.24f)
            .Beam(Timber * 0.2f, new(-5.4f, 0.4f, -0.4f), new(-3.1f, 1.3f, -3.2f), 0.2f);
        for (int i = 0; i < 46; i++)
        {
            var at = new Vector3(random.Range(-5.4f, 4.8f), 0, -4 + 4.6f * random.Value() * random.Value());
            ruin.Pose = Matrix4x4.CreateFromYawPitchRoll(random.Range(0, Tau), random.Range(-0.4f, 0.4f), random.Range(-0.4f, 0.4f))
                * Matrices.At(at with { Y = at.Z < -2.2f && at.X is > -4 and < 3 ? 0.95f : 0.06f });
            ruin.Box(i % 3 == 0 ? Whitewash * 0.5f : i % 3 == 1 ? BuildingMaterial.Brick : new Finish(BuildingMaterial.Tiles, new(0.6f)),
                Vector3.Zero, new Vector3(0.7f, 0.26f, 0.5f) * random.Range(0.5f, 1.4f));
        }

        return new Blueprint("Ruin", size, ruin, [.. solids, heap, Standing(new(1.1f, 8, 0.9f), 4.4f, -3.6f)]);
    }
}
