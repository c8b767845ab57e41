namespace Vantrel.ContentBuilder;

/// <summary>Adds what lies around houses: trodden yards and paths, gardens behind fences, pavements, poles and wires along the roads.</summary>
public sealed class Yards(MapFile file, MapPlan plan, GroundMaps ground)
{
    public const float PoleHeight = 7, WireHeight = PoleHeight - 0.4f;

    private const float GardenDepth = 9, PoleSpacing = 42, PoleAside = -8.2f;

    private static readonly Cover Seedlings = new(new(0.06f, 0.1f, 0.035f), Vector4.UnitX);

    /// <summary>Paints the ground around a house.</summary>
    /// <returns>The fence round its garden; nothing where there is no room for one.</returns>
    public IEnumerable<Structure> Settle(House house)
    {
        Vector3 size = HouseShapes.SizeOf(house.Kind);
        Vector2 half = new(size.X / 2, size.Z / 2), along = Compass.Way(house.Facing), front = plan.FrontOf(house);
        Vector2 garden = house.Place - front * (half.X + 2 + GardenDepth / 2);
        bool hasGarden = plan.Land.RoadDistance(garden) > 18 && plan.Land.Steepness(garden) < 10
            && plan.Houses.All(other => other == house || Vector2.Distance(other.Place, garden) > 15) && plan.GroundPoints.All(point => Vector2.Distance(point.Place, garden) > 14);
        float toRoad = plan.Land.RoadDistance(house.Place);

        ground.Paint(house.Place, Max(toRoad, 20), (cover, off) =>
        {
            var at = new Vector2(Vector2.Dot(off, front), Vector2.Dot(off, along));
            float ragged = Noise.Fbm(new Vector3((house.Place + off) / 3, 0), 2) - 0.5f, fromWalls = Outside(at, half);
            float yard = Noise.SmoothStep(2.2f, 0.8f, Outside(at - new Vector2(1.2f, 0), half) + ragged * 4);
            float path = at.X > 0 && at.X < toRoad ? Noise.SmoothStep(1.5f, 0.7f, Abs(at.Y - Sin(at.X * 0.2f)) + ragged * 1.5f) : 0;
            if (file.IsWinter)
                return cover.Under(GroundCover.Slush, 0.7f * Max(yard, path)) * Shade(fromWalls);

            cover = cover.Under(GroundCover.Lush, cover.Layers.Z > 0 ? Noise.SmoothStep(13, 11, fromWalls) : 0)
                .Under(GroundCover.Road * (0.7f + 0.4f * ragged), 0.85f * Max(yard, path));
            if (hasGarden && Outside(at + new Vector2(half.X + 2 + GardenDepth / 2, 0), new Vector2(GardenDepth / 2 - 1, half.Y - 1)) <= 0)
                cover = GroundCover.Earth.Under(Seedlings, Noise.SmoothStep(0, 0.8f, Sin(at.Y * Tau / 1.8f)));
            return cover * Shade(fromWalls);
        });
        return hasGarden ? Fence(garden, -front * GardenDepth / 2, along * half.Y) : [];
    }

    /// <summary>Lays a pavement round each block of a town, and earth and grass into its yard.</summary>
    public void Settle(Town town)
    {
        foreach (Vector2[] block in town.Blocks)
        {
            Vector2 middle = Town.Middle(block);
            ground.Paint(middle, Vector2.Distance(middle, block[0]), (cover, off) =>
            {
                float depth = Town.Depth(block, middle + off), grain = Noise.Flat(middle + off, 5, 3);
                return depth > 4 ? (GroundCover.Road * 0.7f).Under(GroundCover.Dry, Noise.SmoothStep(0.4f, 0.6f, grain) * Noise.SmoothStep(12, 16, depth))
                    : cover * (depth > -2.4f ? 1.45f : depth > -3.1f ? 0.7f : 1);
            });
        }
    }

    /// <summary>Ambient occlusion: darkens the ground at the foot of a wall.</summary>
    public void Shade(Structure structure) =>
        ground.Paint(structure.Place, structure.Footprint.Size.Length() / 2 + 3, (cover, off) => cover * Sqrt(Shade(structure.Distance(structure.Place + off))));

    /// <summary>
    /// Each pole beside a road, with the wires to the next one if that is near enough. Their mesh has the foot of the pole as its origin.
    /// </summary>
    public IEnumerable<(Structure Pole, Mesh? Wires)> Poles(Spline road)
    {
        Structure[] poles = [.. road.Every(PoleSpacing).Select(at => new Structure(Blueprints.Pole, at.Place + Compass.Right(at.Way) * PoleAside, Compass.Facing(at.Way)))
            .Where(pole => file.Outside(pole.Place) < 0 && plan.Land.RoadDistance(pole.Place) > 7 && plan.Land.RiverDistance(pole.Place) > 22 && !plan.Land.IsCleared(pole.Place))];
        return poles.Select((pole, i) => (pole, i + 1 < poles.Length && Vector2.Distance(pole.Place, poles[i + 1].Place) < 3 * PoleSpacing ? Wires(pole, poles[i + 1]) : null));
    }

    private static float Shade(float fromWalls) => 0.5f + 0.5f * Noise.SmoothStep(-0.5f, 2.2f, fromWalls);

    private static float Outside(Vector2 position, Vector2 half) => Vector2.Max(Vector2.Abs(position) - half, Vector2.Zero).Length();

    /// <summary>A fence on three sides, with a gate at the back; the fourth side is the house.</summary>
    private static IEnumerable<Structure> Fence(Vector2 middle, Vector2 back, Vector2 side)
    {
        float length = Blueprints.Fence.Size.X;
        int across = (int)Round(2 * side.Length() / length), deep = (int)Round(2.4f * back.Length() / length);
        Vector2 aside = Vector2.Normalize(side) * length, outwards = Vector2.Normalize(back) * length, end = middle + back;
        for (int i = 0; i < across; i++)
            yield return new Structure(i == across / 2 ? Blueprints.Gate : Blueprints.Fence, end + aside * (i - (across - 1) / 2f), Compass.Facing(back));
        for (int i = 0; i < 2 * deep; i++)
            yield return new Structure(Blueprints.Fence, end + aside * ((i % 2 - 0.5f) * across) - outwards * (i / 2 + 0.5f), Compass.Facing(side));
    }

    private Mesh Wires(Structure from, Structure to)
    {
        const int parts = 6;
        var wires = new MeshBuilder { Color = new Color(0.02f, 0.02f, 0.02f) };
        foreach (float side in new[] { -0.6f, 0.6f })
        {
            Vector3 End(Structure pole) => pole.Foot(ground) - from.Foot(ground) + Vector3.Transform(new(side, WireHeight, 0), Matrices.TurnY(pole.Facing));
            Vector3 At(int part) => Vector3.Lerp(End(from), End(to), (float)part / parts) - new Vector3(0, 0.7f * Sin(part * PI / parts), 0);
            for (int i = 0; i < parts; i++)
                wires.AddLathe(At(i), Vector3.Normalize(At(i + 1) - At(i)), 4, (0.011f, 0), (0.011f, Vector3.Distance(At(i), At(i + 1))));
        }

        return wires.Build("wires");
    }
}
