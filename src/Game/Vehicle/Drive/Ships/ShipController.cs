/*
 * Connects a ship's helm to its simulation and reports the result to the rest of the vehicle.
 * InitializeModules has to run before OnActivate, which copies the cell modules, compartments and
 * interaction points into a new ShipSimComponent, initializes it and adds the water effects. From
 * then on, Update passes the input and the buffed limits to the simulation in each frame and
 * writes its revolutions and speed to vehicleOutput. The forces themselves arise in the physics
 * step of the simulation.
 */
namespace Vantrel.Core;

public struct ShipControllerConfig
{
    public VehicleInitSystem? initSystem;
}

/// <summary>The drive of ships, and the second drive of amphibious vehicles. <see cref="ShipSimComponent"/> simulates engine and rudder.</summary>
public sealed class ShipController : GroundVehicleController<ShipControllerConfig>, IUpdatable, IShipMotionSource
{
    /// <summary>Maximum number of cells in a hull, since each is a module with its own collider and physics step.</summary>
    private const int MaxCells = 256;
    private const int BulkheadHitPoint = 100;

    /// <summary>
    /// One cube with edges of 1, shared by the cells; the scale of each node gives it its size.
    /// </summary>
    private static readonly Mesh Cell = MakeCube();

    /// <summary>
    /// In the order of the compartments' cells, because ShipFloatingObject pairs modules and cells
    /// by position in their lists. Another order would flood the wrong cells.
    /// </summary>
    private readonly List<InternalModule> _bulkModules = [];
    /// <summary>
    /// Null before activation and after recycling; Knots and RpmRatio are 0 then.
    /// </summary>
    private ShipSimComponent? _shipSimComponent;

    public override int UpdateOrder => ComponentOrder.Physics;

    public Transform Transform => transform!;
    public bool Afloat => isControllerActive;
    public float Knots => _shipSimComponent?.GetKnot() ?? 0;
    public float MaxKnots => Parameter.Engine.maxSpeedInKnots;
    public float RpmRatio => _shipSimComponent?.GetRpmRatio() ?? 0;

    private ShipControllerParameter Parameter => baseInitSystem!.vehicleTextData!.ShipControllerParameter;
    private List<ShipBuoyancyComponent> Buoyancy => baseInitSystem!.referenceManager!.buoyancyComponentList;

    protected override void OnInit()
    {
        base.OnInit();
        SetInitSystem(Config.initSystem);
    }

    /// <summary>Appends a module for each cell of the hull, if the vehicle uses modules.</summary>
    public void InitializeModules(List<InternalModule> modules)
    {
        // Counted without creating a cell, so that an excessive hull is refused before any node
        // exists. A sum of doubles does not overflow, as one of longs could.
        double cells = Buoyancy.Sum(static part => part.compartments.Sum(static compartment => (double)compartment.CellCount));
        if (cells > MaxCells)
            throw new InvalidOperationException($"its hull has {cells} cells, and at most {MaxCells} are possible");
        // Without modules the list stays empty, and no cell of the hull can be flooded.
        if (!baseInitSystem!.CanEnableModule())
            return;

        foreach (ShipBuoyancyComponent part in Buoyancy)
        {
            // The centre goes from the part's space through the world into the hull's space, since
            // the node becomes a child of the hull. The size only takes the part's scale: 4 long
            // at a scale of 1.5 becomes 6.
            foreach (Bounds cell in part.compartments.SelectMany(static compartment => compartment.GetBulkheads()))
                _bulkModules.Add(AddBulkhead(Transform.ToLocal(part.Transform.ToWorld(cell.Center)), cell.Size * part.Transform.Scale));
        }

        modules.AddRange(_bulkModules);
    }

    public override void OnActivate()
    {
        base.OnActivate();
        ShipSimComponent sim = _shipSimComponent = sceneObject!.Add<ShipSimComponent>();
        foreach (ShipBuoyancyComponent part in Buoyancy)
        {
            // The lists must be complete before Initialize, which builds the flooding sensors from
            // the compartments and modules.
            sim.compartments.AddRange(part.compartments);
            sim.interactPoints.AddRange(part.interactionPoints);
        }

        sim.bulkModules.AddRange(_bulkModules);
        sim.Initialize(baseInitSystem!);

        // Without cells to measure, assume the proportions of a warship.
        const float beamPerLength = 0.12f;
        // The box around all compartments: two of length 20 end to end give 40. In the other case,
        // a length of 100 gives a beam of 12.
        Vector3 hull = sim.compartments.Count > 0
            ? sim.compartments.Aggregate(Bounds.Empty, static (all, compartment) => all.Union(compartment.Bounds)).Size
            : new Vector3(beamPerLength, 0, 1) * Parameter.Buoyancy.buoyancyObjectLength;
        Entity.Add<ShipWaterVfxComponent, ShipWaterVfxComponentConfig>(new(this, sim.interactPoints, HullLength: hull.Z, HullBeam: hull.X));
    }

