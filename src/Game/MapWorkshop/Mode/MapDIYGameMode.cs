using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.GameMode.MapDIY;
using Vantrel.Core.MapWorkshop;
using MapDIYCommandContainer = Vantrel.Core.CommandContainer<Vantrel.Core.GameMode.MapDIY.MapDIYBaseCommand, Vantrel.Core.GameMode.MapDIYGameMode>;

namespace Vantrel.Core.GameMode;

/// <summary>
/// The map workshop. It holds the items on the map, the folders and settings of the
/// design, and the undo history.
/// </summary>
public sealed partial class MapDIYGameMode : BaseGameMode
{
    private const int CameraPlayerUid = -1;
    private const float CameraDistance = 20, RefusalMs = 4000;

    private static readonly Vector3 InitialCameraPosition = new(-6.5f, 2.8f, 10), FirstView = new(4.2f, 150, 0);

    private readonly MapDIYCommandContainer _commands;
    private readonly SortedSet<DIYMapItemComponent> _registeredItems = new(DIYMapItemComponent.ByOrder);
    private readonly Dictionary<string, DIYMapItemComponent> _ruleGuidMap = [];

    /// <summary>Items of the open design that could not be created. They are saved again unchanged.</summary>
    private DIYMapUserDefined _leftOut = new();

    /// <summary>
    /// True if items were added or removed since the lists were updated. Items do not update them at once, since hundreds may be added.
    /// </summary>
    private bool _hasNewItems;

    public MapDIYGameMode() => _commands = new MapDIYCommandContainer(this);

    /// <summary>Raised when the map has changed. The argument is true if the list of items has to be rebuilt.</summary>
    public StableEvent<bool> OnCommandsChanged { get; } = new();

    public StableEvent OnMapLoaded { get; } = new();

    public PropValue<string> CurrentMapName { get; } = new("");
    public PropValue<string> CurrentMapGuid { get; } = new("");
    public PropValue<eDIYControlType> ActiveGizmoType { get; } = new();

    public IReadOnlySet<DIYMapItemComponent> RegisteredItems => _registeredItems;
    public IReadOnlyDictionary<string, DIYMapItemComponent> RuleGuidMap => _ruleGuidMap;
    public MapData.Season Season { get; set; }
    public DIYMapSceneInfo SceneInfo { get; private set; } = new();

    /// <summary>Null until scene and camera are loaded.</summary>
    public FreeCameraInitSystem? FreeCamSystem { get; private set; }

    public override bool IsContentEditor => true;
    public override bool WouldLoseWork => !IsLoadingMap && HasUnsavedWork();
    public override bool ShouldRecordReplay => false;

    public static bool TryGetActive([NotNullWhen(true)] out MapDIYGameMode? mode)
    {
        mode = null;
        return GameModeManager.IsValid && GameModeManager.Instance.TryGetGameMode(out mode);
    }

    public override bool IsOfflineMode() => true;
    public override bool HasBattleReward() => false;
    public override bool IsLockPlayerMouseInput() => false;
    public override bool IsEnableMinimap() => false;
    public override bool IsEnableDynamicWeather() => false;
    public override string GetModeName() => "MapDIY";

    public override void OnStartNode()
    {
        base.OnStartNode();
        Listen(UserDIYMapDataManager.Instance.OnRemoveDIYUserDefined, OnDesignRemoved);
        StartAsync().Forget("Opening the map workshop");
    }

    public override void OnFrameUpdated()
    {
        if (_hasNewItems)
            RaiseChanged(isHierarchy: true);
    }

