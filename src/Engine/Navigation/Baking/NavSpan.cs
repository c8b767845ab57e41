using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>
/// Walkable span: one level of ground or water in one cell, as a small sloping plate. A bridge and the valley below it are two spans of the
/// same cell.
/// </summary>
internal struct NavSpan
{
    /// <summary>Region of spans that belong to none, such as those that are too near to an edge.</summary>
    public const int NoRegion = -1;

    public int Cell;

    /// <summary>Height in the middle of the cell.</summary>
    public float Height;

    /// <summary>Metres up for each metre along X and along Z.</summary>
    public Vector2 Slope;

    public int Area;

    /// <summary>The neighbouring spans that an agent can reach from here, by <see cref="CellSide"/>; -1 where there is none.</summary>
    public SideLinks Links;

    /// <summary>Distance to the nearest edge, in tenths of a cell.</summary>
    public int EdgeDistance;

    public int Region;

    [InlineArray(CellSide.Count)]
    public struct SideLinks
    {
        private int _first;
    }
}

/// <summary>The four sides of a cell, counter-clockwise.</summary>
internal static class CellSide
{
    public const int West = 0;
    public const int South = 1;
    public const int East = 2;
    public const int North = 3;
    public const int Count = 4;

    public static int StepX(int side) => side == East ? 1 : side == West ? -1 : 0;
    public static int StepZ(int side) => side == North ? 1 : side == South ? -1 : 0;
    public static int Opposite(int side) => side + 2 & 3;
}
