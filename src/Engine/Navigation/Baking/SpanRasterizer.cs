using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Rasterises colliders into the walkable spans of a part of the grid. Solid pieces of a column that touch count as one stack. Its top is
/// ground only if it is flat enough, nothing else sticks out far and there is room above.
/// </summary>
internal sealed class SpanRasterizer(NavGeometry geometry, NavGrid grid, NavSettings settings)
{
    /// <summary>Metres below terrain that count as solid: foundations and cellars are no ground.</summary>
    private const float TerrainDepth = 100;

    /// <summary>Pieces that are this close to each other touch.</summary>
    private const float Gap = 0.05f;

    /// <summary>Faces whose normal has a Y closer to 0 than this are walls; their slope says nothing about the ground.</summary>
    private const float WallNormal = 0.05f;

    private readonly float _flattestNormal = MathF.Cos(settings.AgentSlope * Turn.ToRadians);
    private readonly List<Face> _faces = [];
    private readonly List<Face> _scratch = [];
    private readonly List<SolidSpan> _pieces = [];
    private readonly List<SolidSpan> _column = [];
    private int _fromX;
    private int _fromZ;
    private int _toX;
    private int _toZ;
    // Linked lists: the last piece of each column, which refers to the one before it.
    private int[] _heads = [];

    /// <summary>Returns the spans in the cells from (fromX, fromZ) up to (toX, toZ), in the order of their cells, from below.</summary>
    public List<NavSpan> Scan(int fromX, int fromZ, int toX, int toZ)
    {
        (_fromX, _fromZ, _toX, _toZ) = (fromX, fromZ, toX, toZ);
        _heads = new int[(toX - fromX) * (toZ - fromZ)];
        Array.Fill(_heads, -1);
        _pieces.Clear();

        foreach ((HeightField field, Vector3 origin) in geometry.Grounds)
            AddTerrain(field, origin);

        Vector2 low = grid.ToWorld(fromX, fromZ);
        Vector2 high = grid.ToWorld(toX, toZ);
        geometry.CollectFaces(new Bounds(new Vector3(low.X, geometry.Area.Min.Y, low.Y), new Vector3(high.X, geometry.Area.Max.Y, high.Y)), _faces, _scratch);
        foreach (ref readonly Face face in CollectionsMarshal.AsSpan(_faces))
            AddFace(face);

        var spans = new List<NavSpan>(_heads.Length);
        for (int i = 0; i < _heads.Length; i++)
        {
            int width = toX - fromX;
            FindWalkableSpans(i, (fromZ + i / width) * grid.Width + fromX + i % width, spans);
        }

        return spans;
    }

    private void AddTerrain(HeightField field, Vector3 origin)
    {
        float half = grid.CellSize / 2;
        for (int z = _fromZ; z < _toZ; z++)
        {
            for (int x = _fromX; x < _toX; x++)
            {
                Vector2 middle = grid.ToWorld(x + 0.5f, z + 0.5f) - new Vector2(origin.X, origin.Z);
                if (middle.X < 0 || middle.Y < 0 || middle.X >= field.SizeX || middle.Y >= field.SizeZ ||
                    field.IsHole((int)(middle.X / field.CellSize), (int)(middle.Y / field.CellSize)))
                    continue;

                float height = field.HeightAt(middle.X, middle.Y);
                float west = field.HeightAt(middle.X - half, middle.Y);
                float east = field.HeightAt(middle.X + half, middle.Y);
                float south = field.HeightAt(middle.X, middle.Y - half);
                float north = field.HeightAt(middle.X, middle.Y + half);
                var slope = new Vector2(east - west, north - south) / grid.CellSize;
                float highest = MathF.Max(height, MathF.Max(MathF.Max(west, east), MathF.Max(south, north)));
                bool isFlat = 1 / MathF.Sqrt(1 + slope.LengthSquared()) >= _flattestNormal;
                Add(x, z, new SolidSpan(origin.Y + height - TerrainDepth, origin.Y + highest, origin.Y + height, slope, isFlat));
            }
        }
    }

