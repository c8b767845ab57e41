namespace Vantrel.Engine;

/// <summary>
/// Height field as a collision shape, in blocks of 8 by 8 cells. A BVH finds the blocks that a ray passes over; inside a block the ray goes
/// from cell to cell.
/// </summary>
internal sealed class TerrainShape : ColliderShape
{
    private const int BlockSize = 8;

    private readonly Bvh _tree = new();
    private readonly int _blocksX;
    private readonly Bounds[] _boxes;

    public TerrainShape(HeightField field)
    {
        Field = field;
        _blocksX = (field.CellsX + BlockSize - 1) / BlockSize;
        int blocksZ = (field.CellsZ + BlockSize - 1) / BlockSize;
        _boxes = new Bounds[_blocksX * blocksZ];
        for (int block = 0; block < _boxes.Length; block++)
            _boxes[block] = BoxOf(block);
        _tree.BuildDynamic(_boxes, _boxes.Length);
    }

    public HeightField Field { get; }
    public override Bounds Bounds => _tree.Bounds;

    /// <summary>Updates the blocks to new heights. Returns the box around the blocks that changed, old and new ground together.</summary>
    /// <param name="fromX">First sample that changed.</param>
    /// <param name="toX">Last sample that changed.</param>
    public Bounds Update(int fromX, int fromZ, int toX, int toZ)
    {
        // A sample on the border of two blocks belongs to both.
        int firstX = Math.Max(0, (fromX - 1) / BlockSize);
        int firstZ = Math.Max(0, (fromZ - 1) / BlockSize);
        int lastX = Math.Min(_blocksX - 1, toX / BlockSize);
        int lastZ = Math.Min(_boxes.Length / _blocksX - 1, toZ / BlockSize);
        Bounds changed = Bounds.Empty;
        for (int z = firstZ; z <= lastZ; z++)
        {
            for (int x = firstX; x <= lastX; x++)
            {
                int block = z * _blocksX + x;
                changed = changed.Union(_boxes[block]);
                _boxes[block] = BoxOf(block);
                changed = changed.Union(_boxes[block]);
                _tree.Move(block, _boxes[block]);
            }
        }

        _tree.Refit();
        return changed;
    }

    public override void Cast(in Vector3 from, in Vector3 dir, float tolerance, ref HitList hits)
    {
        Vector3 to = from + dir * hits.MaxDistance;
        if (IsWithinBlock(from, to, tolerance, out int only))
        {
            float size = Field.CellSize;
            int x = (int)(from.X / size), z = (int)(from.Z / size);
            if ((int)(to.X / size) == x && (int)(to.Z / size) == z)
                CastAtCell(x, z, from, dir, 1.5f * tolerance / size, ref hits);
            else
                CastThroughBlock(only, from, dir, tolerance, ref hits);
            return;
        }

        var sweep = new SweptBox(from, dir, new Vector3(tolerance));
        var walk = new BvhTraversal(_tree, sweep, stackalloc int[BvhTraversal.StackSize(_tree)]);
        while (walk.Next(hits.MaxDistance, out int block))
            CastThroughBlock(block, from, dir, tolerance, ref hits);
    }

    /// <summary>Whether a ray stays within a single block, seen from above. Most rays of wheels do, and skip the tree.</summary>
    private bool IsWithinBlock(in Vector3 from, in Vector3 to, float tolerance, out int block)
    {
        float size = Field.CellSize * BlockSize;
        Vector3 low = (Vector3.Min(from, to) - new Vector3(tolerance)) / size;
        Vector3 high = (Vector3.Max(from, to) + new Vector3(tolerance)) / size;
        int x = (int)low.X, z = (int)low.Z;
        block = z * _blocksX + x;
        return low.X > 0 && low.Z > 0 && high.X < Field.CellsX / (float)BlockSize && high.Z < Field.CellsZ / (float)BlockSize && (int)high.X == x && (int)high.Z == z;
    }

