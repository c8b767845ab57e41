namespace Vantrel.Core;

// The form in which the player sets up a battle.
public abstract partial class BaseGameMode
{
    /// <summary>Text keys of the values of <see cref="VehicleStrategyType"/> in forms.</summary>
    protected static readonly string[] EnumStrategyType = ["Rank", "VehicleQueue"];

    /// <summary>The form, while it is open.</summary>
    protected BattleConfigCtrl? _configCtrl;

    /// <summary>The player's saved settings for the mode.</summary>
    protected BattlePresetHelper? _presetHelper;

    public static bool IsPresetEnabled => CommonDataManager.Instance.GetMiscSetting().isBattlePresetEnabled.ToBool();

    /// <summary>True if the queue has a vehicle that is still installed.</summary>
    public static bool IsQueueValid(ClientUserVehicleQueue? queue) => VehicleInfoManager.Instance.ResolveVehicleGuids(queue?.vehicleGuids).Count > 0;

    /// <summary>Opens the setup form. The player confirms it, or leaves the mode.</summary>
    /// <param name="readSettings">Reads the settings of the active preset.</param>
    /// <param name="saveSettings">Saves the settings in the active preset, before the battle and also before the player
    /// goes back to the presets.</param>
    /// <param name="fill">Adds the mode's rows.</param>
    /// <param name="onConfirmed">Called when the player has agreed and the form is gone.</param>
    protected void OpenForm(string title, Action readSettings, Action saveSettings, Action<BattleConfigCtrl> fill, Action onConfirmed) =>
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, ctrl =>
        {
            _configCtrl = ctrl;
            ShowPresets();

            void ShowPresets()
            {
                ctrl.SetTitle(title);
                ctrl.SetConfirmText("Confirm");
                LeaveOnExit(ctrl);
                ShowPresetOrDirect(ShowSettings);
            }

            void ShowSettings()
            {
                ctrl.PresetPicker.Cleanup();
                readSettings();
                ctrl.SetConfirmText("StartBattle");
                if (IsPresetEnabled)
                    ctrl.SetExit("Back", () => SaveAnd(ShowPresets));
                FillForm(ctrl, "BattleConfig", fill, () => SaveAnd(onConfirmed));
            }

            void SaveAnd(Action goOn)
            {
                saveSettings();
                goOn();
            }
        });

    /// <summary>Opens the form for a mode that saves no settings.</summary>
    protected void OpenForm(string title, Action<BattleConfigCtrl> fill, Action onConfirmed) =>
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, ctrl =>
        {
            _configCtrl = ctrl;
            LeaveOnExit(ctrl);
            FillForm(ctrl, title, fill, onConfirmed);
        });

    /// <summary>Shows the presets and calls back when the player has chosen one; at once if presets are switched off.</summary>
    protected void ShowPresetOrDirect(Action onPresetConfirmed)
    {
        if (!IsPresetEnabled)
        {
            onPresetConfirmed();
            return;
        }

        _configCtrl!.PresetPicker.OnPresetSelected = onPresetConfirmed;
        _configCtrl.PresetPicker.Build(_presetHelper!);
    }

    /// <summary>The reason why this setup cannot start, as a text for the player; null if it can. The form asks after every change.</summary>
    protected virtual string? GetStartError() => null;

    /// <summary>
    /// Another hint for the player before confirming; null if there is none. Mostly it says that the
    /// vehicle from the garage cannot be used, since a player who has chosen one expects to drive it.
    /// </summary>
    protected virtual string? GetStartHint() => null;

    /// <summary>
    /// The reason why the garage's vehicle is not among the vehicles offered on the chosen map; null if it is, or if the garage has none.
    /// </summary>
    /// <param name="notOffered">Text key of the reason for a vehicle that could fight on the map, but is not offered.</param>
    protected static string? FindGarageHint(MapData? map, List<VehicleInfo> offered, string notOffered = "VehicleOutsideRanks") =>
        PlayerGameData.SelectedVehicleInfo is not { } vehicle || offered.Exists(other => other.GetLoadGUID() == vehicle.GetLoadGUID()) ? null
            : LocalizationManager.Label(vehicle.GetDisplayName(), LocalizationManager.Get(
                VehicleInfoManager.GetExclusionReason(vehicle) ?? (VehicleInfoManager.CanFight(vehicle, map) ? notOffered : "VehicleNotForMap")));

    /// <summary>Builds an error message from its subject and the problem. Both are text keys.</summary>
    protected static string Explain(string whom, string what) => LocalizationManager.Label(LocalizationManager.Get(whom), LocalizationManager.Get(what));

    /// <summary>The error message if the queue has no vehicle for the chosen map, or if no queue is selected; otherwise null.</summary>
    /// <param name="label">Text key of the queue in the form.</param>
    protected static string? FindQueueObstacle(string label, ClientUserVehicleQueue? queue, MapData? map) =>
        queue is null ? Explain(label, "NoQueueSelected") : VehicleQueueUtil.VehiclesOf(queue, map).Count == 0 ? Explain(label, "NoVehicleInQueue") : null;

    /// <summary>The error message if no vehicle that bots may use suits the map; otherwise null.</summary>
    protected static string? FindBotObstacle(MapData? map) =>
        BotVehiclePicker.HasBots(isAtSea: false, map) || BotVehiclePicker.HasBots(isAtSea: true, map) ? null : Explain("Enemy", "NoVehicleFits");

    /// <summary>Adds the button that opens the list of vehicles forbidden to bots.</summary>
    protected static void AddBanRow(BattleConfigCtrl ctrl)
    {
        ctrl.BanPick.Initialize();
        ctrl.AddButton("BanPick", "ConfigureBanPick", ctrl.BanPick.Show);
    }

    /// <summary>Adds the choice between ranks and queues, and below it the region with the settings of that choice.</summary>
    protected static void AddStrategyRows(BattleConfigCtrl ctrl, VehicleStrategyType strategy, Action<VehicleStrategyType> choose, string regionKey, Action buildDetail)
    {
        ctrl.AddOptionToggle("VehicleMode", EnumStrategyType, strategy == VehicleStrategyType.Queue ? 1 : 0, index =>
        {
            choose((VehicleStrategyType)index);
            ctrl.InvalidateRegion(regionKey);
        });
        ctrl.BuildRegion(regionKey, buildDetail);
    }

    /// <summary>Adds a picker for a vehicle queue for battles against bots.</summary>
    protected static void AddQueueRow(BattleConfigCtrl ctrl, string label, ClientUserVehicleQueue? current, Action<ClientUserVehicleQueue?> onSelected) =>
        ctrl.AddQueuePicker(label, current, CommonDataManager.Instance.GetRoomPresetQueues(), VehicleQueueUtil.MaxVehicles, onSelected, CommonDataManager.Instance.SaveStorage);

    /// <summary>
    /// Adds the map picker for a kind of game. Without an earlier choice it selects a map: a random
    /// one, or one that suits the vehicles, preferably also the vehicle from the garage.
    /// </summary>
    /// <param name="choose">Also called at once for each map that this method tries or selects.</param>
    protected void AddMapSection(BattleConfigCtrl ctrl, MapData? chosen, Action<MapData?> choose, MapData.Mode mode = MapData.Mode.HostRandom)
    {
        List<MapData> maps = [.. MapDataManager.Instance.GetMapList(mode)];
        if (chosen is null)
        {
            MapData? drawn = MapDataManager.Instance.GetRandomEnabledMap(mode) ?? maps.FirstOrDefault();
            MapData?[] choice = [drawn, .. maps.Where(static map => !MapDataManager.Instance.IsMapDisabled(map))];
            chosen = Array.Find(choice, map => IsGood(map) && GetStartHint() is null) ?? Array.Find(choice, IsGood) ?? drawn;
        }

        choose(chosen);
        ctrl.AddSection("Map");
        ctrl.AddMapListView(maps, chosen is null ? 0 : maps.IndexOf(chosen), choose);

        bool IsGood(MapData? map)
        {
            choose(map);
            return GetStartError() is null;
        }
    }

    private void FillForm(BattleConfigCtrl ctrl, string title, Action<BattleConfigCtrl> fill, Action onConfirmed)
    {
        ctrl.OnConfirmClicked = () =>
        {
            CloseForm();
            onConfirmed();
        };
        ctrl.ClearOptions();
        ctrl.SetTitle(title);
        fill(ctrl);
        ctrl.SetChecks(GetStartError, GetStartHint);
    }

    private static void LeaveOnExit(BattleConfigCtrl ctrl) => ctrl.SetExit("map_garage", GameModeManager.Instance.ExitGameMode);

    private void CloseForm()
    {
        _configCtrl = null;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
    }
}
