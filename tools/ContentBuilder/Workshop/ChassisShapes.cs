namespace Vantrel.ContentBuilder;

/// <summary>Wheels, links and mounts of the running gear that players compose. All are made for the right side, their outside towards X.</summary>
public sealed class ChassisShapes
{
    /// <summary>The default running gear.</summary>
    public static readonly GearFile Gear = new()
    {
        TrackX = 1.25f,
        TrackWidth = 0.42f,
        Pitch = 0.13f,
        Wheels = 5,
        WheelRadius = 0.34f,
        WheelWidth = 0.14f,
        WheelZ = new Vector2(-1.56f, 1.56f),
        Idler = new Vector3(2.3f, 0.75f, 0.3f),
        Sprocket = new Vector3(-2.35f, 0.78f, 0.4f),
        Rollers = [new(1.56f, 0.92f, 0.15f), new(0.78f, 0.92f, 0.15f), new(0, 0.92f, 0.15f), new(-0.78f, 0.92f, 0.15f), new(-1.56f, 0.92f, 0.15f)]
    };

    /// <summary>Distance by which the belt lies inside the nominal radius of a road wheel.</summary>
    private const float BeltDepth = 0.045f;

    /// <summary>Distance of each disc from the middle of a wheel. The horns of the links run between the two.</summary>
    private const float DiscPlace = 0.11f;

    private readonly Shapes _shapes = new();

    public ChartMesh Road(string style) =>
        Out(new WheelShapes(_shapes, Gear with { WheelRadius = Gear.WheelRadius - BeltDepth, WheelWidth = 0.11f, Style = style }).Road([-DiscPlace, DiscPlace]));

    public ChartMesh Tyre(float radius, float width) => Out(TyreShapes.Wheel(_shapes, radius, width));

    public ChartMesh Roller(bool isTwin) =>
        Out(new WheelShapes(_shapes, Gear with { WheelRadius = Gear.Rollers[0].Z, WheelWidth = isTwin ? 0.07f : 0.16f, Style = "roller" }).Road(isTwin ? [-0.08f, 0.08f] : [0]));

    public ChartMesh Sprocket(bool isCoarse) =>
        Out(new WheelShapes(_shapes, Gear with { Pitch = isCoarse ? Gear.Pitch * 1.6f : Gear.Pitch }).Sprocket());

    public ChartMesh Idler(string style) => Out(new WheelShapes(_shapes, Gear with { WheelRadius = Gear.Idler.Z, WheelWidth = 0.12f, Style = style }).Road([0]));

    public ChartMesh Link(string kind) => new TrackLink(_shapes, Gear with { Link = kind }).Build();

    /// <summary>A swinging arm: its pivot at the origin, the hub of the wheel on Z.</summary>
    public ChartMesh Arm(float length, bool isBroad)
    {
        ChartMesh arm = _shapes.Box(new Vector3(-0.17f, 0, length / 2), new Vector3(isBroad ? 0.11f : 0.07f, isBroad ? 0.09f : 0.12f, length + 0.06f),
            0.015f, Surface.Paint, own: true);
        arm.Add(Axle(0.075f, -0.36f, -0.1f));
        arm.Add(Axle(0.06f, -0.2f, 0.16f), Matrices.At(0, 0, length));
        return arm;
    }

    /// <summary>A bracket that carries a roller from the side of the hull.</summary>
    public ChartMesh Bracket(bool isPlate)
    {
        ChartMesh bracket = Axle(0.045f, -0.32f, 0.1f);
        bracket.Add(isPlate
            ? _shapes.Box(new Vector3(-0.31f, -0.1f, 0), new Vector3(0.03f, 0.3f, 0.2f), 0.01f)
            : _shapes.Box(new Vector3(-0.2f, -0.09f, 0), new Vector3(0.22f, 0.08f, 0.07f), 0.01f));
        return bracket;
    }

    /// <summary>The final drive: the last gears before the sprocket.</summary>
    public ChartMesh FinalDrive(bool isRound)
    {
        ChartMesh drive = Axle(0.1f, -0.36f, 0.05f);
        drive.Add(isRound
            ? Out(_shapes.Revolve([(-0.36f, 0), (-0.36f, 0.27f), (-0.2f, 0.25f), (-0.16f, 0.12f)], 20, Surface.Paint, own: true))
            : _shapes.Box(new Vector3(-0.27f, -0.04f, 0.06f), new Vector3(0.17f, 0.42f, 0.5f), 0.04f, Surface.Paint, own: true));
        return drive;
    }

    /// <summary>The arm that holds the idler and tightens the belt.</summary>
    public ChartMesh Tensioner(bool isScrew)
    {
        ChartMesh arm = Axle(0.055f, -0.3f, 0.14f);
        arm.Add(isScrew
            ? _shapes.Tube([new(-0.28f, 0, 0), new(-0.28f, -0.04f, -0.5f)], 0.05f, 10, Surface.Steel)
            : _shapes.Box(new Vector3(-0.26f, -0.05f, -0.16f), new Vector3(0.07f, 0.11f, 0.42f), 0.015f));
        return arm;
    }

    /// <summary>The tub between the tracks.</summary>
    public ChartMesh Tub(ConvexBody body) => _shapes.Solid(body, 0.012f, Surface.Paint, own: true);

    public ChartMesh Box(Vector3 centre, Vector3 size) => _shapes.Box(centre, size, 0, Surface.Steel);

    private ChartMesh Axle(float radius, float from, float to) => Out(_shapes.Revolve([(from, 0), (from, radius), (to, radius), (to, 0)], 12, Surface.Steel));

    private static ChartMesh Out(ChartMesh shape) => shape.Transformed(Matrices.TurnY(90));
}