    public override void CollectFaces(in SweptBox sweep, float distance, List<Face> into)
    {
        var walk = new BvhTraversal(_tree, sweep, stackalloc int[BvhTraversal.StackSize(_tree)]);
        while (walk.Next(distance, out int block))
        {
            // Only the part of the sweep within this block counts, or a long slanting one would collect half the map.
            Bounds near = sweep.BoundsWithin(_boxes[block], distance);
            (int firstX, int firstZ, int lastX, int lastZ) = CellsOf(block);
            firstX = Math.Max(firstX, (int)MathF.Floor(near.Min.X / Field.CellSize));
            firstZ = Math.Max(firstZ, (int)MathF.Floor(near.Min.Z / Field.CellSize));
            lastX = Math.Min(lastX, (int)MathF.Floor(near.Max.X / Field.CellSize));
            lastZ = Math.Min(lastZ, (int)MathF.Floor(near.Max.Z / Field.CellSize));
            for (int z = firstZ; z <= lastZ; z++)
            {
                for (int x = firstX; x <= lastX; x++)
                {
                    (float low, float high) = HeightsOf(x, z);
                    if (low > near.Max.Y || high < near.Min.Y || Field.IsHole(x, z))
                        continue;
                    into.Add(LowerFace(x, z));
                    into.Add(UpperFace(x, z));
                }
            }
        }
    }

    public override TriangleEdges GetInternalEdges(int face) => TriangleEdges.All;

    private Face LowerFace(int x, int z) =>
        new(Field.Corner(x, z), Field.Corner(x, z + 1), Field.Corner(x + 1, z), (z * Field.CellsX + x) * 2);

    private Face UpperFace(int x, int z) =>
        new(Field.Corner(x + 1, z), Field.Corner(x, z + 1), Field.Corner(x + 1, z + 1), (z * Field.CellsX + x) * 2 + 1);

    private (float Low, float High) HeightsOf(int x, int z)
    {
        float a = Field[x, z], b = Field[x + 1, z], c = Field[x, z + 1], d = Field[x + 1, z + 1];
        return (MathF.Min(MathF.Min(a, b), MathF.Min(c, d)), MathF.Max(MathF.Max(a, b), MathF.Max(c, d)));
    }

    private (int FirstX, int FirstZ, int LastX, int LastZ) CellsOf(int block)
    {
        int row = block / _blocksX, x = (block - row * _blocksX) * BlockSize, z = row * BlockSize;
        return (x, z, Math.Min(x + BlockSize, Field.CellsX) - 1, Math.Min(z + BlockSize, Field.CellsZ) - 1);
    }

    private Bounds BoxOf(int block)
    {
        (int firstX, int firstZ, int lastX, int lastZ) = CellsOf(block);
        float low = float.PositiveInfinity;
        float high = float.NegativeInfinity;
        for (int z = firstZ; z <= lastZ + 1; z++)
        {
            for (int x = firstX; x <= lastX + 1; x++)
            {
                // Unlike Min and Max, these comparisons ignore a height that is NaN; otherwise rays would miss the whole terrain.
                float height = Field[x, z];
                low = height < low ? height : low;
                high = height > high ? height : high;
            }
        }

        float size = Field.CellSize;
        return new Bounds(new Vector3(firstX * size, low, firstZ * size), new Vector3((lastX + 1) * size, high, (lastZ + 1) * size));
    }

