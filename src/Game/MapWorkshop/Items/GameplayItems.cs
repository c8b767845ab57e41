using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>A start point of a team, or a patrol point of bots. Battles find them by their scene tag.</summary>
public sealed class DIYMapTagItemComponent : DIYMapItemComponent<DIYMapTagItemComponentJson>
{
    /// <summary>In metres above the navmesh. Vehicles settle onto the ground from there.</summary>
    private const float Lift = 1.5f;

    /// <summary>Navmesh area of land vehicles. Ships have their own.</summary>
    private const int Drivable = 1 << NavArea.Walkable;

    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");

    private readonly PropValue<byte> currentTag = new();
    private MeshRenderer? tagRenderer;

    public override IReadOnlyList<(string Name, string TextKey, Action Run)> Actions => [(nameof(SnapNavigation), "DIY_SnapNavigation", SnapNavigation)];

    public bool isBakeNavPoint() => Json.isBakeNavPosition;
    public void SnapNavigation() => BuildNavigation(isBuildNav: true);

    /// <summary>Moves the point onto the navmesh. Points in the air and on water stay as they are.</summary>
    public void BuildNavigation(bool isBuildNav)
    {
        if (isBuildNav)
            DIYMapCreateUtil.BuildNavigation();
        if (Json.spawnPointTypes is [ESpawnPointType.InAir] || Json.spawnPointTypes.Contains(ESpawnPointType.OnWater))
            return;

        if (!NavMesh.SamplePosition(Transform.Position, float.MaxValue, Drivable, out NavHit nearest))
        {
            GameLog.Error(LogModule.DIY, "Failed to sample position");
            return;
        }

        // On a slope, the nearest point of the navmesh is not directly below the item. From there, go back towards the item as far as possible.
        _ = NavMesh.Raycast(nearest.Position, Transform.Position, Drivable, out NavHit navHit);
        Transform.Position = navHit.Position + Vector3.UnitY * Lift;
    }

    protected override void BeforePlacing()
    {
        if (!Json.isDefined && baseData is DIYMapComponentHolderData { isPredefineTag: true } holder)
            Json.tag = holder.predefinedTag;
        Json.isDefined = true;
    }

    protected override void OnPlaced()
    {
        Object.Tag = Json.tag.ToString();
        if (runtimeMode)
        {
            Object.Add<SpawnPointAttributeComponent>(point => point.Init(Json.spawnPointTypes));
            if (Json.tag == eTag.PatorlPoint)
                Object.Add<WayPointAttributeComponent>(point => point.spaceType = [.. Json.spawnPointTypes.Select(WayPointAttributeComponent.SpaceOf).Distinct()]);
            return;
        }

        tagRenderer = AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
        currentTag.OnValueChanged += (_, _) => ApplyTagColor();
        currentTag.Set((byte)Json.tag);
        ApplyTagColor();
    }

    protected override void OnJsonChanged() => currentTag.Set((byte)Json.tag);

    protected override void OnFrame(float dt)
    {
        if (isEdit)
            OnJsonChanged();
    }

    private void ApplyTagColor() => tagRenderer?.Materials[0].Set(BaseColor, (eTag)currentTag.Get() switch
    {
        eTag.TeamAStartPoint => Color.Red,
        eTag.TeamBStartPoint => Color.Blue,
        _ => new Color(1, 0.92156863f, 0.015686275f)
    });
}

/// <summary>Spawns a bot's vehicle at intervals, only in battles without other players.</summary>
public sealed class DIYMapSpawnVehicleItemComponent : DIYMapItemComponent<DIYMapSpawnVehicleItemComponentJson>
{
    /// <summary>In seconds: minimum interval of spawners without a limit. One set to 0 would fill the map within seconds.</summary>
    private const float MinInterval = 1;

    /// <summary>Maximum number of living units from all spawners together.</summary>
    private const int MaxSpawnedUnits = 128;

    /// <summary>In metres: how far from a position the navmesh is searched.</summary>
    private const float SnapDistance = 15;

    private static readonly List<BaseInitSystem> SpawnedUnits = [];

    private readonly List<VehicleInfo> spawnVehicleList = [];
    private float _lastSpawnTime = float.NegativeInfinity;
    private bool _isReady;
    private int _cnt;

    public override IReadOnlyList<(string Name, string TextKey, Action Run)> Actions => [(nameof(PickVehicles), "DIY_PickVehicles", PickVehicles)];

    /// <summary>True while a commander still places his armies, which could not defend themselves yet.</summary>
    private static bool IsDeploying => GameModeManager.Instance.GetGameMode() is CommanderGameMode mode && mode.CurrentStage.Get() == ERtsStage.Deployment;

