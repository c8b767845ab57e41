namespace Vantrel.Core;

// The form in which the player sets the battle up: first one of the saved presets, if the player uses them, then its settings.
public abstract partial class BaseGameMode
{
    /// <summary>What forms call the values of <see cref="VehicleStrategyType"/>.</summary>
    protected static readonly string[] EnumStrategyType = ["Rank", "VehicleQueue"];

    /// <summary>The form, while it is open.</summary>
    protected BattleConfigCtrl? _configCtrl;

    /// <summary>The player's saved settings for the mode.</summary>
    protected BattlePresetHelper? _presetHelper;

    public static bool IsPresetEnabled => CommonDataManager.Instance.GetMiscSetting().isBattlePresetEnabled.ToBool();

    /// <summary>It holds a vehicle that is still there. Those of a deleted design or package would give a battle without bots.</summary>
    public static bool IsQueueValid(ClientUserVehicleQueue? queue) => VehicleInfoManager.Instance.ResolveVehicleGuids(queue?.vehicleGuids).Count > 0;

    /// <summary>Lets the player set the battle up, or leave the mode.</summary>
    /// <param name="readSettings">Reads those of the active preset.</param>
    /// <param name="saveSettings">Keeps them there, before the battle and also before the player goes back to the presets.</param>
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

    /// <summary>The same for a mode that keeps no settings.</summary>
    protected void OpenForm(string title, Action<BattleConfigCtrl> fill, Action onConfirmed) =>
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, ctrl =>
        {
            _configCtrl = ctrl;
            LeaveOnExit(ctrl);
            FillForm(ctrl, title, fill, onConfirmed);
        });

    /// <summary>Goes on when the player has chosen a preset, or at once for one who does without them.</summary>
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

    /// <summary>
    /// Why the battle cannot begin as it is set up, in the player's words; null if it can. The form asks after every change: nobody shall find
    /// himself on a field without enemies or without a vehicle.
    /// </summary>
    protected virtual string? GetStartError() => null;

    /// <summary>
    /// What else the player should know before confirming; null if there is nothing. Mostly it is that the vehicle from the garage stays behind:
    /// whoever has chosen one expects to drive it.
    /// </summary>
    protected virtual string? GetStartHint() => null;

    /// <summary>Why the vehicle from the garage is not among those that the player will be offered on the chosen map; null if it is.</summary>
    /// <param name="notOffered">The text key of the reason where it could fight on the map.</param>
    protected static string? FindGarageHint(MapData? map, List<VehicleInfo> offered, string notOffered = "VehicleOutsideRanks") =>
        PlayerGameData.SelectedVehicleInfo is not { } vehicle || offered.Exists(other => other.GetLoadGUID() == vehicle.GetLoadGUID()) ? null
            : LocalizationManager.Label(vehicle.GetDisplayName(), LocalizationManager.Get(
                VehicleInfoManager.GetExclusionReason(vehicle) ?? (VehicleInfoManager.CanFight(vehicle, map) ? notOffered : "VehicleNotForMap")));

    /// <summary>Says what is wrong with whom. Both are text keys.</summary>
    protected static string Explain(string whom, string what) => LocalizationManager.Label(LocalizationManager.Get(whom), LocalizationManager.Get(what));

    /// <summary>The obstacle of a queue from which nobody could fight on the chosen map.</summary>
    /// <param name="label">What the form calls the queue.</param>
    protected static string? FindQueueObstacle(string label, ClientUserVehicleQueue? queue, MapData? map) =>
        queue is null ? Explain(label, "NoQueueSelected") : VehicleQueueUtil.VehiclesOf(queue, map).Count == 0 ? Explain(label, "NoVehicleInQueue") : null;

    /// <summary>The obstacle of bots that get a vehicle near the player's rank, where they have none at all.</summary>
    protected static string? FindBotObstacle(MapData? map) =>
        BotVehiclePicker.HasBots(isAtSea: false, map) || BotVehiclePicker.HasBots(isAtSea: true, map) ? null : Explain("Enemy", "NoVehicleFits");

    /// <summary>The way to the vehicles that bots must not use.</summary>
    protected static void AddBanRow(BattleConfigCtrl ctrl)
    {
        ctrl.BanPick.Initialize();
        ctrl.AddButton("BanPick", "ConfigureBanPick", ctrl.BanPick.Show);
    }

    /// <summary>By ranks or from queues, and below that the region with what this choice needs.</summary>
    protected static void AddStrategyRows(BattleConfigCtrl ctrl, VehicleStrategyType strategy, Action<VehicleStrategyType> choose, string regionKey, Action buildDetail)
    {
        ctrl.AddOptionToggle("VehicleMode", EnumStrategyType, strategy == VehicleStrategyType.Queue ? 1 : 0, index =>
        {
            choose((VehicleStrategyType)index);
            ctrl.InvalidateRegion(regionKey);
        });
        ctrl.BuildRegion(regionKey, buildDetail);
    }

    /// <summary>One of the queues that the player keeps for battles against bots.</summary>
    protected static void AddQueueRow(BattleConfigCtrl ctrl, string label, ClientUserVehicleQueue? current, Action<ClientUserVehicleQueue?> onSelected) =>
        ctrl.AddQueuePicker(label, current, CommonDataManager.Instance.GetRoomPresetQueues(), VehicleQueueUtil.MaxVehicles, onSelected, CommonDataManager.Instance.SaveStorage);

    /// <summary>
    /// Offers the maps for a kind of game. Unless one was chosen before, one is drawn, or taken that suits who is to fight there, best with the
    /// vehicle from the garage.
    /// </summary>
    /// <param name="choose">Hears of that one too.</param>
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
