using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Eye position of a crew member.</summary>
public sealed class VehicleInteriorCameraSlot
{
    public Transform? transform;
    public ECrewType crewType = ECrewType.Commander;
}

/// <summary>A lamp inside a vehicle. It is not a light of the scene: its parameters are set on the materials that it illuminates.</summary>
public sealed class VehicleInteriorLight
{
    public MeshRenderer[] affectedRenderers = [];

    /// <summary>In the space of the interior.</summary>
    public Vector3 localPosition;

    public Color lightColor = Color.White;

    /// <summary>Range in metres.</summary>
    public float lightRadius = 1;

    public float lightIntensity = 1;
}

/// <summary>Sits on the root of an interior's model.</summary>
public sealed class VehicleInteriorMonoComponent : SceneComponent
{
    private static readonly ShaderProperty PointLightPosition = ShaderProperty.Id("_PointLightPosition"), PointLightColor = ShaderProperty.Id("_PointLightColor");
    private static readonly ShaderProperty MaxLightDistance = ShaderProperty.Id("_MaxLightDistance"), PointLightIntensity = ShaderProperty.Id("_PointLightIntensity");

    public MeshRenderer[] renderers = [];
    public CoreRPMatComponent[] coreRpMatComponents = [];
    public VehicleInteriorCameraSlot[] cameraSlots = [];
    public VehicleInteriorLight[] interiorLights = [];

    /// <summary>Copies for this model, which are disposed of with it.</summary>
    public List<Material> ownedMaterials { get; } = [];

    /// <summary>Sets the lamps on the materials that they illuminate. A material supports only one lamp: the last one that names it.</summary>
    public void ApplyLights()
    {
        foreach (VehicleInteriorLight light in interiorLights)
        {
            foreach (MeshRenderer renderer in light.affectedRenderers)
                ApplyLight(renderer, light, isSharedMaterials: false);
        }
    }

    /// <param name="renderer">The renderer that the lamp illuminates.</param>
    /// <param name="light">The lamp.</param>
    /// <param name="isSharedMaterials">Whether to change the shared materials, which also illuminates other renderers with them.</param>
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
