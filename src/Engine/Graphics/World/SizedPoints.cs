namespace Vantrel.Engine;

/// <summary>Fixed positions, each with a size, stored component by component for SIMD.</summary>
public sealed class SizedPoints(int count)
{
    /// <summary>Number of points that are read at once.</summary>
    public static int LaneCount => Vector<float>.Count;

    private readonly float[] _x = WithRoom(count), _y = WithRoom(count), _z = WithRoom(count), _sizes = WithRoom(count);

    public void Set(int number, Vector3 position, float size) => (_x[number], _y[number], _z[number], _sizes[number]) = (position.X, position.Y, position.Z, size);

    internal Vector<float> SizesFrom(int first) => new(_sizes, first);

    internal (Vector<float> X, Vector<float> Y, Vector<float> Z) PlacesFrom(int first, Vector3 origin) =>
        (new Vector<float>(_x, first) - new Vector<float>(origin.X), new Vector<float>(_y, first) - new Vector<float>(origin.Y),
            new Vector<float>(_z, first) - new Vector<float>(origin.Z));

    // Padding: the last points are read together with zeros.
    private static float[] WithRoom(int count) => new float[count + LaneCount - 1];
}
