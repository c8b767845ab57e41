using Vantrel.Core;
using static Vantrel.ContentBuilder.Blueprint;

namespace Vantrel.ContentBuilder;

// Houses that stand wall to wall, and other structures of a town.
public static partial class Blueprints
{
    public const float TownHouseDepth = 11, StoreyHeight = 3.3f;

    /// <summary>
    /// Makes one of the town houses. Heights, widths and colours repeat after different numbers of houses, so that no two are alike.
    /// </summary>
    private static Blueprint MakeTownHouse(int number)
    {
        Vector3[] paints = [new(0.9f, 0.66f, 0.3f), new(0.92f, 0.86f, 0.7f), new(0.78f, 0.42f, 0.32f), new(0.5f, 0.62f, 0.54f),
            new(0.95f, 0.93f, 0.88f), new(0.46f, 0.56f, 0.68f), new(0.85f, 0.6f, 0.5f)];
        int storeys = 2 + number % 3, bays = 3 + number / 3 % 3;
        var size = new Vector3(bays * 2.8f + 0.6f, storeys * StoreyHeight + 0.6f + number % 4 * 0.15f, TownHouseDepth);
        Finish walls = number % 5 == 3
            ? BuildingMaterial.Brick
            : new Finish(BuildingMaterial.Plaster, Vector3.Lerp(paints[number % paints.Length], paints[1], 0.25f) * 0.62f);
        Finish roof = number % 4 == 2
            ? BuildingMaterial.Slate
            : new Finish(BuildingMaterial.Tiles, new Vector3(0.72f, 0.8f, 0.85f) * (1 - number % 3 * 0.2f));
        Finish trade = new(BuildingMaterial.Concrete, paints[(number + 3) % paints.Length] * 0.3f);
        float steepness = 0.75f + number % 2 * 0.2f, front = size.Z / 2;

        StructureMeshBuilder house = Shell(size, steepness, walls, roof).Block(BuildingMaterial.Stone, 0, -1.5f, 0, new(size.X + 0.1f, 2.2f, size.Z + 0.14f))
            .Block(Dressed, 0, StoreyHeight + 0.2f, 0, new(size.X + 0.06f, 0.22f, size.Z + 0.24f)).Block(Dressed, 0, size.Y - 0.5f, 0, new(size.X + 0.08f, 0.3f, size.Z + 0.5f))
            .Block(BuildingMaterial.Brick, size.X * 0.3f, size.Y, -1.2f, new(1.1f, front * steepness + 1.2f, 0.7f));
        foreach (int turn in new[] { 0, 180 })
        {
            house.Pose = Matrices.TurnY(turn);
            house.Beam(Iron, new(size.X / 2 - 0.3f, 0, front + 0.12f), new(size.X / 2 - 0.3f, size.Y - 0.4f, front + 0.12f), 0.11f);
            for (int bay = 0; bay < bays; bay++)
            {
                float x = (bay - (bays - 1) / 2f) * 2.8f;
                bool isDoor = bay == number % bays, isShop = turn == 0 && number % 2 == 0;
                if (isDoor)
                    house.Block(Dressed, x, 0, front, new(1.8f, 2.85f, 0.2f)).Block(new Finish(BuildingMaterial.Boards, trade.Tint * 3), x, 0.1f, front, new(1.3f, 2.45f, 0.26f));
                else if (isShop)
                    house.Panel(BuildingMaterial.Shopfront, new(x, 1.75f, front + 0.09f), Vector3.UnitZ, 2.3f, 2).Block(trade, x, 2.8f, front, new(2.8f, 0.55f, 0.3f));
                for (int storey = isDoor || isShop ? 1 : 0; storey < storeys; storey++)
                    AddWindow(house, new(x, storey * StoreyHeight + 2.1f, front), 1.15f, 1.7f, hasShutters: number % 3 == 0 ? trade : (Finish?)null);
                if (bay % 2 == 1)
                    AddDormer(house, new(x, size.Y + 1.2f * steepness, front - 1.2f), walls, roof);
            }

            house.Pose = Matrices.TurnY(turn + 90);
            for (int storey = 0; storey < storeys; storey++)
            {
                AddWindow(house, new(-2.4f, storey * StoreyHeight + 2.1f, size.X / 2), 1.05f, 1.6f);
                AddWindow(house, new(2.4f, storey * StoreyHeight + 2.1f, size.X / 2), 1.05f, 1.6f);
            }
        }

        return new Blueprint($"TownHouse{number}", size, house, Gabled(size, steepness))
        {
            Fall = BuildingDestroyType.ByModelReplace,
            Health = 700 + 150 * storeys,
            Walls = walls,
            Roof = roof
        };
    }

