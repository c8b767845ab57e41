namespace Vantrel.Engine;

/// <summary>Draws a ribbon along the way that its node has come: the light of a tracer, the smoke of a rocket.</summary>
public sealed class TrailRenderer : RibbonRenderer
{
    /// <summary>How old its far end is.</summary>
    public float Seconds = 1;

    /// <summary>Metres between the points that it remembers.</summary>
    public float MinDistance = 0.2f;

    /// <summary>Off, it only fades.</summary>
    public bool IsEmitting = true;

    // The newest last.
    private readonly List<Station> _stations = [];

    private readonly record struct Station(Vector3 Place, Vector3 Up, double Time);

    /// <summary>Forgets the way. To be called after the node has jumped.</summary>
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

        // The ribbon begins at the node itself.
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
