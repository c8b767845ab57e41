namespace Vantrel.ContentBuilder;

/// <summary>A flap, aileron, elevator or rudder.</summary>
/// <param name="Axis">Axis of the hinge, away from the centre line, so that the same angle lifts a right surface and lowers a left one.</param>
public sealed record MovingSurface(string Name, ControlKind Kind, WingShape Wing, ControlFile File, int Side, Vector3 Hinge, Vector3 Axis, ChartMesh Shape);

/// <param name="Hub">Mesh of the hub in its own space. Hub and blades turn about Z.</param>
public sealed record PowerPlant(string Name, PowerPlantFile File, int Side, ChartMesh? Hub, ChartMesh? Blades)
{
    public Vector3 At => File.At with { X = File.At.X * Side };
    public Vector3 HubAt => File.Propeller!.At with { X = File.Propeller.At.X * Side };
    public Quaternion HubTurn => Turn.FromTo(Vector3.UnitZ, File.Propeller!.Axis ?? Vector3.UnitZ);
}

/// <param name="Wheel">Mesh of the wheel around its own middle.</param>
public sealed record Leg(string Name, LegFile File, int Side, ChartMesh Strut, ChartMesh Wheel)
{
    public Vector3 Hinge => File.Hinge with { X = File.Hinge.X * Side };
    public Vector3 Axle => File.Wheel with { X = File.Wheel.X * Side };
    public bool Steers => File.Wheel.X == 0;
}

/// <summary>All shapes of an aircraft, in its own space unless they say otherwise.</summary>
public sealed class Airframe
{
    private readonly Shapes _shapes = new();

    public Airframe(AircraftFile file)
    {
        File = file;
        Bodies = [.. file.Bodies.Select(body => new Loft(body))];
        Wings = [.. file.Wings.Select(wing => new WingShape(wing))];
        var parts = new AircraftParts(_shapes);
        AddBodies();
        AddWings();
        Skin = new AircraftSkin(Bodies, Wings);
        Modules = new AircraftModulePlacer(this, _shapes).Fill();

        foreach (PowerPlantFile engine in file.Engines)
            AddEngine(engine, parts);
        foreach (LegFile leg in file.Gear)
            Legs.AddRange(Sides.Of(leg.Wheel.X).Select(side =>
                new Leg(Sides.Name("Leg", leg.Wheel.X, side), leg, side, parts.Strut(leg).Transformed(Sides.Pose(side)), parts.Wheel(leg))));
        foreach (Vector3 head in file.Crew)
            Hull.Add(parts.Airman(hasHardHelmet: file.Year > 1955), Matrices.At(head));
        foreach (RodFile rod in file.Rods)
            Mirrored(rod.From.X, () => _shapes.Tube([rod.From, rod.To], rod.Radius, 6));

        Turrets = [.. file.Turrets.Select(parts.Housing)];
        foreach (WeaponFile weapon in file.Weapons)
            AddWeapon(weapon, parts);
    }

    public AircraftFile File { get; }
    public Loft[] Bodies { get; }
    public WingShape[] Wings { get; }
    public AircraftSkin Skin { get; }
    public List<InnerModule> Modules { get; }

    /// <summary>Fixed parts without the glass.</summary>
    public ChartMesh Hull { get; } = new();
    public ChartMesh Glass { get; } = new();
    public List<MovingSurface> Surfaces { get; } = [];
    public List<PowerPlant> Engines { get; } = [];
    public List<Leg> Legs { get; } = [];

    /// <summary>Stores that leave the aircraft when fired, each around its own middle.</summary>
    public Dictionary<WeaponFile, ChartMesh> Stores { get; } = new(ReferenceEqualityComparer.Instance);

    /// <summary>Mesh of each turret around its pivot, with the guns forward.</summary>
    public ChartMesh[] Turrets { get; }

    public Bounds Extent => Bounds.Of([.. Hull.Vertices.Select(vertex => vertex.Position)]);

