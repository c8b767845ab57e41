namespace Vantrel.Core;

/// <summary>Brings something into the middle of a free camera's picture.</summary>
public static class CameraFocusUtil
{
    public const float VehicleMinDistance = 0.6f, VehicleMaxDistance = FreeCamera.MaxDistance;
    public const float MapMinDistance = 3, MapMaxDistance = 20;

    /// <summary>Distance of the camera, as a multiple of half the diagonal of the bounds.</summary>
    private const float BoundsMultiplier = 1.5f;

    public static void Focus(FreeCamera? freeCamera, Bounds bounds, float minDistance, float maxDistance)
    {
        if (freeCamera is null || bounds.IsEmpty)
            return;

        freeCamera.MoveTo(bounds.Center);
        freeCamera.SetDistance(Math.Clamp(bounds.Extents.Length() * BoundsMultiplier, minDistance, maxDistance));
        freeCamera.SnapPose();
    }

    /// <param name="renderers">
    /// The renderers to fit into the picture; null for all of the object. If there are none, the object's position counts.
    /// </param>
    public static void Focus(FreeCamera? freeCamera, SceneObject? thing, List<MeshRenderer>? renderers, float minDistance, float maxDistance)
    {
        if (!thing.Exists())
            return;

        renderers ??= thing.Collect<MeshRenderer>();
        Bounds bounds = renderers.Count == 0
            ? Bounds.Empty.Union(thing.Transform.Position)
            : renderers.Where(static part => part.Exists()).Aggregate(Bounds.Empty, static (all, part) => all.Union(part.Bounds));
        Focus(freeCamera, bounds, minDistance, maxDistance);
    }
}
