namespace Vantrel.Engine;

/// <summary>Draws a line through given points: beams, borders, arrows on the ground.</summary>
public sealed class LineRenderer : RibbonRenderer
{
    public List<Vector3> Points = [];

    /// <summary>Whether the points are in world space instead of the node's.</summary>
    public bool InWorld;

    /// <summary>Whether the last point is connected with the first.</summary>
    public bool IsClosed;

    private protected override int CountPoints() => Points.Count > 1 && IsClosed ? Points.Count + 1 : Points.Count;

    private protected override void FillPoints(Span<RibbonPoint> points)
    {
        Vector3 normal = IsFlat ? Transform.Up : Vector3.Zero;
        for (int i = 0; i < points.Length; i++)
        {
            Vector3 point = Points[i % Points.Count];
            points[i] = new RibbonPoint { Place = InWorld ? point : Transform.ToWorld(point), Normal = normal };
        }
    }
}