    /// <summary>The whole visible aircraft, with the gear down.</summary>
    public ChartMesh Assembled()
    {
        var all = new ChartMesh();
        all.Add(Hull);
        all.Add(Glass);
        foreach (MovingSurface surface in Surfaces)
            all.Add(surface.Shape);
        foreach (Leg leg in Legs)
        {
            all.Add(leg.Strut);
            all.Add(leg.Wheel, Matrices.At(leg.Axle));
        }

        foreach (PowerPlant engine in Engines.Where(engine => engine.Hub is not null))
        {
            Matrix4x4 pose = Matrix4x4.CreateFromQuaternion(engine.HubTurn) * Matrices.At(engine.HubAt);
            all.Add(engine.Hub!, pose);
            all.Add(engine.Blades!, pose);
        }

        foreach ((GunTurretFile turret, ChartMesh shape) in File.Turrets.Zip(Turrets))
            all.Add(shape, Matrices.TurnY(turret.Heading) * Matrices.At(turret.At));
        foreach ((WeaponFile weapon, ChartMesh store) in Stores)
        {
            foreach (Vector3 point in weapon.AllPoints)
                all.Add(store, Matrices.At(point));
        }

        return all;
    }

    /// <summary>Adds a part, and its mirror image unless it lies on the centre line. Each is built anew, so that it gets paint of its own.</summary>
    private void Mirrored(float x, Func<ChartMesh> make, ChartMesh? into = null)
    {
        foreach (int side in Sides.Of(x))
            (into ?? Hull).Add(make(), Sides.Pose(side));
    }

    private void AddBodies()
    {
        foreach (Loft body in Bodies)
        {
            Mirrored(body.File.X, () => body.Skin(_shapes), body.File.IsGlazed ? Glass : Hull);
            Mirrored(body.File.X, () => body.Frames(_shapes));
        }
    }

    private void AddWings()
    {
        foreach (WingShape wing in Wings)
        {
            Mirrored(wing.X, () => wing.Fixed(_shapes));
            foreach ((ControlFile control, int side) in wing.File.Controls.SelectMany(control => Sides.Of(wing.X).Select(side => (control, side))))
            {
                ControlKind kind = Enum.Parse<ControlKind>(control.Kind, ignoreCase: true);
                (Vector3 at, Vector3 axis) = wing.Hinge(control);
                var mirror = new Vector3(side, 1, 1);
                Surfaces.Add(new MovingSurface(Sides.Name($"{kind}", wing.X, side), kind, wing, control, side, at * mirror, axis * mirror,
                    wing.Moving(_shapes, control).Transformed(Sides.Pose(side))));
            }
        }
    }

    private void AddEngine(PowerPlantFile engine, AircraftParts parts)
    {
        // The two turbines of a helicopter are listed one by one, since each turns another rotor.
        foreach (int side in File.IsHelicopter ? [1] : Sides.Of(engine.At.X))
        {
            PropellerFile? propeller = engine.Propeller;
            Engines.Add(new PowerPlant($"Engine{Engines.Count}", engine, side, propeller is null ? null : parts.Hub(propeller),
                propeller is null ? null : parts.Blades(propeller)));
            if (engine.Exhaust is not { } first)
                continue;
            foreach (int row in Sides.Of(first.X))
                Hull.Add(parts.Stubs(engine.Stubs), Matrices.At(first) * Sides.Pose(row) * Matrices.At(Engines[^1].At));
        }
    }

    private void AddWeapon(WeaponFile weapon, AircraftParts parts)
    {
        ChartMesh store = parts.Store(weapon.Store, weapon.Size.X, weapon.Size.Y);
        if (weapon.LeavesWhenFired)
            Stores.Add(weapon, store);
        foreach (Vector3 point in weapon.AllPoints)
        {
            if (!weapon.LeavesWhenFired)
                (weapon.Turret is { } turret ? Turrets[turret] : Hull).Add(store, Matrices.At(point));
            if (weapon.Store != "barrel" && Skin.HeightAbove(point) is { } height)
                Hull.Add(parts.Pylon(Min(weapon.Size.X * 0.55f, 1.9f), height + 0.05f), Matrices.At(point));
        }
    }
}