    public void Update(float dt)
    {
        if (_shipSimComponent is not { } sim)
            return;

        // When a ship moves astern, its stern turns to the side of the helm, like the rear of a reversing tank.
        VehicleOutput output = vehicleOutput!;
        // Both must point astern: a ship that still glides ahead while its propellers brake it
        // keeps its normal steering.
        output.reversing = sim.currentRPM < 0 && sim.GetKnot() < 0;
        float steer = output.reversing ? -vehicleInput!.steerG : vehicleInput!.steerG;
        // Thrust needs CanDrive, but the rudder only needs IsManned. With an input of 0 the
        // revolutions run down and the rudder returns to the middle.
        sim.thrustInput = CanDrive ? vehicleInput.accelG : 0;
        sim.steerInput = IsManned ? steer : 0;
        sim.enginePower = EnginePowerBuffedCoff.GetBuffValue(1) * TransmissionPowerBuffedCoff.GetBuffValue(1);
        // Replaces in each frame the unbuffed limits that Initialize has set, so a changed buff
        // acts at once.
        sim.maxKnots = MaxSpeedBuffedCoff.GetBuffValue(Parameter.Engine.maxSpeedInKnots);
        sim.maxReverseKnots = MinSpeedBuffedCoff.GetBuffValue(Parameter.Engine.reverseMaxSpeedInKnots);

        output.rpm = sim.currentRPM;
        // Positive astern as well, because negative revolutions are divided by a negative maximum;
        // rpm itself keeps its sign.
        output.rpmPercentage = sim.GetRpmRatio() * 100;
        // Length of the whole velocity, including drift and heave, so it is never negative. The
        // percentage below only counts the speed along the hull.
        output.currentSpeed = sim.rigid!.Velocity.Length() * Conversions.KmhPerMetreASecond;
        output.speedPercentage = sim.GetSpeedRatio() * 100;
    }

    /// <summary>The simulation of engine and rudder; null before activation.</summary>
    public ShipSimComponent? GetShipSim() => _shipSimComponent;

    /// <summary>Nothing to do: the drive reads its input in every frame.</summary>
    public override void Initialize() { }

    /// <summary>
    /// Sets revolutions and rudder to 0 at once, but leaves the hull its velocity.
    /// </summary>
    public override void Stop() => _shipSimComponent?.Stop();

    public override void OnRecycled()
    {
        base.OnRecycled();
        _shipSimComponent = null;
        // Cells left over from an earlier use would come first in the list and shift the pairing
        // of modules and cells.
        _bulkModules.Clear();
    }

    private InternalModule AddBulkhead(Vector3 position, Vector3 size)
    {
        SceneObject node = Scene.Create("Bulkhead", Transform);
        node.Layer = SceneLayers.InternalHitBoxLayer;
        node.Transform.LocalPosition = position;
        node.Transform.LocalScale = size;
        node.Add<MeshCollider>(static collider => (collider.Mesh, collider.Convex) = (Cell, true));
        node.Add<MeshRenderer>(static renderer => renderer.Mesh = Cell);
        return node.Add<InternalModule>(static module => (module.moduleType, module.HitPoint) = (EInternalModuleType.Bulkhead, BulkheadHitPoint));
    }

    /// <summary>
    /// Each face has four corners of its own, 24 in all, so that its normal is not shared with its
    /// neighbours and the edges stay sharp.
    /// </summary>
    private static Mesh MakeCube()
    {
        Vector3[] faces = [Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ, -Vector3.UnitX, -Vector3.UnitY, -Vector3.UnitZ];
        Vector3[] corners = [.. faces.SelectMany(static normal =>
        {
            // Moving the components round by one turns an axis into a perpendicular one: (1, 0, 0)
            // gives (0, 0, 1), and the cross product (0, -1, 0). The first corner is then (1, 1,
            // -1), halved below to (0.5, 0.5, -0.5).
            Vector3 along = new(normal.Y, normal.Z, normal.X), across = Vector3.Cross(normal, along);
            return (Vector3[])[normal - along - across, normal + along - across, normal + along + across, normal - along + across];
        }).Select(static corner => corner / 2)];
        // Two triangles for each face; face 2 uses the corners 8, 9, 10 and 8, 10, 11.
        int[] indices = [.. faces.SelectMany(static (_, face) => ((int[])[0, 1, 2, 0, 2, 3]).Select(corner => face * 4 + corner))];
        return new Mesh(corners, indices) { Name = "Bulkhead", Normals = [.. faces.SelectMany(static normal => Enumerable.Repeat(normal, 4))] };
    }
}
