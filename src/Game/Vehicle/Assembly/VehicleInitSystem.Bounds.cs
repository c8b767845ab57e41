namespace Vantrel.Core;

// The coarse box around a vehicle's hull.
public sealed partial class VehicleInitSystem
{
    /// <summary>Creates the box with which the hull pushes debris. The box also keeps light away from the ground below the hull.</summary>
    private static void GenerateFractureAABB(Transform hull, Transform model)
    {
        List<MeshRenderer> renderers = hull.Object.Collect<MeshRenderer>();
        Bounds box = GetCombinedBounds(renderers);
        RigidBody pusher = AddBox("Fracture-Body-AABB", SceneLayers.FractureBody, box, model);

        // Debris queries the box itself, so the solver for vehicles can ignore it.
        pusher.Object.Get<BoxCollider>()!.ExcludeLayers = 1 << SceneLayers.Fracture;
        model.Object.Add<GroundContact>(contact =>
        {
            (contact.Center, contact.Size) = (new Vector2(box.Center.X, box.Center.Z), new Vector2(box.Size.X, box.Size.Z));
            contact.Clearance = renderers.Select(static renderer => renderer.Bounds.Min.Y).DefaultIfEmpty().Min();
        });
    }
}
