namespace Vantrel.Core;

// Steps of the assembly that several kinds of units share.
public abstract partial class BaseInitSystem
{
    /// <summary>Minimum box around a model, in metres.</summary>
    private static readonly Bounds MinBounds = new(new Vector3(-0.5f), new Vector3(0.5f));

    /// <summary>Creates a copy of the unit's model at the origin. Null if there is none, which removes the unit, or if cancelled.</summary>
    protected async Task<SceneObject?> LoadModelAsync(VehicleInfo info, CancellationToken token)
    {
        AssemblyStep = "model";
        if (await VehicleModelManager.Instance.AcquireAsync(info.GetModelBundleName(), IsLocalPlayer()) is not { } lease)
        {
            GameLog.Error(LogModule.Vehicle, $"'{info.GetDisplayName()}' has no model, so it cannot take part");
            ManualDestroy();
            return null;
        }

        if (token.IsCancellationRequested)
        {
            lease.Dispose();
            return null;
        }

        SceneObject model = Scene.Instantiate(lease.Data.Asset);
        model.Add<VehicleModelRef>().Init(lease);
        return model;
    }

    /// <summary>Sets the owner and the index of all plates and modules.</summary>
    protected void WireArmour(IReadOnlyList<HitBox> plates, IReadOnlyList<InternalModule> modules)
    {
        for (int i = 0; i < plates.Count; i++)
        {
            plates[i].Initialized(this, resetTags: true);
            plates[i].SetIndex(i);
        }

        for (int i = 0; i < modules.Count; i++)
        {
            modules[i].Initialize(this);
            modules[i].SetIndex(i);
        }
    }

    /// <summary>Adds the module manager. Call when all systems that depend on modules exist.</summary>
    protected void AddModuleManager()
    {
        VehicleModuleDefaultBinding.BindVehicle(this);
        ModuleManager = Entity!.Add<VehicleModuleManager, VehicleModuleManagerConfig>(new() { Vehicle = this });
    }

    /// <summary>
    /// Creates the box for the broad phase of searches. The model must stand at the origin.
    /// A turret has a second box, since it swings its rear and its barrel out of the first.
    /// </summary>
    protected Bounds GenerateHitBoxAABB(Transform model, IEnumerable<BaseArmorMono> pieces, Transform? turret = null)
    {
        MeshRenderer[] plates = [.. pieces.Select(static piece => piece.Object.Get<MeshRenderer>()).OfType<MeshRenderer>()];
        Bounds bounds = GetCombinedBounds(plates);
        RigidBody box = AddBox("HitBox-AABB", SceneLayers.HitBoxAABBLayer, bounds, model);

        VehicleDetectionComponent detection = Entity!.Add<VehicleDetectionComponent, VehicleDetectionComponentConfig>(
            new() { vehicle = this, collider = box.Object.Get<Collider>() });
        if (turret is not null && plates.Where(plate => plate.Transform.IsBelow(turret)).Select(static plate => plate.Bounds).ToArray() is [var first, .. var others])
        {
            RigidBody turning = AddBox("HitBox-AABB", SceneLayers.HitBoxAABBLayer, others.Aggregate(first, static (all, plate) => all.Union(plate)), model);
            turning.Transform.SetParent(turret);
            detection.AddBox(turning.Object.Get<Collider>());
        }

        return bounds;
    }

    protected static Bounds GetCombinedBounds(IEnumerable<MeshRenderer> renderers) =>
        renderers.Aggregate(MinBounds, static (bounds, renderer) => bounds.Union(renderer.Bounds));

    protected static RigidBody AddBox(string name, int layer, Bounds bounds, Transform model)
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
