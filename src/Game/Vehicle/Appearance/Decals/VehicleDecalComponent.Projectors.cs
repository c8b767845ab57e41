namespace Vantrel.Core;

// Projection of textures onto vehicles, also used by gun marks.
public sealed partial class VehicleDecalComponent
{
    private const float PROJECTOR_DEPTH = 0.4f, PROJECTOR_START_ANGLE_FADE = 106.75426f;
    private const string DecalMaterial = "vehicledecal.mat";

    private static readonly ShaderProperty BaseMapId = ShaderProperty.Id("Base_Map"), UvRectId = ShaderProperty.Id("_UvRect"), AspectId = ShaderProperty.Id("_Aspect");

    /// <summary>
    /// Creates a projector. Its Y axis points away from the surface, and its Z axis
    /// to the top of the texture. It projects nothing until it has receivers.
    /// </summary>
    /// <param name="texture">The texture.</param>
    /// <param name="sprite">The area of the texture in pixels; null for all of it.</param>
    /// <param name="token">If cancelled, nothing is created.</param>
    public static async Task<SceneObject> AsyncCreateDecalProjector(Texture texture, RectF? sprite, CancellationToken token)
    {
        Material? pattern = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<Material>(DecalMaterial);
        token.ThrowIfCancellationRequested();

        SceneObject node = Scene.Create("VehicleDecal"), child = Scene.Create("Decal", node.Transform);
        child.Transform.SetLocalPose(new Vector3(0, PROJECTOR_DEPTH / 2, 0), Turn.Euler(90, 0, 0));
        DecalProjector projector = child.Add<DecalProjector>();
        (projector.Size, projector.Pivot) = (new Vector3(1, 1, PROJECTOR_DEPTH), new Vector3(0, 0, PROJECTOR_DEPTH / 2));
        projector.StartAngleFade = PROJECTOR_START_ANGLE_FADE;
        if (pattern is null)
            return node;

        projector.Material = new Material(pattern);
        projector.Material.Set(BaseMapId, texture);
        ApplyDecalMapping(projector.Material, texture, sprite);
        return node;
    }

    public static void ApplyDecalMapping(Material material, Texture texture, RectF? sprite)
    {
        RectF area = sprite ?? new RectF(0, 0, texture.Width, texture.Height);
        var whole = new Vector4(texture.Width, texture.Height, texture.Width, texture.Height);
        material.Set(UvRectId, area.Height > 0 ? new Vector4(area.Width, area.Height, area.X, area.Y) / whole : new Vector4(1, 1, 0, 0));
        material.Set(AspectId, area.Height > 0 ? area.Width / area.Height : 1);
    }

    public static void SetDecalMirroredX(Material material)
    {
        Vector4 area = material.GetVector(UvRectId);
        material.Set(UvRectId, area with { X = -area.X, Z = area.X + area.Z });
    }

    public static void DestroyDecalProjector(SceneObject? node) => SceneNodeManager.ObjectDestroy(node);

    /// <summary>The renderers of the part on which a projector sits: a gun, a turret, or the hull.</summary>
    public static List<MeshRenderer> ReceiversOf(BaseInitSystem unit, Transform projector)
    {
        var vehicle = unit as VehicleInitSystem;
        List<MeshRenderer> renderers = vehicle?.vehicleComponents.renderers ?? unit.Object.Collect<MeshRenderer>();
        Transform hull = vehicle?.vehicleComponents.mainBodyTransform ?? unit.Body!;
        HashSet<Transform?> parts = [hull, .. Turrets(unit).SelectMany(static turret => (Transform?[])[turret.turretTransform, turret.gunTransform])];

        // In a player's design, parts attached to the hull are not children of its main body, but sit in these slots beside it.
        Transform[] slots = hull.Object.GetAbove<DIYBaseReference>()?.GetSlotTransforms() ?? [];
        Transform own = PartOf(projector) ?? hull;
        return renderers.FindAll(renderer => renderer.Exists() && PartOf(renderer.Transform) == own);

        Transform? PartOf(Transform? node) => node is null || parts.Contains(node) ? node : slots.Contains(node) ? hull : PartOf(node.Parent);
    }
}
