using Vantrel.Core.AssetSystem;

namespace Vantrel.Core.Data;

/// <summary>
/// References to the nodes of a part's model. Designs and definitions refer to slots, plates and modules by their index in these lists.
/// </summary>
public class DIYBaseReference : SceneComponent
{
    private static readonly ShaderProperty PaintTint = ShaderProperty.Id("_PaintTint");

    public MeshRenderer[] renderers = [];
    public Collider[] colliders = [];
    public HitBox[] HitBoxs = [];
    public InternalModule[] InternalModules = [];

    /// <summary>Slots for other parts.</summary>
    public Transform[] slotTransforms = [];

    /// <summary>Plates that are hidden while a fitting part is attached to their slot.</summary>
    public DIYSlotCover[] slotCovers = [];
    public TextureRef[] textureRefs = [];
    public VehicleAttachmentMonoComponent[] attachments = [];

    /// <summary>Colour of the part's original paint, in linear light, if the part adopts the vehicle's colour; otherwise 0.</summary>
    public Vector3 paint;

    /// <summary>Copies that were created for this part alone. The part destroys them.</summary>
    [NotStored] public List<Material> ownedMaterials = [];

    /// <inheritdoc cref="ownedMaterials"/>
    [NotStored] public List<Mesh> ownedMeshes = [];

    private readonly Dictionary<HitBox, OriginalPlate> _plates = [];
    private readonly Dictionary<InternalModule, OriginalModule> _modules = [];

    public virtual Transform[] GetSlotTransforms() => slotTransforms;

    /// <summary>Moves a module to this offset from its original position. A new offset replaces the previous one.</summary>
    public void SetModulePositionOffset(int index, Vector3 offset) => InternalModules[index].Transform.LocalPosition = OriginalOf(InternalModules[index]).Position + offset;

    /// <summary>Rotates a module by these angles from its original rotation. New angles replace the previous ones.</summary>
    public void SetModuleEulerAnglesOffset(int index, Vector3 offset) => InternalModules[index].Transform.LocalAngles = OriginalOf(InternalModules[index]).Angles + offset;

    /// <summary>Restores a plate's original values, so that a value which was switched off has no effect.</summary>
    public void RestorePlate(int index)
    {
        HitBox plate = HitBoxs[index];
        if (!_plates.TryGetValue(plate, out OriginalPlate original))
            _plates.Add(plate, original = new OriginalPlate(plate));
        original.Restore(plate);
    }

    /// <summary>Sets the part's own armour of a plate. The player's value for that plate still overrides it.</summary>
    public void SetOwnArmour(int index, int armor)
    {
        RestorePlate(index);
        HitBox plate = HitBoxs[index];
        plate.Armor = armor;
        _plates[plate] = new OriginalPlate(plate);
    }

    /// <summary>Restores a module's original values.</summary>
    public void RestoreModule(int index) => OriginalOf(InternalModules[index]).Restore();

    /// <summary>Original values of a plate, for comparison with the player's.</summary>
    public HitBoxProperty GetOwnPlate(int index)
    {
        var own = new HitBoxProperty();
        var now = new OriginalPlate(HitBoxs[index]);
        RestorePlate(index);
        own.CheckValid(HitBoxs[index]);
        now.Restore(HitBoxs[index]);
        return own;
    }

    /// <summary>Original values of a module, for comparison with the player's.</summary>
    public InternalModuleProperty GetOwnModule(int index)
    {
        var own = new InternalModuleProperty();
        var now = new OriginalModule(InternalModules[index]);
        RestoreModule(index);
        own.CheckValid(InternalModules[index]);
        now.Restore();
        return own;
    }

    /// <summary>Adopts the colour of the vehicle that the part is attached to. Does nothing if either colour is 0.</summary>
    public void TintToVehicle(Vector3 vehicle)
    {
        if (paint == Vector3.Zero || vehicle == Vector3.Zero)
            return;

        foreach (Material material in ownedMaterials.Where(static material => material.Has(PaintTint)))
            material.Set(PaintTint, new Vector4(vehicle / paint, 1));
    }

    /// <summary>Lets the workshop show plates and modules.</summary>
    public void ShowArmour()
    {
        foreach (HitBox plate in HitBoxs)
            Show(plate);
        foreach (InternalModule module in InternalModules)
            module.RefreshVisual();
    }

    /// <summary>Adds a label to a point in the workshop.</summary>
    public static VehicleDIYFloatingTextComponent CreateDump(string text, Transform root)
    {
        SceneObject point = Scene.Create("DumpPoint", root);
        point.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        return point.Add<VehicleDIYFloatingTextComponent>(label => label.text = LocalizationManager.Get(text));
    }

    /// <summary>Adds a box to each mesh, by which a click in the workshop finds the part.</summary>
    public void RefreshBound(DIYRuntimeBindingData binding)
    {
        foreach (MeshRenderer renderer in renderers)
        {
            if (!renderer.Exists())
                continue;

            if (renderer.Mesh is null)
                GameLog.Info(LogModule.DIY, $"{renderer} failed to create view data.");
            else
                binding.editBoxCollider = CreateViewData(binding, renderer);
        }
    }

    /// <summary>Creates the box of one mesh. It is on the marker layer, separate from plates and modules, and pushes nothing.</summary>
    public static BoxCollider CreateViewData(DIYRuntimeBindingData binding, MeshRenderer renderer)
    {
        Bounds bounds = renderer.Mesh!.Bounds;
        SceneObject box = Scene.Create("Box-Go", renderer.Transform);
        box.Layer = SceneLayers.GizmoLayer;
        box.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        box.Add<DIYRuleGUIDViewData>(data => data.rule = binding.rule);
        return box.Add<BoxCollider>(collider => (collider.Center, collider.Size, collider.IsTrigger) = (bounds.Center, bounds.Size, true));
    }

    /// <summary>Destroys the meshes that were created for this part.</summary>
    public void DestroyOwnedMeshes()
    {
        ownedMeshes.ForEach(static mesh => mesh.Dispose());
        ownedMeshes.Clear();
    }

    /// <summary>Shows a plate in the workshop, with the player's transparency setting.</summary>
    protected static void Show(HitBox plate)
    {
        plate.transparency = VehicleDIYSettingKeys.Get(VehicleDIYSettingKeys.HitBoxTransparency, 0.3f);
        plate.RefreshVisual();
    }

    private OriginalModule OriginalOf(InternalModule module)
    {
        if (!_modules.TryGetValue(module, out OriginalModule? original))
            _modules.Add(module, original = new OriginalModule(module));
        return original;
    }

    protected override void OnRemoved()
    {
        AssetShaderManager.DestroyOwnedMaterials(ownedMaterials);
        DestroyOwnedMeshes();
    }

    /// <summary>Original positions by index. Each offset starts from these, so that it replaces the previous one.</summary>
    protected sealed class InitialValues
    {
        private readonly Dictionary<int, Vector3> _values = [];

        public Vector3 Get(int index, Vector3 now)
        {
            if (!_values.TryGetValue(index, out Vector3 first))
                _values.Add(index, first = now);
            return first;
        }
    }
}

/// <summary>Identifies the part that a click has hit.</summary>
public sealed class DIYRuleGUIDViewData : SceneComponent
{
    [NotStored] public DIYUserDefined.Rule? rule;

    public string ruleGUID => rule?.ruleGuid ?? "";
}