    /// <summary>Opens the list of vehicles, which the player changes in place.</summary>
    public void PickVehicles() => UIManager.Instance.ShowGameComponentUI<BanPickUICtrl>(UIEnum.BANPICK_UI, screen =>
        screen.InitBanPickInfo(Json.spawnVehicles, vehicleList: null, () => VtrEventManager.DispatchEvent(new MapWorkshopValuesChangedEvent { item = this })));

    public void CreateVehicle()
    {
        SpawnedUnits.RemoveAll(static unit => !unit.Exists() || unit.IsDestroyed);
        if (SpawnedUnits.Count >= MaxSpawnedUnits)
            return;

        TeamManager.Team player = GameDataManager.PlayerTeam;
        TeamManager.Team team = Json.spawnTeamRule switch
        {
            SpawnTeamRule.AbsoluteTeam => Json.absoluteTeam,
            SpawnTeamRule.RelativeTeam when Json.sameTeam => player,
            SpawnTeamRule.RelativeTeam when player == TeamManager.Team.red => TeamManager.Team.blue,
            _ => TeamManager.Team.red
        };
        if (GameDataManager.OfflineMode.Get() && BotVehiclePicker.Pick(spawnVehicleList, null) is { } vehicle)
        {
            // Spawn at the item, unless something is in the way.
            Vector3 wanted = SpawnPosition.SnapToSurface(Transform.Position);
            (Vector3 position, Quaternion lean) = SpawnPlacement.WouldOverlap(vehicle, wanted) ? SpawnPlacement.FindNear(vehicle, wanted, SnapDistance) : (wanted, Quaternion.Identity);
            if (CreateVehicleUtility.CreateLocalBot(vehicle, position, lean * Transform.Rotation, team, isKeepWreckage: Json.isKeepWreckage, isIdle: Json.isIdle) is { } unit)
                SpawnedUnits.Add(unit);
        }

        _cnt++;
        _lastSpawnTime = GameTime.Now;
    }

    /// <summary>Starts spawning in battle, since there is ground below the vehicles now.</summary>
    public override void OnSceneLoaded()
    {
        base.OnSceneLoaded();
        _isReady = runtimeMode;
    }

    protected override void OnPlaced()
    {
        if (GameModeManager.Instance.ReplayPlaybackControl is not null)
            return;

        if (!runtimeMode)
        {
            AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
            return;
        }

        spawnVehicleList.AddRange(Json.spawnVehicles.Select(VehicleInfoManager.Instance.ResolveReference).OfType<VehicleInfo>()
            .Where(VehicleInfoManager.SuitsRules));
    }

    protected override void OnFrame(float dt)
    {
        if (!_isReady || spawnVehicleList.Count == 0 || Json.maxCntLimit > 0 && _cnt >= Json.maxCntLimit)
            return;

        float interval = Json.maxCntLimit > 0 ? Json.interval : MathF.Max(Json.interval, MinInterval);
        if (GameTime.Now - _lastSpawnTime > interval && GameModeManager.HasActiveBattle && !IsDeploying)
            CreateVehicle();
    }

    /// <summary>Clears the list of spawned units: they are removed together with the map.</summary>
    protected override void OnRemoved()
    {
        base.OnRemoved();
        SpawnedUnits.Clear();
    }
}

/// <summary>
/// An invisible wall that stops vehicles and soldiers, but not aircraft. The workshop shows it as thin glass, since most walls surround a whole map.
/// </summary>
public sealed class DIYMapAirWallItemComponent : DIYMapItemComponent<DIYMapAirWallItemComponentJson>
{
    private static readonly Color FillColor = new(0.55f, 0.75f, 1, 0.12f);

    protected override void OnPlaced()
    {
        SceneObject wall = Scene.Create("Wall", Transform);
        wall.Layer = SceneLayers.AirWallLayer;
        wall.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        wall.Add<BoxCollider>(static box => box.Size = Vector3.One);
        if (AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon) is not { } box)
            return;

        // Use a separate pane for the glass: the pick box is on the gizmo layer, which is drawn over the whole picture.
        var glass = new Material(Shaders.Get("transparent"));
        glass.Set(ShaderProperty.Id("_BaseColor"), FillColor);
        SceneObject pane = Scene.Create("Pane", Transform);
        pane.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        pane.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Materials) = (box.Mesh, [glass]));
        box.Enabled = false;
    }
}

/// <summary>Defines the resolution of the navmesh.</summary>
public sealed class DIYMapNavConfigItemComponent : DIYMapItemComponent<DIYMapNavConfigItemComponentJson>
{
    public DIYMapNavConfigItemComponentJson GetConfig() => Json;

    protected override void OnPlaced() => AddEditorPresence((baseData as DIYMapComponentHolderData)?.holderIcon);
}
