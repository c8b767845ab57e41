using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>
/// An aircraft as its file describes it. Metres and degrees from its centre of mass, in level flight: X is right, Y up, Z forward.
/// Parts beside the centre line are listed for the right side only, and mirrored. Crew, turrets and the engines of a helicopter are listed one by one.
/// </summary>
/// <param name="Mass">Ready to fly, in kilograms.</param>
/// <param name="Bodies">The first one is the fuselage.</param>
/// <param name="Wings">The first one is the main wing.</param>
/// <param name="Crew">Positions of the crew's heads. The first one is the pilot's.</param>
/// <param name="Tanks">The middles of the fuel tanks.</param>
public sealed record AircraftFile(
    string Id, Dictionary<string, string> Name, string Nation, int Year, int Rank, int Mass, int HitPoints, FlightFile Flight, LiveryFile Paint,
    BodyFile[] Bodies, WingFile[] Wings, PowerPlantFile[] Engines, LegFile[] Gear, Vector3[] Crew, Vector3[] Tanks, WeaponFile[] Weapons) : ICheckedFile, ICatalogued
{
    public string FirstName { get; init; } = "";

    /// <summary>Text key of the aircraft's description.</summary>
    public string Description { get; init; } = "";
    public GunTurretFile[] Turrets { get; init; } = [];

    /// <summary>Masts, probes and struts.</summary>
    public RodFile[] Rods { get; init; } = [];
    public AirRadarFile? Radar { get; init; }
    public bool Thermal { get; init; }

    /// <summary>Behaviours that a mod adds to the aircraft.</summary>
    public ScriptFile[] Scripts { get; init; } = [];

    public string Class => "Aircraft";
    public bool IsHelicopter => Flight.Model == "rotor";
    public bool HasWingSections => Flight.Model == "sections";
    public bool IsJet => Engines[0].Propeller is null;

    public IEnumerable<(string Place, string WayOut)> FindFaults()
    {
        if (!Name.ContainsKey("EN"))
            yield return ("name", ICatalogued.NameMissing);
        if (Flight.Model is not ("lumped" or "sections" or "rotor"))
            yield return ("flight.model", "Choose lumped, sections or rotor.");
        if (Mass <= 0 || HitPoints <= 0)
            yield return ("mass", "Mass and hit points must be above 0.");
        if (Flight.Speed <= Flight.Stall || !IsHelicopter && Flight.Stall <= 0)
            yield return ("flight.stall", "An aeroplane needs a stall speed between 0 and its top speed.");
        if (Bodies.Length == 0 || Wings.Length == 0 || Engines.Length == 0 || Crew.Length == 0 || Gear.Length == 0)
            yield return ("bodies", "It needs at least one each of bodies, wings, engines, gear and crew.");
        if (Bodies.Any(body => body.Stations.Length < 2 || body.Stations.Any(station => station.Length is < 4 or > 6)
            || body.Stations.Zip(body.Stations.Skip(1)).Any(pair => pair.First[0] <= pair.Second[0])))
            yield return ("bodies.stations", "Give two or more, from the nose to the tail, each as [z, half width, bottom, top] and at most two numbers more.");
        if (Wings.Any(wing => wing.Stations.Length < 2 || wing.Stations.Any(station => station.Length != 5 || station[3] <= 0)))
            yield return ("wings.stations", "Give two or more, from the root to the tip, each as [x, y, z of the leading edge, chord, thickness].");
        if (Wings.SelectMany(wing => wing.Controls).Any(control => !Enum.TryParse(control.Kind, true, out ControlKind _) || control.From >= control.To))
            yield return ("wings.controls", "Each is a flap, aileron, elevator or rudder, and runs from one share of the span to a larger one.");
        if (Weapons.Any(weapon => weapon.Points.Length == 0 || !Enum.TryParse(weapon.Trigger, out FlightFireData.KeyType _)))
            yield return ("weapons", "Each needs points to fire from, and one of the triggers MachineGun, Cannon, Bomb and Rocket.");
        if (Weapons.Any(weapon => weapon.Turret < 0 || weapon.Turret >= Turrets.Length))
            yield return ("weapons.turret", "Turrets count from 0, in the order of 'turrets'.");
    }
}

/// <summary>Published flight performance, from which <see cref="FlightSolver"/> finds the coefficients.</summary>
/// <param name="Model">"lumped" for one wing and one tail, "sections" for forces on every panel, "rotor" for a helicopter.</param>
/// <param name="Speed">At sea level, in km/h.</param>
/// <param name="Stall">With flaps and gear up, in km/h.</param>
/// <param name="Turn">Degrees a second that the pilot pulls at most.</param>
/// <param name="Roll">Degrees a second.</param>
/// <param name="Climb">Rate of climb of a helicopter, in metres a second.</param>
public sealed record FlightFile(string Model, float Speed, float Stall = 0, float Turn = 30, float Roll = 100, float Climb = 0);

/// <summary>A fuselage, nacelle, duct or canopy.</summary>
/// <param name="Stations">
/// From the nose to the tail: z, half the width, bottom and top; then how square it is (2 is an ellipse), and at which share of its
/// height it is widest.
/// </param>
/// <param name="X">How far beside the middle it lies.</param>
/// <param name="Armour">Millimetres of steel that its skin is worth.</param>
/// <param name="Intake">Whether its front is open.</param>
/// <param name="Nozzle">Whether its rear is open.</param>
/// <param name="Frames">Makes it a canopy, with hoops at these z.</param>
/// <param name="Rails">Bars along a canopy, in degrees from its top.</param>
public sealed record BodyFile(string Name, float[][] Stations, float X = 0, int Armour = 2, bool Intake = false, bool Nozzle = false, float[]? Frames = null, float[]? Rails = null)
{
    public bool IsGlazed => Frames is not null;
}

