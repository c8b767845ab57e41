namespace Vantrel.Core;

/// <summary>Shape of a panel, except for its size.</summary>
public sealed class AeroWingSurfaceData
{
    public AeroAirFoilData? airfoil;
    public int sectionCount = 10;

    /// <summary>Chord at the tip, as a fraction of that at the root.</summary>
    public float wingTipWidthZeroToOne = 1;

    /// <summary>Distance of the tip ahead of the root, in metres, and the twist of the tip in degrees, nose down.</summary>
    public float wingTipSweep;
    public float wingTipAngle;
}

/// <summary>
/// A wing panel, computed by strip theory. Its object's X scale is the span, from
/// root to tip, and negative on a mirrored one; its Z scale is the chord at the root.
/// </summary>
public sealed class AeroWingComponent : SceneComponent
{
    private const float MinSize = 0.001f;

    /// <summary>Position of the lift line, as a fraction of the chord from the trailing edge.</summary>
    public float LiftLineChordPosition = 0.75f;

    [Stored] private AeroWingSurfaceData _aeroWingSurface = new();
    private AeroWingControlComponent? _wingControlComponent;

    public AeroWingSurfaceData Data => _aeroWingSurface;

    /// <summary>Angle of the outermost strip in the last step, in degrees.</summary>
    public float AngleOfAttack { get; private set; }

    /// <summary>Forces on each strip in the last step.</summary>
    public Vector3[] LiftForces { get; private set; } = [];
    public Vector3[] DragForces { get; private set; } = [];

    /// <summary>The panel's own aspect ratio; null to use that of the airfoil, which several panels may share.</summary>
    public float? AspectRatio => Data.airfoil is { autoAspectRatio: true } && Transform.LocalScale is { Z: > MinSize } size
        ? MathF.Max(MathF.Abs(size.X) / size.Z, MinSize)
        : null;

    /// <summary>Area of a strip by Brahmagupta's formula, with its four corners in order.</summary>
    public static float CalculateArea(Vector3 pointA, Vector3 pointB, Vector3 pointC, Vector3 pointD)
    {
        float a = Vector3.Distance(pointA, pointB), b = Vector3.Distance(pointB, pointC), c = Vector3.Distance(pointC, pointD), d = Vector3.Distance(pointD, pointA);
        float half = (a + b + c + d) / 2;
        return MathF.Sqrt(MathF.Max((half - a) * (half - b) * (half - c) * (half - d), 0));
    }

    public void SetData(AeroWingSurfaceData data) => _aeroWingSurface = data;

    /// <summary>The point of a strip at which the forces act, in world space.</summary>
    public Vector3 GetAerodynamicCenter(int index)
    {
        (Vector3 leading, Vector3 trailing) = EdgesAt((index + 0.5f) / Data.sectionCount);
        return Transform.Position + Transform.DirectionToWorld(Vector3.Lerp(trailing, leading, LiftLineChordPosition));
    }

    /// <summary>Calculates the forces on the panel and adds them to the body. Call once a step.</summary>
    public void CalculateWingForce(RigidBody body)
    {
        if (Data.airfoil is not { } airfoil)
            return;

        int count = Math.Max(Data.sectionCount, 0);
        if (LiftForces.Length != count)
            (LiftForces, DragForces) = (new Vector3[count], new Vector3[count]);

        // Calculate in the panel's space: kilometres away from the world's origin, world coordinates are too coarse for the corners of a strip.
        Quaternion toWorld = Transform.Rotation;
        Vector3 wind = -Transform.DirectionToLocal(body.GetPointVelocity(Transform.Position)), turning = Transform.DirectionToLocal(body.AngularVelocity);
        Vector3 force = Vector3.Zero, torque = Vector3.Zero;
        float? ratio = AspectRatio;
        for (int i = 0; i < count; i++)
        {
            (Vector3 a, Vector3 d) = EdgesAt((float)i / count);
            (Vector3 b, Vector3 c) = EdgesAt((i + 1f) / count);
            _wingControlComponent?.ModifyWingGeometry(i, a, b, ref c, ref d);

            Vector3 chord = (a + b - c - d) / 2, chordDir = VectorMath.NormalizeOrZero(chord);
            Vector3 inner = Vector3.Lerp(d, a, LiftLineChordPosition), outer = Vector3.Lerp(c, b, LiftLineChordPosition), centre = (inner + outer) / 2;
            Vector3 air = (wind - Vector3.Cross(turning, centre)) with { X = 0 }, airDir = VectorMath.NormalizeOrZero(air);
            Vector3 normal = Vector3.Cross(chordDir, outer - inner) * MathF.Sign(Transform.LocalScale.X);
            float angle = MathF.Acos(Math.Clamp(-Vector3.Dot(chordDir, airDir), -1, 1)) * Turn.ToDegrees;
            AngleOfAttack = Vector3.Dot(airDir, normal) < 0 ? -angle : angle;

            Vector3 push = airfoil.CalculateCoefficients(AngleOfAttack, 0, ratio) * (SemiRealisticAeroCompute.ComputeDynPressure(air.Length()) * CalculateArea(a, b, c, d));
            Vector3 lift = Vector3.Cross(Vector3.UnitX, airDir) * push.X, drag = airDir * push.Y;
            force += lift + drag;
            torque += Vector3.Cross(centre, lift + drag) + VectorMath.NormalizeOrZero(Vector3.Cross(chordDir, lift)) * (chord.Length() * push.Z);
            (LiftForces[i], DragForces[i]) = (Vector3.Transform(lift, toWorld), Vector3.Transform(drag, toWorld));
        }

        body.AddForceAtPosition(Vector3.Transform(force, toWorld), Transform.Position);
        body.AddTorque(Vector3.Transform(torque, toWorld));
    }

    protected override void OnFirstFrame() => _wingControlComponent = Object.Get<AeroWingControlComponent>();

    /// <summary>The edges at a fraction of the way from root to tip, along the panel's axes and in metres.</summary>
    private (Vector3 Leading, Vector3 Trailing) EdgesAt(float fraction)
    {
        Vector3 size = Transform.LocalScale;
        (float sin, float cos) = MathF.SinCos(Data.wingTipAngle * Turn.ToRadians);
        var middle = new Vector3(size.X * (fraction - 0.5f), 0, Data.wingTipSweep * fraction);
        Vector3 halfChord = Vector3.Lerp(Vector3.UnitZ, new Vector3(0, -sin, cos) * Data.wingTipWidthZeroToOne, fraction) * (size.Z / 2);
        return (middle + halfChord, middle - halfChord);
    }
}

/// <summary>Marks the collider of a panel.</summary>
public sealed class AeroWingColliderComponent : SceneComponent;
