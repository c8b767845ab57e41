using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Finds the lift, drag and thrust with which the game's flight models give the published figures.</summary>
public sealed class FlightSolver(Airframe frame)
{
    /// <summary>Angle in degrees at which wing sections carry an aeroplane at top speed.</summary>
    public const float CruiseAngle = 1.5f;

    private const float Gravity = 9.81f, HalfDensity = 0.6125f, Knots = 1.9438f, WattsPerHorsepower = 735.5f, Efficiency = 0.8f;

    /// <summary>
    /// Thrust of a helicopter as a multiple of its weight. Bots do not close the throttle to descend, but lean by up to 45°, so it must stay well
    /// below √2.
    /// </summary>
    private const float RotorThrust = 1.3f;

    /// <summary>
    /// The simple flight model (<see cref="SemiRealisticAeroCompute"/>) computes forces for an aircraft of this mass, and scales them to the
    /// real mass.
    /// </summary>
    private const float ReferenceMass = SemiRealisticAeroCompute.ReferenceMass;

    private const float AngularDrag = 2;

    /// <summary>
    /// Fraction of the drag at top speed, without the induced drag, that is friction: trim and the separate panels cause the rest. Found by
    /// test flights.
    /// </summary>
    private const float FrictionShare = 0.66f;

    private readonly AircraftFile _file = frame.File;

    /// <summary>Top speed in metres a second.</summary>
    public float TopSpeed => _file.Flight.Speed / Conversions.KmhPerMetreASecond;

    /// <summary>Speed in knots at which the game begins to brake the aircraft. Aeroplanes may dive faster than they fly.</summary>
    public int MaxKnot => (int)Round(TopSpeed * 1.9f * (_file.IsHelicopter ? 1 : _file.IsJet ? 1.05f : 1.3f));

    public int LevelKnot => (int)Round(TopSpeed * Knots);

    /// <summary>Drag that holds a helicopter to its top speed at the greatest lean without sinking.</summary>
    public float RotorDrag => Gravity * Sqrt(RotorThrust * RotorThrust - 1) / TopSpeed;

    private float Pressure => HalfDensity * TopSpeed * TopSpeed;
    private float AllThrust => frame.Engines.Sum(engine => Thrust(engine.File));

    /// <summary>An engine's thrust at top speed, in newtons.</summary>
    public float Thrust(PowerPlantFile engine) =>
        _file.IsHelicopter ? RotorThrust * _file.Mass * Gravity / frame.Engines.Count :
        _file.IsJet ? engine.Power * 1000 : Efficiency * engine.Power * WattsPerHorsepower / TopSpeed;

    /// <summary>
    /// Factor on the thrust at top speed, over the speed in knots. A propeller pulls harder at low speed; the thrust of jets and rotors is
    /// constant.
    /// </summary>
    public AnimationCurve ThrustCurve()
    {
        float top = TopSpeed * Knots;
        return _file.IsHelicopter || _file.IsJet
            ? AnimationCurve.Line(0, 1, top, 1)
            : new AnimationCurve(new CurveKey(0, 2.6f), Falling(0.5f), Falling(1), Falling(1.5f));

        CurveKey Falling(float share) => new(share * top, 1 / share, -1 / (share * share * top), -1 / (share * share * top));
    }

    public SemiRealisticData Lumped()
    {
        float stall = _file.Flight.Stall / Conversions.KmhPerMetreASecond, handling = Min(TopSpeed * 0.8f, stall * 2.8f);
        var data = new SemiRealisticData
        {
            liftCoefficient = 5,
            inducedDragK = _file.IsJet ? 0.1f : 0.05f,
            wingSpan = 2 * frame.Wings[0].X,
            controlAuthority = 28,
            controlSurfaceSpeedCapKmh = handling * Conversions.KmhPerMetreASecond,
            flapLiftBoost = 0.25f,
            flapDragBoost = 0.05f
        };

        // The wing's area makes the lift equal the weight at the stall.
        float mostLift = SemiRealisticAeroCompute.ComputeCl(data, data.stallAngle, Cos(data.stallAngle * Matrices.Degree), 0);
        data.wingArea = ReferenceMass * Gravity / (HalfDensity * stall * stall * mostLift);

        // At top speed, drag equals thrust. Friction is the drag that remains after the induced drag is subtracted.
        float lift = ReferenceMass * Gravity / (Pressure * data.wingArea);
        data.cd0 = AllThrust * ReferenceMass / _file.Mass / (Pressure * data.wingArea) - data.inducedDragK * lift * lift;

        // In a steady roll the ailerons just overcome the damping of wing and body. The moment of inertia is ten times the mass.
        float force = HalfDensity * handling * handling * data.wingArea * data.wingSpan;
        float damping = force * data.wingSpan * data.rollDamping / (2 * handling) + AngularDrag * 10 * ReferenceMass;
        data.aileronEffectiveness = _file.Flight.Roll * Matrices.Degree * damping / (0.01f * force);
        return data.cd0 > 0 || _file.IsHelicopter ? data : throw TooWeak();
    }

    /// <summary>Airfoil data of a wing or tail, for an aeroplane whose panels are simulated one by one.</summary>
    public AeroAirFoilData Airfoil(bool carries)
    {
        float area = Area(frame.Wings[0]), span = 2 * frame.Wings[0].X, lift = _file.Mass * Gravity / (Pressure * area);
        var foil = new AeroAirFoilData { Name = carries ? "wing-section" : "tail-section", autoAspectRatio = !carries, aspectRatio = span * span / area };
        foil.skinFriction = FrictionShare * (AllThrust / Pressure - area * lift * lift / (PI * foil.aspectRatio))
            / frame.Wings.Where(wing => wing.File.Controls.Length > 0).Sum(Area);
        if (carries)
        {
            float degreesPerLift = 1 / foil.GetCorrectedLiftSlope() / Matrices.Degree;
            foil.zeroLiftAoA = CruiseAngle - lift * degreesPerLift;
            foil.stallAngleHigh = foil.zeroLiftAoA + lift * Pow(_file.Flight.Speed / _file.Flight.Stall, 2) * degreesPerLift;
        }

        return foil.skinFriction > 0 ? foil : throw TooWeak();
    }

    private static float Area(WingShape wing) => Shapes.Range(0.05f, 0.95f, 9).Average(wing.Chord) * wing.Length * Sides.Of(wing.X).Length;

    private ContentException TooWeak() => new($"Its engines cannot even keep it up at {_file.Flight.Speed} km/h. Give them more power, or lower the stall speed.");
}