    /// <summary>Cuts a triangle along the cells' borders and adds a piece to each column that it touches.</summary>
    private void AddFace(in Face face)
    {
        Vector3 normal = Vector3.Normalize(face.Cross);
        bool isFlat = normal.Y >= _flattestNormal;
        Vector2 slope = MathF.Abs(normal.Y) > WallNormal ? new Vector2(-normal.X, -normal.Z) / normal.Y : Vector2.Zero;
        Span<Vector3> whole = [face.A, face.B, face.C];
        Span<Vector3> row = stackalloc Vector3[8];
        Span<Vector3> piece = stackalloc Vector3[8];
        Span<Vector3> cut = stackalloc Vector3[8];

        Bounds box = face.Bounds;
        int firstZ = Math.Max(_fromZ, (int)MathF.Floor((box.Min.Z - grid.Origin.Y) / grid.CellSize));
        int lastZ = Math.Min(_toZ - 1, (int)MathF.Floor((box.Max.Z - grid.Origin.Y) / grid.CellSize));
        for (int z = firstZ; z <= lastZ; z++)
        {
            int count = Polygon.Clip(whole, cut, 2, grid.ToWorld(0, z).Y, keepAbove: true);
            count = Polygon.Clip(cut[..count], row, 2, grid.ToWorld(0, z + 1).Y, keepAbove: false);
            if (count < 3)
                continue;

            Bounds rowBox = Bounds.Of(row[..count]);
            int firstX = Math.Max(_fromX, (int)MathF.Floor((rowBox.Min.X - grid.Origin.X) / grid.CellSize));
            int lastX = Math.Min(_toX - 1, (int)MathF.Floor((rowBox.Max.X - grid.Origin.X) / grid.CellSize));
            for (int x = firstX; x <= lastX; x++)
            {
                int corners = Polygon.Clip(row[..count], cut, 0, grid.ToWorld(x, 0).X, keepAbove: true);
                corners = Polygon.Clip(cut[..corners], piece, 0, grid.ToWorld(x + 1, 0).X, keepAbove: false);
                if (corners < 3)
                    continue;

                Bounds part = Bounds.Of(piece[..corners]);
                Vector2 toMiddle = grid.ToWorld(x + 0.5f, z + 0.5f) - new Vector2(face.A.X, face.A.Z);
                float height = Math.Clamp(face.A.Y + Vector2.Dot(slope, toMiddle), part.Min.Y, part.Max.Y);
                Add(x, z, new SolidSpan(part.Min.Y, part.Max.Y, height, slope, isFlat));
            }
        }
    }

    private void Add(int x, int z, in SolidSpan piece)
    {
        ref int head = ref _heads[(z - _fromZ) * (_toX - _fromX) + x - _fromX];
        _pieces.Add(piece with { Before = head });
        head = _pieces.Count - 1;
    }

    private void FindWalkableSpans(int column, int cell, List<NavSpan> spans)
    {
        _column.Clear();
        for (int i = _heads[column]; i >= 0; i = _pieces[i].Before)
            _column.Add(_pieces[i]);
        if (_column.Count > 1)
            _column.Sort(static (a, b) => a.Low.CompareTo(b.Low));

        for (int first = 0; first < _column.Count;)
        {
            float top = _column[first].High;
            int end = first + 1;
            for (; end < _column.Count && _column[end].Low <= top + Gap; end++)
                top = MathF.Max(top, _column[end].High);

            float ceiling = end < _column.Count ? _column[end].Low : float.PositiveInfinity;
            ReadOnlySpan<SolidSpan> stack = CollectionsMarshal.AsSpan(_column)[first..end];
            if (settings.SeaLevel - top > settings.WadingDepth)
            {
                int area = settings.SeaLevel - top < settings.Draught ? NavArea.Shallows : NavArea.Water;
                if (ceiling - settings.SeaLevel > settings.AgentHeight)
                    spans.Add(new NavSpan { Cell = cell, Height = settings.SeaLevel, Area = area, Region = NavSpan.NoRegion });
            }
            else if (ceiling - top >= settings.AgentHeight && GroundOf(stack, top) is { } ground)
            {
                spans.Add(new NavSpan { Cell = cell, Height = ground.Height, Slope = ground.Slope, Area = NavArea.Walkable, Region = NavSpan.NoRegion });
            }

            first = end;
        }
    }

    /// <summary>The highest flat piece of a stack, unless something else sticks out far above it.</summary>
    private SolidSpan? GroundOf(ReadOnlySpan<SolidSpan> stack, float top)
    {
        SolidSpan? best = null;
        foreach (ref readonly SolidSpan piece in stack)
        {
            if (piece.IsFlat && piece.High >= top - settings.AgentClimb && (best is null || piece.High > best.Value.High))
                best = piece;
        }

        return best;
    }

    private readonly record struct SolidSpan(float Low, float High, float Height, Vector2 Slope, bool IsFlat, int Before = -1);
}