    // Grid traversal by DDA (Amanatides and Woo, "A Fast Voxel Traversal Algorithm for Ray Tracing", 1987).
    private void CastThroughBlock(int block, in Vector3 from, in Vector3 dir, float tolerance, ref HitList hits)
    {
        (int firstX, int firstZ, int lastX, int lastZ) = CellsOf(block);
        float size = Field.CellSize;
        float perX = 1 / (MathF.Abs(dir.X) < 1e-12f ? 1e-12f : dir.X);
        float perZ = 1 / (MathF.Abs(dir.Z) < 1e-12f ? 1e-12f : dir.Z);
        int stepX = perX > 0 ? 1 : -1;
        int stepZ = perZ > 0 ? 1 : -1;

        float at = MathF.Max(0, MathF.Max(
            ((perX > 0 ? firstX : lastX + 1) * size - from.X) * perX,
            ((perZ > 0 ? firstZ : lastZ + 1) * size - from.Z) * perZ));
        Vector3 start = from + dir * at;
        int x = Math.Clamp((int)(start.X / size), firstX, lastX);
        int z = Math.Clamp((int)(start.Z / size), firstZ, lastZ);
        float nextX = ((perX > 0 ? x + 1 : x) * size - from.X) * perX;
        float nextZ = ((perZ > 0 ? z + 1 : z) * size - from.Z) * perZ;

        float wayX = size * MathF.Abs(perX), wayZ = size * MathF.Abs(perZ);

        // Fraction of a cell that a triangle reaches past its edges.
        float cellTolerance = 1.5f * tolerance / size;
        while (at <= hits.MaxDistance)
        {
            float until = MathF.Min(nextX, nextZ);
            (float low, float high) = HeightsOf(x, z);
            float height = from.Y + dir.Y * at;
            float heightAfter = from.Y + dir.Y * MathF.Min(until, hits.MaxDistance);
            // A millimetre of tolerance for rounding in the heights of a distant ray.
            if (MathF.Min(height, heightAfter) <= high + 1e-3f && MathF.Max(height, heightAfter) >= low - 1e-3f)
                CastAtCell(x, z, from, dir, cellTolerance, ref hits);

            // Branchless: the CPU cannot predict on which side a slanting ray leaves a cell.
            at = until;
            int alongX = nextX < nextZ ? 1 : 0, alongZ = 1 - alongX;
            x += stepX * alongX;
            z += stepZ * alongZ;
            nextX += wayX * alongX;
            nextZ += wayZ * alongZ;
            if (x < firstX || x > lastX || z < firstZ || z > lastZ)
                return;
        }
    }

    private void CastAtCell(int x, int z, in Vector3 from, in Vector3 dir, float cellTolerance, ref HitList hits)
    {
        if (Field.IsHole(x, z))
            return;

        // The corners of LowerFace and UpperFace. Each is read only once, for speed.
        float size = Field.CellSize, west = x * size, east = (x + 1) * size, south = z * size, north = (z + 1) * size;
        int row = z * (Field.CellsX + 1) + x;
        ReadOnlySpan<float> here = Field.Heights.AsSpan(row, 2), beyond = Field.Heights.AsSpan(row + Field.CellsX + 1, 2);
        Vector3 right = new(east, here[1], south), upper = new(west, beyond[0], north);
        CastAtFace(new Vector3(west, here[0], south), upper, right, from, dir, cellTolerance, ref hits);
        CastAtFace(right, upper, new Vector3(east, beyond[1], north), from, dir, cellTolerance, ref hits);
    }

    /// <summary>The algorithm of <see cref="TrianglePack.Intersect"/>, for one triangle.</summary>
    private static void CastAtFace(Vector3 a, Vector3 b, Vector3 c, Vector3 from, Vector3 dir, float cellTolerance, ref HitList hits)
    {
        Vector3 ab = b - a;
        Vector3 ac = c - a;
        Vector3 p = Vector3.Cross(dir, ac);
        float facing = Vector3.Dot(ab, p);
        if (hits.IncludeBackFaces ? facing == 0 : facing <= 0)
            return;

        Vector3 start = from - a;
        float u = Vector3.Dot(start, p) / facing;
        if (u < -cellTolerance)
            return;

        Vector3 q = Vector3.Cross(start, ab);
        float v = Vector3.Dot(dir, q) / facing;
        float at = Vector3.Dot(ac, q) / facing;
        if (v < -cellTolerance || u + v > 1 + cellTolerance || at < 0)
            return;

        Vector3 normal = Vector3.Cross(ab, ac);
        hits.AddLocal(at, facing < 0 ? -normal : normal, facing < 0);
    }
}
