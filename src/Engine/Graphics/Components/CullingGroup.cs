namespace Vantrel.Engine;

/// <summary>
/// Tells of things in the scene whether a camera could see them and how near they are, without drawing anything. Game rules
/// use it: what hides behind a hill need not be sent, bots far away may think slowly.
/// </summary>
public sealed class CullingGroup(Camera camera)
{
    private readonly List<(Vector3 Center, float Radius)> _spheres = [];

    /// <summary>Where each band of distance ends, the nearest first. Beyond the last there is one more.</summary>
    public float[] Bands { get; set; } = [];

    /// <summary>Adds a sphere and returns its number.</summary>
    public int Add(Vector3 center, float radius)
    {
        _spheres.Add((center, radius));
        return _spheres.Count - 1;
    }

    /// <summary>Removes all spheres. The next one gets the number 0.</summary>
    public void Clear() => _spheres.Clear();

    public bool IsInView(int number)
    {
        (Vector3 center, float radius) = _spheres[number];
        CameraView view = camera.ViewFor(camera.PixelSize);
        return new Frustum(view.Matrix).Sees(center - view.Position, radius);
    }

    /// <summary>The band in which the sphere's nearest point lies; 0 is the nearest one.</summary>
    public int BandOf(int number)
    {
        (Vector3 center, float radius) = _spheres[number];
        float distance = Vector3.Distance(center, camera.Transform.Position) - radius;
        int band = 0;
        while (band < Bands.Length && distance > Bands[band])
            band++;
        return band;
    }
}
