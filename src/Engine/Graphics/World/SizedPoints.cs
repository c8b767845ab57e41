namespace Vantrel.Engine;

/// <summary>Places that stay where they are, each with a size. They lie number by number, so that a view looks at several at once.</summary>
public sealed class SizedPoints(int count)
{
    /// <summary>How many are looked at together.</summary>
    public static int LaneCount => Vector<float>.Count;

    private readonly float[] _x = WithRoom(count), _y = WithRoom(count), _z = WithRoom(count), _sizes = WithRoom(count);

    public void Set(int number, Vector3 position, float size) => (_x[number], _y[number], _z[number], _sizes[number]) = (position.X, position.Y, position.Z, size);

    internal Vector<float> SizesFrom(int first) => new(_sizes, first);

    internal (Vector<float> X, Vector<float> Y, Vector<float> Z) PlacesFrom(int first, Vector3 origin) =>
        (new Vector<float>(_x, first) - new Vector<float>(origin.X), new Vector<float>(_y, first) - new Vector<float>(origin.Y), new Vector<float>(_z, first) - new Vector<float>(origin.Z));

    // The last ones are looked at together with nothing.
    private static float[] WithRoom(int count) => new float[count + LaneCount - 1];
}
