namespace Vantrel.Engine;

/// <summary>The numbers are stored in files, so they must not change.</summary>
public enum ParticleShapeKind
{
    /// <summary>From one point, along the Z axis.</summary>
    Point = 0,
    /// <summary>From a disc around the Z axis, spreading by <see cref="ParticleShape.Angle"/>.</summary>
    Cone = 1,
    Sphere = 2,
    /// <summary>The half of a sphere towards the Z axis.</summary>
    Hemisphere = 3,
    /// <summary>From anywhere in a box of <see cref="ParticleShape.Size"/>, along the Z axis.</summary>
    Box = 4,
    /// <summary>From a disc across the Z axis, outwards.</summary>
    Circle = 5,
    /// <summary>From a line along the X axis, in the direction of the Z axis.</summary>
    Edge = 6,
    /// <summary>From the surface of <see cref="ParticleShape.Mesh"/>, along its normals.</summary>
    Mesh = 7
}

/// <summary>The shape that particles are emitted from, and their directions.</summary>
public sealed class ParticleShape
{
    public ParticleShapeKind Kind;
    public float Radius = 1;

    /// <summary>Angle between the cone's axis and its side, in degrees.</summary>
    public float Angle = 25;

    /// <summary>Angle around the Z axis from which a cone or a circle emits, in degrees.</summary>
    public float Arc = 360;

    /// <summary>For round shapes: 1 fills the shape, 0 uses only its surface or edge.</summary>
    public float Depth = 1;

    /// <summary>Lengths of the box's edges.</summary>
    public Vector3 Size = Vector3.One;
    public Mesh? Mesh;

    /// <summary>Pose of the shape within the node, with angles in degrees.</summary>
    public Vector3 Position;
    public Vector3 Angles;

    /// <summary>Randomness of the directions: 1 ignores those of the shape.</summary>
    public float Disorder;

    /// <summary>A random position and direction, in the space of the node.</summary>
    internal (Vector3 Position, Vector3 Direction) Pick(Rand random)
    {
        (Vector3 position, Vector3 direction) = PickInShape(random);
        if (Disorder > 0)
            direction = Direction(Vector3.Lerp(direction, Direction(random.InSphere()), Disorder));
        if (Angles == Vector3.Zero)
            return (position + Position, direction);

        Quaternion turn = Turn.Euler(Angles);
        return (Vector3.Transform(position, turn) + Position, Vector3.Transform(direction, turn));
    }

    private static Vector3 Direction(Vector3 v) => v.LengthSquared() > 1e-8f ? Vector3.Normalize(v) : Vector3.UnitZ;

    private (Vector3 Position, Vector3 Direction) PickInShape(Rand random)
    {
        switch (Kind)
        {
            case ParticleShapeKind.Cone:
                {
                    // Particles from the rim lean out most.
                    Vector3 at = OnDisc(random);
                    float lean = MathF.Tan(Math.Clamp(Angle, 0, 89) * Turn.ToRadians);
                    return (at * Radius, Direction(new Vector3(at.X * lean, at.Y * lean, 1)));
                }
            case ParticleShapeKind.Sphere:
            case ParticleShapeKind.Hemisphere:
                {
                    Vector3 outwards = Direction(random.InSphere());
                    if (Kind == ParticleShapeKind.Hemisphere)
                        outwards.Z = MathF.Abs(outwards.Z);
                    return (outwards * Radius * MathF.Cbrt(Inwards(random, power: 3)), outwards);
                }
            case ParticleShapeKind.Box:
                return (new Vector3(random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f)) * Size, Vector3.UnitZ);
            case ParticleShapeKind.Circle:
                {
                    Vector3 at = OnDisc(random);
                    return (at * Radius, Direction(at));
                }
            case ParticleShapeKind.Edge:
                return (new Vector3(random.Range(-Radius, Radius), 0, 0), Vector3.UnitZ);
            case ParticleShapeKind.Mesh when Mesh is { Indices.Length: > 2 } mesh:
                return OnMesh(mesh, random);
            default:
                return (Vector3.Zero, Vector3.UnitZ);
        }
    }

    /// <summary>A random point on a disc of radius 1, within arc and depth.</summary>
    private Vector3 OnDisc(Rand random)
    {
        (float sin, float cos) = MathF.SinCos(random.Range(0, Arc) * Turn.ToRadians);
        return new Vector3(cos, sin, 0) * MathF.Sqrt(Inwards(random, power: 2));
    }

    /// <summary>Power of a random distance from the centre, distributed evenly over area or volume, and within the depth.</summary>
    private float Inwards(Rand random, int power) => random.Range(MathF.Pow(1 - Math.Clamp(Depth, 0, 1), power), 1);

    private static (Vector3 Position, Vector3 Direction) OnMesh(Mesh mesh, Rand random)
    {
        int first = random.Range(0, mesh.Indices.Length / 3) * 3;
        Vector3 a = mesh.Positions[mesh.Indices[first]], b = mesh.Positions[mesh.Indices[first + 1]], c = mesh.Positions[mesh.Indices[first + 2]];
        float u = random.Value(), v = random.Value();
        if (u + v > 1)
            (u, v) = (1 - u, 1 - v);
        return (a + (b - a) * u + (c - a) * v, Direction(Vector3.Cross(b - a, c - a)));
    }
}