/// <summary>A wing, tailplane, fin or pylon.</summary>
/// <param name="Stations">From the root to the tip: x and y, z of the leading edge, chord, and thickness as a share of the chord.</param>
/// <param name="Round">Length over which the tip is rounded, in metres.</param>
/// <param name="Hinge">Fraction of the chord at which its controls begin. With 0, the whole surface moves.</param>
public sealed record WingFile(string Name, float[][] Stations, float Round = 0.06f, float Hinge = 0.74f, float Camber = 0)
{
    public ControlFile[] Controls { get; init; } = [];
}

public enum ControlKind { Flap, Aileron, Elevator, Rudder }

/// <param name="From">Fraction of the span, from the root.</param>
public sealed record ControlFile(string Kind, float From, float To);

/// <param name="At">The middle of the engine itself.</param>
/// <param name="Power">Horsepower of a piston engine or a helicopter's turbine; kilonewtons of a jet.</param>
/// <param name="Exhaust">Where the first stub of the right row lies, from the engine's middle.</param>
public sealed record PowerPlantFile(Vector3 At, float Power, PropellerFile? Propeller = null, Vector3? Exhaust = null, int Stubs = 6);

/// <param name="At">Position of the hub.</param>
/// <param name="Axis">Direction of the shaft; forward by default.</param>
/// <param name="Spinner">Radius and length of the cone over the hub.</param>
public sealed record PropellerFile(Vector3 At, float Radius, int Blades, Vector2 Spinner, float Chord = 0.27f, Vector3? Axis = null);

/// <summary>A leg of the landing gear. One in the middle steers, the others brake.</summary>
/// <param name="Wheel">Its middle when the aircraft stands.</param>
/// <param name="Fold">How the leg turns about its hinge to retract, in degrees about X, Y and Z. Without this value, the leg stays down.</param>
public sealed record LegFile(Vector3 Hinge, Vector3 Wheel, float Radius, Vector3? Fold = null, bool Twin = false);

/// <summary>A group of equal guns or stores.</summary>
/// <param name="Name">Name that the pilot reads.</param>
/// <param name="Gun">As "guns/mg151". Its rounds are the belt, in their order; 'belt' says how many each point holds and how fast it fires.</param>
/// <param name="Points">Muzzles, or the middles of stores. On a turret: from its pivot, with the gun forward.</param>
/// <param name="Store">What is visible at each point: barrel, bomb, rocket, missile, pod or torpedo.</param>
/// <param name="Size">Length and radius of the visible store.</param>
public sealed record WeaponFile(string Name, string Gun, string Trigger, Vector3[] Points, string Store, Vector2 Size, int? Turret = null)
{
    public bool LeavesWhenFired => Turret is null && Store is not ("barrel" or "pod");
    public IEnumerable<Vector3> AllPoints => Points.SelectMany(point => Sides.Of(point.X).Select(side => point with { X = point.X * side }));
}

/// <param name="Heading">Direction of the turret at rest, in degrees: 180 is to the rear.</param>
/// <param name="Traverse">Degrees to either side.</param>
/// <param name="Elevation">Lowest and highest angle of the guns, in degrees.</param>
/// <param name="Radius">Radius of the housing.</param>
public sealed record GunTurretFile(Vector3 At, float Heading, float Traverse, Vector2 Elevation, float Radius);

public sealed record RodFile(Vector3 From, Vector3 To, float Radius);

/// <param name="Kind">PulseOnly, PulseDoppler or PulseDopplerAdvanced.</param>
/// <param name="Infrared">Range of the heat sensor in metres; 0 if there is none.</param>
public sealed record AirRadarFile(string Kind, float Range, int Chaff, float Infrared = 0);

/// <param name="Upper">The colours of the upper side, in linear light.</param>
/// <param name="Style">"splinter" with straight edges, or "waves".</param>
/// <param name="Mottled">Whether the flanks are pale as well, with dabs of the upper colours.</param>
public sealed record LiveryFile(Vector3[] Upper, Vector3 Under, string Style, bool Mottled = false, float Scale = 1, NumberFile? Number = null)
{
    public MarkFile[] Marks { get; init; } = [];
    public ZoneOfPaintFile[] Zones { get; init; } = [];
}

/// <param name="Kind">"cross", "ironcross", "star" or "barredstar".</param>
/// <param name="On">"side", "top", "bottom", or "wings" for top and bottom.</param>
public sealed record MarkFile(string Kind, string On, Vector3 At, float Size);

/// <summary>A box in which the paint has another colour: a radome, a band, hot metal.</summary>
public sealed record ZoneOfPaintFile(Vector3 From, Vector3 To, Vector3 Colour, bool Metal = false);

public static class Sides
{
    /// <summary>Sides on which a part is built: both, or only one if the part lies on the centre line.</summary>
    public static int[] Of(float x) => x == 0 ? [1] : [1, -1];

    public static Matrix4x4 Pose(int side) => Matrix4x4.CreateScale(side, 1, 1);

    public static string Name(string part, float x, int side) => x == 0 ? part : (side > 0 ? "Right" : "Left") + part;
}
