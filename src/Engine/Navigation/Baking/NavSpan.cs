using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>
/// One level of ground or water in one cell: a small slanting plate that somebody can stand on. A bridge and the valley below it are
/// two tops of the same cell.
/// </summary>
internal struct NavSpan
{
    /// <summary>Marks tops too near to an edge, and those of islands that are too small.</summary>
    public const int NoRegion = -1;

    public int Cell;

    /// <summary>In the middle of the cell.</summary>
    public float Height;

    /// <summary>Metres up for each metre along X and along Z.</summary>
    public Vector2 Slope;

    public int Area;

    /// <summary>The tops of the next cells that one can drive on to, by <see cref="CellSide"/>; -1 where there is none.</summary>
    public SideLinks Links;

    /// <summary>To the nearest edge, in tenths of a cell.</summary>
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
