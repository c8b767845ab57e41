/*
 * Counts hit boxes, modules, vertices, triangles and materials of a vehicle and keeps the result
 * for its VehicleInfo. GetVehiclePerformance looks in the map first; otherwise it picks the parts
 * by the kind of vehicle and passes them to Count, which adds them up. Tanks, aircraft and
 * soldiers keep their parts in different places, so each case turns its renderers into the same
 * pairs of mesh and materials.
 */
namespace Vantrel.Core;

/// <summary>Figures that show how expensive a vehicle is to draw and to simulate.</summary>
public sealed class VehiclePerformance
{
    public int hitBoxCount;
    public int moduleCount;
    public int verticesCount;
    public int triangleCount;
    /// <summary>
    /// Distinct materials: one that several renderers share counts once.
    /// </summary>
    public int materialCount;
}

/// <summary>Counts the contents of each vehicle's model, once for each type.</summary>
public sealed class VehiclePerformanceManager : IManager<VehiclePerformanceManager>
{
    private readonly Dictionary<VehicleInfo, VehiclePerformance> _map = [];

    public VehiclePerformance GetVehiclePerformance(BaseInitSystem vehicle)
    {
        // Later calls for the same VehicleInfo return this very object, so callers must not change
        // its fields.
        if (_map.TryGetValue(vehicle.VehicleInfo!, out VehiclePerformance? known))
            return known;

        return _map[vehicle.VehicleInfo!] = vehicle switch
        {
            VehicleInitSystem { referenceManager: { } parts } => Count(parts.HitBoxs.Count, parts.InternalModules, parts.FinestRenderers.Select(GetMeshAndMaterials)),
            FlightInitSystem { flightComponents.referenceManager: { } parts } => Count(parts.hitBoxes.Count, parts.internalModules, parts.FinestRenderers.Select(GetMeshAndMaterials)),
            FPS.ArmyInitSystem { Container: { } parts } => Count(hitBoxes: 0, parts.referenceManager.armyModules, SkinsOf(parts.characterObject)),
            _ => new VehiclePerformance()
        };
    }

    private static (Mesh?, IEnumerable<Material?>) GetMeshAndMaterials(MeshRenderer renderer) => (renderer.Mesh, renderer.Materials);

    /// <summary>Meshes and materials of a soldier, without the weapons, which change.</summary>
    private static IEnumerable<(Mesh?, IEnumerable<Material?>)> SkinsOf(SceneObject person) =>
        person.Collect<SkinnedMeshRenderer>(inactive: true).Select(static skin => (skin.Mesh, (IEnumerable<Material?>)skin.Materials));

    /// <summary>
    /// Counts only modules whose object has a RigidBody. Vertices and triangles are added for each
    /// renderer, so a mesh drawn by two renderers counts twice.
    /// </summary>
    private static VehiclePerformance Count(int hitBoxes, IEnumerable<InternalModule> modules, IEnumerable<(Mesh?, IEnumerable<Material?>)> looks)
    {
        var counts = new VehiclePerformance { hitBoxCount = hitBoxes, moduleCount = modules.Count(static module => module.Object.Get<RigidBody>() is not null) };
        var materials = new HashSet<Material>();
        foreach ((Mesh? mesh, IEnumerable<Material?> worn) in looks)
        {
            // A renderer without a mesh draws nothing, so its materials are left out as well.
            if (mesh is null)
                continue;

            counts.verticesCount += mesh.Positions.Length;
            // Three indices make a triangle: 36 indices give 12.
            counts.triangleCount += mesh.Indices.Length / 3;
            materials.UnionWith(worn.OfType<Material>());
        }

        counts.materialCount = materials.Count;
        return counts;
    }
}
