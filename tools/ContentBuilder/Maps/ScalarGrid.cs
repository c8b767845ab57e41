namespace Vantrel.ContentBuilder;

/// <summary>A value that changes slowly over the land, computed once on a grid and interpolated from then on.</summary>
public sealed class ScalarGrid
{
    /// <param name="size">Side of a square around the middle of the map.</param>
    public ScalarGrid(float size, int cells, Func<Vector2, float> valueAt)
    {
        Size = size;
        float[] values = new float[(cells + 1) * (cells + 1)];
        Parallel.For(0, cells + 1, z =>
        {
            for (int x = 0; x <= cells; x++)
                values[z * (cells + 1) + x] = valueAt(new Vector2(x, z) / cells * size - new Vector2(size / 2));
        });
        Grid = new HeightField(cells, cells, size / cells, values);
    }

    public float Size { get; }
    public HeightField Grid { get; }

    public float this[Vector2 position] => Grid.HeightAt(position.X + Size / 2, position.Y + Size / 2);

    public bool Contains(Vector2 position) => Max(Abs(position.X), Abs(position.Y)) <= Size / 2;

    /// <summary>Steepness as height per metre.</summary>
    public float SlopeAt(Vector2 position, float reach) =>
        new Vector2(this[position + new Vector2(reach, 0)] - this[position - new Vector2(reach, 0)],
            this[position + new Vector2(0, reach)] - this[position - new Vector2(0, reach)]).Length() / (2 * reach);
}
