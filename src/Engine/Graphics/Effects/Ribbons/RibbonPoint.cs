namespace Vantrel.Engine;

/// <summary>One point along the centre line of a ribbon.</summary>
internal struct RibbonPoint
{
    public Vector3 Place;

    /// <summary>Normal of a flat ribbon; zero for one that faces the viewer.</summary>
    public Vector3 Normal;
    public float Width;

    /// <summary>Texture coordinate along the ribbon.</summary>
    public float Along;
    public Vector4 Tint;

    /// <summary>
    /// Writes a record for each point. The vertex program draws a segment from each point to the next, so the last one is marked.
    /// </summary>
    public static void Write(ReadOnlySpan<RibbonPoint> points, Span<InstanceRecord> records, in InstanceLook look)
    {
        for (int i = 0; i < points.Length; i++)
        {
            ref readonly RibbonPoint p = ref points[i];
            Vector3 way = points[Math.Min(i + 1, points.Length - 1)].Place - points[Math.Max(i - 1, 0)].Place;
            way = way.LengthSquared() > 1e-10f ? Vector3.Normalize(way) : Vector3.UnitZ;
            records[i] = new InstanceRecord
            {
                Row0 = new Vector4(way, p.Place.X),
                Row1 = new Vector4(p.Normal, p.Place.Y),
                Row2 = new Vector4(p.Width, p.Along, i == points.Length - 1 ? 1 : 0, p.Place.Z),
                Look = look with { Tint = EffectPacking.Pack(p.Tint) }
            };
        }
    }
}
