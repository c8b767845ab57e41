namespace Vantrel.Core;

/// <summary>Loads the landscape of another map below this one. Its land and water are used, but not its light, start points and navmesh.</summary>
public sealed class DIYMapSubSceneComponent : DIYMapItemComponent<DIYMapSubSceneComponentJson>
{
    /// <summary>Cost of a landscape in the map's budget: all files of a whole map have to be read.</summary>
    private const long Pieces = 500_000;

    private SceneObject? subScene;

    /// <summary>Generation counter: only the newest load is shown.</summary>
    private int _loads;
    private AbstractOceanComponent? _water;

    /// <summary>True if the landscape's water is active.</summary>
    private bool _isFlooded;
    private MapData? _lastPicked;
    private bool _isPlaced;

    public override IReadOnlyList<(string Name, string TextKey, Action Run)> Actions => [(nameof(ManualLoadScene), "DIY_LoadScene", ManualLoadScene)];

    /// <summary>Solid colliders of its land.</summary>
    internal IEnumerable<Collider> Solids => subScene.Exists() ? subScene.Collect<Collider>(inactive: true).Where(static solid => !solid.IsTrigger && !TerrainManager.IsBackdrop(solid)) : [];

    /// <summary>Name of the selected map if no landscape is loaded; otherwise null.</summary>
    internal string? MissingMap => Json.pickMapDataName.Length > 0 && !subScene.Exists() ? Json.pickMapDataName : null;

    internal override long GetCost() => base.GetCost() + (subScene.Exists() ? Pieces + SceneBudget.CostOfTree(subScene) : 0);

    public override bool IsLoadAsync() => true;

    public void ManualLoadScene() => AsyncLoadAsync().Forget("Laying a landscape below the map");

    public override async Task AsyncLoadAsync()
    {
        int load = ++_loads;
        MapData? map = isForbiddenPlace ? null : MapDataManager.Instance.GetMapData(Json.pickMapDataName);
        if (map is null or DIYMapData)
        {
            // Refuse player-built maps: one that contains itself would load without end.
            if (map is not null)
                GameLog.Error(LogModule.DIY, $"The map '{map.GetDisplayName()}' is a player's own and cannot be part of another one.");
            UnloadSubScene();
            return;
        }

        SceneBudget.Charge(Pieces);
        SceneObject? land = await map.ReadSceneAsync();
        if (load != _loads)
            return;

        UnloadSubScene();
        if (land is null || !Object.Exists() || !Object.ActiveInTree)
            return;

        RemoveGameplayObjects(land);
        _water = land.Collect<AbstractOceanComponent>(inactive: true).FirstOrDefault();
        GameLog.Info(LogModule.DIY, $"{land.Name} addictive scene is loaded.");
        subScene = land;
        Scene.Load(land, LoadMode.Additive);
        RefreshWater(OceanManager.IsValid && OceanManager.Instance.IsOceanEnabled);
        Workshop?.LiftCamera();
    }

    public void UnloadSubScene()
    {
        if (_isFlooded && OceanManager.IsValid)
            OceanManager.Instance.Clear();
        if (subScene.Exists())
        {
            // The old landscape's effects on the whole picture must end at once, before the next one is loaded.
            subScene.Active = false;
            subScene.Destroy();
        }

        (subScene, _water, _isFlooded) = (null, null, false);
    }

    /// <summary>Activates the landscape's river or sea, unless the map has its own sea.</summary>
    public void RefreshWater(bool hasSea) => _isFlooded = !hasSea && _water.Exists() && _water.TryCreateOcean();

    protected override void OnPlaced()
    {
        _isPlaced = true;
        ResolvePicked();
        AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        if (_isPlaced)
            ManualLoadScene();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        UnloadSubScene();
    }

    protected override void OnJsonChanged() => ResolvePicked();

    /// <summary>Updates the stored name when the inspector has selected a map. The name of a missing map stays until then.</summary>
    protected override void OnFrame(float dt)
    {
        if (runtimeMode || Json.pickMapData == _lastPicked)
            return;

        if (Json.pickMapData is DIYMapData)
        {
            Json.pickMapData = _lastPicked;
            GameDialog.ShowToast(LocalizationManager.Get("DIY_SubSceneNotSupported"));
            return;
        }

        _lastPicked = Json.pickMapData;
        Json.pickMapDataName = _lastPicked?.GetMapName() ?? "";
    }

    private void ResolvePicked() => (Json.pickMapData, _lastPicked) = (MapDataManager.Instance.GetMapData(Json.pickMapDataName), null);

    /// <summary>
    /// Removes gameplay objects before the land is added to the scene. They must never take effect, nor remove the map's own ones later.
    /// </summary>
    private static void RemoveGameplayObjects(SceneObject land)
    {
        Remove<SceneSky>(land);
        Remove<Atmosphere>(land);
        Remove<NavMeshSurface>(land);
        Remove<BattleRewardSceneBehavior>(land);
        Remove<GarageVehicleSpawnComponent>(land);
        Remove<GameCameraComponent>(land);
        Remove<Camera>(land);
        land.Collect<Light>(inactive: true).ForEach(static light => light.Enabled = false);
        land.Collect<AbstractOceanComponent>(inactive: true).ForEach(static water => water.Enabled = false);
        CloseStartPoints(land.Transform);
    }

    private static void CloseStartPoints(Transform transform)
    {
        if (transform.Object.Tag is nameof(eTag.TeamAStartPoint) or nameof(eTag.TeamBStartPoint))
            transform.Object.Tag = SceneTags.Default;
        foreach (Transform child in transform.Children)
            CloseStartPoints(child);
    }

    private static void Remove<T>(SceneObject land) where T : SceneComponent => land.Collect<T>(inactive: true).ForEach(static part => part.Remove());
}
