namespace Vantrel.Core;

/// <summary>Lays one of the game's own landscapes below the map. Of that, only the land comes: no light, no start points, no ways of its own.</summary>
public sealed class DIYMapSubSceneComponent : DIYMapItemComponent<DIYMapSubSceneComponentJson>
{
    private const float NoticeMilliseconds = 2000;

    private SceneObject? subScene;
    private bool _isPlaced;

    public override IReadOnlyList<(string Name, string TextKey, Action Run)> Actions => [(nameof(ManualLoadScene), "DIY_LoadScene", ManualLoadScene)];

    public override bool IsLoadAsync() => true;

    public void ManualLoadScene() => AsyncLoadAsync().Forget("Laying a landscape below the map");

    public override async Task AsyncLoadAsync()
    {
        // A design that names itself would load without end.
        if (isForbiddenPlace || MapDataManager.Instance.GetMapData(Json.pickMapDataName) is not { } map || map is DIYMapData)
            return;

        SceneObject? land = await SceneAssetLoader.ReadSceneAsync(map.buildInfo.sceneName, map.buildInfo.isBuiltIn ? null : map.buildInfo.assetBundleName);
        UnloadSubScene();
        if (land is null || !Object.IsAlive() || !Object.ActiveInTree)
            return;

        KeepOnlyLand(land);
        GameLog.Info(LogModule.DIY, $"{land.Name} addictive scene is loaded.");
        subScene = land;
        Scene.Load(land, LoadMode.Additive);
    }

    public void UnloadSubScene()
    {
        subScene?.Destroy();
        subScene = null;
    }

    protected override void OnPlaced()
    {
        _isPlaced = true;
        Json.pickMapData = MapDataManager.Instance.GetMapData(Json.pickMapDataName);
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

    protected override void OnFrame(float dt)
    {
        if (runtimeMode || Json.pickMapData is not { } picked)
            return;

        if (picked is DIYMapData)
        {
            Json.pickMapData = null;
            GameDialog.ShowToast(LocalizationManager.Get("DIY_SubSceneNotSupported"), NoticeMilliseconds);
        }
        else
        {
            Json.pickMapDataName = picked.GetMapName();
        }
    }

    /// <summary>Before it is part of the scene, so that nothing of it ever takes over.</summary>
    private static void KeepOnlyLand(SceneObject land)
    {
        Switch<Light>(land);
        Switch<Atmosphere>(land);
        Switch<SceneSky>(land);
        Switch<NavMeshSurface>(land);
        var places = new List<Transform>();
        land.Collect(places, inactive: true);
        foreach (Transform place in places)
        {
            if (place.Object.Tag is nameof(eTag.TeamAStartPoint) or nameof(eTag.TeamBStartPoint))
                place.Object.Tag = SceneTags.Default;
        }

        static void Switch<T>(SceneObject land) where T : SceneComponent
        {
            var found = new List<T>();
            land.Collect(found, inactive: true);
            found.ForEach(static component => component.Enabled = false);
        }
    }
}
