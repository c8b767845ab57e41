namespace Vantrel.ContentBuilder;

/// <summary>The wheels of lorries and armoured cars.</summary>
public static class TyreShapes
{
    private const int Segments = 24, Lugs = 18;

    /// <summary>Places the left tyres and then the right ones, each in the order of the axles.</summary>
    public static GearWheel[] Place(Shapes shapes, TyreFile tyres)
    {
        ChartMesh wheel = Wheel(shapes, tyres.Radius, tyres.Width);
        return [.. new[] { -1, 1 }.SelectMany(side =>
        {
            ChartMesh outwards = wheel.Transformed(Matrices.TurnY(side * 90));
            return tyres.Axles.Select(axle => new GearWheel(side, true, new Vector3(side * tyres.X, tyres.Radius, axle.X), tyres.Radius, outwards));
        })];
    }

    /// <summary>A tyre for rough ground on a dished rim, its outside towards +Z.</summary>
    public static ChartMesh Wheel(Shapes shapes, float radius, float width)
    {
        const float tread = 0.025f;
        float half = width / 2, rim = radius * 0.52f, crown = radius - tread;
        ChartMesh wheel = shapes.Revolve(
            [(-half * 0.7f, 0), (-half * 0.7f, rim), (-half, radius * 0.72f), (-half * 0.85f, crown * 0.96f), (-half * 0.5f, crown),
                (half * 0.5f, crown), (half * 0.85f, crown * 0.96f), (half, radius * 0.72f), (half * 0.7f, rim)], Segments, Surface.Rubber, own: true);
        wheel.Add(shapes.Revolve(
            [(half * 0.75f, rim * 1.03f), (half * 0.3f, rim * 0.88f), (half * 0.55f, rim * 0.45f), (half * 1.05f, rim * 0.32f), (half * 1.1f, 0)],
            Segments, Surface.Paint, own: true));

        // Lugs from both sides meet in a herringbone pattern.
        ChartMesh lug = shapes.Box(Vector3.Zero, new Vector3(radius * 0.13f, tread * 2, half * 0.95f), 0, Surface.Rubber);
        lug.Levels[1].Clear();
        for (int i = 0; i < Lugs * 2; i++)
        {
            int side = i % 2 * 2 - 1;
            wheel.Add(lug, Matrices.TurnY(side * 22) * Matrices.TurnX(side * 6) * Matrices.At(0, crown - tread * 0.3f, side * half * 0.46f) * Matrices.TurnZ(i * 180f / Lugs));
        }

        ChartMesh bolt = shapes.Revolve([(0, 0.02f), (0.025f, 0.017f), (0.026f, 0)], 5, Surface.Iron);
        for (int i = 0; i < 8; i++)
            wheel.Add(bolt, Matrices.At(rim * 0.58f, 0, half * 0.46f) * Matrices.TurnZ(i * 45));
        return wheel;
    }

    /// <summary>The beams between the wheels, each with its differential.</summary>
    public static ChartMesh Axles(Shapes shapes, TyreFile tyres)
    {
        var axles = new ChartMesh();
        ChartMesh beam = shapes.Revolve([(-tyres.X, 0.07f), (-0.25f, 0.08f), (-0.12f, 0.19f), (0.12f, 0.19f), (0.25f, 0.08f), (tyres.X, 0.07f)], 8, Surface.Iron).OnlyNearby();
        foreach (Vector2 axle in tyres.Axles)
            axles.Add(beam, Matrices.TurnY(90) * Matrices.At(0, tyres.Radius, axle.X));
        return axles;
    }
}
