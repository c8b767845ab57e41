namespace Vantrel.Core;

// The coarse boxes around a vehicle.
public sealed partial class VehicleInitSystem
{
    /// <summary>Heavy enough to push the pieces of a collapsed house aside.</summary>
    private const float FractureBodyMass = 200;

    /// <summary>No box is smaller than this one around the origin.</summary>
    private static readonly Bounds SmallestBox = new(new Vector3(-0.5f), new Vector3(0.5f));

    /// <summary>The box that searches meet before they look at single plates.</summary>
    private Bounds GenerateHitBoxAABB(Transform model)
    {
        IEnumerable<BaseArmorMono> pieces = [.. referenceManager!.HitBoxs, .. referenceManager.InternalModules];
        Bounds bounds = Around(pieces.Select(static piece => piece.Object.Get<MeshRenderer>()).OfType<MeshRenderer>());
        RigidBody box = AddBox("HitBox-AABB", SceneLayers.HitBoxAABBLayer, bounds, model);

        VehicleDetectionComponent detection = RecycleClassManager.Get<VehicleDetectionComponent>();
        detection.Init(new VehicleDetectionComponentConfig { vehicle = this, collider = box.Object.Get<Collider>() });
        Entity!.Add(detection);
        return bounds;
    }

    /// <summary>The box by which the hull pushes debris. It also keeps the light from the ground below it.</summary>
    private static void GenerateFractureAABB(Transform hull, Transform model)
    {
        var renderers = new List<MeshRenderer>();
        hull.Object.Collect(renderers);
        Bounds box = Around(renderers);
        AddBox("Fracture-Body-AABB", SceneLayers.FractureBody, box, model).Mass = FractureBodyMass;
        model.Object.Add<GroundContact>(contact => (contact.Center, contact.Size) = (new Vector2(box.Center.X, box.Center.Z), new Vector2(box.Size.X, box.Size.Z)));
    }

    private static Bounds Around(IEnumerable<MeshRenderer> renderers) =>
        renderers.Aggregate(SmallestBox, static (bounds, renderer) => bounds.With(renderer.Bounds));

    private static RigidBody AddBox(string name, int layer, Bounds bounds, Transform model)
    {
        SceneObject box = Scene.Create(name, model);
        box.Layer = layer;
        box.Transform.LocalPosition = bounds.Center;
        box.Transform.LocalScale = bounds.Size;
        box.Add<BoxCollider>(static collider => collider.Size = Vector3.One);
        return box.Add<RigidBody>(static body =>
        {
            body.IsKinematic = true;
            body.UseGravity = false;
        });
    }
}
