namespace Vantrel.Core.GameMode;

// Settings that the player chooses before the run.
public sealed partial class RoguelikeGameMode
{
    private const string WaveCountRegion = "wave-count", VehicleRegion = "selected-vehicle";
    private const int MinWaves = 5, MaxWaves = 50;

    private readonly ClientUserVehicleQueue _vehicleQueue = new() { guid = "roguelike", queueName = "Roguelike" };
    private RoguelikeDifficulty _difficulty = RoguelikeDifficulty.Normal;
    private int _configuredWaveCount = 15;
    private VehicleInfo? _selectedVehicleInfo;

    /// <summary>The vehicle that the mode has chosen in place of the garage's vehicle; null if there is none.</summary>
    private VehicleInfo? _standIn;
    private MapData? _selectedMap;

    public bool IsEndless { get; private set; }

    private bool IsAtSea => _selectedVehicleInfo is { } vehicle && BotVehiclePicker.IsBoat(vehicle);

    /// <summary>Whether the vehicle can take part. Boats can, since the map is chosen to suit them.</summary>
    private static bool CanTakePart(VehicleInfo vehicle) => vehicle.type == VehicleInfo.Type.Ground && VehicleInfoManager.SuitsRules(vehicle);

    /// <summary>
    /// The reason why the run cannot start; null if it can. In DIY mode no vehicle
    /// has to be selected: it is drafted from parts later, and always drives on land.
    /// </summary>
    protected override string? GetStartError() => !IsDIYMode && _selectedVehicleInfo is null ? LocalizationManager.Get("SelectVehicles")
        : !IsDIYMode && !VehicleInfoManager.CanFight(_selectedVehicleInfo!, _selectedMap) ? LocalizationManager.Get("VehicleNotForMap")
        : !BotVehiclePicker.HasBots(!IsDIYMode && IsAtSea, _selectedMap) ? Explain("Enemy", "NoVehicleFits")
        : null;

    /// <summary>Tells the player why another vehicle replaces the one from the garage.</summary>
    protected override string? GetStartHint() => !IsDIYMode && _standIn is not null && _selectedVehicleInfo == _standIn && PlayerGameData.SelectedVehicleInfo is { } inGarage
        ? LocalizationManager.Label(inGarage.GetDisplayName(), LocalizationManager.Get(VehicleInfoManager.GetExclusionReason(inGarage) ?? "Roguelike_GroundOnly"))
        : null;

    private void BuildConfigOptions(BattleConfigCtrl ctrl)
    {
        _standIn = PlayerGameData.SelectedVehicleInfo is { } inGarage && CanTakePart(inGarage)
            ? null
            : VehicleInfoManager.FirstChoice(VehicleInfoManager.Instance.GetFilteredVehicles(VehicleInfoManager.DefaultMinRank, VehicleInfoManager.DefaultMaxRank).Where(CanTakePart));
        _selectedVehicleInfo = _standIn ?? PlayerGameData.SelectedVehicleInfo;

        ctrl.AddSection("Battle");
        ctrl.AddOptionToggle("Roguelike_Difficulty", [.. Enum.GetNames<RoguelikeDifficulty>().Select(static name => $"Roguelike_{name}")], (int)_difficulty,
            index => _difficulty = (RoguelikeDifficulty)index);
        ctrl.AddToggle("Infinite", IsEndless, isOn =>
        {
            IsEndless = isOn;
            ctrl.InvalidateRegion(WaveCountRegion);
        });
        ctrl.BuildRegion(WaveCountRegion, () =>
        {
            if (!IsEndless)
                ctrl.AddSlider("Roguelike_WaveCount", _configuredWaveCount, MinWaves, MaxWaves, wholeNumbers: true, value => _configuredWaveCount = (int)value);
        });

        ctrl.AddOptionToggle("Roguelike_GrowthPath", ["Roguelike_NormalVehicle", "Roguelike_DIYLevel"], (int)_diySystem.GrowthPath, index =>
        {
            _diySystem.SetGrowthPath((RoguelikeGrowthPath)index);
            ctrl.InvalidateRegion(VehicleRegion);
        });
        ctrl.BuildRegion(VehicleRegion, () =>
        {
            // If the player drafts a vehicle, the draft follows this form, and the battle begins later.
            ctrl.SetConfirmText(IsDIYMode ? "Confirm" : "StartBattle");
            if (IsDIYMode)
            {
                ctrl.AddSlider("Rank", _diySystem.BaseRank, RoguelikeDIYSystem.MinRank, RoguelikeDIYSystem.MaxRank, wholeNumbers: true, value => _diySystem.SetBaseRank((int)value));
                return;
            }

            ctrl.AddButton("OwnVehicle", "SwitchVehicle", () => PickVehicle(ctrl));
            if (_selectedVehicleInfo is { } vehicle)
                ctrl.AddStats("VehicleName", $"{vehicle.GetDisplayRank()}  {vehicle.GetDisplayName()}");
        });

        AddMapSection(ctrl, _selectedMap, map => _selectedMap = map, MapData.Mode.InfiniteMode);
        ctrl.AddWeatherSection();
    }

    private void PickVehicle(BattleConfigCtrl ctrl)
    {
        VehiclePickerComponent picker = ctrl.VehiclePicker;
        _vehicleQueue.vehicleGuids = _selectedVehicleInfo is null ? [] : [_selectedVehicleInfo.GetLoadGUID()];
        picker.Initialize(_vehicleQueue, onDone: null, maxVehicles: 1);
        (picker.VehicleTypeFilter, picker.RequiresPlayable) = (VehicleInfo.Type.Ground, true);
        picker.OnVehicleSelected = vehicle =>
        {
            _selectedVehicleInfo = vehicle;
            ctrl.InvalidateRegion(VehicleRegion);
            picker.Hide();
        };
        picker.Show();
    }
}
