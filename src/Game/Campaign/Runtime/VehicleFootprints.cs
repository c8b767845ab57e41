namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Width and length of vehicles.</summary>
public sealed class VehicleFootprints
{
    /// <summary>In metres: default width and length, as for player-built vehicles, which have no model yet. Few are larger.</summary>
    private static readonly Vector2 Unknown = new(4, 10);

    private readonly Dictionary<VehicleInfo, Vector2> _known = [];

    public Vector2 Of(VehicleInfo? vehicle) => vehicle is null ? Unknown : _known.GetValueOrDefault(vehicle, Unknown);

    /// <summary>Measures vehicles by loading their models, which the battle needs anyway.</summary>
    public async Task LoadAsync(IEnumerable<VehicleInfo> vehicles)
    {
        foreach (VehicleInfo vehicle in vehicles.Distinct().ToArray())
        {
            if (!_known.ContainsKey(vehicle))
                _known[vehicle] = await MeasureAsync(vehicle);
        }
    }

    private static async Task<Vector2> MeasureAsync(VehicleInfo vehicle)
    {
        if (vehicle.type == VehicleInfo.Type.Army)
            return Vector2.One;
        if (vehicle is AbstractDIYVehicleInfo || await VehicleModelManager.Instance.AcquireAsync(vehicle.GetModelBundleName(), highPriority: false) is not { } lease)
            return Unknown;

        using (lease)
            return Measure(lease.Data.Asset);
    }

    private static Vector2 Measure(SceneObject template)
    {
        SceneObject model = Scene.Instantiate(template);
        try
        {
            Bounds[] boxes = GetBoxes(model);
            Vector3 size = boxes.Length == 0 ? new Vector3(Unknown.X, 0, Unknown.Y) : boxes.Aggregate(static (all, box) => all.Union(box)).Size;
            return new Vector2(size.X, size.Z);
        }
        finally
        {
            SceneNodeManager.ObjectDestroyImmediate(model);
        }
    }

    /// <summary>The bounds of a hull without its gun, or of a whole aircraft.</summary>
    private static Bounds[] GetBoxes(SceneObject model)
    {
        Collider[] hull = [.. model.Get<VehicleComponentsReferenceManager>()?.mainBody?.Object.Components.OfType<Collider>() ?? []];
        if (hull.Length > 0)
            return [.. hull.Select(static collider => collider.Bounds)];

        return [.. model.Collect<MeshRenderer>().Select(static renderer => renderer.Bounds)];
    }
}
