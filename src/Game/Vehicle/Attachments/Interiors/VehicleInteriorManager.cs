namespace Vantrel.Core;

/// <summary>Manages the interiors in packages, and creates their models.</summary>
public sealed class VehicleInteriorManager : IManager<VehicleInteriorManager>
{
    private const string ModelEnding = "-interior.model";

    private readonly Dictionary<string, VehicleInteriorData> _interiors = [];

    /// <summary>Adds an interior. Of two with the same GUID, the first one counts.</summary>
    public void AddInteriorData(VehicleInteriorData data) => _interiors.TryAdd(data.guid, data);

    /// <summary>Removes an interior. Called when its package is unloaded.</summary>
    public void RemoveInteriorData(VehicleInteriorData data)
    {
        if (_interiors.GetValueOrDefault(data.guid) == data)
            _interiors.Remove(data.guid);
    }

    public bool HasInterior(string guid) => _interiors.ContainsKey(guid);

    /// <summary>Creates an inactive model, which the caller owns; null if that fails.</summary>
    public async Task<VehicleInteriorMonoComponent?> LoadVehicleInterior(string guid)
    {
        SceneObject? template = HasInterior(guid) ? await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(guid + ModelEnding) : null;
        if (template?.Get<VehicleInteriorMonoComponent>() is null)
            return null;

        VehicleInteriorMonoComponent interior = Scene.Instantiate(template).Get<VehicleInteriorMonoComponent>()!;
        interior.Object.Active = false;
        await BaseInitSystem.ApplyInteriorMat(interior.coreRpMatComponents, interior.renderers, isSmoothness: true, interior.ownedMaterials);
        if (interior.IsGone)
            return null;

        interior.ApplyLights();
        foreach (MeshRenderer renderer in interior.renderers)
            renderer.Shadows = ShadowMode.Off;
        return interior;
    }
}
