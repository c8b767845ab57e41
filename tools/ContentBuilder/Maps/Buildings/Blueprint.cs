using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>
/// A type of structure for maps, with its ground at height 0 and its front towards +Z. Village houses face as <see cref="HouseShapes"/> says.
/// </summary>
/// <param name="Size">Size of the walls, without the roof.</param>
/// <param name="Model">Null for the houses of villages, which <see cref="CountrysideJob"/> bakes.</param>
/// <param name="Solids">Collision bodies that stop shells and vehicles while the structure stands.</param>
public sealed record Blueprint(string Name, Vector3 Size, StructureMeshBuilder? Model, params ConvexBody[] Solids)
{
    public BuildingDestroyType Fall { get; init; } = BuildingDestroyType.Static;

    /// <summary>Hit points. An explosive shell of 122 mm takes about 450.</summary>
    public int Health { get; init; }

    /// <summary>Materials of the ruin or the debris.</summary>
    public Finish Walls { get; init; } = BuildingMaterial.Boards;
    public Finish Roof { get; init; } = BuildingMaterial.Slate;

    /// <summary>Convex body of the walls, including the gables. The ridge runs along X.</summary>
    public static ConvexBody Gabled(Vector3 size, float steepness, float foundation = 1.5f) => Bounded(
        (new(0, 1, steepness), size / new Vector3(2, 1, 2)), (new(0, 1, -steepness), size / new Vector3(2, 1, -2)), (-Vector3.UnitY, new(0, -foundation, 0)),
        (Vector3.UnitX, size / 2), (-Vector3.UnitX, -size / 2), (Vector3.UnitZ, size / 2), (-Vector3.UnitZ, -size / 2));

    public static ConvexBody Bounded(params IEnumerable<(Vector3 Normal, Vector3 Point)> sides) =>
        new([.. sides.Select(side => new Plate("", HalfSpace.Through(side.Point, side.Normal), 0))]);

    /// <summary>The two halves of the roof on <see cref="Gabled"/> walls: where their middles lie, and how large they are.</summary>
    public static IEnumerable<(Vector3 Middle, float Pitch, Vector3 Size)> RoofHalves(Vector3 size, float steepness, float overhang)
    {
        float run = size.Z / 2 + overhang;
        return new[] { -1, 1 }.Select(side => (new Vector3(0, size.Y + (size.Z - run) / 2 * steepness + 0.1f, side * run / 2), side * Atan(steepness) / Matrices.Degree,
            new Vector3(size.X + overhang, 0.18f, run * Sqrt(1 + steepness * steepness) + 0.1f)));
    }

    /// <summary>Builds walls and roof without any details.</summary>
    public static StructureMeshBuilder Shell(Vector3 size, float steepness, Finish walls, Finish roof, float overhang = 0.45f)
    {
        StructureMeshBuilder mason = new StructureMeshBuilder { GrimeHeight = size.Y }.Solid(walls, Gabled(size, steepness));
        foreach ((Vector3 middle, float pitch, Vector3 slab) in RoofHalves(size, steepness, overhang))
            mason.Solid(roof, ConvexBody.Box(Vector3.Zero, slab).Moved(Matrices.TurnX(pitch) * Matrices.At(middle)));
        return mason;
    }
}

/// <summary>A single structure on a map.</summary>
/// <param name="Height">Null to put the structure on the ground.</param>
public sealed record Structure(Blueprint Kind, Vector2 Place, float Facing, float? Height = null)
{
    /// <summary>Distance of a position from the structure's walls; 0 inside.</summary>
    public float Distance(Vector2 position) => Footprint.Distance(position);

    public LevelFile Footprint { get; } = new(Place, new Vector2(Kind.Size.X, Kind.Size.Z), 0, Facing: Facing);

    public Vector3 Foot(GroundMaps? ground) => Height is { } height ? new Vector3(Place.X, height, Place.Y) : ground!.OnGround(Place);
}