    public override void OnExitMode()
    {
        // Close the panels first, since they still access the items.
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.MAP_WORKSHOP_UI);
        _commands.Clear();
        _registeredItems.Clear();
        _ruleGuidMap.Clear();
        ForgetDesign();
        ActiveGizmoType.Set(eDIYControlType.None);
        if (TransformGizmoManager.IsValid)
            TransformGizmoManager.Instance.Target = null;
        if (GridManager.IsValid)
            GridManager.Instance.Visible = false;
        base.OnExitMode();
    }

    /// <summary>Called by items when they appear.</summary>
    public void RegisterItem(DIYMapItemComponent item)
    {
        _hasNewItems |= _registeredItems.Add(item);
        if (item.ruleGuid.Length > 0)
            _ruleGuidMap[item.ruleGuid] = item;
    }

    /// <summary>Called by items when they are hidden or removed.</summary>
    public void UnregisterItem(DIYMapItemComponent item)
    {
        _hasNewItems |= _registeredItems.Remove(item);
        if (_ruleGuidMap.GetValueOrDefault(item.ruleGuid) == item)
            _ruleGuidMap.Remove(item.ruleGuid);
    }

    public DIYMapItemComponent? GetItemByRuleGuid(string? ruleGuid) => ruleGuid is null ? null : _ruleGuidMap.GetValueOrDefault(ruleGuid);

    /// <summary>Moves the camera out of terrain that was just loaded. The player may go below it again.</summary>
    public void LiftCamera()
    {
        if (FreeCamSystem?.CameraController is not { } camera)
            return;

        camera.StaysAboveGround = true;
        camera.SnapPose();
        camera.StaysAboveGround = false;
    }

    public MapDIYCommandContainer GetCommands() => _commands;

    /// <summary>True if a command may affect the list of items. Moves and brush strokes do not.</summary>
    public static bool IsHierarchyAffecting(MapDIYBaseCommand? command) => command is not (MapDIYTransformCommand or MapDIYTerrainBrushCommand);

    /// <summary>Executes a command. Does nothing if the map has no room for its items; the player is then told so.</summary>
    public void ExecuteCommand(MapDIYBaseCommand command, bool isReDo = false)
    {
        if (!isReDo && FindExceededLimit([.. command.Added]) is { } excess)
        {
            GameDialog.ShowToast(excess, RefusalMs);
            command.Refuse();
            return;
        }

        _commands.ExecuteCommand(command, isReDo);
        RaiseChanged(IsHierarchyAffecting(command));
    }

    public void RollCommand()
    {
        if (_commands.RollCommand(out _, out MapDIYBaseCommand? command))
            RaiseChanged(IsHierarchyAffecting(command));
    }

    public void ReDoCommand()
    {
        if (_commands.ReDoCommand(out _, out MapDIYBaseCommand? command))
            RaiseChanged(IsHierarchyAffecting(command));
    }

    /// <summary>The error if the map has no room for more items; null if it has.</summary>
    /// <param name="added">Values of the new items.</param>
    /// <param name="replaced">Values of an item that the new ones replace.</param>
    public string? FindExceededLimit(IReadOnlyCollection<DIYMapItemComponentJson> added, DIYMapItemComponentJson? replaced = null)
    {
        if (added.Count == 0)
            return null;

        // Use the grid's real size: one that was typed into the inspector only applies after a resize.
        DIYMapItemComponentJson[] placed = [.. _registeredItems.Select(static item => item.GetJson()).Where(json => json != replaced)];
        long cells = placed.OfType<DIYMapTerrainItemComponentJson>().Sum(static ground => (long)ground.serializedSizeX * ground.serializedSizeZ);
        return MapDesignValidator.FindExceededLimit(placed.Length + added.Count + _leftOut.rules.Count, cells + added.Sum(MapDesignValidator.CellsOf));
    }

    private void RaiseChanged(bool isHierarchy)
    {
        _hasNewItems &= !isHierarchy;
        OnCommandsChanged.Invoke(isHierarchy);
    }

    private async Task StartAsync()
    {
        bool isLoaded = await AssetBundleManager.AsyncLoadScene(MapDataManager.Instance.GetDIYEmptyScene());
        if (isLoaded)
            await MapDataManager.AddWeatherRigAsync();
        if (!TryGetActive(out MapDIYGameMode? running) || running != this)
            return;

        if (!isLoaded)
        {
            GameDialog.Tell(LocalizationManager.Get("MapLoadFailed"));
            GameModeManager.Instance.ExitGameMode();
            return;
        }

        GameModeManager.Instance.SetupBattleEnv();

        // List vehicles of all kinds: the workshop's scene supports only land and air vehicles, but the map may have a sea.
        VehicleInfoManager.Instance.Clear(isGarage: true);
        BattlePlayerManager.Instance.CreateFreeCameraPlayer(CameraPlayerUid, InitialCameraPosition, Turn.Euler(FirstView), unit =>
        {
            unit.UIMode = FreeCameraUIMode.NoUI;
            unit.OnVehicleLoaded.AddListener(() => HandleCameraLoaded(unit));
        });
        if (GridManager.IsValid)
            GridManager.Instance.Visible = true;
    }

    private void HandleCameraLoaded(FreeCameraInitSystem unit)
    {
        if (!TryGetActive(out MapDIYGameMode? running) || running != this || unit.CameraController is not { } camera)
            return;

        FreeCamSystem = unit;
        camera.TurnsFree = true;
        camera.SetDistance(CameraDistance);
        camera.SetRendererSlot(ECameraRendererSlot.SceneEditor);
        UDocUIManager.Instance.ShowGameComponentUI<MapWorkshopUICtrl>(UDocUIEnum.MAP_WORKSHOP_UI, screen =>
        {
            screen.InitComponents();
            OpenDraft(screen.Entity.Get<MapWorkshopFileUIComponent>()!.DoLoadMapAsync).Forget("What was built when the game ended");
        });
    }
}
