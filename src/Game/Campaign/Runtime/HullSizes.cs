namespace Vantrel.Core.GameMode.Campaign;

/// <summary>How much room vehicles take on the ground.</summary>
public static class HullSizes
{
    /// <summary>For those that have no model yet, because a player designs them. Few are larger.</summary>
    private static readonly Vector2 Unknown = new(4, 10);

    /// <summary>Loads the models, which are about to be needed anyway.</summary>
    /// <returns>The width and length of each.</returns>
    public static async Task<Vector2[]> MeasureAsync(IReadOnlyList<VehicleInfo> vehicles)
    {
        var known = new Dictionary<VehicleInfo, Vector2>();
        foreach (VehicleInfo vehicle in vehicles.Distinct())
            known.Add(vehicle, await MeasureAsync(vehicle));
        return [.. vehicles.Select(vehicle => known[vehicle])];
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

    /// <summary>The hull of a tank without its gun, all of an aircraft.</summary>
    private static Vector2 Measure(SceneObject template)
    {
        SceneObject model = Scene.Instantiate(template);
        SceneObject hull = model.Get<VehicleComponentsReferenceManager>()?.mainBody?.Object ?? model;
        Bounds[] boxes = [.. hull.Components.OfType<Collider>().Select(static collider => collider.Bounds)];
        if (boxes.Length == 0)
        {
            var renderers = new List<MeshRenderer>();
            model.Collect(renderers);
            boxes = [.. renderers.Select(static renderer => renderer.Bounds)];
        }

        SceneNodeManager.ObjectDestroyImmediate(model);
        if (boxes.Length == 0)
            return Unknown;

        Vector3 size = boxes.Aggregate(static (all, box) => all.With(box)).Size;
        return new Vector2(size.X, size.Z);
    }
}