    /// <summary>Adds a window to a wall that faces +Z.</summary>
    private static void AddWindow(StructureMeshBuilder wall, Vector3 middle, float width, float height, Finish? hasShutters = null)
    {
        wall.Panel(Dressed, middle + new Vector3(0, 0.06f, 0.03f), Vector3.UnitZ, width + 0.34f, height + 0.3f)
            .Panel(BuildingMaterial.Window, middle + new Vector3(0, 0, 0.06f), Vector3.UnitZ, width, height)
            .Box(Dressed, middle - new Vector3(0, height / 2 + 0.06f, 0), new(width + 0.45f, 0.11f, 0.36f));
        foreach (int side in hasShutters is null ? [] : new[] { -1, 1 })
            wall.Panel(hasShutters!.Value, middle + new Vector3(side * (width * 0.75f + 0.05f), 0, 0.08f), Vector3.UnitZ, width / 2, height);
    }

    private static void AddDormer(StructureMeshBuilder house, Vector3 sill, Finish walls, Finish roof) => house
        .Block(walls, sill.X, sill.Y, sill.Z - 1, new(1.4f, 1.45f, 2)).Panel(BuildingMaterial.Window, sill + new Vector3(0, 0.8f, 0.03f), Vector3.UnitZ, 0.9f, 0.95f)
        .Solid(roof, Gabled(new(2.8f, 0.05f, 1.8f), 0.65f, 0).Moved(Matrices.TurnY(90) * Matrices.At(sill + new Vector3(0, 1.45f, -1.2f))));

    /// <summary>A church whose spire is visible from afar. The tower stands at the end towards -X.</summary>
    private static Blueprint MakeChurch()
    {
        Vector3 nave = new(30, 13, 14), tower = new(8.5f, 31, 8.5f), foot = new(-13, 0, 0);
        var copper = new Finish(BuildingMaterial.Sheet, new(0.2f, 0.42f, 0.34f));
        StructureMeshBuilder church = Shell(nave, 1.15f, BuildingMaterial.Stone, BuildingMaterial.Slate).Solid(BuildingMaterial.Stone, Standing(tower, foot.X))
            .Round(copper, foot, 8, (0, 31), (5.6f, 31), (3.2f, 34), (0.15f, 52), (0, 55));
        foreach (int turn in new[] { 0, 90, 180, 270 })
        {
            church.Pose = Matrices.TurnY(turn) * Matrices.At(foot);
            church.Panel(Iron * 0.3f, new(-1.2f, 27, 4.28f), Vector3.UnitZ, 1.3f, 4).Panel(Iron * 0.3f, new(1.2f, 27, 4.28f), Vector3.UnitZ, 1.3f, 4)
                .Box(Dressed, new(0, 23.8f, 4.25f), new(9, 0.4f, 0.5f)).Block(BuildingMaterial.Boards, 0, 0, 4.25f, new(2.6f, 4.2f, 0.2f));
            church.Pose = Matrices.TurnX(90) * Matrices.At(0, 21.5f, 4.25f) * church.Pose;
            church.Round(Whitewash, Vector3.Zero, 14, (1.4f, 0), (1.4f, 0.1f), (0, 0.1f)).Beam(Iron, new(0, 0.15f, 0), new(0, 0.15f, -1.15f), 0.12f)
                .Beam(Iron, new(0, 0.15f, 0), new(0.7f, 0.15f, 0.4f), 0.14f);
        }

        foreach (int turn in new[] { 0, 180 })
        {
            church.Pose = Matrices.TurnY(turn);
            for (int bay = -2; bay <= 2; bay++)
            {
                church.Block(BuildingMaterial.Stone, bay * 5.6f + 2.8f, -1, 7.3f, new(1, 11, 1.3f));
                AddWindow(church, new(bay * 5.6f, 7.5f, 7), 2, 6.5f);
            }
        }

        return new Blueprint("Church", new(35, 13, 16), church, Gabled(nave, 1.15f), Standing(tower, foot.X));
    }

    private static Blueprint MakeFountain() => new("Fountain", new(6, 1, 6), new StructureMeshBuilder()
        .Round(BuildingMaterial.Stone, Vector3.Zero, 8, (3.2f, -0.5f), (3.2f, 0.9f), (2.75f, 0.9f), (2.75f, 0.6f))
        .Round(new Finish(BuildingMaterial.Slate, new(0.3f, 0.5f, 0.55f)), Vector3.Zero, 8, (2.75f, 0.6f), (0, 0.6f))
        .Round(Dressed, Vector3.Zero, 8, (0.7f, 0.5f), (0.4f, 2), (1.4f, 2.5f), (0.35f, 2.55f), (0.22f, 5.2f), (0.5f, 5.6f), (0, 6.1f)),
        Standing(new(5.4f, 0.9f, 5.4f)), Standing(new(0.7f, 5.5f, 0.7f)));
}
