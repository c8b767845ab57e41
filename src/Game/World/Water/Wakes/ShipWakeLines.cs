namespace Vantrel.Core;

/// <summary>The two waves that peel off a ship's bow and drift outwards.</summary>
public sealed class ShipWakeLines
{
    // Sizes for a small boat. Those of other ships grow with the beam.
    private const float GenDistance = 0.5f, Drift = 3, WidthMultiplier = 6;
    private const float MaxAge = 5;

    // Origin of the lines: outwards as a fraction of the beam, aft of the bow as a fraction of the length.
    private const float OriginOut = 0.45f, OriginAft = 0.1f;

    private static readonly AnimationCurve WidthCurve = new(new CurveKey(0, 0.1355f, 1.3355f, 1.3355f), new CurveKey(1, 1));

    private readonly WakeLine _left = new(), _right = new();
    private SceneObject? _root;

    public bool IsBuilt => _root is not null;

    public void Build(Transform parent, float beam, WaterCatalog catalog)
    {
        _root = Scene.Create("WakeLines", parent);
        NewLine(_left, "WakeLeft", beam / ShipWaterVfxComponent.BoatBeam, catalog);
        NewLine(_right, "WakeRight", beam / ShipWaterVfxComponent.BoatBeam, catalog);
    }

    public void Update(Transform hull, Vector3 bowLocal, float length, float beam, float seaLevel)
    {
        Vector3 side = VectorMath.NormalizeOrZero(hull.Right with { Y = 0 });
        Vector3 bow = hull.ToWorld(bowLocal - new Vector3(0, 0, OriginAft * length)) with { Y = seaLevel };

        // The lines lie flat however the ship rolls.
        _root!.Transform.Rotation = Quaternion.Identity;
        Step(_left, bow - side * (OriginOut * beam), -side, beam / ShipWaterVfxComponent.BoatBeam);
        Step(_right, bow + side * (OriginOut * beam), side, beam / ShipWaterVfxComponent.BoatBeam);
    }

    /// <summary>Forgets the objects, which are removed with their parent.</summary>
    public void Release()
    {
        _left.Clear();
        _right.Clear();
        _root = null;
    }

    private static void Step(WakeLine line, Vector3 origin, Vector3 direction, float scale)
    {
        List<WakePoint> points = line.Points;
        if (points.Count == 0 || Vector3.Distance(points[0].Place, origin) > scale * GenDistance)
            points.Insert(0, new WakePoint(origin, direction, 0));

        float dt = GameTime.Delta;
        points.RemoveAll(static point => point.Age > MaxAge);
        line.Places.Clear();
        line.Places.Add(origin);
        for (int i = 0; i < points.Count; i++)
        {
            points[i] = points[i] with { Place = points[i].Place + points[i].Direction * (scale * Drift * dt), Age = points[i].Age + dt };
            line.Places.Add(points[i].Place);
        }
    }

    /// <summary>Creates a line's two ribbons with the same points: one brightens the crest, the other darkens the trough.</summary>
    private void NewLine(WakeLine line, string name, float scale, WaterCatalog catalog)
    {
        const int steps = 8;
        SceneObject node = Scene.Create(name, _root!.Transform);
        foreach (Material? material in (Material?[])[catalog.fxWakeLineAddMaterial, catalog.fxWakeLineSubMaterial])
        {
            node.Add<LineRenderer>(ribbon =>
            {
                (ribbon.Points, ribbon.InWorld, ribbon.IsFlat, ribbon.Material) = (line.Places, true, true, material);
                ribbon.Width = new EffectValue([.. Enumerable.Range(0, steps + 1).Select(i => ((float)i / steps, scale * WidthMultiplier * WidthCurve.Evaluate((float)i / steps)))]);
                ribbon.Tint = new EffectColor((0, new Color(0.2f, 1, 1, 0.176f)), (1, Color.Clear));
            });
        }
    }

    private readonly record struct WakePoint(Vector3 Place, Vector3 Direction, float Age);

    private sealed class WakeLine
    {
        /// <summary>The points of the line, the newest first.</summary>
        public List<WakePoint> Points { get; } = [];

        /// <summary>The drawn line: the bow, then the points.</summary>
        public List<Vector3> Places { get; } = [];

        public void Clear()
        {
            Points.Clear();
            Places.Clear();
        }
    }
}
