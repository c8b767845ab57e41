namespace Vantrel.Engine;

/// <summary>Draws a ribbon along the path of its node: the light of a tracer, the smoke of a rocket.</summary>
public sealed class TrailRenderer : RibbonRenderer
{
    /// <summary>Greatest age of the points, in seconds.</summary>
    public float Seconds = 1;

    /// <summary>Smallest distance between recorded points, in metres.</summary>
    public float MinDistance = 0.2f;

    /// <summary>Whether new points are recorded. If not, the ribbon only gets shorter.</summary>
    public bool IsEmitting = true;

    // Recorded points of the path, the newest last.
    private readonly List<Station> _stations = [];

    private readonly record struct Station(Vector3 Place, Vector3 Up, double Time);

    /// <summary>Removes all points. Must be called after the node was teleported.</summary>
    public void Clear() => _stations.Clear();

    private protected override int CountPoints()
    {
        double now = Object.Host.Now;
        int gone = 0;
        while (gone < _stations.Count && now - _stations[gone].Time > Seconds)
            gone++;
        _stations.RemoveRange(0, gone);

        Vector3 position = Transform.Position;
        if (IsEmitting && (_stations.Count == 0 || Vector3.Distance(_stations[^1].Place, position) >= MinDistance))
            _stations.Add(new Station(position, Transform.Up, now));

        // One more than the recorded points: while points are recorded, the ribbon begins at the node itself.
        return _stations.Count == 0 ? 0 : _stations.Count + 1;
    }

    private protected override void FillPoints(Span<RibbonPoint> points)
    {
        Station last = _stations[^1];
        points[0] = new RibbonPoint { Place = IsEmitting ? Transform.Position : last.Place, Normal = IsFlat ? last.Up : Vector3.Zero };
        for (int i = 1; i < points.Length; i++)
        {
            Station station = _stations[^i];
            points[i] = new RibbonPoint { Place = station.Place, Normal = IsFlat ? station.Up : Vector3.Zero };
        }
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        Clear();
    }
}
