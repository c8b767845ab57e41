namespace Vantrel.Core;

/// <summary>Names the pieces that a kind of building bursts into.</summary>
[StoredName("BuildingCollapseData")]
public sealed class BuildingCollapseData : RecordAsset
{
    public const string ABExtension = "collapse";

    public string itemGUID = "";
    public AssetProp collapseProp = new();

    public string ABName => $"{itemGUID.Replace("-", "")}_pre";
    public string ABLoadUrl => $"{ABName}.{ABExtension}";
}

/// <summary>The collapse data that go into a package.</summary>
[StoredName("BuildingCollapseDataBuild")]
public sealed class BuildingCollapseDataBuild : GenericBuildGroup
{
    public List<BuildingCollapseData> buildingCollapseList = [];

    public override List<EngineObject> GetBuildObjects() => [.. buildingCollapseList];
}

/// <summary>Shows the pieces of buildings for a few seconds, and keeps them for the next building of the same kind.</summary>
public sealed class BuildingCollapseManager : IManager<BuildingCollapseManager>
{
    private const float ShownSeconds = 5;

    private readonly Dictionary<string, Stack<SceneObject>> _collapseMap = [];
    private readonly List<SceneObject> _shown = [];

    /// <param name="push">Velocity of the vehicle that hit the building.</param>
    /// <returns>Whether there are pieces now.</returns>
    public async Task<bool> LoadAsset(BuildingCollapseData? collapseData, Vector3 position, Quaternion rotation, Vector3 push = default)
    {
        if (collapseData is null)
            return false;

        // Keep this stack: if it is no longer in the table after the loading, the map has been unloaded meanwhile.
        if (!_collapseMap.TryGetValue(collapseData.itemGUID, out Stack<SceneObject>? idle))
            _collapseMap.Add(collapseData.itemGUID, idle = new Stack<SceneObject>());

        if (!idle.TryPop(out SceneObject? pieces))
        {
            SceneObject? template = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(collapseData.ABLoadUrl);
            if (template is null || _collapseMap.GetValueOrDefault(collapseData.itemGUID) != idle)
                return false;

            pieces = Scene.Instantiate(template);
            foreach (Transform piece in pieces.Transform.Children)
                piece.Object.Layer = SceneLayers.Fracture;
        }

        pieces.Transform.SetPose(position, rotation);
        pieces.Active = true;
        pieces.Get<Debris>()?.Burst(push, SceneLayers.NonWaterEnvironmentMasks, 1 << SceneLayers.FractureBody);
        _shown.Add(pieces);
        RemoveCollapseObject(collapseData.itemGUID, pieces).Forget("Clearing rubble away");
        return true;
    }

    /// <summary>Hides all pieces before their time.</summary>
    public void HideDebris() => _shown.ForEach(static pieces => pieces.Active = false);

    /// <summary>Forgets all pieces. Called on map unload, which removes them.</summary>
    public void Clear()
    {
        _collapseMap.Clear();
        _shown.Clear();
    }

    private async Task RemoveCollapseObject(string guid, SceneObject instance)
    {
        await Frame.Delay(ShownSeconds, instance.Token);
        if (!_collapseMap.TryGetValue(guid, out Stack<SceneObject>? idle))
            return;

        instance.Active = false;
        _shown.Remove(instance);
        idle.Push(instance);
    }
}
