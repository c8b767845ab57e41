using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Where one of the crew has his eyes.</summary>
public sealed class VehicleInteriorCameraSlot
{
    public Transform? transform;
    public ECrewType crewType = ECrewType.Commander;
}

/// <summary>A lamp inside a vehicle. It is no light of the scene: the surfaces that it shines on are told where it is.</summary>
public sealed class VehicleInteriorLight
{
    public MeshRenderer[] affectedRenderers = [];

    /// <summary>In the space of the interior.</summary>
    public Vector3 localPosition;

    public Color lightColor = Color.White;

    /// <summary>So far it reaches.</summary>
    public float lightRadius = 1;

    public float lightIntensity = 1;
}

/// <summary>On the root of the model of an interior.</summary>
public sealed class VehicleInteriorMonoComponent : SceneComponent
{
    private static readonly ShaderProperty PointLightPosition = ShaderProperty.Id("_PointLightPosition"), PointLightColor = ShaderProperty.Id("_PointLightColor");
    private static readonly ShaderProperty MaxLightDistance = ShaderProperty.Id("_MaxLightDistance"), PointLightIntensity = ShaderProperty.Id("_PointLightIntensity");

    public MeshRenderer[] renderers = [];
    public CoreRPMatComponent[] coreRpMatComponents = [];
    public VehicleInteriorCameraSlot[] cameraSlots = [];
    public VehicleInteriorLight[] interiorLights = [];

    /// <summary>Made for this model alone; they go with it.</summary>
    public List<Material> ownedMaterials { get; } = [];

    /// <summary>A surface knows one lamp: the last that names it.</summary>
    public void ApplyLights()
    {
        foreach (VehicleInteriorLight light in interiorLights)
        {
            foreach (MeshRenderer renderer in light.affectedRenderers)
                ApplyLight(renderer, light, isSharedMaterials: false);
        }
    }

    /// <param name="renderer">What it shines on.</param>
    /// <param name="light">The lamp.</param>
    /// <param name="isSharedMaterials">Everything else with the same materials is lit alike.</param>
    public void ApplyLight(MeshRenderer renderer, VehicleInteriorLight light, bool isSharedMaterials)
    {
        if (!isSharedMaterials)
        {
            renderer.Materials = [.. renderer.Materials.Select(static shared => new Material(shared))];
            ownedMaterials.AddRange(renderer.Materials);
        }

        Vector3 position = renderer.Transform.ToLocal(Transform.ToWorld(light.localPosition));
        foreach (Material material in renderer.Materials)
        {
            material.Set(PointLightPosition, new Vector4(position, 0));
            material.Set(PointLightColor, light.lightColor);
            material.Set(MaxLightDistance, light.lightRadius);
            material.Set(PointLightIntensity, light.lightIntensity);
        }
    }

    protected override void OnRemoved() => AssetShaderManager.DestroyOwnedMaterials(ownedMaterials);
}
